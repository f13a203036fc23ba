import type { Body } from '../../../common/calls/described';
import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceKinds, leftTitle } from '../../../common/invoice-kinds';
import { currencyName } from '../../../common/localization/currency-name';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { isolated, persianLetter } from '../../../common/localization/grouped-figures';
import { madeText } from '../../../common/localization/message';
import type { Translator } from '../../../common/localization/translator';
import { sum } from '../../../common/money';
import type { YearContext } from '../../http/calls';
import { toldBalance } from '../../ledger/owed';
import type { Form } from '../../print/forms';
import { given } from '../../print/pieces';
import { show, translatorOf } from '../../print/printing';
import type { Fact } from '../../print/table';
import { receiptsOfInvoice } from '../treasury/receipt';
import { wayOf } from '../treasury/receipt-print';
import { type Invoice, type InvoiceLine, paidOf } from './invoice';

/**
 * What stands in the boxes "cash" and "credit": nothing, so that a pen can tick them, or one tick; or there are no
 * boxes.
 */
enum PaymentMethod {
  Visible,
  Cash,
  Credit,
  Hidden,
}

export type InvoiceOptions = Partial<Body<'print/saleInvoice'>>;

/**
 * The content of a printed invoice under the chosen options. The sheet, the roll and the spreadsheet all take it from
 * here.
 */
export class PrintedInvoice {
  readonly isPayment: boolean;
  /** Each transaction by which the invoice was paid. */
  readonly payments: { date: string | null; way: string; amount: number }[];
  private readonly t: Translator;

  constructor(
    readonly context: YearContext,
    readonly row: Invoice,
    readonly options: InvoiceOptions = {},
  ) {
    this.t = translatorOf(context);
    this.isPayment = invoiceKinds[row.invoiceType].isPayment;
    this.payments = (options.showReceipt ? receiptsOfInvoice(context, row) : []).flatMap(({ dateTime, transactions }) =>
      transactions.map((transaction) => {
        const { check, reference, amount } = transaction;
        const due = check && `${this.t.translate('Due-Date')} ${show(this.t, { date: check.date })}`;
        const way = check
          ? [`${this.t.translate('Bank-Check')} ${check.number}`, due]
          : [wayOf(transaction), reference && `${this.t.translate('Reference')} ${reference}`];
        return { date: dateTime, way: this.listed(way), amount };
      }),
    );
  }

  /** The title and settings of the business's print settings are meant for its own sales only. */
  get kindOfForm(): Pick<Form, 'settings' | 'title'> {
    const { invoiceType, status } = this.row;
    const { title } = invoiceKinds[invoiceType];
    if (invoiceType !== InvoiceType.Sales) return { title };
    return status === InvoiceStatus.Draft
      ? { settings: 'draftInvoice', title: 'Draft-Invoice' }
      : { settings: 'invoice', title };
  }

  get contactName(): string {
    return this.row.contactTitle || (this.row.contact?.displayName ?? '');
  }

  get terms(): [caption: Message, ticked: boolean][] | null {
    const method = this.options.paymentMethod ?? PaymentMethod.Hidden;
    if (method === PaymentMethod.Hidden || !invoiceKinds[this.row.invoiceType].isTraded) return null;
    return [
      ['Cash-Payment', method === PaymentMethod.Cash],
      ['Credit-Payment', method === PaymentMethod.Credit],
    ];
  }

  /**
   * What else is to be said of a line below its description: its product, and the serial numbers that stand nowhere
   * else.
   */
  readonly detailsOf = ({ description, product, serialNumbers }: InvoiceLine): string => {
    const written = new Set(`${description} ${this.row.note}`.split(/[\s,،]+/));
    const serials = serialNumbers.filter((serial) => !written.has(serial));
    const name = description && product && !description.includes(product.name) && product.name;
    return given([name, serials.join(', ')]).join('\n');
  };

  /**
   * The amounts that lead from the gross sum, or from the sum after discounts, to the total; none if that is the total
   * already.
   */
  parts(from: 'Sum' | 'After-Discount'): Fact[] {
    const { amount, discount, tax, freight, others, currency } = this.row;
    const gross = from === 'Sum';
    const changes: [Message, number][] = [
      ['Discount', gross ? discount : 0],
      ['Tax', tax],
      ['Freight', freight],
      ...others.map(({ title, amount, add }): [Message, number] => [madeText(title), add ? amount : -amount]),
    ];
    const made = changes.filter(([, change]) => change);
    const start: [Message, number] = [
      discount ? from : 'Sum',
      gross ? amount : sum([amount, -discount], currencyPrecision(currency)),
    ];
    return (made.length ? [start, ...made] : []).map(([caption, figure]) => [caption, { amount: figure, currency }]);
  }

  /** How much was paid, how much is left, and what the contact's balance is. */
  get settlement(): Fact[] {
    const { context, row, options, t } = this;
    const { currency, contact } = row;
    const lines: Fact[] = [];
    if (options.showReceipt) {
      lines.push(['Paid', { amount: paidOf(row), currency }]);
      if (row.byInstallments) lines.push(['By-Installments', { amount: row.byInstallments, currency }]);
      const onAccount = row.onAccount || row.paidSince;
      const rest = sum([row.remaining, -row.paidSince], currencyPrecision(currency));
      if (onAccount) lines.push(['On-Contact-Account', { amount: onAccount, currency }]);
      lines.push(['Rest-Of-Invoice', { amount: rest, currency }]);
      if (row.toPay < rest) lines.push([leftTitle(row.invoiceType), { amount: row.toPay, currency }]);
    }
    const showsBalance = options.showContactBalance && contact;
    const balance = showsBalance ? toldBalance(context, contact.id) : null;
    if (balance !== null) {
      const side = balance && t.translate(balance > 0 ? 'Debit' : 'Credit');
      const about = this.listed([side, currency !== t.currency && currencyName(t, t.currency)]);
      lines.push([
        madeText(`${t.translate('Account-Balance')}${about && ` (${about})`}`),
        { amount: Math.abs(balance) },
      ]);
    }
    return lines;
  }

  /** Puts parts side by side. The digits of one in Persian would draw those of the next into their direction. */
  private listed(parts: Parameters<typeof given<string>>[0]): string {
    const isPersian = this.context.language === 'fa';
    const apart = (part: string) => (!isPersian && persianLetter.test(part) ? isolated(part, true) : part);
    return given(parts)
      .map(apart)
      .join(isPersian ? '، ' : ', ');
  }
}
