import type { ChargedLine } from '@common/calls/invoices';
import { rateBetween } from '@common/money';
import type { Invoice } from '@core/models/invoice';
import type { Observable } from 'rxjs';
import type { InvoiceItemRow } from './invoice-item-row';
import type { InvoiceLines } from './invoice-lines';
import { comingBack } from './returned-costs';

/**
 * Lets goods that somebody enters in a return come back as their contact was charged for them. `read` asks the server; a
 * return that was begun from its invoice knows that itself.
 */
export class ChargedLines {
  /** The lines that have been asked about, each with the terms that the return had then. */
  private readonly asked = new WeakMap<InvoiceItemRow, string>();

  constructor(private readonly read: (invoice: Invoice, productIds: number[]) => Observable<ChargedLine[]>) {}

  /** Looks for lines with other goods, or all of them once the return is for somebody else. `changed` hears of the answer. */
  follow(lines: InvoiceLines, changed: () => void): void {
    const { invoice, returnedCosts, beingEdited } = lines;
    const { contact, reference, currency, currencyRate } = invoice;
    if (returnedCosts || !contact) return;
    const termsOf = ({ product }: InvoiceItemRow) =>
      JSON.stringify([contact.id, reference, currency, currencyRate, product?.id]);
    const isNew = (row: InvoiceItemRow) => row.hasGivenTerms && this.asked.get(row) !== termsOf(row);
    const rows = [...lines.items, ...(beingEdited ? [beingEdited] : [])].filter(isNew);
    if (!rows.length) return;
    for (const row of rows) this.asked.set(row, termsOf(row));
    this.read(invoice, [...new Set(rows.map(({ product }) => product!.id))]).subscribe((found) => {
      for (const row of rows) {
        // Other goods may stand there by now, or a price that somebody has typed.
        if (!row.hasGivenTerms || this.asked.get(row) !== termsOf(row)) continue;
        const sold = found.find(({ productId }) => productId === row.product!.id);
        const rate = sold && rateBetween(sold.currency, sold.currencyRate, currency, currencyRate);
        row.comeBackAs(sold ? comingBack(sold, row.product!, sold.currency, rate!) : null);
      }
      lines.calcTotals();
      changed();
    });
  }
}
