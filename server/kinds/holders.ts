import { fieldFault } from '../records/faults';
import type { SaveScope } from '../records/saving';
import { answered } from '../records/told';

interface Holder {
  name: string;
  branch?: string;
  accountNumber?: string;
}

/** A bank account, cash desk or petty cash as papers name it. */
export function holderName(holder: Holder): string {
  const { name, branch, accountNumber } = answered(holder);
  return [name, branch, accountNumber].filter(Boolean).join(' - ');
}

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
