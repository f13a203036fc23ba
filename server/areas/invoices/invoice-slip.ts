/*
 * Lays out a sale as one narrow column for a roll of thermal paper. Texts that need a caption or a
 * number inside a sentence are translated here, while other values are handed on as messages,
 * dates or amounts for the print to show. The pieces are stacked from top to bottom in reading
 * order: business, sale and buyer, lines, sums, payments and settlement, then the note and the
 * time of printing. A piece whose condition fails leaves a falsy entry in the stack.
 */
import { currencyName } from '../../../common/localization/currency-name';
import { isolated, persianLetter } from '../../../common/localization/grouped-figures';
import { sum } from '../../../common/money';
import { choices, inWords, totals } from '../../print/form-blocks';
import type { Slip } from '../../print/forms';
import { beside, given, logo, padded, type Piece, rule, stack, text, type TextStyle } from '../../print/pieces';
import { show, translatorOf } from '../../print/printing';
import type { Fact } from '../../print/table';
import type { Value } from '../../print/values';
import { clock } from '../../store/clock';
import type { PrintedInvoice } from './printed-invoice';

const plain: TextStyle = { size: 8.5 };
const bold: TextStyle = { ...plain, font: 'bold' };
const centered: TextStyle = { align: 'center' };

/** The columns of the roll: quantity, price and amount. All sums stand under the last. */
const columns = (first: Value, price: Value, amount: Value, style = plain): Piece =>
  beside(
    [
      ['1*', text(first, style)],
      price !== null && [21, text(price, { ...style, align: 'right' })],
      [23, text(amount, { ...style, align: 'right' })],
    ],
    1,
  );

/**
 * A null price takes its column away, so the caption gains that width while the amount stays under
 * those of the lines.
 */
const figure = ([message, value]: Fact) => columns({ message }, null, value);

/**
 * The style applies to the start alone; the end stays plain, so a bold title has a date in regular
 * type beside it.
 */
const ends = (start: Value, end: Value, style = plain): Piece =>
  beside(
    [
      ['1*', text(start, style)],
      [20, text(end, { ...plain, align: 'end' })],
    ],
    1,
  );

/** A sale on a roll of thermal paper, in black alone. */
export function invoiceSlip(printed: PrintedInvoice): Slip {
  const { row, options, terms, context } = printed;
  const { currency, items } = row;
  const { business } = context;
  const t = translatorOf(context);
  // A Latin name behind a Persian caption keeps the signs at its end.
  const labeled = (caption: Message, value: string) =>
    value && text(`${t.translate(caption)}: ${isolated(value, persianLetter.test(value))}`, plain);
  // Each line becomes up to four pieces, which flatMap puts into one flat list for the stack. The
  // first line has no dashed rule, because a full rule already stands above it.
  const lines = items.flatMap((line, place) => {
    const details = printed.detailsOf(line);
    // Whatever is missing is dropped before the joining, so no dash is left over: a code A1 and
    // the name Nails give "A1 - Nails", the name alone gives "Nails". A description on the line
    // goes before the product's name.
    const name = given([options.showCode && line.product?.code, line.description || line.product?.name]).join(' - ');
    const quantity = `${t.formatNumber(line.quantity)} ${line.unit}`;
    return [
      place > 0 && rule('dashed'),
      text(name, bold),
      details && text(details, { size: 7.5 }),
      columns(quantity, { amount: line.unitPrice, currency }, { amount: line.amount, currency }),
    ];
  });
  // The quantities are added as they stand, whatever their units: 2 boxes and 3 pieces count as 5.
  const count = sum(
    items.map(({ quantity }) => quantity),
    4,
  );
  // Read once, so that the printed date and time belong to the same moment, even around midnight.
  const now = clock.now();

  return {
    ...printed.kindOfForm,
    slip: (title) =>
      stack([
        logo(),
        text(business.name, { ...centered, font: 'bold', size: 10.5 }),
        options.showSellerInfo && business.address && text(business.address, centered),
        options.showSellerInfo && business.phone && text({ code: business.phone }, centered),
        rule(),
        ends(`${t.translate(title)} ${row.number}`, { date: row.dateTime }, bold),
        labeled('Buyer', printed.contactName),
        labeled('Reference', row.reference),
        options.showDueDate && ends({ message: 'Due-Date' }, { date: row.dueDate }),
        rule(),
        columns(
          { message: 'Quantity' },
          { message: 'Unit-Price' },
          `${t.translate('Amount')} (${currencyName(t, currency)})`,
          {
            font: 'bold',
            size: 7.5,
          },
        ),
        rule(),
        ...lines,
        rule(),
        options.showCount && figure(['Quantity', { number: count }]),
        ...printed.parts('Sum').map(figure),
        padded(totals([['Total-Payable', { amount: row.totalAmount, currency }, true]], null), 0, 1),
        inWords(row.totalAmount, currency, centered),
        terms && padded(choices(terms), 0, 1),
        ...printed.payments.map(({ way, amount }) => columns(way, null, { amount, currency })),
        ...printed.settlement.map(figure),
        labeled('Note', row.note),
        rule(),
        options.showDateTime &&
          text(t.translate('Printed-At', show(t, { date: now }), t.formatDate(now, 'shortTime')), {
            ...centered,
            size: 7.5,
          }),
      ]),
  };
}
