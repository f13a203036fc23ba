import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import { fold } from '../../../common/fold';
import { likeliestFirst } from '../../../common/invoice-arithmetic';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { Translator } from '../../../common/localization/translator';
import { isFixedPair, rateBetween, round, sum } from '../../../common/money';
import type { WrittenUnits } from '../../../common/quantities';
import { fromWireDate } from '../../../common/wire-date';
import type { YearContext } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { textOf } from '../../records/faults';
import type { ReadScope } from '../../records/fields';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';
import { formOf } from '../../store/form';
import { listed } from '../../texts';
import { commissionsOf } from './commission';
import { deductionsOf, type Invoice, type InvoiceLine, invoice, PriceFor, valueOfNumber } from './invoice';

type Return = Pick<Invoice, 'invoiceType' | 'year' | 'dateTime' | 'reference' | 'returnOf'> & {
  contact: { id: number } | null;
  items: { product: { id: number } | null }[];
};
type StoredReturn = Return & Pick<Invoice, 'status'>;

/**
 * The id of the invoice that a return takes back, 0 for none: that from which it was begun, or else the only one that its
 * reference names. A corrected reference leads to another one, unless it names none: it may be the vendor's own number.
 */
export function findReturned(db: Database, row: Return, old: StoredReturn | null): number {
  const type = invoiceKinds[row.invoiceType].returnOf;
  if (type === null) return 0;
  const begun = row.returnOf
    ? db.get<Invoice>('SELECT number, invoiceType, status FROM invoice WHERE id = ?', row.returnOf)
    : undefined;
  // A new return has begun with the number of its invoice.
  const before = old ?? { reference: row.reference && begun?.number, contact: row.contact };
  const isAsBefore = before.reference === row.reference && before.contact?.id === row.contact?.id;
  if (!begun || !isAsBefore) {
    // Its invoice may be deleted. Typed in again, it has its old day; a later one with its number is another.
    const lastDay = old?.status === InvoiceStatus.Approved && isAsBefore ? row.dateTime! : undefined;
    // Numbers begin anew each year, and who writes one means the sale of the same year.
    const [named, other] = findNamed(db, row, type, lastDay);
    if (named && (!other || (named.year === row.year && other.year < row.year))) return named.id;
    if (!begun || !row.reference) return 0;
  }
  refuse(begun.invoiceType !== type && invoice.description.notFound);
  refuse(begun.status !== InvoiceStatus.Approved && 'Invalid-Invoice-Status');
  return row.returnOf;
}

/**
 * The contact's invoices, up to the year of the return or to a day, that bear the number in its reference: the newest two.
 * One without any of the goods isn't meant: the number is the contact's own then.
 */
function findNamed(
  db: Database,
  { year, reference, contact, items }: Pick<Return, 'year' | 'reference' | 'contact' | 'items'>,
  type: InvoiceType,
  lastDay = '9999',
) {
  const number = fold(reference.trim());
  if (!number || !contact) return [];
  const goods = JSON.stringify(items.map(({ product }) => product?.id));
  return db.all<{ id: number; year: number }>(
    `SELECT id, year FROM invoice WHERE year IN (SELECT number FROM financialYear WHERE number <= ?) AND invoiceType = ?
       AND numberValue = ? AND numberFolded = ? AND status = ${InvoiceStatus.Approved} AND +contactId = ?
       AND dateTime <= ?
       AND EXISTS (SELECT 1 FROM "invoice.items" WHERE ownerId = invoice.id AND +productId IN (SELECT value FROM json_each(?)))
     ORDER BY year DESC LIMIT 2`,
    year,
    type,
    valueOfNumber(number),
    number,
    contact.id,
    lastDay,
    goods,
  );
}

/**
 * How a product was counted in the invoice that is taken back: in the unit, or else in its other one. If that has counted
 * it in several ways, the line with the id `lineId`, from which the return's line was made, says which is meant. Where the
 * invoice isn't known, it is how the contact last traded the product in the unit. Nothing when that never was.
 */
