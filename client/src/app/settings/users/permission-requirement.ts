import type { UserType } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import {
  catalogue,
  givenRights,
  neededRights,
  reportsTitle,
  requiredBy,
  withNeeded,
} from '@common/permission-catalogue';
import { isLimit } from '@common/rights';
import { ReportService } from '@core/api/report.service';
import type { PermissionGroup } from '@core/models/business-member';
import type { BusinessUser } from '@core/models/business-user';

export interface PermissionItem extends PermissionGroup {
  name: MessageKey;
  /** The items that the right needs: a group's title, a blank and the item's name. */
  required: string[];
  requiredPermissionsNames: string;
  types: UserType[];
}

/** The catalogue of rights as the users page offers it, with all that each right needs. */
export class PermissionRequirement {
  readonly groups: { title: Message; items: PermissionItem[] }[];
  /** The limits of who gives the rights: nobody opens to others what he or she can't see. */
  private readonly limits: Permission[];

  constructor(
    private readonly businessUser: BusinessUser,
    isIran: boolean,
  ) {
    this.limits = businessUser.owner ? [] : businessUser.permissions.filter(isLimit);
    const reports = ReportService.getReports(businessUser).flatMap(({ items }) => items.map(({ id }) => id));
    this.groups = catalogue
      .filter(({ iranOnly }) => isIran || !iranOnly)
      .map((group) => ({
        title: group.title,
        items: group.items
          .filter(([, right]) => group.title !== reportsTitle || reports.includes(right!))
          .map((item) => {
            const [name, right, types] = item;
            const required = requiredBy(group, item);
            return {
              name,
              types,
              required,
              permissions: right ? [right] : [],
              requiredPermissions: neededRights(right),
              requiredPermissionsNames: [...new Set(required.flatMap((one) => this.findPermissionsNames(one)))].join(
                '\n',
              ),
            };
          }),
      }));
  }

  /**
   * The rights with which a member of this type begins, as far as who gives them has them, or the member had them `before`.
   * The giver's limits come along, for such a member only those among them.
   */
  createPermissions(userType: UserType, before = this.limits): Permission[] {
    const items = this.groups.flatMap(({ items }) => items).filter(({ types }) => types.includes(userType));
    const rights = items
      .flatMap((item) => [...item.permissions, ...item.requiredPermissions])
      .filter((right) => this.businessUser.hasPermission(right) || before.includes(right));
    return givenRights([...new Set([...rights, ...this.limits.filter((limit) => before.includes(limit))])]);
  }

  /** The lines for the item that is named, and for each that it needs in turn. */
  findPermissionsNames(reference: string): string[] {
    return withNeeded(reference).map(
      ([title, [name]]) => `${translator().translate(title)} : ${translator().translate(name)}`,
    );
  }
}
