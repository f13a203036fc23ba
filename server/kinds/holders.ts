import type { Permission } from '../../common/permission';
import { fieldFault } from '../records/faults';
import { code, flag, text } from '../records/fields';
import type { SaveScope } from '../records/record-kind';
import { holderBalances } from './balances';

/** What bank accounts, cash desks and petty cashes have alike: they hold money in one currency. */
export const holderFields = (balanceRight: Permission) => ({
  code: code(4),
  name: text(50, { required: true }),
  // What is booked on the record is counted in its currency.
  currency: text(3, { required: true, fixed: true }),
  active: flag(true),
  isDefault: flag(false, { moving: true }),
  notes: text(255, { label: 'Note' }),
  ...holderBalances(balanceRight),
});

/** The card terminal, as the tax office knows it. */
export const terminalFields = {
  taxPaymentSwitch: text(20),
  taxTerminalNumber: text(20),
  taxAcceptanceNumber: text(20),
};

/** A new holder takes one of the currencies that the business works with. */
export function currencyFault(
  { currency }: { currency: string },
  { business, language }: SaveScope,
  old: object | null,
) {
  const others = business.supportMultiCurrency ? business.otherCurrencies.split(',').map((one) => one.trim()) : [];
  if (old || [business.currency, ...others].includes(currency)) return null;
  return fieldFault(language, 'Validation-Custom', 'Currency').text;
}
