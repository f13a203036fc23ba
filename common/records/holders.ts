import { code, flag, text } from './fields';

/** What bank accounts, cash desks and petty cashes have alike: they hold money in one currency. */
export const pettyCashRecord = {
  code: code(4),
  name: text(50, { label: 'Name', required: true }),
  // What is booked on the record is counted in its currency.
  currency: text(3, { label: 'Currency', required: true, fixed: true }),
  active: flag(true),
  isDefault: flag(false),
  notes: text(255, { label: 'Note' }),
};

export const cashRecord = {
  ...pettyCashRecord,
  // How the tax office knows the card terminal.
  taxPaymentSwitch: text(20, { label: 'Tax-Payment-Switch', typed: 'code', box: 'terminal' }),
  taxTerminalNumber: text(20, { label: 'Tax-Terminal-Number', typed: 'code', box: 'terminal' }),
  taxAcceptanceNumber: text(20, { label: 'Tax-Acceptance-Number', typed: 'code', box: 'terminal' }),
};

export const bankRecord = {
  ...cashRecord,
  branch: text(50, { label: 'Branch', box: 'account' }),
  accountNumber: text(30, { label: 'Account-Number', typed: 'code', box: 'account' }),
  cardNumber: text(20, { label: 'Card-Number', typed: 'code' }),
  iban: text(30, { label: 'IBAN', typed: 'code' }),
  holderName: text(100, { label: 'Holder-Name', box: 'holder' }),
  /** The account's card terminal. */
  pos: text(100, { label: 'POS', typed: 'code', box: 'holder' }),
  phone: text(20, { label: 'Mobile', typed: 'tel' }),
  /** The same for all accounts at one bank. */
  bankId: text(100, { own: true }),
};
