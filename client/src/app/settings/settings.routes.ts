import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const settingsRoutes: Routes = [
  page(PageUrl.SettingNotifications, null, () =>
    import('./setting-notifications.component').then((file) => file.SettingNotificationsComponent),
  ),
];
