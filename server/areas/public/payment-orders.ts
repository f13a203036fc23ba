import {
  CategoryType,
  InstallmentAgreementStatus,
  InvoiceStatus,
  ReceiptKind,
  ReceiptTransactionType,
  ReceiptType,
} from '../../../common/enums';
import { findRate } from '../../../common/money';
import type { Language, OpenContext, YearContext } from '../../http/calls';
import { bank } from '../../kinds/bank';
import { category } from '../../kinds/category';
import { contact, mergedContacts } from '../../kinds/contact';
import { project } from '../../kinds/project';
import { invoiceSetting } from '../../kinds/settings';
import { currenciesOf } from '../../ledger/document-lines';
import { dayIn } from '../../ledger/periods';
import { unlimited } from '../../records/fields';
import { dateOf, translatorOf } from '../../print/printing';
import { bookColumn, bookTables } from '../../store/book';
import { updateBusiness } from '../../store/business';
import type { Database } from '../../store/database';
import { agreement, findAgreement } from '../installments/agreement';
import { installmentOf, payInstallment } from '../installments/agreement-steps';
import { invoice } from '../invoices/invoice';
import { rateOf } from '../settings/rates';
import { type Receipt, receipt } from '../treasury/receipt';
import { saveReceipt } from '../treasury/receipt-save';
import { booksIn } from './outsider';

// What customers have paid online stays in the books, whatever becomes of these: the paid orders lie with the accounts,
// and are booked again where a restored backup or a deleted year has lost them.

/** What an online payment is for. The amount is in `currency`. */
export interface Debt {
  contactId: number;
  amount: number;
  currency: string;
  projectId?: number;
  invoiceId?: number;
  installment?: { agreementId: number; number: number };
}
export type Order = Debt & {
  businessKey: string;
  language: Language;
  reference: string;
  /**
   * The account that gets the money, and who pays it: both are settled when the payment begins, whatever becomes of
   * settings and records until it arrives.
   */
  bank?: { id: number; name: string };
  payer?: string;
  /** The rate of the day on which the payment was asked for. */
  currencyRate?: number;
};
/** An order with the day on which it was paid, and the link by which: only there is the payer told that it has come. */
type PaidOrder = Order & { day: string; keyHash: string };

/** The gateway's references that are in the books, kept beside their receipts so that both are stored or neither. */
bookTables('CREATE TABLE IF NOT EXISTS onlinePayment (reference TEXT PRIMARY KEY) STRICT, WITHOUT ROWID');
bookColumn('onlinePayment', 'keyHash', "TEXT NOT NULL DEFAULT ''");
// The receipt of a payment. Its id stays here when somebody deletes it.
bookTables((db) => {
  if (!db.addColumns('onlinePayment', { receiptId: 'INTEGER' })) return;
  db.exec(`
    UPDATE onlinePayment SET receiptId = 0;
    UPDATE onlinePayment SET receiptId = ownerId
      FROM "receipt.transactions" AS line JOIN receipt ON receipt.id = ownerId AND NOT isPayment
      WHERE line.reference = onlinePayment.reference`);
});

/** The rate at which money is booked: for an invoice, the invoice's own. */
export function homeRate(books: YearContext, { currency, invoiceId = 0 }: Debt): number {
  const own =
    findRate(currency, books.business.currency) ?? invoice.rows(books, [invoiceId]).get(invoiceId)?.currencyRate;
  return own ?? rateOf(books, currency);
}

function keep(accounts: Database, order: PaidOrder): void {
  const sql = 'INSERT OR IGNORE INTO paidOrder (businessKey, reference, content) VALUES (?, ?, ?)';
  accounts.run(sql, order.businessKey, order.reference, JSON.stringify(order));
}

/** Keeps an order that has just been paid, and books it. */
export function takePayment(context: OpenContext, order: PaidOrder): void {
  keep(context.accounts, order);
  bookPayment(context, context.businesses.open(order.businessKey)!, order);
}

interface Payment {
  reference: string;
  keyHash: string;
  /** Null for one that waits to be booked. */
  receiptId: number | null;
}

/** Lets a book know of a payment; answers whether it didn't yet. */
const note = (db: Database, { reference, keyHash, receiptId }: Payment) =>
  db.run('INSERT OR IGNORE INTO onlinePayment VALUES (?, ?, ?)', reference, keyHash, receiptId) === 1;

