import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { SessionService } from '../session.service';
import { turnAway } from './turn-away';

/** Opens the settings of a business for its owner and the admins; they have no right of their own. */
export const adminGuard: CanActivateFn = () =>
  inject(SessionService).getCurrentBusinessUser().value?.isAdmin() || turnAway(inject(Router));
