import type { FinancialYear } from '@core/models/financial-year';
import { DiscountItem } from '@core/models/discount-item';
import { Invoice } from '@core/models/invoice';

const key = 'quick-invoice-temp-invoice';

/** An invoice on its way from the counter to the full editor, with the discount rules that it has taken. */
export interface HandOver {
  invoice: Invoice;
  rules: readonly DiscountItem[];
  /** Whether it holds what has not been saved. */
  unsaved: boolean;
}

/** Other tabs write to the device's storage too, so the tab keeps a copy of its own, which a reload finds again. */
export function handOver(year: FinancialYear, { invoice, rules, unsaved }: HandOver): void {
  const text = JSON.stringify({ ...invoice, rules, unsaved, yearKey: year.key });
  localStorage.setItem(key, text);
  sessionStorage.setItem(key, text);
}

/** The invoice that was handed over in this year: what it names is something else in another business. */
export function handedOver(year: FinancialYear): HandOver | null {
  try {
    const {
      rules = [],
      unsaved = false,
      yearKey,
      ...json
    } = JSON.parse((sessionStorage.getItem(key) ?? localStorage.getItem(key))!);
    if (yearKey !== year.key) return null;
    return { invoice: new Invoice(json), rules: rules.map((rule: object) => new DiscountItem(rule)), unsaved };
  } catch {
    return null; // Nothing lies there, or something that is no invoice.
  }
}

/** Once it is saved, the invoice is not taken again, nor that of another tab in its place. */
export function endHandOver(): void {
  localStorage.removeItem(key);
  sessionStorage.setItem(key, '');
}
