import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { sum } from '../../../common/money';
import { type CallOptions, yearAction, yearRead } from '../../http/calls';
import { publicAddress } from '../../http/own-address';
import { notAllowed, refuse } from '../../http/refusal';
import { smsSetting } from '../../kinds/settings';
import { dateOf, translatorOf } from '../../print/printing';
import { inClosedYear } from '../../records/define-record';
import { bookTables } from '../../store/book';
import { findPublicLink } from '../../store/public-links';
import { isKeyOf, lastingKey, mailLink } from '../masterdata/contact-link';
import {
  businessPlaceholders,
  contactPlaceholders,
  fillPlaceholders,
  money,
  type Placeholders,
  type Sender,
} from '../sms/placeholders';
import { findInvoice, type Invoice, invoice, owedOf } from './invoice';

/** The keys of the invoices' permanent links, so that an invoice is sent with the same one each time. */
bookTables(`
  CREATE TABLE IF NOT EXISTS invoiceLink (
    invoiceId INTEGER NOT NULL REFERENCES invoice (id) ON DELETE CASCADE, enablePayment INTEGER NOT NULL,
    key TEXT NOT NULL UNIQUE, PRIMARY KEY (invoiceId, enablePayment)
  ) STRICT, WITHOUT ROWID;
`);

/** The key by which an invoice's contact sees it, and may pay it. */
function linkKey(context: Sender, row: Invoice, enablePayment: boolean): string {
  const { db } = context;
  const sql = 'SELECT key FROM invoiceLink WHERE invoiceId = ? AND enablePayment = ?';
  const kept = db.get<{ key: string }>(sql, row.id, Number(enablePayment))?.key;
  const place = { yearNumber: row.year, contactId: row.contact!.id };
  return lastingKey(context, kept, { kind: 'invoice', ...place, invoiceId: row.id, enablePayment }, (key) =>
    db.run('INSERT OR REPLACE INTO invoiceLink VALUES (?, ?, ?)', row.id, Number(enablePayment), key),
  );
}

/** The invoice that a key opens. Links of older versions don't name it: only the business's own file knows theirs. */
export function linkedInvoice({ accounts, db }: Pick<Sender, 'accounts' | 'db'>, key: string) {
  const sql = 'SELECT invoiceId, enablePayment FROM invoiceLink WHERE key = ?';
  const link = findPublicLink(accounts, key);
  const { invoiceId, enablePayment } = link?.invoiceId ? link : (db.get<Record<string, number>>(sql, key) ?? {});
  return invoiceId ? { invoiceId, enablePayment: !!enablePayment } : null;
}

/** Who opens a link sees the invoice as it is by then, so nobody is asked whether it has changed. */
const linking: CallOptions = { ...inClosedYear, loggedAs: () => [] };

for (const type of invoiceTypes) {
  const { area, isTraded } = invoiceKinds[type];
  const view = invoiceKinds[type].rights.view;
  if (isTraded) {
    yearAction(
      `${area}/getPermanentLinkKey`,
      view,
      // The address is left empty: the client builds it, for it knows where its pages are.
      (context, { id, enablePayment }) => ({
        url: '',
        link: linkKey(context, findInvoice(context, type, id), enablePayment),
      }),
      linking,
    );
  }
  yearAction(
    `${area}/sendInvoiceViaEmail`,
    view,
    (context, mail) => {
      const row = findInvoice(context, type, mail.id);
      const key = mail.link.split('/').at(-1)!;
      const opensIt = linkedInvoice(context, key)?.invoiceId === row.id && isKeyOf(context, key, row.contact!.id);
      refuse(!opensIt && 'Invalid-Key');
      mailLink(context, 'invoice', mail);
    },
    linking,
  );
}

/** The values for the placeholders in a text message about an invoice. */
export function invoicePlaceholders(context: Sender, row: Invoice): Placeholders {
  const words = translatorOf(context);
  const amount = (value: number) => money(words, value, row.currency);
  return {
    ...businessPlaceholders(context.business),
    ...contactPlaceholders(context, row.contact!),
    SMST_InvoiceNumber: () => words.convertDigits(row.number),
    SMST_InvoiceReference: () => row.reference,
    SMST_InvoiceDate: () => words.formatDate(dateOf(row.dateTime)),
    SMST_InvoiceDueDate: () => words.formatDate(dateOf(row.dueDate)),
    SMST_InvoiceAmount: amount(row.totalAmount),
    SMST_InvoicePaid: amount(sum([row.paidAmount, row.paidSince], currencyPrecision(row.currency))),
    SMST_InvoiceRemaining: (behind) => amount(owedOf(context, row))(behind),
    SMST_InvoiceLink: () => publicAddress(context.request, `public/invoice/${linkKey(context, row, true)}`),
    SMST_TaxId: () => row.taxId,
  };
}

const longestMessage = 400;

/**
 * The invoice that a text message is about. Whoever may save it may also send the message, as the quick invoice does at
 * once.
 */
export function invoiceToTell(context: Sender, id: number): Invoice {
  const row = invoice.get(context, id);
  if (
    !context.can(invoiceKinds[row.invoiceType].rights.view) &&
    !context.can(invoiceKinds[row.invoiceType].rights.save)
  ) {
    throw notAllowed();
  }
  refuse(!row.contact && 'Invalid-Data');
  return row;
}

/** The business's own text for messages about invoices, or a plain one. */
export const invoiceTemplate = (context: Sender) =>
  smsSetting.read(context).invoiceTemplate || translatorOf(context).translate('Invoice-Message');

yearRead('sms/getInvoiceSmsText/:id', null, (context) => {
  const values = invoicePlaceholders(context, invoiceToTell(context, Number(context.params['id'])));
  return { text: fillPlaceholders(invoiceTemplate(context), values).slice(0, longestMessage) };
});
