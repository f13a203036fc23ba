import { fieldFault } from '../records/faults';
import type { SaveScope } from '../records/saving';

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
