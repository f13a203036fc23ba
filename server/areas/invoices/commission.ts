import { DetailType, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceTotals, lineAmounts, percentFor, percentOf } from '../../../common/invoice-arithmetic';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { spread } from '../../../common/money';
import { detailTypeOf } from '../../kinds/account';
import { readLines } from '../../ledger/posting';
import { homeCurrency } from '../../store/business';
import type { Database } from '../../store/database';
import { unitsOf } from '../../store/units';
import type { Invoice, InvoiceLine } from './invoice';

/** The percent of a line for which the invoice's own percent holds. */
const ofInvoice = -1;

/** What each line earns the salesman, in the invoice's currency. */
export function commissionsOf(row: Invoice): number[] {
  const precision = currencyPrecision(row.currency);
  return commissionBases(row).map((base, place) => {
    const { commissionPercent } = row.items[place];
    const isOwn = commissionPercent !== null && commissionPercent !== ofInvoice;
    return percentOf(base, isOwn ? commissionPercent : row.salesmanPercent, precision);
  });
}

/** The amounts of which the salesman gets a percent. */
function commissionBases(row: Invoice): number[] {
  const { salesman, items, currency } = row;
  if (!salesman) return items.map(() => 0);
  const precision = currencyPrecision(currency);
  const amounts = items.map((line) => lineAmounts(line, precision));
  const shares = spread(
    salesman.excludeAdditionDeduction ? 0 : invoiceTotals(row, precision).other,
    amounts.map(({ net }) => net),
    precision,
  );
  return amounts.map(({ amount, net }, place) => (salesman.excludeDiscount ? amount : net) + shares[place]);
}

/**
 * The lines with the percents that hold for them. An approved invoice keeps those with which it was written while its
 * salesman stays, whatever has become of the salesman's terms since; new lines get today's.
 */
export function withCommissionPercents(db: Database, row: Invoice, old: Invoice | null): InvoiceLine[] {
  const today = listedPercents(db, row);
  const isKept = isApprovedWith(old, row);
  const bases = isKept ? commissionBases(old) : [];
  return row.items.map((line, place) => {
    const before = isKept ? old.items.findIndex(({ id }) => id === line.id) : -1;
    const commissionPercent = before < 0 ? today[place] : keptPercent(old!, before, bases[before], row.salesmanPercent);
    return { ...line, commissionPercent };
  });
}

const isApprovedWith = (old: Invoice | null, { salesman }: Invoice): old is Invoice =>
  old?.status === InvoiceStatus.Approved && !!salesman && old.salesman?.id === salesman.id;

function keptPercent(old: Invoice, place: number, base: number, salesmanPercent: number): number {
  const { commission, commissionPercent: percent } = old.items[place];
  if (percent === ofInvoice && salesmanPercent !== old.salesmanPercent) return ofInvoice;
  const precision = currencyPrecision(old.currency);
  const held = percent === null || percent === ofInvoice ? old.salesmanPercent : percent;
  if (percentOf(base, held, precision) === commission) return percent ?? ofInvoice;
  // The salesman's terms were others, or the line is from before percents were kept: its commission tells the percent.
  return percentFor(commission, base, precision);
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
 * until the invoice gets another salesman. A return takes it back from who has got it for the sale.
 */
export function commissionPayee(db: Database, row: Invoice, old: Invoice | null): Payee {
  if (isApprovedWith(old, row) && old.commission !== 0) return bookedPayee(db, old);
  if (!row.salesman?.addJournalRecord) return nobody;
  const { contact, expenseAccount } = row.salesman;
  return payeeOfSale(db, row) ?? { commissionContact: contact!.id, commissionAccount: expenseAccount!.id };
}

/** Who has got the commission of the sale that a return takes back. */
const payeeOfSale = (db: Database, { returnOf, salesman }: Invoice) =>
  db.get<Payee>(
    'SELECT commissionContact, commissionAccount FROM invoice WHERE id = ? AND +salesmanId = ? AND commissionContact > 0',
    returnOf,
    salesman!.id,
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
