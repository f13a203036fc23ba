import { DetailType, EntryType } from '../../../common/enums';
import { refuse } from '../../http/refusal';
import { type Account, accountOf, type Role } from '../../kinds/account';
import { accountSetting } from '../../kinds/settings';
import { fieldFault, textOf } from '../../records/faults';
import type { SaveScope } from '../../records/saving';
import { type Place, placeOn } from './money-lines';

export type DefaultAccount =
  'salesReceipt' | 'salesReturnPayment' | 'billPayment' | 'purchaseReturnReceipt' | 'contactReceipt' | 'contactPayment';

/** The account that the business has chosen for a purpose; without a choice, the account of the purpose's role. */
export function defaultAccount(scope: SaveScope, purpose: DefaultAccount): number {
  const setting = accountSetting.read(scope);
  return setting[`${purpose}Account`]?.id ?? accountOf(scope.db, setting[purpose] as Role);
}

export function refuseUnfit({ language }: SaveScope, account: Account, details: DetailType[]): void {
  const takesEntries = account.entryType !== EntryType.None && account.parentId !== 0;
  const fits = [DetailType.Nothing, DetailType.Account, ...details].includes(account.detailType);
  refuse(!(takesEntries && fits) && textOf(language, 'Account-Does-Not-Fit', account.name));
}

/**
 * The place of an item on the account that somebody has chosen for it, with the contact if the account asks for one.
 */
export function itemPlace(scope: SaveScope, account: Account, contact: { id: number } | null): Place {
  refuseUnfit(scope, account, [DetailType.Contact]);
  if (account.detailType === DetailType.Contact && !contact) {
    throw fieldFault(scope.language, 'Validation-Required-Select', 'Contact');
  }
  return placeOn(scope.db, account.id, contact?.id);
}
