import { lineAmounts, type PricedLine } from '@common/invoice-arithmetic';
import { currencyPrecision } from '@common/localization/currency-precision';
import { round } from '@common/money';
import { type Invoice, InvoiceOtherCost } from '@core/models/invoice';

type Costs = Pick<Invoice, 'freight' | 'others'>;

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * The freight, additions and deductions of an invoice that is taken back. A return of a part of the goods gives back the
 * same part of them, until somebody types others.
 */
export class ReturnedCosts {
  private readonly whole: Costs;
  private readonly net: number;
  /** What belongs to the lines as they were last: who finds something else in the return has it from the user. */
  private given: Costs;

  /** A new return is made of the `source` itself. */
  constructor(
    source: Invoice,
    private readonly invoice = source,
  ) {
    this.whole = { freight: source.freight, others: source.others };
    this.net = this.netOf(source.items ?? []);
    this.given = this.partFor(invoice.items ?? []);
  }

  /** Lets the costs follow the lines of the return, unless another invoice is edited by now. */
  follow(invoice: Invoice, items: readonly PricedLine[]): void {
    if (invoice !== this.invoice) return;
    const { given } = this;
    const part = this.partFor(items);
    if (invoice.freight === given.freight) invoice.freight = given.freight = part.freight;
    if (isSame(invoice.others, given.others)) invoice.others = given.others = part.others;
  }

  private partFor(items: readonly PricedLine[]): Costs {
    const { freight, others } = this.whole;
    const share = this.net ? Math.min(this.netOf(items) / this.net, 1) : 1;
    const part = (amount: number) => round(amount * share, this.precision);
    return {
      freight: part(freight),
      others: (others ?? []).map((cost) => new InvoiceOtherCost({ ...cost, amount: part(cost.amount) })),
    };
  }

  private get precision(): number {
    return currencyPrecision(this.invoice.currency);
  }

  private netOf(items: readonly PricedLine[]): number {
    return items.reduce((all, line) => all + lineAmounts(line, this.precision).net, 0);
  }
}