/** Books a payment once, however often it is told of. */
function bookPayment(context: OpenContext, db: Database, order: PaidOrder): void {
  const { reference, language, businessKey } = order;
  db.transaction(() => {
    const isNew = note(db, { ...order, receiptId: null });
    if (!db.get('SELECT 1 FROM onlinePayment WHERE reference = ? AND receiptId IS NULL', reference)) return;
    const books = booksIn({ ...context, language }, db, businessKey);
    takeCurrency(books, order.currency);
    db.run('UPDATE onlinePayment SET receiptId = ? WHERE reference = ?', book(books, order).id, reference);
    const { onlineInvoiceCredit } = invoiceSetting.read(books);
    if (isNew) invoiceSetting.set(books, { onlineInvoiceCredit: Math.max(onlineInvoiceCredit - 1, 0) });
  });
}

/** The paid orders of a business that its book doesn't know, or that wait there to be booked again. */
function unbooked({ accounts }: OpenContext, businessKey: string, db: Database): PaidOrder[] {
  const known = db.all<{ reference: string }>('SELECT reference FROM onlinePayment WHERE receiptId IS NOT NULL');
  const booked = new Set(known.map(({ reference }) => reference));
  return accounts
    .all<{ content: string }>('SELECT content FROM paidOrder WHERE businessKey = ? ORDER BY id', businessKey)
    .map(({ content }) => JSON.parse(content) as PaidOrder)
    .filter(({ reference }) => !booked.has(reference));
}

/**
 * Keeps the orders of payments that have none: an older version has booked them, or the business of which this one is a
 * copy. Their receipts tell what was paid.
 */
function keepOlder(books: YearContext): void {
  const { accounts, business, db, language } = books;
  const sql = 'SELECT reference, keyHash, receiptId FROM onlinePayment JOIN receipt ON receipt.id = receiptId';
  const kept = accounts.all<{ reference: string }>(
    'SELECT reference FROM paidOrder WHERE businessKey = ?',
    business.key,
  );
  const known = new Set(kept.map(({ reference }) => reference));
  for (const { reference, keyHash, receiptId } of db.all<Payment & { receiptId: number }>(sql)) {
    if (known.has(reference)) continue;
    const row = receipt.get({ ...books, year: null }, receiptId);
    const payer = row.items.find((item) => item.contact)?.contact;
    const paidTo = row.transactions.find((line) => line.bank)?.bank;
    keep(accounts, {
      reference,
      keyHash,
      businessKey: business.key,
      language,
      day: (row.paidOn ?? row.dateTime)!.slice(0, 10),
      amount: row.amount,
      currency: row.currency,
      currencyRate: row.currencyRate,
      contactId: payer?.id ?? 0,
      payer: payer?.displayName,
      bank: paidTo ? { id: paidTo.id, name: paidTo.name } : undefined,
      projectId: row.project?.id,
      invoiceId: row.invoice?.id,
      installment: installmentOf(db, receiptId),
    });
  }
}

/**
 * Lets the online payments of a year go that is about to be deleted. What is answered books them again, in the year that
 * is the newest then.
 */
export function outliveYear(context: YearContext): () => void {
  const { business, db, year } = context;
  keepOlder(context);
  const ofYear = 'SELECT id FROM receipt WHERE year = ?';
  db.run(`UPDATE onlinePayment SET receiptId = NULL WHERE receiptId IN (${ofYear})`, year.number);
  return () => unbooked(context, business.key, db).forEach((order) => bookPayment(context, db, order));
}

/** The payments of a book whose receipts somebody has deleted; none where that can't be read. */
function deletedIn(context: OpenContext, db: Database, businessKey: string): Payment[] {
  try {
    keepOlder(booksIn(context, db, businessKey));
    return db.all('SELECT * FROM onlinePayment WHERE receiptId NOT IN (SELECT id FROM receipt)');
  } catch (error) {
    console.error(`What business ${businessKey} knows of its online payments can't be read`, error);
    return [];
  }
}

/**
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered books in the restored
 * one the online payments that it lacks, but for those whose receipts somebody has deleted.
 */
export const outliveRestore = (context: OpenContext, businessKey: string) => (former: Database | null) => {
  const deleted = former ? deletedIn(context, former, businessKey) : [];
  return (restored: Database) => {
    deleted.forEach((payment) => note(restored, payment));
    for (const order of unbooked(context, businessKey, restored)) {
      try {
        bookPayment(context, restored, order);
      } catch (error) {
        // Nobody has to do without a backup for that. The payer reads that the money has come, and it waits to be booked.
        note(restored, { ...order, receiptId: null });
        console.error(`Online payment ${order.reference} of business ${businessKey} could not be booked again`, error);
      }
    }
  };
};