export function returnedUnits(
  db: Database,
  row: Return,
  productId: number,
  unit: string,
  lineId = 0,
): WrittenUnits | undefined {
  const { invoiceType, returnOf, contact } = row;
  const type = invoiceKinds[invoiceType].returnOf;
  if (type === null || !contact) return undefined;
  if (returnOf) {
    return db.get<WrittenUnits>(
      `SELECT line.unit, line.unitFactor, line.subFactor FROM "invoice.items" AS line
         LEFT JOIN "invoice.items" AS own ON own.id = ?
       WHERE line.ownerId = ? AND +line.productId = ?
       ORDER BY line.unit = ? DESC, abs(line.subFactor - own.subFactor), abs(line.unitFactor - own.unitFactor) LIMIT 1`,
      lineId,
      returnOf,
      productId,
      unit,
    );
  }
  return db.get<WrittenUnits>(
    `SELECT unit, unitFactor, subFactor FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
     WHERE productId = ? AND line.invoiceType = ? AND tradedOn IS NOT NULL AND +contactId = ? AND unit = ?
     ORDER BY tradedOn DESC, ownerId DESC LIMIT 1`,
    productId,
    type,
    contact.id,
    unit,
  );
}

/** The number of the year in which the invoice lies that a return takes back; 0 for none. */
export const returnedYear = ({ db }: ReadScope, { returnOf }: Pick<Invoice, 'returnOf'>): number =>
  db.get<{ year: number }>('SELECT year FROM invoice WHERE id = ?', returnOf)?.year ?? 0;

type Source = Pick<Invoice, 'id' | 'year' | 'invoiceType'>;

/**
 * The numbers of an invoice's returns, drafts too unless they have become one. Those of another year than its own come
 * with the year's name.
 */
export function returnsOf(scope: ReadScope, { id, year }: Source): string[] {
  const all = invoice.all({ ...scope, year: null }, ['returnOf', '=', id], [{ selector: 'dateTime' }]);
  const returns = all.filter(({ approvedAs }) => !approvedAs);
  const nameOf = (number: number) =>
    scope.db.get<{ name: string }>('SELECT name FROM financialYear WHERE number = ?', number)!.name;
  const titles = returns.map((one) => (one.year === year ? one.number : `${one.number} (${nameOf(one.year)})`));
  return [...new Set(titles)];
}

/** The same for a member, to whom returns may be closed. */
export function shownReturns(context: YearContext, row: Source): string[] {
  const { returnedBy } = invoiceKinds[row.invoiceType];
  return returnedBy !== null && context.can(invoiceKinds[returnedBy].rights.view) ? returnsOf(context, row) : [];
}

/**
 * What an invoice's returns have given back by now, for the editor of the next one: the last part takes what the roundings
 * of the others have left. A member is told only of returns that are open to him or her. Those in dollars can't tell that of
 * a sale in rials.
 */
export function returnedParts(context: YearContext, { id, currency, invoiceType }: Invoice) {
  const { returnedBy } = invoiceKinds[invoiceType];
  if (returnedBy === null || !context.can(invoiceKinds[returnedBy].rights.view)) return [];
  const scope = { ...context, year: null };
  const approved: Filter = [['returnOf', '=', id], 'and', ['status', '=', InvoiceStatus.Approved]];
  return invoice
    .all(scope, approved)
    .filter((row) => isFixedPair(row.currency, currency))
    .map((row) => invoice.get(scope, row.id))
    .map(({ id, currency, freight, others, items }) => {
      const lines = items.map(({ product, mainQuantity, quantity, unitPrice, discount, tax }) => ({
        productId: product!.id,
        mainQuantity,
        quantity,
        unitPrice,
        discount,
        tax,
      }));
      return { id, currency, freight, others, lines };
    });
}

/** Refuses a new return when its source has others than the editor, which began with all of the goods, has told of. */
export function refuseReturnedMeanwhile(context: YearContext, { returnOf }: Invoice, openReturns: unknown): void {
  if (!returnOf || typeof openReturns !== 'number') return;
  const source = context.db.get<Source>('SELECT id, year, invoiceType FROM invoice WHERE id = ?', returnOf)!;
  refuse(shownReturns(context, source).length !== openReturns && 'Invoice-Returned-Meanwhile');
}

/** The question about a new return whose source was corrected after the editor had taken its lines over. */
export function findCorrected(context: YearContext, { returnOf, contact }: Invoice, openState: unknown) {
  if (!returnOf || !openState) return '';
  const source = invoice.get({ ...context, year: null }, returnOf);
  const fault = invoice.overwritingFault(context, openState, source, {});
  if (!fault) return '';
  return textOf(context.language, 'Returned-Invoice-Corrected', source.number, contact!.displayName);
}

/**
 * The question about a return whose reference was corrected, where a line's price is not one of the invoice that it names
 * now, but still one of the `former`.
 */
