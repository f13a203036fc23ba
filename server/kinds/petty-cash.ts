/*
 * Defines the petty cash record, whose rights, limits and names for members all go by its own
 * permissions and its code. Its check only concerns new ones: currencyFault passes whatever is
 * stored already, so a petty cash can still be saved after the business has dropped its currency.
 */
import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { pettyCashRecord } from '../../common/records/holders';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { limitedTo, namedBy } from '../records/limits';
import { holderBalances } from './balances';
import { currencyFault } from './holders';

export const pettyCash = defineRecord('pettyCash', {
  rights: { view: Permission.PettyCash_View, save: Permission.PettyCash_Save, delete: Permission.PettyCash_Delete },
  notFound: 'Petty-Cash-Not-Found',
  fields: { ...pettyCashRecord, ...holderBalances(Permission.Reports_53) },
  defaultAmong: ['currency'],
  limit: limitedTo(Permission.PettyCash_Limit, 'code'),
  closes: 'all',
  check: currencyFault,
  named: namedBy('code', AccessLimitationType.PettyCash, AccessLimitationType.DefaultPettyCash),
  calls: { lists: 'whole' },
});
attachable(pettyCash, { type: 'PettyCash', noteKey: 'pettyCash-', by: 'code' });
