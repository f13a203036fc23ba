/*
 * Defines the record for bank accounts, joining its stored fields with balances that are read from
 * the books' summaries and are 0 without the right to the report. A step for existing books then
 * fills in bank codes that are missing.
 */
import { bankIdOf, isBankCode, noteBank } from '../../common/banks';
import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { bankRecord } from '../../common/records/holders';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { limitedTo, namedBy } from '../records/limits';
import { bookOnce } from '../store/book';
import { holderBalances } from './balances';
import { currencyFault } from './holders';

/** The business's own bank accounts. */
export const bank = defineRecord('bank', {
  rights: { view: Permission.Bank_View, save: Permission.Bank_Save, delete: Permission.Bank_Delete },
  notFound: 'Bank-Not-Found',
  fields: { ...bankRecord, ...holderBalances(Permission.Reports_51) },
  derive: (row) => noteBank(row, row.name),
  defaultAmong: ['currency'],
  limit: limitedTo(Permission.Bank_Limit, 'code'),
  closes: 'all',
  check: currencyFault,
  named: namedBy('code', AccessLimitationType.Bank, AccessLimitationType.DefaultBank),
  calls: { lists: 'whole' },
});

// Older versions knew the bank only of accounts that were named like it and nothing else.
bookOnce('know the banks of accounts', (db) => {
  // Picks every `bankId` that isn't exactly three digits: `12` is taken, `012` is left alone.
  const unknown = db.all<{ id: number; name: string; iban: string }>(
    "SELECT id, name, iban FROM bank WHERE bankId NOT GLOB '[0-9][0-9][0-9]'",
  );
  for (const { id, name, iban } of unknown) {
    const today = bankIdOf(name, iban);
    // An account whose bank still isn't recognised keeps what it has, rather than getting a value
    // that is no code.
    if (isBankCode(today)) bank.update(db, id, { bankId: today });
  }
});

attachable(bank, { type: 'Bank', noteKey: 'bank-', by: 'code' });
