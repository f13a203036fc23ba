/*
 * Lists the four settings pages, each with a component that is imported only when its route needs
 * it, and with what it takes to enter.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { adminGuard } from '@core/guards/admin.guard';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

/**
 * Shared by the business and financial pages, which pass null for the permissions and rely on this
 * guard instead.
 */
const forAdmins = { canActivate: [adminGuard] };

export const settingsRoutes: Routes = [
  page(
    PageUrl.SettingBusiness,
    null,
    () => import('./business/business-information.component').then((file) => file.BusinessInformationComponent),
    forAdmins,
  ),
  page(
    PageUrl.SettingFinancial,
    null,
    () => import('./financial/financial-settings.component').then((file) => file.FinancialSettingsComponent),
    forAdmins,
  ),
  page(PageUrl.SettingUsers, [Permission.Setting_Users], () =>
    import('./users/business-users.component').then((file) => file.BusinessUsersComponent),
  ),
  page(PageUrl.SettingNotifications, null, () =>
    import('./setting-notifications.component').then((file) => file.SettingNotificationsComponent),
  ),
];
