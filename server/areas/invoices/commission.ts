import { DetailType, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceTotals, lineAmounts, percentFor, percentOf } from '../../../common/invoice-arithmetic';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { spread } from '../../../common/money';
import { detailTypeOf } from '../../kinds/account';
import { readLines } from '../../ledger/posting';
import type { ReadScope } from '../../records/fields';
import { homeCurrency } from '../../store/business';
import type { Database } from '../../store/database';
import { unitsOf } from '../../store/units';
import { type Invoice, invoice } from './invoice';

/** The percent of a line for which the invoice's own percent holds. */
const ofInvoice = -1;

/** What an invoice's `commissionWithout` adds up. */
const [discounts, others] = [1, 2];

const leftOutBy = ({ excludeDiscount, excludeAdditionDeduction }: NonNullable<Invoice['salesman']>) =>
  (excludeDiscount ? discounts : 0) + (excludeAdditionDeduction ? others : 0);

/** What each line earns the salesman, in the invoice's currency. */
export function commissionsOf(row: Invoice): number[] {
  const precision = currencyPrecision(row.currency);
  return commissionBases(row).map((base, place) => percentOf(base, heldPercent(row, place), precision));
}

function heldPercent({ items, salesmanPercent }: Invoice, place: number): number {
  const { commissionPercent } = items[place];
  return commissionPercent === null || commissionPercent === ofInvoice ? salesmanPercent : commissionPercent;
}

/** The amounts of which the salesman gets a percent. */
function commissionBases(row: Invoice): number[] {
  const { salesman, items, currency } = row;
  if (!salesman) return items.map(() => 0);
  const without = row.commissionWithout ?? leftOutBy(salesman);
  const precision = currencyPrecision(currency);
  const amounts = items.map((line) => lineAmounts(line, precision));
  const shares = spread(
    without & others ? 0 : invoiceTotals(row, precision).other,
    amounts.map(({ net }) => net),
    precision,
  );
  return amounts.map(({ amount, net }, place) => (without & discounts ? amount : net) + shares[place]);
}

/**
 * The invoice with the terms that hold for its commission. An approved one keeps those with which it was written while
 * its salesman stays, whatever has become of them since; new lines get today's percents. A return leaves out what its
 * sale has left out.
 */
export function withCommissionTerms(scope: ReadScope, row: Invoice, old: Invoice | null): Invoice {
  const { db } = scope;
  const today = listedPercents(db, row);
  const agreed = isApprovedWith(old, row) ? withKeptTerms(db, old) : null;
  const percents = new Map(agreed?.items.map(({ id, commissionPercent }) => [id, commissionPercent]));
  const terms = agreed ?? termsOfSale(scope, row);
  return {
    ...row,
    commissionWithout: terms ? terms.commissionWithout : row.salesman && leftOutBy(row.salesman),
    items: row.items.map((line, place) => ({ ...line, commissionPercent: percents.get(line.id) ?? today[place] })),
  };
}

/** The sale that a return takes back from the same salesman, with the terms of its commission. */
function termsOfSale(scope: ReadScope, row: Invoice): Invoice | null {
  if (!row.returnOf || !row.salesman) return null;
  const sale = invoice.get({ ...scope, member: null, year: null }, row.returnOf);
  return isApprovedWith(sale, row) ? withKeptTerms(scope.db, sale) : null;
}

const isApprovedWith = (old: Invoice | null, { salesman }: Invoice): old is Invoice =>
  old?.status === InvoiceStatus.Approved && !!salesman && old.salesman?.id === salesman.id;

/**
 * An approved invoice with the terms of its commission. If it is from before they were kept, its commission tells them:
 * by them most lines get the invoice's percent or that of the salesman's list. Today's come first.
 */
function withKeptTerms(db: Database, old: Invoice): Invoice {
  if (old.commissionWithout !== null) return old;
  const listed = listedPercents(db, old);
  const guesses = [leftOutBy(old.salesman!), 0, discounts, others, discounts + others].map((commissionWithout) => {
    const bases = commissionBases({ ...old, commissionWithout });
    const percents = bases.map((base, place) => bookedPercent(old, place, base, listed[place]));
    const items = old.items.map((line, place) => ({ ...line, commissionPercent: percents[place] }));
    const known = percents.filter((percent, place) => percent === ofInvoice || percent === listed[place]).length;
    return { known, row: { ...old, commissionWithout, items } };
  });
  return guesses.reduce((best, guess) => (guess.known > best.known ? guess : best)).row;
}

