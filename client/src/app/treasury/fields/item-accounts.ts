import { DetailType, type MainAccountType } from '@common/enums';
import { anyFilter, type Filter, joinFilters } from '@common/filter';
import { groupsClosedToMoney } from '@common/receipt-rights';
import type { BusinessUser } from '@core/models/business-user';

/** The accounts to which a member may bring money directly, and from which he or she may take it. */
export const openToMoney = (user: BusinessUser): Filter | null =>
  joinFilters(
    ...groupsClosedToMoney((rights) => user.hasPermission(rights)).map((group): Filter => [
      'mainAccountType',
      '<>',
      group,
    ]),
  );

/** The accounts that ask for no other sub-account than a contact; of some groups, or of all. */
export function itemAccounts(mainTypes?: MainAccountType[]): Filter | null {
  const details = [DetailType.Nothing, DetailType.Account, DetailType.Contact];
  return joinFilters(
    mainTypes && anyFilter(mainTypes.map((type): Filter => ['mainAccountType', '=', type])),
    anyFilter(details.map((type): Filter => ['detailType', '=', type])),
  );
}
