/*
 * Serves the archive page at its address and loads the component only when it is visited.
 */
import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const archiveRoutes: Routes = [
  page(PageUrl.Archive, null, () => import('./archive-browser.component').then((file) => file.ArchiveBrowserComponent)),
];
