import { DiscountItem } from '@core/models/discount-item';
import { Invoice } from '@core/models/invoice';

const key = 'quick-invoice-temp-invoice';

/** An invoice on its way from the counter to the full editor, with the discount rules that it has taken. */
export interface HandOver {
  invoice: Invoice;
  rules: readonly DiscountItem[];
}

export function handOver({ invoice, rules }: HandOver): void {
  localStorage.setItem(key, JSON.stringify({ ...invoice, rules }));
}

export function handedOver(): HandOver | null {
  try {
    const { rules = [], ...json } = JSON.parse(localStorage.getItem(key)!);
    return { invoice: new Invoice(json), rules: rules.map((rule: object) => new DiscountItem(rule)) };
  } catch {
    return null; // Nothing lies there, or something that is no invoice.
  }
}
