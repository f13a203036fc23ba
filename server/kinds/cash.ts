/*
 * Defines the record for cash desks in the same way as for bank accounts, with balances computed
 * at reading and a currency check shared with them.
 */
import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { cashRecord } from '../../common/records/holders';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { limitedTo, namedBy } from '../records/limits';
import { holderBalances } from './balances';
import { currencyFault } from './holders';

/**
 * `limit` and `named` both go by `code`, so what members are limited to and how a desk is named
 * must change together.
 */
export const cash = defineRecord('cash', {
  rights: { view: Permission.Cash_View, save: Permission.Cash_Save, delete: Permission.Cash_Delete },
  notFound: 'Cash-Not-Found',
  fields: { ...cashRecord, ...holderBalances(Permission.Reports_52) },
  defaultAmong: ['currency'],
  limit: limitedTo(Permission.Cash_Limit, 'code'),
  closes: 'all',
  check: currencyFault,
  named: namedBy('code', AccessLimitationType.Cash, AccessLimitationType.DefaultCash),
  calls: { lists: 'whole' },
});
attachable(cash, { type: 'Cash', noteKey: 'cash-', by: 'code' });
