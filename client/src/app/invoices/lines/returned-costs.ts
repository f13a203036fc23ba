import { lineAmounts, type PricedLine } from '@common/invoice-arithmetic';
import { currencyPrecision } from '@common/localization/currency-precision';
import { round } from '@common/money';
import { type Invoice, InvoiceOtherCost } from '@core/models/invoice';

/**
 * The freight, additions and deductions of an invoice that is taken back. A return of a part of the goods gives back the
 * same part of them, until somebody types others.
 */
export class ReturnedCosts {
  private readonly net: number;
  private readonly freight: number;
  private readonly others: InvoiceOtherCost[];
  /** What the return was given last: who finds something else there has it from the user. */
  private given: { freight: number; others: string };

  constructor(private readonly invoice: Invoice) {
    this.net = this.netOf(invoice.items ?? []);
    this.freight = invoice.freight;
    this.others = invoice.others ?? [];
    this.given = { freight: this.freight, others: JSON.stringify(this.others) };
  }

  /** Lets the costs follow the lines of the return, unless another invoice is edited by now. */
  follow(invoice: Invoice, items: readonly PricedLine[]): void {
    if (invoice !== this.invoice) return;
    const share = this.net ? Math.min(this.netOf(items) / this.net, 1) : 1;
    const part = (amount: number) => round(amount * share, this.precision);
    if (invoice.freight === this.given.freight) invoice.freight = this.given.freight = part(this.freight);
    if (JSON.stringify(invoice.others) !== this.given.others) return;
    invoice.others = this.others.map((cost) => new InvoiceOtherCost({ ...cost, amount: part(cost.amount) }));
    this.given.others = JSON.stringify(invoice.others);
  }

  private get precision(): number {
    return currencyPrecision(this.invoice.currency);
  }

  private netOf(items: readonly PricedLine[]): number {
    return items.reduce((all, line) => all + lineAmounts(line, this.precision).net, 0);
  }
}
