/*
 * Makes the routes of the reports from the register, after the menu's own: entries without a
 * loader are skipped, and a card answers at `link` and at `link/:id`.
 */
import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { register } from './register';

export const reportsRoutes: Routes = [
  page(PageUrl.Reports, null, () => import('./menu/reports-menu.component').then((file) => file.ReportsMenuComponent)),
  ...register
    .flatMap(({ items }) => items.filter(({ load }) => load))
    .flatMap(({ id, link, load, data, card }) =>
      [link, ...(card ? [`${link}/:id`] : [])].map((path) => page(path, [id], load, { data })),
    ),
];