export function findOtherSource(scope: YearContext, row: Invoice, former: number): string {
  if (!row.returnOf || !former || former === row.returnOf) return '';
  if (!scope.db.get('SELECT 1 FROM invoice WHERE id = ?', former)) return '';
  const [from, to] = [former, row.returnOf].map((id) => invoice.get({ ...scope, member: null, year: null }, id));
  const isPriceIn = (source: Invoice, { product, totalAmount, mainQuantity }: InvoiceLine) => {
    const rate = rateBetween(source.currency, source.currencyRate, row.currency, row.currencyRate);
    const own = totalAmount / mainQuantity;
    const lines = source.items.filter((line) => line.product!.id === product!.id);
    // What was free of the goods may have been taken off the price of those beside it.
    const prices = [...lines.map((line) => line.totalAmount / line.mainQuantity), priceIn(source, product!.id)];
    return prices.some((price) => Math.abs(price * rate - own) <= own / 1000);
  };
  const isOther = row.items.some((line) => isPriceIn(from, line) && !isPriceIn(to, line));
  return isOther ? textOf(scope.language, 'Return-Of-Other-Invoice', from.number, to.number) : '';
}

/** The question about a return that is booked for somebody else than the invoice that it takes back. */
export function findOtherContact({ db, language }: YearContext, row: Invoice, old: Invoice | null): string {
  const { status, returnOf, contact } = row;
  if (status !== InvoiceStatus.Approved || !returnOf) return '';
  if (old?.status === InvoiceStatus.Approved && old.contact!.id === contact!.id) return '';
  const sql = 'SELECT number FROM invoice WHERE id = ? AND contactId <> ?';
  const source = db.get<{ number: string }>(sql, returnOf, contact!.id);
  return source ? textOf(language, 'Return-For-Other-Contact', source.number, contact!.displayName) : '';
}

/** The question about a return that gets a day before that of the invoice which it takes back. */
export function findTooEarly({ db, business, language }: YearContext, row: Invoice, old: Invoice | null): string {
  const { status, returnOf, dateTime } = row;
  if (status !== InvoiceStatus.Approved || !returnOf) return '';
  if (old?.status === InvoiceStatus.Approved && old.dateTime === dateTime) return '';
  const sql = 'SELECT number, dateTime AS day FROM invoice WHERE id = ? AND dateTime > ?';
  const source = db.get<{ number: string; day: string }>(sql, returnOf, dateTime);
  const day = source && new Translator(language, business.calendar).formatDate(fromWireDate(source.day));
  return source ? textOf(language, 'Return-Before-Invoice', source.number, day!) : '';
}

/**
 * The goods of which a save has made more come back than went, as their names: by a return that takes back too much, or
 * by an invoice that was corrected to less than its returns.
 */
export function returnedTooMuch({ db }: ReadScope, row: Invoice, old: Invoice | null): string[] {
  const isReturn = invoiceKinds[row.invoiceType].returnOf !== null;
  const source = isReturn ? row.returnOf : row.id;
  if (row.status !== InvoiceStatus.Approved || !source || !(isReturn || old)) return [];
  const exceeding = db.all<{ id: number; name: string }>(
    `SELECT product.id, name FROM "invoice.items" JOIN invoice ON invoice.id = ownerId JOIN product ON product.id = productId
     WHERE (invoice.id = ?1 OR returnOf = ?1) AND status = ${InvoiceStatus.Approved} GROUP BY productId
     HAVING total(iif(invoice.id = ?1, -1, 1) * "invoice.items".mainQuantity) > 0.00005`,
    source,
  );
  const worse = ({ id }: { id: number }) => (piecesIn(row, id) - piecesIn(old, id)) * (isReturn ? 1 : -1) > 0;
  return exceeding.filter(worse).map(({ name }) => name);
}

/** The lines in which an approved invoice has traded a product, and how much of it. */
const linesOf = (one: Invoice | null, productId: number): InvoiceLine[] =>
  (one?.status === InvoiceStatus.Approved ? one.items : []).filter(({ product }) => product!.id === productId);
const piecesIn = (one: Invoice | null, productId: number): number => total(linesOf(one, productId), 'mainQuantity');

/** The names of those goods of an invoice that are meant, each once. */
const goodsIn = ({ items }: Invoice, isMeant: (productId: number) => boolean): string[] =>
  [...new Map(items.map(({ product }) => [product!.id, product!.name]))]
    .filter(([id]) => isMeant(id))
    .map(([, name]) => name);

