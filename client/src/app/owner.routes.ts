import type { Routes } from '@angular/router';
import { BusinessOwnerGuard } from '@core/guards/business-owner.guard';
import { ownerActions } from './signin/owner/owner.routes';

/** The owner's pages of a business as a whole: backup, copy, hand-over and the like. */
export const ownerRoutes: Routes = [{ path: '', canActivate: [BusinessOwnerGuard], children: ownerActions }];
