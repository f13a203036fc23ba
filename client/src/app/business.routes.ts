import type { Routes } from '@angular/router';
import { BusinessYearGuard } from '@core/guards/business-year.guard';

/**
 * The pages inside a business. Each area lists its own in `<area>/<area>.routes.ts`, with `page` of core/page.ts;
 * such a file imports no component, for all of them are loaded when a business is opened.
 */
export const businessRoutes: Routes = [{ path: '', canActivate: [BusinessYearGuard], children: [] }];
