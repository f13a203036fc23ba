import type { ChargedLine } from '@common/calls/invoices';
import { likeliestFirst } from '@common/invoice-arithmetic';
import { currencyPrecision } from '@common/localization/currency-precision';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { isRate, moneyOf, rateBetween, round, sum } from '@common/money';
import { Invoice } from '@core/models/invoice';
import { notifyWarning } from '@kit/layers/notify';
import { defaultIfEmpty, EMPTY, type Observable } from 'rxjs';
import type { InvoiceItemRow } from './invoice-item-row';
import type { InvoiceLines } from './invoice-lines';
import { comingBack, ReturnedCosts } from './returned-costs';

/** Reads the invoice that is taken back; it answers nothing to who may not see that. */
export type SourceReader = (charge: Pick<ChargedLine, 'returnOf' | 'returnedYear'>) => Observable<Invoice>;

/**
 * Lets goods that somebody enters in a return come back as their contact was charged for them. `read` asks the server; a
 * return that was begun from its invoice knows that itself.
 */
export class ChargedLines {
  /** What the server has told of the products, for a contact and a reference; null until it has answered. */
  private known = new Map<number, ChargedLine[] | null>();
  private terms = '';
  /** The return for which it was told: what one has brought back, the next one can't. */
  private invoice: Invoice | null = null;
  /** For whom, by which reference and in which money the return was opened. While that holds, stored lines stay as they are. */
  private openedAs = '';
  private isAsOpened = true;
  /** What each line was given last, with the currency in which it counts. */
  private readonly given = new WeakMap<InvoiceItemRow, string>();
  /** The one invoice that the reference names, by which its last goods are settled. */
  private source: Invoice | null = null;

  constructor(
    private readonly read: (invoice: Invoice, productIds: number[]) => Observable<ChargedLine[]>,
    private readonly readSource: SourceReader = () => EMPTY,
  ) {}

  /** Asks about new goods, or about all once the return is for somebody else. `changed` hears that lines have changed. */
  follow(lines: InvoiceLines, changed: () => void): void {
    const { invoice } = lines;
    const { contact, reference, currency, currencyRate } = invoice;
    // Without a rate nobody knows what the charges are worth here.
    if (!contact || !isRate(currencyRate)) return;
    const terms = JSON.stringify([contact.id, reference]);
    const openedAs = terms + moneyOf(currency);
    if (invoice !== this.invoice) this.openedAs = openedAs;
    this.isAsOpened = openedAs === this.openedAs;
    if (terms !== this.terms || invoice !== this.invoice) {
      Object.assign(this, { terms, invoice, known: new Map(), source: null });
      lines.leaveNamed();
    }
    const { known } = this;
    const open = lines.editedRows.filter((row) => this.takesCharge(row, lines) || row.isRecounted);
    const asked = [...new Set(open.map(({ product }) => product!.id))].filter((id) => !known.has(id));
    if (!asked.length) return this.give(lines, changed);
    for (const id of asked) known.set(id, null);
    const next = (found: ChargedLine[]) => {
      for (const id of asked) {
        known.set(
          id,
          found.filter(({ productId }) => productId === id),
        );
      }
      if (known !== this.known) return;
      this.settle(lines, changed);
      this.give(lines, changed);
    };
    // They are asked about anew with the next change, and a save waits for that.
    this.read(invoice, asked).subscribe({ next, error: () => asked.forEach((id) => known.delete(id)) });
  }

  private takesCharge(row: InvoiceItemRow, lines: InvoiceLines): boolean {
    return lines.takesCharge(row) && !(this.isAsOpened && row.isStored);
  }

  /** Lets the last goods of the invoice that the reference names take what rounding has left of it, as if it began there. */
  private settle(lines: InvoiceLines, changed: () => void): void {
    const { known, invoice } = this;
    const charges = [...known.values()].flatMap((charged) => charged ?? []).filter(({ returnOf }) => returnOf);
    const [named, other] = new Set(charges.map(({ returnOf }) => returnOf));
    if (lines.returnedCosts || (named && named === this.source?.id && !other)) return;
    this.source = null;
    lines.leaveNamed();
    if (!named || other) return;
    // Who may not see it knows what it has charged for these goods.
    const goods = new Map(lines.filled.map(({ product }) => [product!.id, product]));
    const items = charges.map((charge) => ({ ...charge, product: goods.get(charge.productId) }));
    const asCharged = new Invoice({ currency: charges[0].currency, items });
    this.readSource(charges[0])
      .pipe(defaultIfEmpty(asCharged))
      .subscribe((source) => {
        if (known !== this.known) return;
        this.source = source;
        lines.named = new ReturnedCosts(source, invoice!);
        lines.calcTotals();
        changed();
      });
  }