/** The goods and costs for which a return gives more than its invoice has charged, as their names. */
export function returnedTooDear(scope: YearContext, row: Invoice, old: Invoice | null): string[] {
  if (row.status !== InvoiceStatus.Approved || !row.returnOf) return [];
  const source = invoice.get({ ...scope, member: null, year: null }, row.returnOf);
  const returns = returnsWhole(scope, source.id);
  const linesIn = (one: Invoice | null, id: number) =>
    linesOf(one, id)
      .filter(({ mainQuantity }) => mainQuantity > 0)
      .map(({ totalAmount, mainQuantity, quantity, discountTyped }) => {
        const amount = totalAmount * rateBetween(one!.currency, one!.currencyRate, row.currency, row.currencyRate);
        return { amount, mainQuantity, quantity, discountTyped, price: amount / mainQuantity };
      });
  const isDear = (id: number) => {
    const given = returns.flatMap((back) => linesIn(back, id));
    const dearest = linesIn(source, id).toSorted((one, other) => other.price - one.price);
    let left = total(given, 'mainQuantity');
    // Nobody says which of several lines comes back, nor what pieces cost that it never had.
    const charged = dearest.map(({ price, mainQuantity }) => {
      const back = Math.min(left, mainQuantity);
      left -= back;
      return price * back;
    });
    const most = charged.reduce((all, amount) => all + amount, 0) + left * (dearest.at(0)?.price ?? Infinity);
    // Who types a discount has seen what the line comes to, however its price was rounded.
    const rounded = given.filter(({ discountTyped }) => !discountTyped);
    return total(given, 'amount') > most + roundingIn(row, rounded);
  };
  const isWorse = (id: number) => total(linesIn(row, id), 'amount') > total(linesIn(old, id), 'amount');
  const goods = goodsIn(row, (id) => isWorse(id) && isDear(id));
  return [...goods, ...exceededCosts(scope, source, returns, row, old)];
}

/**
 * How much of a product sales and returns leave with a customer. Who brings goods back for somebody else has not bought them.
 * What had come back too much before the sale with the id `since` was agreed then.
 */
function leftWith({ db }: ReadScope, contactId: number, productId: number, since: number): number {
  return db.get<{ pieces: number }>(
    `SELECT max(total(pieces), total(pieces) FILTER (WHERE source >= ?)) AS pieces FROM (
       SELECT iif(returnOf > 0, returnOf, invoice.id) AS source,
         iif(line.invoiceType = ${InvoiceType.Sales}, 1, -1) * line.mainQuantity AS pieces
       FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
       WHERE productId = ? AND line.invoiceType IN (${InvoiceType.Sales}, ${InvoiceType.SalesReturn}) AND tradedOn IS NOT NULL
         AND ifnull((SELECT contactId FROM invoice AS sold WHERE sold.id = invoice.returnOf), contactId) = ?)`,
    since,
    productId,
    contactId,
  )!.pieces;
}

/** So many pieces of a line are left with the contact of its invoice, which has charged so much for each. */
type Charged = Pick<Invoice, 'id' | 'currency' | 'currencyRate'> & { lineId: number; pieces: number; price: number };

const isLeft = ({ pieces }: Charged) => pieces > 0.00005;

/**
 * The lines by which a contact was charged for a product, the latest first and gifts last, with what other returns than `row`
 * have left of each. These have brought back what they most likely gave money for: of the invoice that they name, or else of
 * those before them. With a `source` only that invoice counts.
 */
function chargesFor({ db }: ReadScope, row: Return & { id?: number }, productId: number, source = 0): Charged[] {
  const found = db.all<Charged & { returnOf: number | null; isBack: number }>(
    `SELECT invoice.id, line.id AS lineId, currency, currencyRate, returnOf, line.invoiceType = ?1 AS isBack,
       line.mainQuantity AS pieces, line.totalAmount / line.mainQuantity AS price
     FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
     WHERE productId = ? AND line.invoiceType IN (?1, ?) AND tradedOn IS NOT NULL AND line.mainQuantity > 0 AND ownerId <> ?
       AND ifnull((SELECT contactId FROM invoice AS sold WHERE sold.id = invoice.returnOf), contactId) = ?
       AND ? IN (0, ownerId, returnOf)
     ORDER BY tradedOn DESC, ownerId DESC, line.mainQuantity DESC LIMIT 1000`,
    row.invoiceType,
    productId,
    invoiceKinds[row.invoiceType].returnOf,
    row.id ?? 0,
    row.contact!.id,
    source,
  );
  const trades = found.map((trade, place) => ({ ...trade, place }));
  const [returns, sold] = [true, false].map((isBack) => trades.filter((one) => !!one.isBack === isBack));
  const charges = sold.toSorted((one, other) => Number(!one.price) - Number(!other.price));
  for (const back of returns.toSorted((one, other) => Number(!one.returnOf) - Number(!other.returnOf))) {
    const priceOf = ({ price, currency, currencyRate }: Charged) =>
      price * rateBetween(currency, currencyRate, back.currency, back.currencyRate);
    const isMeant = ({ id, place }: (typeof trades)[0]) => (back.returnOf ? id === back.returnOf : place > back.place);
    const from = charges.filter((one) => isLeft(one) && isMeant(one));
    for (const one of likeliestFirst(from, back.price, priceOf)) {
      const taken = Math.min(one.pieces, back.pieces);
      one.pieces -= taken;
      back.pieces -= taken;
    }
  }
  return charges;
}

