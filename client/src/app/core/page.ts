import type { Route } from '@angular/router';
import type { Permission } from '@common/permission';
import { PermissionGuard } from './guards/permission.guard';

/** The pages inside a business that exist, by their `PageUrl`: the navigation offers no others. */
export const builtPages: ReadonlySet<string> = new Set<string>();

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
  (builtPages as Set<string>).add(path.split('/:')[0]);
  const rights = permissions && { canActivate: [PermissionGuard], data: { permissions } };
  return { path, loadComponent, ...rights, ...more };
}
