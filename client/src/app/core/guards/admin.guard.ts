import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { SessionService } from '../session.service';
import { turnAway } from './turn-away';

/** The settings of a business have no right of their own: they are the owner's and the admins'. */
export const adminGuard: CanActivateFn = () =>
  inject(SessionService).getCurrentBusinessUser().value?.isAdmin() || turnAway(inject(Router));
