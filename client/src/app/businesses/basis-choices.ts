import { AccountingMethod, InventoryMethod } from '@common/enums';
import { toLatinDigits } from '@common/localization/digits';
import { type Currency, translator } from '@common/localization/translator';
import { general } from '@common/texts/general';

// The choices that the form of a new business and the settings of a running one both offer.

export const accountingMethods = [
  { id: AccountingMethod.Periodic, name: 'Periodic' },
  { id: AccountingMethod.Perpetual, name: 'Perpetual' },
];

export const inventoryMethods = [
  { id: InventoryMethod.FIFO, name: 'FIFO' },
  { id: InventoryMethod.LIFO, name: 'LIFO' },
  { id: InventoryMethod.Average, name: 'Weighted-Average-Price' },
];

export const currencyText = (currency: Currency | null) =>
  currency ? `${currency.symbol} - ${currency.displayName}` : '';

const madeNames = general['Financial-Year-Default-Title'].map((text) => text.replace('{0}', ''));

/** The name of a year, which comes from its last day. Another name that somebody has given it stays. */
export function yearName(endDate: Date, name = ''): string {
  const isMade = madeNames.some((words) => name.startsWith(words) && /^[\d/-]+$/.test(name.slice(words.length)));
  if (name && !isMade) return name;
  return toLatinDigits(translator().translate('Financial-Year-Default-Title', translator().formatDate(endDate)));
}
