import type { CloudUser } from '@core/models/cloud-user';
import type { FinancialYear } from '@core/models/financial-year';
import { DiscountItem } from '@core/models/discount-item';
import { Invoice } from '@core/models/invoice';
import { recognize } from '@core/random-id';
import { handedSaleKey as key } from '@core/session.service';
import { isLost } from '@core/unheard-saves';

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

/** Whose invoice it is: what it names is closed to others at the same computer, or something else in another business. */
const ownerOf = (user: CloudUser, year: FinancialYear) => `${user.id} ${year.key}`;

/** Other tabs write to the device's storage too, so the tab keeps a copy of its own, which a reload finds again. */
export function handOver(user: CloudUser, year: FinancialYear, { invoice, ...more }: HandOver): void {
  const text = JSON.stringify({ ...invoice, ...more, owner: ownerOf(user, year) });
  localStorage.setItem(key, text);
  sessionStorage.setItem(key, text);
}

/** The invoice that this user has handed over in this year. */
export function handedOver(user: CloudUser, year: FinancialYear): HandOver | null {
  try {
    const own = sessionStorage.getItem(key);
    const {
      rules = [],
      priceList = '',
      unsaved = false,
      owner,
      ...json
    } = JSON.parse((own ?? localStorage.getItem(key))!);
    if (owner !== ownerOf(user, year)) return null;
    const taken = rules.map((rule: object) => new DiscountItem(rule));
    const invoice = new Invoice(json);
    // Its answer may have been lost before a reload: then the server knows the sale. A tab that was duplicated has a copy of
    // the storage, too, and makes a sale of its own.
    if (own && (invoice.id || isLost(json.requestMark))) recognize(invoice);
    return { invoice, rules: taken, priceList, unsaved };
  } catch {
    return null; // Nothing lies there, or something that is no invoice.
  }
}

/** Once it is saved or given up, the invoice is not taken again, nor that of another tab in its place. */
export function endHandOver(): void {
  localStorage.removeItem(key);
  sessionStorage.setItem(key, '');
}
