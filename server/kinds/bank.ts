import { bankIdOf } from '../../common/banks';
import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { text } from '../records/fields';
import { limitedTo, followedBy } from '../records/limits';
import { currencyFault, holderFields, terminalFields } from './holders';

/** The business's own bank accounts. */
export const bank = defineRecord('bank', {
  rights: { view: Permission.Bank_View, save: Permission.Bank_Save, delete: Permission.Bank_Delete },
  notFound: 'Bank-Not-Found',
  fields: {
    ...holderFields(Permission.Reports_51),
    ...terminalFields,
    branch: text(50),
    accountNumber: text(30),
    cardNumber: text(20),
    iban: text(30, { label: 'IBAN' }),
    holderName: text(100),
    pos: text(100, { label: 'POS' }),
    phone: text(11, { label: 'Mobile' }),
    /** The same for all accounts at one bank. */
    bankId: text(100, { own: true }),
  },
  derive: (row) => (row.bankId = bankIdOf(row.name, row.iban)),
  defaultAmong: ['currency'],
  limit: limitedTo(AccessLimitationType.Bank, Permission.Bank_Limit, 'code'),
  check: currencyFault,
  saved: followedBy('code', AccessLimitationType.Bank, AccessLimitationType.DefaultBank),
  calls: { lists: 'whole' },
});
attachable(bank, { type: 'Bank', noteKey: 'bank-', by: 'code' });