/** The lines together by which a product was bought at one price, one after the other. */
function atOnePrice(charges: Charged[]): Charged[] {
  const terms = ({ price, currency, currencyRate }: Charged) => [round(price, 4), currency, currencyRate].join();
  return charges.reduce<Charged[]>((all, one) => {
    const last = all.at(-1);
    if (!last || terms(last) !== terms(one)) return [...all, one];
    return all.with(-1, { ...last, pieces: last.pieces + one.pieces });
  }, []);
}

/**
 * The lines by which goods come back that somebody enters in a return, each with the pieces that it holds for: those of the
 * invoice which the reference names, or else of all by which the contact was charged for what he still has. Those that are
 * closed to the member are left out.
 */
export function chargedLines(scope: YearContext, row: Omit<Return, 'items'> & { id: number }, productId: number) {
  const goods = { ...row, items: [{ product: { id: productId } }] };
  const returnOf = findReturned(scope.db, goods, null);
  const source = { returnOf, returnedYear: returnedYear(scope, { returnOf }) };
  const charges = chargesFor(scope, goods, productId, returnOf);
  const left = atOnePrice(charges.filter(isLeft)).slice(0, 10);
  const from = left.length ? left : charges.slice(0, 1);
  const open = { ...scope, year: null };
  const seen = invoice.seen(
    open,
    from.map(({ id }) => id),
  );
  return from
    .filter(({ id }) => seen.has(id))
    .map(({ id, lineId, currency, currencyRate, pieces }) => {
      const line = invoice.get(open, id).items.find((one) => one.id === lineId)!;
      return { ...source, currency, currencyRate, pieces, line };
    });
}

/** The most that a customer has paid for so many pieces of what he still has, in the money of their return. */
function paidFor(scope: ReadScope, row: Invoice, productId: number, quantity: number): number {
  const priceOf = ({ price, currency, currencyRate }: Charged) =>
    price * rateBetween(currency, currencyRate, row.currency, row.currencyRate);
  const charges = chargesFor(scope, row, productId).toSorted((one, other) => priceOf(other) - priceOf(one));
  let left = quantity;
  return charges.filter(isLeft).reduce((paid, charged) => {
    const pieces = Math.min(charged.pieces, left);
    left -= pieces;
    return paid + pieces * priceOf(charged);
  }, 0);
}

/**
 * What a sales return takes back that its customer has not bought, or not so much of it, as names. Other returns count whether
 * or not they name a sale. One that names none gives no more back than he has paid for what he still has. Who isn't told that
 * may give the price of the day, which the editor fills in.
 */
export function returnedUnsold(scope: YearContext, row: Invoice, old: Invoice | null): string[] {
  if (row.invoiceType !== InvoiceType.SalesReturn) return [];
  const source = scope.db.get<{ contactId: number }>('SELECT contactId FROM invoice WHERE id = ?', row.returnOf);
  const before = old?.contact!.id === row.contact!.id ? old : null;
  return goodsIn(row, (id) => {
    const [back, former] = [linesOf(row, id), linesOf(before, id)];
    const grows = (figure: 'mainQuantity' | 'totalAmount') => total(back, figure) > total(former, figure);
    if (!grows('mainQuantity') && !grows('totalAmount')) return false;
    if (leftWith(scope, source?.contactId ?? row.contact!.id, id, row.returnOf) < -0.00005) return true;
    if (source) return false;
    const isTold = chargedLines(scope, row, id).length > 0;
    const own = back.filter(({ priceFor }) => priceFor < PriceFor.Lists || isTold);
    return total(own, 'totalAmount') > paidFor(scope, row, id, total(own, 'mainQuantity')) + roundingIn(row, own);
  });
}

/**
 * The goods that a return in other money takes back for less than half of what they cost: their prices are still the
 * figures of the invoice's own currency.
 */