  /** Gives each line the price at which its pieces were bought: other lines have brought back what was bought before. */
  private give(lines: InvoiceLines, changed: () => void): void {
    const { currency, currencyRate } = lines.invoice;
    const rateOf = (one: ChargedLine) => rateBetween(one.currency, one.currencyRate, currency, currencyRate);
    const priceOf = (one: ChargedLine) => (one.totalAmount / one.quantity) * one.unitFactor * rateOf(one);
    const left = new Map([...this.known].map(([id, charged]) => [id, charged && copyOf(charged)]));
    // A copy that is edited may yet take the place of its line.
    const leftFor = (row: InvoiceItemRow) => {
      const charged = left.get(row.product!.id);
      return charged && !lines.items.includes(row) ? copyOf(charged) : charged;
    };
    let isChanged = false;
    for (const row of lines.editedRows.filter((one) => !one.isEmpty() && !this.takesCharge(one, lines))) {
      const { mainQuantity, storedWithDiscount } = row;
      const charged = leftFor(row) ?? [];
      const freeBefore = freePartOf(takeFrom(copyOf(charged), storedWithDiscount), storedWithDiscount);
      if (freeBefore) {
        const free = freePartOf(takeFrom(charged, mainQuantity), mainQuantity);
        if (row.followFree(freeBefore, free)) isChanged = true;
        continue;
      }
      // A price that somebody has typed says which pieces he means.
      takeFrom(likeliestFirst(charged, row.totalAmount / mainQuantity, priceOf), mainQuantity);
    }
    const atSeveralPrices = new Set<string>();
    for (const row of lines.editedRows.filter((one) => this.takesCharge(one, lines))) {
      const { mainQuantity } = row;
      const product = row.product!;
      const charged = leftFor(row);
      if (!charged) continue;
      const at = takeFrom(charged, mainQuantity);
      // Free pieces beside others are taken off as a discount.
      const freePart = freePartOf(at, mainQuantity);
      const paid = at.filter(isPaid);
      const prices = (paid.length ? paid : at).map((one) => ({ ...one, pieces: 0 }));
      const terms = [this.terms, currency, currencyRate, lines.priceList];
      const given = JSON.stringify([...terms, product.id, row.unit, prices, freePart]);
      if (this.given.get(row) === given) continue;
      this.given.set(row, given);
      isChanged = true;
      // No more is given back than was paid.
      const [cheapest] = prices.toSorted((one, other) => priceOf(one) - priceOf(other));
      const sold = cheapest && (freePart ? withFree(cheapest, mainQuantity, freePart) : cheapest);
      row.comeBackAs(sold ? comingBack(sold, product, sold.currency, rateOf(sold)) : null);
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

const copyOf = (charged: ChargedLine[]) => charged.map((one) => ({ ...one }));
const isPaid = ({ totalAmount }: ChargedLine) => totalAmount > 0;

/** The part of so many pieces that was free beside others. Where none was paid for, they have no price. */
function freePartOf(at: ChargedLine[], pieces: number): number {
  const free = at.reduce((all, one) => all + (isPaid(one) ? 0 : one.pieces), 0);
  return free && at.some(isPaid) ? free / pieces : 0;
}

/** The charge for so much of a product, of which a part was free. */
function withFree(charge: ChargedLine, mainQuantity: number, part: number): ChargedLine {
  const precision = currencyPrecision(charge.currency);
  const quantity = mainQuantity * charge.unitFactor;
  const scaled = (figure: number) => (figure / charge.quantity) * quantity;
  const amount = round(scaled(charge.amount), precision);
  const net = round(scaled(charge.amount - charge.discount) * (1 - part), precision);
  const tax = round(scaled(charge.tax) * (1 - part), precision);
  return { ...charge, quantity, amount, discountFormula: '', discount: sum([amount, -net], precision), tax };
}

/** Takes so many pieces off those of a product's charges, the first ones first, and tells of which with how many each. */
function takeFrom(charged: ChargedLine[], pieces: number): ChargedLine[] {
  const found = charged.flatMap((one) => {
    const taken = Math.min(one.pieces, pieces);
    one.pieces -= taken;
    pieces -= taken;
    return taken > 0.00005 ? { ...one, pieces: taken } : [];
  });
  return found.length ? found : charged.slice(-1);
}
