/*
 * Registers one print call for each invoice type and builds the page that the call answers with. A
 * request's invoice is found by type and id, wrapped in a PrintedInvoice, and then goes either to
 * the roll slip or to the sheet form. The sheet form names its parties, lists the lines in a table
 * and closes with remarks beside the sums. Body and closing are functions, because their layout
 * depends on whether the paper is low and on the width that they get.
 */
import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { lineAmounts } from '../../../common/invoice-arithmetic';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { thermalPaper } from '../../../common/print/paper';
import type { YearContext } from '../../http/calls';
import { abreast, choices, countryAbroad, facts, heading, inWords, party, totals } from '../../print/form-blocks';
import { defineForm, type Form, type FormTable, formTable } from '../../print/forms';
import { beside, given, type Piece, stack, text } from '../../print/pieces';
import { show } from '../../print/printing';
import type { Fact } from '../../print/table';
import { findInvoice, type Invoice, type InvoiceLine } from './invoice';
import { invoiceSlip } from './invoice-slip';
import { type InvoiceOptions, PrintedInvoice } from './printed-invoice';

/**
 * The kind of the invoice and the print options decide the columns. Amount, discount, net amount
 * and tax stand only where isTraded holds, so an untraded invoice shows its unit price and total
 * alone. A false condition takes the place of the column's definition.
 */
function linesTable({ row, options, detailsOf }: PrintedInvoice, isLow: boolean): FormTable {
  const { currency } = row;
  const traded = invoiceKinds[row.invoiceType].isTraded;
  const summed = (amount: (line: InvoiceLine) => number, width: number) => ({ amount, width, sum: true });
  return formTable<InvoiceLine>({
    rows: row.items,
    currency,
    size: 7.5,
    carry: true,
    columns: {
      '#': { width: 9 },
      Code: options.showCode && { code: (line) => line.product?.code, width: 12 },
      Description: { text: (line) => line.description || line.product?.name, below: detailsOf, width: isLow ? 40 : 44 },
      Quantity: { number: (line) => line.quantity, width: 12, sum: !!options.showCount },
      Unit: { text: (line) => line.unit, width: 12 },
      'Unit-Price': { amount: (line) => line.unitPrice, width: 17 },
      Amount: traded && { ...summed((line) => line.amount, 18.5), onlyWide: true },
      Discount: traded && summed((line) => line.discount, 16),
      'After-Discount': traded && {
        // On low paper its title takes one line, for a second one may cost a sheet.
        ...summed((line) => lineAmounts(line, currencyPrecision(currency)).net, isLow ? 22.5 : 18.5),
        onlyWide: true,
      },
      Tax: traded && summed((line) => line.tax, 17),
      'Total-Amount': summed((line) => line.totalAmount, 19.5),
    },
  });
}

const paymentLines =
  ({ payments, row: { currency } }: PrintedInvoice): Piece =>
  (print, width) => {
    const figures = payments.map(({ amount }) => show(print.t, { amount, currency }));
    // The longest figure, measured in the font and size given here, sets one width for the
    // amounts, so that they align under each other. It may take at most 40% of what is left after
    // the date (15) and two gaps of 1.5: at a width of 118 that is 40. With no payments the
    // maximum would be minus infinity, so the caller leaves this piece out then.
    const widest = Math.max(...figures.map((figure) => print.widthOf(figure, 'regular', 8))) + 0.2;
    const lines = payments.map(({ date, way, amount }) =>
      beside(
        [
          [15, text({ date })],
          ['1*', text(way)],
          [Math.min(widest, (width - 18) * 0.4), text({ amount, currency }, { align: 'right' })],
        ],
        1.5,
      ),
    );
    return stack(lines)(print, width);
  };

