import type { FinancialYear } from '@core/models/financial-year';
import { DiscountItem } from '@core/models/discount-item';
import { Invoice } from '@core/models/invoice';

const key = 'quick-invoice-temp-invoice';

/** An invoice on its way from the counter to the full editor, with what was chosen there and no invoice holds. */
export interface HandOver {
  invoice: Invoice;
  /** The discount rules that it has taken. */
  rules: readonly DiscountItem[];
  /** The title of the price list in use. */
  priceList: string;
  /** Whether it holds what has not been saved. */
  unsaved: boolean;
}

/** Other tabs write to the device's storage too, so the tab keeps a copy of its own, which a reload finds again. */
export function handOver(year: FinancialYear, { invoice, ...more }: HandOver): void {
  const text = JSON.stringify({ ...invoice, ...more, yearKey: year.key });
  localStorage.setItem(key, text);
  sessionStorage.setItem(key, text);
}

/** The invoice that was handed over in this year: what it names is something else in another business. */
export function handedOver(year: FinancialYear): HandOver | null {
  try {
    const {
      rules = [],
      priceList = '',
      unsaved = false,
      yearKey,
      ...json
    } = JSON.parse((sessionStorage.getItem(key) ?? localStorage.getItem(key))!);
    if (yearKey !== year.key) return null;
    const taken = rules.map((rule: object) => new DiscountItem(rule));
    return { invoice: new Invoice(json), rules: taken, priceList, unsaved };
  } catch {
    return null; // Nothing lies there, or something that is no invoice.
  }
}

/** Once it is saved, the invoice is not taken again, nor that of another tab in its place. */
export function endHandOver(): void {
  localStorage.removeItem(key);
  sessionStorage.setItem(key, '');
}
