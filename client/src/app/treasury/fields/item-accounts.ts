import { DetailType, type MainAccountType } from '@common/enums';
import { anyFilter, type Filter, joinFilters } from '@common/filter';

/** The accounts that ask for no other sub-account than a contact; of some groups, or of all. */
export function itemAccounts(mainTypes?: MainAccountType[]): Filter | null {
  const details = [DetailType.Nothing, DetailType.Account, DetailType.Contact];
  return joinFilters(
    mainTypes && anyFilter(mainTypes.map((type): Filter => ['mainAccountType', '=', type])),
    anyFilter(details.map((type): Filter => ['detailType', '=', type])),
  );
}