/** Business is done in the currency of money that has come, also where it was given up or not yet taken up. */
function takeCurrency(books: YearContext, currency: string): void {
  const known = currenciesOf(books.business);
  if (known.includes(currency)) return;
  const taken = { supportMultiCurrency: true, otherCurrencies: [...known.slice(1), currency].filter(Boolean).join() };
  updateBusiness(books.db, taken);
  Object.assign(books.business, taken);
}

/**
 * The account that gets an order's money, and its payer. One that was deleted meanwhile is made again under its name;
 * for a payer who was merged stands the contact that remains.
 */
function partiesOf(books: YearContext, { contactId, currency, ...order }: Order) {
  // Older orders don't have the names of their parties.
  const nameless = { id: 0, name: books.user.name };
  const { id, name } = order.bank ?? invoiceSetting.read(books).onlineInvoiceBank ?? nameless;
  const banks = bank.all(books, ['currency', '=', currency]);
  const displayName = order.payer ?? books.user.name;
  const payerId = mergedContacts.remaining(books.db, contactId);
  const [first] = category.all(books, ['type', '=', CategoryType.Contact], [{ selector: 'id' }]);
  return {
    bank:
      banks.find((one) => one.id === id) ??
      banks.find((one) => one.name === name) ??
      bank.save(books, { name, currency }),
    payer:
      contact.rows(books, [payerId]).get(payerId) ??
      contact.all(books, ['displayName', '=', displayName])[0] ??
      contact.save(books, { displayName, category: first }),
  };
}

/**
 * Books money that has come. If its invoice or instalment is gone or agreed otherwise meanwhile, or has another contact,
 * it goes to the payer's account.
 */
function book(books: YearContext, order: PaidOrder): Receipt {
  const { amount, currency, projectId = 0, invoiceId = 0, reference } = order;
  const { bank, payer } = partiesOf(books, order);
  const asked = invoice.rows(books, [invoiceId]).get(invoiceId);
  const paid = asked?.contact?.id === payer.id ? asked : null;
  const dateTime = dayIn(books.year, order.day);
  // The year may have ended before the payment, or begin only after it.
  const paidOn = dateTime.startsWith(order.day) ? null : `${order.day}T00:00:00`;
  const day = paidOn ? ` ${translatorOf(books).formatDate(dateOf(paidOn))}` : '';
  const body = {
    dateTime,
    description: `${books.user.name}${day} - ${payer.displayName}`,
    currency,
    currencyRate: order.currencyRate ?? homeRate(books, order),
    project: paid?.project ?? project.rows(books, [projectId]).get(projectId) ?? null,
    transactions: [{ type: ReceiptTransactionType.Bank, bank, amount, reference }],
  };
  const items = [{ contact: payer, amount }];
  const onAccount = { receiptType2: ReceiptType.Receive, items, earlierInvoice: paid?.id ?? 0 };
  // One that went into an agreement meanwhile is owed there, where the office can count the money in.
  const isOpen = paid?.year === books.year.number && paid.status === InvoiceStatus.Approved && !paid.covered;
  const ofInvoice = isOpen && paid.currency === currency;
  const saved = saveReceipt(books, ReceiptKind.Receipt, { ...body, ...(ofInvoice ? { invoice: paid } : onAccount) });
  receipt.update(books.db, saved.id, { paidOn });
  const due = dueInstallment(books, { ...order, contactId: payer.id });
  if (due && due.item.asked <= amount) payInstallment(unlimited(books), due.row, due.item, saved);
  return saved;
}

/** The instalment that a payment is asked for, as long as the contact still owes it. */
export function dueInstallment(
  books: YearContext,
  { installment, contactId }: Pick<Debt, 'installment' | 'contactId'>,
) {
  if (!installment || agreement.rows(books, [installment.agreementId]).size === 0) return null;
  const row = findAgreement(books, installment.agreementId);
  if (row.contact!.id !== contactId) return null;
  const item = row.items.find(({ number, paid }) => number === installment.number && !paid);
  return item && row.status === InstallmentAgreementStatus.InProgress ? { row, item } : null;
}
