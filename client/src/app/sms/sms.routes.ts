/*
 * Maps the SMS page's address to a panel component loaded by dynamic import.
 */
import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const smsRoutes: Routes = [
  page(PageUrl.Sms, null, () => import('./sms-panel.component').then((file) => file.SmsPanelComponent)),
];