export function returnedTooCheap(scope: YearContext, row: Invoice, old: Invoice | null): string[] {
  const isAsked = old?.status === row.status && old.currency === row.currency;
  if (row.status !== InvoiceStatus.Approved || isAsked || !row.returnOf) return [];
  const source = invoice.get({ ...scope, member: null, year: null }, row.returnOf);
  if (isFixedPair(source.currency, row.currency)) return [];
  const rate = source.currencyRate / row.currencyRate;
  const isCheap = (id: number) => priceIn(row, id) * 2 < priceIn(source, id) * rate;
  return goodsIn(row, isCheap);
}

/**
 * Whether a return brings the last of a product back for just what the returns before it have left of its money. The editor
 * then makes up in the price and the discount for what was rounded off before.
 */
export function bringsRest(scope: YearContext, row: Invoice, productId: number): boolean {
  if (!row.returnOf) return false;
  const whole = invoice.get({ ...scope, member: null, year: null }, row.returnOf);
  const isBefore = ({ id, status }: Invoice) => id !== row.id && status === InvoiceStatus.Approved;
  const returns = [row, ...returnsWhole(scope, whole.id).filter(isBefore)];
  const linesIn = (one: Invoice) =>
    one.items
      .filter(({ product }) => product!.id === productId)
      .map(({ mainQuantity, totalAmount, tax }) => ({
        mainQuantity,
        net: (totalAmount - tax) * rateBetween(one.currency, one.currencyRate, row.currency, row.currencyRate),
      }));
  // What was given away beside paid pieces may still be there.
  const [back, paid] = [returns.flatMap(linesIn), linesIn(whole).filter(({ net }) => net > 0)];
  const isLast = total(back, 'mainQuantity') > total(paid, 'mainQuantity') - 0.00005;
  // What was paid in rials comes back in whole tomans.
  const rounding = 0.5001 * 10 ** -currencyPrecision(row.currency);
  return isLast && Math.abs(total(back, 'net') - total(paid, 'net')) <= rounding;
}

/**
 * What the salesman gives back of each line. When the last goods of a sale come back, that is all that he still has of its
 * commission: each return before has rounded its part. A stored return keeps what it has given back until that is changed.
 */
export function commissionsWithRest(scope: YearContext, row: Invoice, old: Invoice | null): number[] {
  const own = commissionsOf(row);
  const isKept = old?.status === InvoiceStatus.Approved && old.salesman?.id === row.salesman?.id;
  if (row.returnOf && isKept && commissionsOf(old).join() === own.join())
    return old.items.map(({ commission }) => commission);
  const last = own.findLastIndex((one) => one !== 0);
  if (!row.returnOf || row.status !== InvoiceStatus.Approved || last < 0) return own;
  const sale = invoice.get({ ...scope, member: null, year: null }, row.returnOf);
  const others = returnsWhole(scope, sale.id).filter(
    ({ id, status }) => id !== row.id && status === InvoiceStatus.Approved,
  );
  const isAlike = (one: Invoice) => one.salesman?.id === row.salesman!.id && one.currency === row.currency;
  if (![sale, ...others].every(isAlike)) return own;
  const lines = [...row.items, ...others.flatMap(({ items }) => items)];
  const piecesIn = (items: Invoice['items'], id: number) =>
    items.reduce((all, one) => all + (one.product!.id === id ? one.quantity / one.unitFactor : 0), 0);
  const isBack = ({ product }: InvoiceLine) =>
    piecesIn(lines, product!.id) > piecesIn(sale.items, product!.id) - 0.00005;
  const precision = currencyPrecision(row.currency);
  const rest = sum(
    [sale.commission, ...[...others.map(({ commission }) => commission), ...own].map((one) => -one)],
    precision,
  );
  // Each line was rounded by half a unit at most. More comes from other prices or terms.
  const rounding = 0.5001 * (sale.items.length + lines.length) * 10 ** -precision;
  if (Math.abs(rest) > rounding || !sale.items.every(isBack)) return own;
  return own.with(last, sum([own[last], rest], precision));
}

/**
 * The costs beside the goods, such as the freight, of which an invoice's returns together give back more than it has, and
 * the deductions of which they keep less, as their titles. Only those for which a save has made that worse: of a return, or
 * of the invoice itself.
 */
