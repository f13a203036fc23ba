import type { Routes } from '@angular/router';
import { BusinessYearGuard } from '@core/guards/business-year.guard';
import { attachmentRoutes } from '@shared/attachments/attachments.routes';
import { masterdataRoutes } from './masterdata/masterdata.routes';
import { settingsRoutes } from './settings/settings.routes';
import { AppHomeComponent } from './signin/frame/app-home.component';
import { firstPageGuard } from './signin/frame/first-page.guard';

/**
 * The pages inside a business. Each area lists its own in `<area>/<area>.routes.ts`, with `page` of core/page.ts;
 * such a file imports no component, for all of them are loaded when a business is opened.
 */
const pages: Routes = [...attachmentRoutes, ...masterdataRoutes, ...settingsRoutes];

export const businessRoutes: Routes = [
  {
    path: '',
    component: AppHomeComponent,
    canActivate: [BusinessYearGuard],
    children: [...pages, { path: '**', canActivate: [firstPageGuard], children: [] }],
  },
];
