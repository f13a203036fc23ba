import type { UserType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ReportService } from '@core/api/report.service';
import type { PermissionGroup } from '@core/models/business-member';
import type { BusinessUser } from '@core/models/business-user';
import { type CatalogueGroup, type CatalogueItem, admins, catalogue, readers } from './permission-catalogue';

export interface PermissionItem extends PermissionGroup {
  name: string;
  /** The items that it needs: a group's title, a blank and the item's name. */
  required: string[];
  requiredPermissionsNames: string;
  types: UserType[];
}

/** The catalogue of rights as the users page offers it, with all that each right needs. */
export class PermissionRequirement {
  readonly groups: { title: string; items: PermissionItem[] }[];

  constructor(businessUser: BusinessUser, isIran: boolean) {
    const reports: CatalogueGroup = {
      title: 'Reports',
      items: ReportService.getReports(businessUser)
        .flatMap(({ items }) => items)
        .map(({ name, id, required }): CatalogueItem => [
          name,
          id,
          id === Permission.Reports_UserLog ? admins : readers,
          ...required,
        ]),
    };
    this.groups = [...catalogue, reports]
      .filter(({ iranOnly }) => isIran || !iranOnly)
      .map(({ title, items }) => {
        const view = items.some(([name, right]) => name === 'View' && right) ? [`${title} View`] : [];
        return {
          title,
          items: items.map(([name, right, types, ...required]) => ({
            name,
            types,
            permissions: right ? [right] : [],
            required:
              name === 'View' || required.some((one) => one.startsWith(`${title} `))
                ? required
                : [...view, ...required],
            requiredPermissions: [],
            requiredPermissionsNames: '',
          })),
        };
      });
    for (const item of this.groups.flatMap(({ items }) => items)) {
      const needed = item.required.flatMap((reference) => this.needed(reference));
      item.requiredPermissions = [...new Set(needed.flatMap(([, { permissions }]) => permissions))];
      item.requiredPermissionsNames = [...new Set(item.required.flatMap((one) => this.findPermissionsNames(one)))].join(
        '\n',
      );
    }
  }

  /** The rights with which a member of this type begins. */
  createPermissions(userType: UserType): Permission[] {
    const items = this.groups.flatMap(({ items }) => items).filter(({ types }) => types.includes(userType));
    return [...new Set(items.flatMap((item) => [...item.permissions, ...item.requiredPermissions]))];
  }

  /** A line for the item that is named, and for each that it needs in turn. */
  findPermissionsNames(reference: string): string[] {
    return this.needed(reference).map(
      ([title, { name }]) => `${translator().translate(title)} : ${translator().translate(name)}`,
    );
  }

  private needed(reference: string): [title: string, item: PermissionItem][] {
    const [title, name] = reference.split(' ');
    const item = this.groups.find((group) => group.title === title)!.items.find((one) => one.name === name)!;
    return [[title, item], ...item.required.flatMap((next) => this.needed(next))];
  }
}