function exceededCosts(
  { language }: YearContext,
  source: Invoice,
  returns: Invoice[],
  row: Invoice,
  old: Invoice | null,
): string[] {
  const isReturn = row.id !== source.id;
  const freight = textOf(language, 'Freight');
  const costsOf = (one: Invoice) => [{ title: freight, amount: one.freight, add: true }, ...one.others];
  const amountIn = (one: Invoice | null, title: string) =>
    one?.status === InvoiceStatus.Approved
      ? costsOf(one).reduce((all, cost) => all + (cost.title === title ? cost.amount : 0), 0) *
        rateBetween(one.currency, one.currencyRate, row.currency, row.currencyRate)
      : 0;
  // What was never charged is agreed anew.
  const charged = isReturn ? costsOf(source).filter(({ amount }) => amount > 0) : costsOf(old!);
  const isLessKept = isReturn && keepsLess(source, returns, row, old);
  const isExceeded = ({ title, add }: Invoice['others'][number]) => {
    if (isReturn && !add) return isLessKept;
    const givenBack = returns.reduce((all, back) => all + amountIn(back, title), 0);
    const isWorse = (amountIn(row, title) - amountIn(old, title)) * (isReturn ? 1 : -1) > 0;
    return isWorse && givenBack - amountIn(source, title) > roundingOf(row);
  };
  const titles = new Set(charged.filter(isExceeded).map(({ title }) => title || textOf(language, 'Other-Costs')));
  return [...titles];
}

/**
 * Whether a save has made a return deduct less than its part of what its invoice has deducted, and no other return has
 * done that for it.
 */
function keepsLess(source: Invoice, returns: Invoice[], row: Invoice, old: Invoice | null): boolean {
  const inReturn = ({ currency, currencyRate }: Invoice, amount: number) =>
    amount * rateBetween(currency, currencyRate, row.currency, row.currencyRate);
  const netOf = (one: Invoice) => inReturn(one, one.amount - one.discount);
  const missing = (...ones: (Invoice | null)[]) => {
    const approved = ones.filter((one) => one?.status === InvoiceStatus.Approved) as Invoice[];
    const sumOf = (figure: (one: Invoice) => number) => approved.reduce((all, one) => all + figure(one), 0);
    const part = Math.min(sumOf(netOf) / netOf(source), 1);
    return part * inReturn(source, deductionsOf(source)) - sumOf((one) => inReturn(one, deductionsOf(one)));
  };
  return Math.min(missing(...returns), missing(row) - missing(old)) > roundingOf(row);
}

/** What one of a product's main unit comes to in an invoice. */
const priceIn = (one: Invoice, productId: number) => {
  const lines = one.items.filter(({ product, mainQuantity }) => product!.id === productId && mainQuantity > 0);
  return total(lines, 'totalAmount') / total(lines, 'mainQuantity');
};

const total = <K extends string>(rows: Record<K, number>[], figure: K): number =>
  rows.reduce((all, row) => all + row[figure], 0);

/** The returns of an invoice with their lines, drafts too, whoever may see them. */
function returnsWhole(context: YearContext, id: number): Invoice[] {
  const found = context.db.all<{ id: number }>('SELECT id FROM invoice WHERE returnOf = ?', id);
  return found.map((back) => invoice.get({ ...context, member: null, year: null }, back.id));
}

/** Two roundings, of the line's discount and of its tax, may lie between two equal prices. */
const roundingOf = ({ currency }: Invoice) => 2.5 * 10 ** -currencyPrecision(currency);

/** The same for several pieces, of which the price of each may have been rounded before. */
const roundingIn = (row: Invoice, lines: { quantity: number }[]) =>
  roundingOf(row) + total(lines, 'quantity') * 10 ** -currencyPrecision(row.currency);

const people = [
  ['contact', 'Contact'],
  ['salesman', 'Salesman'],
  ['freightContact', 'Carrier'],
] as const;

/**
 * The question about a correction that the invoice's returns don't follow: what they have booked stays with the former
 * people, and goes by the former prices.
 */
