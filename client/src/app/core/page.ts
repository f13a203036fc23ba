import type { Route } from '@angular/router';
import type { Permission } from '@common/permission';
import { PermissionGuard } from './guards/permission.guard';
import type { BusinessUser } from './models/business-user';

/**
 * The rights that the pages inside a business ask for, by their `PageUrl`: the navigation goes by them. The page of a
 * stored record has a slash behind its `PageUrl`.
 */
export const pageRights: ReadonlyMap<string, Permission[] | null> = new Map();

/** Whether a member may follow an address inside a business. To others a link there is plain text. */
export function mayOpen(user: BusinessUser | null, address: string): boolean {
  // "/app" and the year's key stand before the page, and a record's id may stand behind it.
  const parts = address.split('?')[0].split('/').slice(3);
  for (let length = parts.length; length > 0; length--) {
    const name = parts.slice(0, length).join('/');
    const known = [...(length < parts.length ? [`${name}/`] : []), name].find((one) => pageRights.has(one));
    if (known) return !!user?.hasPermission(pageRights.get(known));
  }
  return true;
}

/**
 * The route of a page inside a business. The path is its `PageUrl`, with "/:id" and the like behind it; null for the
 * rights lets every member in.
 */
export function page(
  path: string,
  permissions: Permission[] | null,
  loadComponent: Route['loadComponent'],
  more: Partial<Route> = {},
): Route {
  const [name, parameter] = path.split('/:');
  const rightsByPage = pageRights as Map<string, Permission[] | null>;
  rightsByPage.set(name, permissions);
  if (parameter) rightsByPage.set(`${name}/`, permissions);
  const rights = permissions && { canActivate: [PermissionGuard], data: { ...more.data, permissions } };
  return { path, loadComponent, ...more, ...rights };
}
