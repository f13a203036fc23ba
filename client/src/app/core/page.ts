import type { Route } from '@angular/router';
import type { Permission } from '@common/permission';
import { PermissionGuard } from './guards/permission.guard';

/** The rights that the pages inside a business ask for, by their `PageUrl`: the navigation goes by them. */
export const pageRights: ReadonlyMap<string, Permission[] | null> = new Map();

/**
 * A page inside a business. The path is its `PageUrl`, with "/:id" and the like behind it; null lets every member
 * in.
 */
export function page(
  path: string,
  permissions: Permission[] | null,
  loadComponent: Route['loadComponent'],
  more: Partial<Route> = {},
): Route {
  (pageRights as Map<string, Permission[] | null>).set(path.split('/:')[0], permissions);
  const rights = permissions && { canActivate: [PermissionGuard], data: { ...more.data, permissions } };
  return { path, loadComponent, ...more, ...rights };
}
