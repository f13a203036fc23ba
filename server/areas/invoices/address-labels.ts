/*
 * Answers `print/addressLabel` with a PDF that holds a label for each sales invoice found among
 * the chosen ids. The rows are put back into the order of the ids, `label` turns each into a tree
 * of pieces, and the trees go to `labelsPdf` with the setting. A piece is a function of the print
 * and a width, so text direction and box sizes are settled only when it is drawn.
 */
import { addressLine } from '../../../common/address-line';
import type { Body } from '../../../common/calls/described';
import { InvoiceType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { provinceName } from '../../../common/provinces';
import { yearQuery } from '../../http/calls';
import { listRows } from '../../print/define-table';
import { countryAbroad, type Party } from '../../print/form-blocks';
import { labelsPdf } from '../../print/labels';
import {
  beside,
  boxed,
  given,
  type Maybe,
  padded,
  type Piece,
  rule,
  stack,
  text,
  type Width,
} from '../../print/pieces';
import { type Invoice, invoice } from './invoice';

const labeled = (message: Message, content: Piece): Piece =>
  beside(
    [
      [15, text({ message }, { size: 7.5, wholeWords: true })],
      ['1*', content],
    ],
    1,
  );

/**
 * Gives back a piece instead of calling `text` at once, because `addressLine` needs `print.rtl`,
 * which isn't known until the label is drawn.
 */
const addressOf =
  ({ country, state, city, address }: Omit<Party, 'name'>, size: number): Piece =>
  (print, width) =>
    text(addressLine(print.rtl, country, provinceName(state), city, address), { size })(print, width);

/**
 * The ten digits of the postal code stand in boxes, from left to right in every language, as the post office reads
 * them.
 */
const postalCode =
  (code: string): Piece =>
  (print, width) => {
    // Boxes are for exactly ten digits. Any other code, such as 12345-6789 with its dash, is
    // printed as plain bold text.
    if (!/^\d{10}$/.test(code)) return text({ code }, { font: 'bold', size: 10 })(print, width);
    const digits = print.rtl ? [...code].reverse() : [...code];
    const box = (digit: string) => boxed(padded(text(digit, { font: 'bold', size: 10, align: 'center' }), 0, 0.4));
    // A tenth of the width at most, so ten boxes always fit: at a width of 50 each gets 5, at 80
    // each gets 6 and 20 stay free.
    return beside(digits.map((digit): [Width, Piece] => [Math.min(6, width / 10), box(digit)]))(print, width);
  };

function label(
  business: Party & { country: string },
  row: Invoice,
  look: Body<'print/addressLabel'>['setting'],
): Piece {
  const contact = row.contact!;
  const phones = given([contact.mobile, contact.phone]).join(' / ');
  // Entries without a value stay in the list as falsy ones, which `Maybe` allows. The sender's
  // country is blanked, while the receiver's is whatever `countryAbroad` gives.
  const sender: Maybe<Piece>[] = [
    labeled('Label-Sender', stack([text(business.name, { font: 'bold' }), addressOf({ ...business, country: '' }, 8)])),
    business.postalCode && labeled('Postal-Code', text({ code: business.postalCode })),
    business.phone && labeled('Phone', text({ code: business.phone })),
  ];
  const country = countryAbroad(contact, business);
  const name = text(row.contactTitle || contact.displayName, { font: 'bold', size: 11 });
  const receiver: Maybe<Piece>[] = [
    labeled('Label-Receiver', stack([name, addressOf({ ...contact, country }, 10)])),
    contact.postalCode && labeled('Postal-Code', postalCode(contact.postalCode)),
    phones && labeled('Phone', text({ code: phones }, { font: 'bold', size: 9 })),
  ];
  // The rule parts sender from receiver, so it is drawn only when both are.
  const parts = [
    look.drawSender && stack(sender),
    look.drawSender && look.drawReceiver && rule(),
    look.drawReceiver && stack(receiver, 1),
    look.drawInvoiceNumber && labeled('Invoice', text({ code: row.number }, { font: 'bold' })),
  ];
  return padded(stack(parts, 0.6), 1.5, 0);
}

yearQuery('print/addressLabel', Permission.SaleInvoice_Print, (context, body) => {
  const rows = body.idList.length ? listRows(invoice, context, body, ['invoiceType', '=', InvoiceType.Sales]) : [];
  // The labels lie like the invoices that were printed of the same choice.
  const places = new Map(body.idList.map((id, place) => [id, place]));
  // Ids 7, 3 give 7 the place 0 and 3 the place 1, so invoice 7 comes first. An id that was sent
  // twice counts at its last place.
  rows.sort((one, other) => places.get(one.id)! - places.get(other.id)!);
  const labels = rows.map((row) => ({ label: label(context.business, row, body.setting) }));
  return labelsPdf(context, 'Print-Address', body.setting, labels);
});