/**
 * The percent that makes the booked commission of a line. Where the invoice's does, a percent of the line's own that the
 * salesman's list doesn't have only stood in for it.
 */
function bookedPercent(old: Invoice, place: number, base: number, listed: number): number {
  const { commission, commissionPercent } = old.items[place];
  const precision = currencyPrecision(old.currency);
  const makes = (percent: number) => percentOf(base, percent, precision) === commission;
  const isListed = listed !== ofInvoice && commissionPercent === listed;
  if (!isListed && makes(old.salesmanPercent)) return ofInvoice;
  const held = heldPercent(old, place);
  return makes(held) ? held : percentFor(commission, base, precision);
}

/** The percents of the salesman's list: the one for a line's product, else for the nearest category above it. */
function listedPercents(db: Database, { salesman, invoiceType, items }: Invoice): number[] {
  const column = invoiceType === InvoiceType.Sales ? 'salesPercent' : 'salesReturnPercent';
  const sql = `SELECT ifnull(productId, categoryId) AS id, ${column} AS percent FROM "salesman.items"
    WHERE ownerId = ? AND ${column} >= 0`;
  const others = salesman ? db.all<{ id: number; percent: number }>(sql, salesman.id) : [];
  if (others.length === 0) return items.map(() => ofInvoice);
  const percents = new Map(others.map(({ id, percent }) => [id, percent]));
  const categories = db.all<{ id: number; parentId: number | null }>('SELECT id, parentId FROM category');
  const parents = new Map(categories.map(({ id, parentId }) => [id, parentId]));
  const ofCategory = (id: number | null | undefined): number =>
    id ? (percents.get(id) ?? ofCategory(parents.get(id))) : ofInvoice;
  return items.map(({ product }) => percents.get(product!.id) ?? ofCategory(product!.category?.id));
}

type Payee = Pick<Invoice, 'commissionContact' | 'commissionAccount'>;
const nobody: Payee = { commissionContact: 0, commissionAccount: 0 };

/**
 * Whom the books owe the commission of an invoice, and the account that bears it. It stays with whom it was booked for,
 * until the invoice gets another salesman. A return takes it back from who has got it for the sale, if it was booked there.
 */
export function commissionPayee(db: Database, row: Invoice, old: Invoice | null): Payee {
  if (isApprovedWith(old, row) && old.commission !== 0) return bookedPayee(db, old);
  const ofSale = payeeOfSale(db, row);
  if (ofSale) return ofSale;
  if (!row.salesman?.addJournalRecord) return nobody;
  const { contact, expenseAccount } = row.salesman;
  return { commissionContact: contact!.id, commissionAccount: expenseAccount!.id };
}

/** Who has got the commission of the sale that a return takes back; nothing where the sale doesn't tell. */
const payeeOfSale = (db: Database, { returnOf, salesman }: Invoice) =>
  db.get<Payee>(
    `SELECT ifnull(commissionContact, 0) AS commissionContact, ifnull(commissionAccount, 0) AS commissionAccount
     FROM invoice WHERE id = ? AND +salesmanId = ? AND (commissionContact > 0
       OR EXISTS (SELECT 1 FROM "invoice.items" WHERE ownerId = invoice.id AND commissionPercent IS NOT NULL))`,
    returnOf,
    salesman?.id ?? 0,
  );

/** Whether a return takes back a sale that was nobody's. */
export const wasSoldByNobody = (db: Database, { returnOf }: Invoice) =>
  !!db.get('SELECT 1 FROM invoice WHERE id = ? AND +salesmanId IS NULL', returnOf);

/** Whom the books owe the commission of an approved invoice now. */
export function bookedPayee(db: Database, row: Invoice): Payee {
  const { commissionContact, commissionAccount } = row;
  if (row.items.some(({ commissionPercent }) => commissionPercent !== null)) {
    return { commissionContact, commissionAccount };
  }
  // An invoice from before this was kept doesn't tell, but its document does: what bears the commission stands before
  // the contact to whom it is owed.
  const lines = readLines(db, row.document!.id);
  const commission = unitsOf(row.homeCommission, homeCurrency(db));
  const place = lines.findIndex((owed, place) => {
    const cost = lines[place - 1];
    const isPair = cost?.amount === commission && owed.amount === commission && cost.type !== owed.type;
    return isPair && detailTypeOf(db, owed.accountId) === DetailType.Contact;
  });
  if (place < 0) return nobody;
  return { commissionContact: lines[place].detailId, commissionAccount: lines[place - 1].accountId };
}
