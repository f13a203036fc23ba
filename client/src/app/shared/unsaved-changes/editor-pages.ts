import type { Route } from '@angular/router';
import type { Permission } from '@common/permission';
import { page } from '@core/page';

/**
 * The routes of an editor's two addresses. A stored record's stands before that of a new one, whose rights the
 * navigation goes by.
 */
export function editorPages(
  path: string,
  rights: { view: Permission[] | null; save: Permission[] },
  loadComponent: Route['loadComponent'],
  more: Partial<Route> = {},
): Route[] {
  return [page(`${path}/:id`, rights.view, loadComponent, more), page(path, rights.save, loadComponent, more)];
}
