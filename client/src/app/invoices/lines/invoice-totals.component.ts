/*
 * Draws the closing figures of an invoice as a list: the quantity, then the rows that lead to the
 * total, then the total itself with the currency's name. The rows between are worked out anew from
 * the two inputs whenever the template reads them, so no state has to be kept in step. Nothing is
 * added up here: the figures are shown as they come in.
 */
import { Component, Input } from '@angular/core';
import { madeText } from '@common/localization/message';
import { CurrencyNamePipe } from '@kit/localization/currency-name.pipe';
import { LocalCurrencyPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import type { LineTotals } from './invoice-lines';

/** Shows the total of an invoice's lines, with all that is added and taken off. */
@Component({
  selector: 'app-invoice-totals',
  imports: [CurrencyNamePipe, LocalCurrencyPipe, LocalNumberPipe, TranslatePipe],
  template: `
    @let money = { currency: invoice.currency };
    <dl>
      <div>
        <dt>{{ 'Quantity' | translate }}</dt>
        <dd class="lg-num">{{ totals.quantity | localNumber }}</dd>
      </div>
      @for (part of parts; track $index) {
        <div>
          <dt class="lg-cut">{{ part.title | translate }}</dt>
          <dd class="lg-num" [class.less]="part.less">{{ part.amount | localCurrency: money }}</dd>
        </div>
      }
      <div class="total">
        <dt>{{ 'Total-Amount' | translate }} ({{ invoice.currency | currencyName }})</dt>
        <dd class="lg-num">{{ totals.total | localCurrency: money }}</dd>
      </div>
    </dl>
  `,
  styles: `
    dl,
    dd {
      margin: 0;
    }
    dl {
      display: grid;
      grid-template-columns: 1fr var(--amount-width, max-content);
      column-gap: 12px;
    }
    div {
      display: grid;
      grid-column: 1 / -1;
      grid-template-columns: subgrid;
      line-height: 23px;
    }
    // An amount that is longer than those of the lines begins before them, and ends with them.
    dd {
      justify-self: right;
    }
    dt {
      color: var(--lg-ink-2);
    }
    .less {
      color: var(--lg-red);
    }
    .total {
      margin-top: 4px;
      padding-top: 4px;
      border-top: 1px solid var(--lg-line-2);
      font-weight: 600;
    }
    .total dt {
      color: var(--lg-ink);
    }
    .total dd {
      font-size: var(--lg-title);
    }
  `,
})
export class InvoiceTotalsComponent {
  /**
   * Gives the currency for all amounts, and the extra entries that get rows of their own. The
   * totals must belong to this same invoice, which isn't checked here.
   */
  @Input({ required: true }) invoice!: Invoice;
  @Input({ required: true }) totals!: LineTotals;

  /**
   * The rows between quantity and total, in order of display. With amount 200, discount 20, tax 18
   * and freight 0 they are Sum 200, Discount 20 and Tax 18. The flag `less` only colours a figure
   * red; it puts no minus before it.
   */
  protected get parts(): { title: Message; amount: number; less?: boolean }[] {
    const { amount, discount, tax, freight, other } = this.totals;
    const all: typeof this.parts = [
      { title: 'Discount', amount: discount, less: true },
      { title: 'Tax', amount: tax },
      { title: 'Freight', amount: freight },
    ];
    // A part of zero gets no row.
    const own = all.filter((part) => part.amount);
    // An invoice may have no list of others. An entry that isn't added counts as taken off.
    const others = (this.invoice.others ?? [])
      .filter((part) => part.amount)
      .map(({ title, amount, add }) => ({ title: madeText(title), amount, less: !add }));
    // The sum is worth a row only where something separates it from the total. It goes by
    // `totals.other` for the extra entries, not by the rows built above.
    const sum: typeof this.parts = own.length || other ? [{ title: 'Sum', amount }] : [];
    return [...sum, ...own, ...others];
  }
}
