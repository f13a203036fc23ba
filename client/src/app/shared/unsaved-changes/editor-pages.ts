import type { Route } from '@angular/router';
import type { Permission } from '@common/permission';
import { page } from '@core/page';
import { UnsavedChangesGuard } from './unsaved-changes.guard';

/**
 * The two addresses of an editor, which ask before typed work is left. A stored record's stands before that of a new
 * one, whose rights the navigation goes by.
 */
export function editorPages(
  path: string,
  rights: { view: Permission[] | null; save: Permission[] },
  loadComponent: Route['loadComponent'],
  more: Partial<Route> = {},
): Route[] {
  const guarded = { canDeactivate: [UnsavedChangesGuard], ...more };
  return [page(`${path}/:id`, rights.view, loadComponent, guarded), page(path, rights.save, loadComponent, guarded)];
}
