import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

export const smsRoutes: Routes = [
  page(PageUrl.Sms, null, () => import('./sms-panel.component').then((file) => file.SmsPanelComponent), {
    canDeactivate: [UnsavedChangesGuard],
  }),
];
