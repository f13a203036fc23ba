import { Invoice } from '@core/models/invoice';

const key = 'quick-invoice-temp-invoice';

/** An invoice on its way from the counter to the full editor, with the discount rules that it has yet to report. */
export interface HandOver {
  invoice: Invoice;
  discountIds: number[];
}

export function handOver({ invoice, discountIds }: HandOver): void {
  localStorage.setItem(key, JSON.stringify({ ...invoice, discountIds }));
}

export function handedOver(): HandOver | null {
  try {
    const { discountIds = [], ...json } = JSON.parse(localStorage.getItem(key)!);
    return { invoice: new Invoice(json), discountIds };
  } catch {
    return null; // nothing lies there, or what is no invoice
  }
}
