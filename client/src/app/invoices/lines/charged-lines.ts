import type { ChargedLine } from '@common/calls/invoices';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { rateBetween } from '@common/money';
import type { Invoice } from '@core/models/invoice';
import { notifyWarning } from '@kit/layers/notify';
import type { Observable } from 'rxjs';
import type { InvoiceItemRow } from './invoice-item-row';
import type { InvoiceLines } from './invoice-lines';
import { comingBack } from './returned-costs';

/**
 * Lets goods that somebody enters in a return come back as their contact was charged for them. `read` asks the server; a
 * return that was begun from its invoice knows that itself.
 */
export class ChargedLines {
  /** What the server has told of the products, for a contact and a reference; null until it has answered. */
  private known = new Map<number, ChargedLine[] | null>();
  private terms = '';
  /** What each line was given last, with the currency in which it counts. */
  private readonly given = new WeakMap<InvoiceItemRow, string>();

  constructor(private readonly read: (invoice: Invoice, productIds: number[]) => Observable<ChargedLine[]>) {}

  /** Asks about new goods, or about all once the return is for somebody else. `changed` hears that lines have changed. */
  follow(lines: InvoiceLines, changed: () => void): void {
    const { contact, reference } = lines.invoice;
    if (lines.returnedCosts || !contact) return;
    const terms = JSON.stringify([contact.id, reference]);
    if (terms !== this.terms) Object.assign(this, { terms, known: new Map() });
    const { known } = this;
    const open = lines.editedRows.filter((row) => row.hasGivenTerms);
    const asked = [...new Set(open.map(({ product }) => product!.id))].filter((id) => !known.has(id));
    if (!asked.length) return this.give(lines, changed);
    for (const id of asked) known.set(id, null);
    this.read(lines.invoice, asked).subscribe((found) => {
      for (const id of asked) {
        known.set(
          id,
          found.filter(({ productId }) => productId === id),
        );
      }
      if (known === this.known) this.give(lines, changed);
    });
  }

  /** Gives each line the price at which its pieces were bought: those of the lines above it have come back already. */
  private give(lines: InvoiceLines, changed: () => void): void {
    const { currency, currencyRate } = lines.invoice;
    const before = new Map<number, number>();
    const atSeveralPrices = new Set<string>();
    let isChanged = false;
    for (const row of lines.editedRows) {
      const { product, mainQuantity } = row;
      const charged = product && this.known.get(product.id);
      if (!charged) continue;
      const start = before.get(product.id) ?? 0;
      if (lines.items.includes(row)) before.set(product.id, start + mainQuantity);
      const at = chargedFor(charged, start, start + mainQuantity);
      const given = JSON.stringify([this.terms, product.id, currency, currencyRate, at]);
      if (!row.hasGivenTerms || this.given.get(row) === given) continue;
      this.given.set(row, given);
      isChanged = true;
      const rateOf = (one: ChargedLine) => rateBetween(one.currency, one.currencyRate, currency, currencyRate);
      const priceOf = (one: ChargedLine) => (one.totalAmount / one.quantity) * one.unitFactor * rateOf(one);
      // No more is given back than was paid.
      const [cheapest] = at.toSorted((one, other) => priceOf(one) - priceOf(other));
      row.comeBackAs(cheapest ? comingBack(cheapest, product, cheapest.currency, rateOf(cheapest)) : null);
      if (at.length > 1) atSeveralPrices.add(product.displayName);
    }
    if (!isChanged) return;
    const t = translator();
    const names = t.listed([...atSeveralPrices], 5);
    if (names) notifyWarning(madeText(t.translate('Charged-At-Other-Prices', names)), 8000);
    lines.calcTotals();
    changed();
  }
}

/** Those of a product's charges, the latest first, by which the pieces from `start` to `end` were bought. */
function chargedFor(charged: ChargedLine[], start: number, end: number): ChargedLine[] {
  let from = 0;
  const found = charged.filter(({ pieces }) => {
    from += pieces;
    return from > start + 0.00005 && from - pieces < end - 0.00005;
  });
  return found.length ? found : charged.slice(-1);
}