export function findLeftInReturns(context: YearContext, row: Invoice, old: Invoice | null): string {
  const { language } = context;
  const returns = old ? returnsWhole(context, old.id) : [];
  if (!old || returns.length === 0) return '';
  const left = people.flatMap(([member, label]) => {
    const other = returns.find(
      (one) =>
        one[member]?.id !== row[member]?.id && (member !== 'freightContact' || (one.freightContact && one.freight > 0)),
    );
    if (!other || old[member]?.id === row[member]?.id) return [];
    const person = other[member];
    const name = person && ('displayName' in person ? person.displayName : person.name);
    return `${textOf(language, label)}${name ? ` (${name})` : ''}`;
  });
  const differ = (a: number, b: number) => Math.abs(a - b) > roundingOf(row);
  const rateOf = (one: Invoice) => rateBetween(one.currency, one.currencyRate, row.currency, row.currencyRate);
  const isPricedAnew = ({ product, mainQuantity, totalAmount }: InvoiceLine, back: Invoice) => {
    const [before, now] = [old, row].map((one) =>
      chargedFor(one, product!.id, mainQuantity).map((price) => price * rateOf(one)),
    );
    const isGone = (price: number) => now.length > 0 && now.every((other) => differ(price, other));
    return isGone(totalAmount * rateOf(back)) && before.some(isGone);
  };
  if (returns.some((back) => back.items.some((line) => isPricedAnew(line, back))))
    left.push(textOf(language, 'Amount'));
  const isOtherMoney = ({ currency }: Invoice) => !isFixedPair(currency, row.currency);
  if (isOtherMoney(old) && returns.some(isOtherMoney)) left.push(textOf(language, 'Currency'));
  const isRatedAnew = row.currencyRate !== old.currencyRate;
  if (
    isRatedAnew &&
    returns.some(({ currency, currencyRate }) => currency === row.currency && currencyRate !== row.currencyRate)
  )
    left.push(textOf(language, 'Currency-Rate'));
  left.push(...exceededCosts(context, row, returns, row, old));
  const isEarlier = ({ dateTime }: Invoice) => dateTime! < row.dateTime!;
  if (isEarlier(old) && returns.some(isEarlier)) left.push(textOf(language, 'Date'));
  const titles = listed(language, returnsOf({ ...context, member: null }, old));
  return left.length > 0
    ? textOf(language, 'Returns-Stay-As-They-Were', row.number, titles, listed(language, left))
    : '';
}

/**
 * Keeps a member who may give no more back than was charged from lowering a sale, or leaving it to somebody else, under its
 * returns, and from deleting it: `row` is then null.
 */
export function refuseLessThanReturned(context: YearContext, row: Invoice | null, old: Invoice): void {
  const returnType = invoiceKinds[old.invoiceType].returnedBy;
  const { isPayment, rights } = invoiceKinds[returnType ?? old.invoiceType];
  if (returnType === null || !isPayment || context.can(rights.changePrice)) return;
  const inOld = ({ currency, currencyRate, totalAmount }: Invoice) =>
    totalAmount * rateBetween(currency, currencyRate, old.currency, old.currencyRate);
  const given = returnsWhole(context, old.id)
    .filter(({ status }) => status === InvoiceStatus.Approved)
    .reduce((all, back) => all + inOld(back), 0);
  const charged = row?.contact!.id === old.contact!.id ? inOld(row!) : 0;
  const isLess = charged < old.totalAmount && given - charged > roundingOf(old);
  const titles = isLess && listed(context.language, returnsOf({ ...context, member: null }, old));
  refuse(titles && textOf(context.language, 'Invoice-Returned-For-More', old.number, titles));
  // A return may name no sale. One that is about to be deleted is still in the books.
  const now = row?.contact!.id === old.contact!.id ? row! : null;
  const isBack = (id: number) => {
    const gone = piecesIn(old, id) - piecesIn(now, id);
    return gone > 0 && leftWith(context, old.contact!.id, id, old.id) < (row ? 0 : gone) - 0.00005;
  };
  const goods = listed(context.language, goodsIn(old, isBack), 5);
  refuse(goods && textOf(context.language, 'Invoice-Goods-Are-Back', goods));
}

/** What the lines of an invoice charge for so much of a product, with discount and tax: a gift stands beside what is paid. */
const chargedFor = ({ items }: Invoice, productId: number, mainQuantity: number): number[] =>
  items
    .filter((line) => line.product!.id === productId && line.mainQuantity > 0)
    .map((line) => (line.totalAmount * mainQuantity) / line.mainQuantity);

// Older files know by the reference alone what a return takes back. Where sales of two years bear it, that stays unknown.
bookTables((db) => {
  if (formOf(db) >= 4) return;
  const returns = db.all<Omit<Return, 'contact' | 'dateTime' | 'items'> & { id: number; contactId: number }>(
    `SELECT id, invoiceType, year, reference, contactId FROM invoice
     WHERE invoiceType IN (${InvoiceType.SalesReturn}, ${InvoiceType.PurchaseReturn}) AND reference <> ''`,
  );
  for (const { id, contactId, ...row } of returns) {
    const type = invoiceKinds[row.invoiceType].returnOf!;
    const goods = db.all<{ id: number }>('SELECT productId AS id FROM "invoice.items" WHERE ownerId = ?', id);
    const items = goods.map((product) => ({ product }));
    const named = findNamed(db, { ...row, contact: { id: contactId }, items }, type);
    invoice.update(db, id, { returnOf: named.length === 1 ? named[0].id : 0 });
  }
});