function invoiceForm(printed: PrintedInvoice): Form {
  const { row, options, terms, payments, context } = printed;
  const { currency, contact } = row;
  const { withCustomer } = invoiceKinds[row.invoiceType];
  const { business } = context;
  const country = contact ? countryAbroad(contact, business) : '';
  // The country of the business is printed only when the contact's country is, so a domestic
  // invoice names neither.
  const own = options.showSellerInfo && {
    ...business,
    name: business.legalName || business.name,
    country: country && business.country,
  };
  const other = contact && { ...contact, name: printed.contactName, country };
  // Where the kind has a customer, the business sells and the contact buys; otherwise they change
  // places. A side that is missing, such as the business without showSellerInfo, drops out of the
  // parties.
  const [seller, buyer] = withCustomer ? [own, other] : [other, own];
  const parties = given([seller && party('Form-Seller', seller), buyer && party('Form-Buyer', buyer)]);
  const { settlement } = printed;
  const remarks = (gap: number, more: Fact[]) =>
    facts(
      [
        ['Amount-In-Words', inWords(row.totalAmount, currency)],
        terms && ['Payment-Method', choices(terms)],
        payments.length && [printed.isPayment ? 'Pay-List' : 'Receive-List', paymentLines(printed)],
        ...more,
        ['Note', row.note],
      ],
      gap,
    );
  const sums = (more: Fact[]) =>
    totals([
      ...printed.parts('After-Discount'),
      [contact ? 'Total-Payable' : 'Total-Amount', { amount: row.totalAmount, currency }, true],
      ...more,
    ]);
  return {
    ...printed.kindOfForm,
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.dateTime }],
      options.showDueDate && ['Due-Date', { date: row.dueDate }],
      row.reference && ['Reference', row.reference],
      // The title of a sale already says that it is a draft.
      row.status === InvoiceStatus.Draft && row.invoiceType !== InvoiceType.Sales && ['Status', { message: 'Draft' }],
    ],
    body: (isLow) => [
      ...(isLow && parties.length > 1 ? [abreast(parties)] : parties),
      heading('Invoice-Items', currency),
      linesTable(printed, isLow),
    ],
    closing: (isLow) => [
      (print, width) => {
        // The first count facts of the settlement stand under the sums and the rest among the
        // remarks, so none is lost or printed twice. The sums get 66 at most: a width of 100 gives
        // them 42.
        const withSums = (count: number) =>
          beside(
            [
              ['1*', remarks(isLow ? 0.7 : 1.6, settlement.slice(count))],
              [Math.min(66, width * 0.42), sums(settlement.slice(0, count))],
            ],
            width > 150 ? 8 : 3,
          )(print, width);
        const all = withSums(settlement.length);
        // On low paper as much of the settlement stands among the remarks as makes both columns lowest.
        const others = isLow ? settlement.map((_, count) => withSums(count)) : [];
        // The search starts from the block with the whole settlement under the sums, and a split
        // replaces it only if it is strictly lower. With three facts, 0, 1 and 2 are tried against
        // 3.
        return others.reduce((lowest, block) => (block.height < lowest.height ? block : lowest), all);
      },
    ],
    signatures: contact ? ['Seller-Signature', 'Buyer-Signature'] : ['Prepared-By', 'Approved-By'],
  };
}

function formOf(context: YearContext, row: Invoice, options: InvoiceOptions) {
  const printed = new PrintedInvoice(context, row, options);
  // The roll serves sales alone; another type of invoice gets the sheet form even when thermal
  // paper is chosen.
  const onRoll = options.paperSize === thermalPaper && row.invoiceType === InvoiceType.Sales;
  return onRoll ? invoiceSlip(printed) : invoiceForm(printed);
}

for (const type of invoiceTypes) {
  const { area } = invoiceKinds[type];
  // The sales area is put in the singular, which gives print/saleInvoice; other areas enter the
  // call's name as they are.
  const name = area === 'sales' ? 'sale' : area;
  defineForm(`print/${name}Invoice`, invoiceKinds[type].rights.print, (context, id, options) =>
    formOf(context, findInvoice(context, type, id), options),
  );
}
