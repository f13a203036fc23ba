import { DiscountItemType, discountTitles, isForContacts, isWithin } from '../../../common/discount-scope';
import { CategoryType, InvoiceType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { Permission } from '../../../common/permission';
import { toWireDate } from '../../../common/wire-date';
import {
  businessAction,
  type BusinessContext,
  businessQuery,
  businessRead,
  yearAction,
  type YearContext,
} from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { category } from '../../kinds/category';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { defineExport, gridRows } from '../../print/define-table';
import { table } from '../../print/table';
import { inClosedYear } from '../../records/define-record';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { choice, day, flag, link, number, type ReadScope, type Row, text } from '../../records/fields';
import { oneOf } from '../../records/limits';
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { yearDeleting } from '../../records/year-events';
import { bookTables } from '../../store/book';
import { clock } from '../../store/clock';
import { listed } from '../../texts';
import { findInvoice, type Invoice, invoice, invoiceListeners, type InvoiceLine } from '../invoices/invoice';

const { Discount_Items_View: view, Discount_Items_Save: save, Discount_Items_Delete: remove } = Permission;

/** Discounts that are offered on invoices for some days. They belong to the business, whichever year is open. */
export const discountItem = new RecordKind('discountItem', {
  rights: { view, save, delete: remove },
  notFound: 'Discount-Item-Not-Found',
  logAs: () => 'DiscountItems',
  fields: {
    title: text(200, { required: true }),
    type: choice(DiscountItemType, DiscountItemType.Product),
    product: link(product),
    contact: link(contact, { closes: false }),
    /** Requests and answers name the category by its path. Stored as a link, it stays the same when it is renamed. */
    category: link(category),
    percent: number(0, { range: [0, 100] }),
    /** An amount in the business's currency; beside a percent, it is the most that the percent may come to. */
    amount: number(0, { range: [0, 1e15] }),
    oneTime: flag(),
    validFrom: day({ required: true, label: 'From' }),
    validTo: day({ required: true, label: 'Till' }),
  },
  check: ({ validFrom, validTo }) => (validFrom! > validTo! ? 'Discount-Ends-Before-Start' : null),
  deleting: ({ contact: buyer, category: group }, scope) => {
    const isClosed = (kind: RecordKind, named: { id: number } | null) =>
      !!named && !kind.seen(scope, [named.id]).has(named.id);
    refuse((isClosed(contact, buyer) || isClosed(category, group)) && 'Record-Partly-Closed');
  },
});
type Rule = Row<typeof discountItem.fields>;

// The sales that have taken each discount. Other callers may tell a sale by its name alone; its id is 0 then.
bookTables((db) => {
  const columns = db.all<{ name: string }>("SELECT name FROM pragma_table_info('discountUse')").map(({ name }) => name);
  if (columns.includes('usedOn')) return;
  if (columns.length) db.exec('ALTER TABLE discountUse RENAME TO olderUse');
  db.exec(`CREATE TABLE discountUse (
    invoiceId INTEGER NOT NULL, discountItemId INTEGER NOT NULL, year INTEGER NOT NULL, info TEXT NOT NULL,
    usedOn TEXT NOT NULL DEFAULT '', PRIMARY KEY (invoiceId, discountItemId, year, info)
  ) STRICT;
  CREATE INDEX discountUsed ON discountUse (discountItemId)`);
  if (!columns.length) return;
  // In older files, drafts have kept what belongs to the invoices that were made of them.
  const saleId = columns.includes('invoiceId') ? 'olderUse.invoiceId' : '0';
  db.exec(`INSERT OR IGNORE INTO discountUse
    SELECT ifnull(approvedAs, ${saleId}), discountItemId, olderUse.year, olderUse.info, ifnull(useDate || 'T00:00:00', '')
    FROM olderUse JOIN discountItem ON discountItem.id = discountItemId LEFT JOIN invoice AS sale ON sale.id = ${saleId}
    ORDER BY olderUse.rowid;
    DROP TABLE olderUse`);
});

// The terms on which each sale has taken them: it keeps those, whatever becomes of the rule. Of older sales only those of
// rules that nobody has saved since are known.
const termColumns = 'type, productId, contactId, categoryId, percent, amount';
bookTables((db) => {
  if (db.get("SELECT 1 FROM sqlite_schema WHERE name = 'discountTerms'")) return;
  db.exec(`CREATE TABLE discountTerms (
    invoiceId INTEGER NOT NULL, discountItemId INTEGER NOT NULL, type INTEGER NOT NULL,
    productId INTEGER, contactId INTEGER, categoryId INTEGER, percent REAL NOT NULL, amount REAL NOT NULL,
    PRIMARY KEY (invoiceId, discountItemId)
  ) STRICT;
  INSERT INTO discountTerms
    SELECT DISTINCT invoiceId, rule.id, ${termColumns} FROM discountUse JOIN discountItem AS rule ON rule.id = discountItemId
    WHERE invoiceId > 0 AND (SELECT max(id) FROM actionLog WHERE recordId = rule.id) < (SELECT min(id) FROM actionLog
      WHERE recordId IN (invoiceId, (SELECT draftId FROM invoice WHERE id = invoiceId)))`);
});
for (const table of ['discountUse', 'discountTerms']) {
  addReference({ targets: [invoice.name], table, column: 'invoiceId', along: true });
  addReference({ targets: [discountItem.name], table, column: 'discountItemId', along: true });
}
for (const { name } of [product, contact, category]) {
  addReference({ targets: [name], table: 'discountTerms', column: `${name}Id`, loose: true });
}

yearDeleting.listen(({ db, year }) => {
  db.run('DELETE FROM discountTerms WHERE invoiceId IN (SELECT id FROM invoice WHERE year = ?)', year.number);
  db.run('DELETE FROM discountUse WHERE year = ?', year.number);
});
invoiceListeners.deleting.push(({ db, year }, { invoiceType, number }) => {
  if (invoiceType !== InvoiceType.Sales) return;
  const names = (['fa', 'en'] as const).map((language) => `${textOf(language, 'Sales-Invoice')} ${number}`);
  const isNamed = "1 IN (instr(info || ' - ', ?2 || ' - '), instr(info || ' - ', ?3 || ' - '))";
  db.run(`DELETE FROM discountUse WHERE invoiceId = 0 AND year = ?1 AND ${isNamed}`, year.number, ...names);
});

/**
 * SQL: the uses that count. What a draft has taken belongs to the invoice that was made of it, for as long as there is
 * one.
 */
const uses = 'FROM discountUse LEFT JOIN invoice AS sale ON sale.id = invoiceId WHERE approvedAs IS NULL';

/** Whether a discount for one time has been given, apart from some sales. */
const isSpent = ({ db }: ReadScope, { id, oneTime }: Rule, besides: number[]): boolean =>
  oneTime &&
  !!db.get(
    `SELECT 1 ${uses} AND discountItemId = ? AND (invoiceId = 0 OR invoiceId NOT IN (SELECT value FROM json_each(?)))`,
    id,
    JSON.stringify(besides),
  );

/** The rules with how often each has been given, when last, and to which sale, unless that is closed to the member. */
function withUses<T extends { id: number }>(scope: ReadScope, rules: T[]) {
  const open = invoice.isOpen(scope, 'lastId', true) ?? { text: '1', values: [] };
  const used = scope.db.all<{ id: number; useCount: number; useDate: string | null; info: string }>(
    `SELECT id, useCount, useDate, iif(lastId = 0 OR ${open.text}, info, '') AS info
     FROM (SELECT discountItemId AS id, count(*) AS useCount, nullif(usedOn, '') AS useDate, info, invoiceId AS lastId,
       max(discountUse.rowid) ${uses} GROUP BY discountItemId)`,
    ...open.values,
  );
  return rules.map((rule) => {
    const { useCount, useDate, info } = used.find(({ id }) => id === rule.id) ?? {
      useCount: 0,
      useDate: null,
      info: '',
    };
    return { ...rule, useCount, useDate, info };
  });
}

const inOrder = [{ selector: 'id' }];

function answer<T extends Rule>({ category, ...rule }: T) {
  const pathFor = (type: DiscountItemType) => (rule.type === type && category?.path) || '';
  return {
    ...rule,
    productCategoryPath: pathFor(DiscountItemType.ProductCategory),
    contactCategoryPath: pathFor(DiscountItemType.ContactCategory),
  };
}

/** Rules are edited as the list has them, so each comes with the mark of its state. */
function marked(context: BusinessContext, rules: Rule[]) {
  return withUses(context, rules).map((rule) => ({
    ...answer(rule),
    stateMark: discountItem.stateMark(context, rule),
  }));
}

/**
 * All rules but those for customers who are closed to the member. One for a category is told to whoever sees a part of
 * that.
 */
function openRules(scope: ReadScope): Rule[] {
  const rules = discountItem.all(scope, null, inOrder);
  const buyers = contact.seen(
    scope,
    rules.flatMap((rule) => rule.contact?.id ?? []),
  );
  const groups = category.all(scope);
  return rules.filter(
    (rule) =>
      (!rule.contact || buyers.has(rule.contact.id)) &&
      (!rule.category || groups.some(({ path }) => isWithin(path, rule.category!.path))),
  );
}

businessRead('discountItem/list', view, (context) => marked(context, openRules(context)));

// ---------------------------------------------------------------------------------------------- saving and deleting

businessAction(
  'discountItem/save',
  save,
  (context, body) => {
    /** The record that the discount's scope names. Names that are left from an earlier scope don't count. */
    const named = <T>(scope: DiscountItemType, name: string | null | undefined, find: (name: string) => T) => {
      if (body.type !== scope) return null;
      if (!name?.trim()) throw fieldFault(context.language, 'Validation-Required-Select', discountTitles[scope]);
      return find(name);
    };
    const { Product, Contact, ProductCategory, ContactCategory } = DiscountItemType;
    const rule = {
      ...body,
      product: named(Product, body.productCode, (code) => product.findByCode(context, code)),
      contact: named(Contact, body.contactCode, (code) => contact.findByCode(context, code)),
      category:
        named(ProductCategory, body.productCategoryPath, (path) => findCategory(context, path, '<>')) ??
        named(ContactCategory, body.contactCategoryPath, (path) => findCategory(context, path, '=')),
      oneTime: body.type === Contact && !!body.oneTime,
    };
    return marked(context, [discountItem.save(context, rule)])[0];
  },
  inClosedYear,
);

function findCategory(scope: ReadScope, path: string, ofContacts: '=' | '<>') {
  const alike = category.all(scope, [['path', '=', path], 'and', ['type', ofContacts, CategoryType.Contact]]);
  const found = alike.find((one) => one.path === path);
  if (!found) throw notFound(category.description.notFound);
  return found;
}

businessAction('discountItem/delete', remove, (context, ids) => discountItem.remove(context, ids), inClosedYear);
const openIds = (context: BusinessContext) => openRules(context).map(({ id }) => id);
businessAction('discountItem/deleteAll', remove, (context) => discountItem.remove(context, openIds(context)), {
  ...inClosedYear,
  loggedAs: openIds,
});

// ---------------------------------------------------------------------------------------------- on an invoice

businessQuery('discountItem/inquiry', view, (context, { contactId, productIds, invoiceId }) => {
  const buyer = contactId ? contact.get(context, contactId) : null;
  const goods = [...product.rows(context, [...new Set(productIds)]).values()];
  const sales = [invoiceId ?? 0];
  // What the sale has taken stays with it after its last day.
  const held = takenRules(context, sales);
  const others = inForce(context, sales).filter(({ id }) => !held.some((rule) => rule.id === id));
  const offered = asTaken(context, [...held, ...others], sales).filter((rule) => applies(rule, buyer, goods));
  return withUses(context, offered).map(answer);
});

/** Whether a rule is for this buyer, or for one of the goods. */
function applies(rule: Rule, buyer: Invoice['contact'], goods: NonNullable<InvoiceLine['product']>[]): boolean {
  switch (rule.type) {
    case DiscountItemType.AllContacts:
      return true;
    case DiscountItemType.AllProducts:
      return goods.length > 0;
    case DiscountItemType.Product:
      return goods.some(({ id }) => id === rule.product?.id);
    case DiscountItemType.Contact:
      return !!buyer && rule.contact?.id === buyer.id;
    case DiscountItemType.ProductCategory:
      return !!rule.category && goods.some(({ category }) => isWithin(category!.path, rule.category!.path));
    case DiscountItemType.ContactCategory:
      return !!rule.category && !!buyer?.category && isWithin(buyer.category.path, rule.category.path);
  }
}

/**
 * Whether the rules that an invoice holds, or those of the day, give as much as was taken off some of its lines: one for
 * its contact over all of them, or those for products on each. Who may not look up rules has only the former.
 */
export function isGivenByRules(context: BusinessContext, invoice: Invoice, lines: InvoiceLine[]): boolean {
  const { contact: buyer, currency, currencyRate, items, id, draftId } = invoice;
  const unit = 10 ** -currencyPrecision(currency);
  const sales = [id, draftId];
  const held = asTaken(context, takenRules(context, sales), sales);
  const rules = context.can(view) ? [...held, ...inForce(context, sales)] : held;
  const covers = (some: InvoiceLine[], gross: number, fits: (rule: Rule) => boolean) => {
    const given = rules.filter(fits).map(({ percent, amount }) => {
      const most = percent && !amount ? Infinity : amount / currencyRate;
      return Math.min(percent ? (gross * percent) / 100 : gross, most);
    });
    // Each line is rounded by itself.
    return some.reduce((total, { discount }) => total + discount - unit / 2, 0) <= Math.max(0, ...given);
  };
  const gross = items.reduce((total, { amount }) => total + amount, 0);
  return (
    covers(lines, gross, (rule) => isForContacts(rule) && applies(rule, buyer, [])) ||
    lines.every((line) =>
      covers([line], line.amount, (rule) => !isForContacts(rule) && applies(rule, null, [line.product!])),
    )
  );
}

/** The rules of the day. One for a single time is left to the sale that has used it, and to its draft. */
function inForce(context: BusinessContext, sales: number[]): Rule[] {
  const today = toWireDate(clock.now());
  const current = discountItem.all(context, [['validFrom', '<=', today], 'and', ['validTo', '>=', today]], inOrder);
  return current.filter((rule) => !isSpent(context, rule, sales));
}

/**
 * The rules that a sale has taken, on the terms that held then. Its editor goes on with them whoever opens it, for
 * otherwise the next customer would keep them. A copy gets those that a new sale would get on the same terms.
 */
export function rulesOf(context: BusinessContext, saleId: number) {
  const rules = takenRules(context, [saleId]);
  if (!rules.length) return [];
  const offered = inForce(context, []).map(({ id }) => id);
  const terms = `SELECT ${termColumns} FROM discountTerms WHERE invoiceId = ? AND discountItemId = ?`;
  const asNow = `${terms} INTERSECT SELECT ${termColumns} FROM discountItem WHERE id = ?`;
  return asTaken(context, rules, [saleId]).map((rule) => ({
    ...answer(rule),
    termsUnknown: !context.db.get(terms, saleId, rule.id),
    offered: offered.includes(rule.id) && !!context.db.get(asNow, saleId, rule.id, rule.id),
  }));
}

/** Some rules as they were when one of the sales has taken them, where that is known. */
function asTaken(scope: ReadScope, rules: Rule[], sales: number[]): Rule[] {
  type Terms = Pick<Rule, 'type' | 'percent' | 'amount'> & Record<'productId' | 'contactId' | 'categoryId', number>;
  const sql = `SELECT ${termColumns} FROM discountTerms
    WHERE discountItemId = ? AND invoiceId IN (SELECT value FROM json_each(?)) ORDER BY invoiceId DESC LIMIT 1`;
  return rules.map((rule) => {
    const terms = scope.db.get<Terms>(sql, rule.id, JSON.stringify(sales));
    if (!terms) return rule;
    const { productId, contactId, categoryId, ...figures } = terms;
    return {
      ...rule,
      ...figures,
      product: product.linked(scope, [productId]).get(productId) ?? null,
      contact: contact.linked(scope, [contactId]).get(contactId) ?? null,
      category: category.linked(scope, [categoryId]).get(categoryId) ?? null,
    };
  });
}

function takenRules(scope: ReadScope, sales: number[]): Rule[] {
  const ids = sales.flatMap((sale) => takenBy(scope, sale));
  return ids.length ? discountItem.all(scope, oneOf(ids.map((id) => ['id', '=', id])), inOrder) : [];
}

/** Whether an invoice tells a rule that neither it nor its draft has taken before. */
export function takesNewRules(scope: ReadScope, { id, draftId }: Invoice, discountIds: unknown): boolean {
  const held = [id, draftId].flatMap((sale) => takenBy(scope, sale));
  return Array.isArray(discountIds) && discountIds.some((one) => !held.includes(one));
}

const takenBy = ({ db }: ReadScope, saleId: number): number[] =>
  db
    .all<{ id: number }>(
      'SELECT DISTINCT discountItemId AS id FROM discountUse WHERE invoiceId = ? AND invoiceId > 0',
      saleId,
    )
    .map(({ id }) => id);

yearAction(
  'discountItem/use',
  [view, Permission.SaleInvoice_Save],
  (context, { idList, info, invoiceId }) => {
    if (invoiceId) findInvoice(context, InvoiceType.Sales, invoiceId);
    countUses(context, idList, info, invoiceId || 0);
  },
  // The customer has got the discount, whatever has become of it.
  { loggedAs: () => [] },
);

// A sale tells the discounts that it takes, so that none for one time is offered again, even if nobody reports its use,
// and those that it has given up are free. Whoever tells none leaves them as they were, in the sale or in its draft. Who
// may not look up rules can use up none for one time that the sale doesn't hold. Two sales may have been open with the
// same one: the second asks whoever may give discounts.
invoiceListeners.saved.push((context, { id, invoiceType, number, draftId }, old, sent) => {
  if (invoiceType !== InvoiceType.Sales) return;
  const { discountIds } = sent;
  const before = takenBy(context, id);
  const kept = old ? before : [...before, ...takenBy(context, draftId)];
  const told = Array.isArray(discountIds) ? discountIds.filter((one) => Number.isSafeInteger(one)) : kept;
  const open = context.can(view) ? told : inForce(context, []).flatMap((rule) => (rule.oneTime ? [] : rule.id));
  const ids = told.filter((one) => kept.includes(one) || open.includes(one));
  const dropped = discountItem.seen(
    context,
    before.filter((one) => !ids.includes(one)),
  );
  const among = 'IN (SELECT value FROM json_each(?))';
  for (const table of ['discountUse', 'discountTerms']) {
    const sql = `DELETE FROM ${table} WHERE invoiceId = ? AND discountItemId ${among}`;
    context.db.run(sql, id, JSON.stringify([...dropped]));
  }
  // An invoice goes on with the terms of its draft.
  context.db.run(
    `INSERT OR IGNORE INTO discountTerms SELECT ?, discountItemId, ${termColumns} FROM discountTerms
     WHERE invoiceId = ? AND discountItemId ${among}`,
    id,
    draftId,
    JSON.stringify(ids),
  );
  context.db.run(
    `INSERT OR REPLACE INTO discountTerms SELECT ?, id, ${termColumns} FROM discountItem WHERE id ${among}`,
    id,
    JSON.stringify(ids.filter((one) => !kept.includes(one))),
  );
  const given = countUses(context, ids, `${textOf(context.language, 'Sales-Invoice')} ${number}`, id);
  refuse(given.length > 0 && !context.can(Permission.SaleInvoice_Discount) && 'Discount-No-Longer-Given');
  const names = listed(context.language, given);
  askFirst(sent, () => names && textOf(context.language, 'Discount-Given-Already', names));
});

/** Counts a sale as a use of some discounts, once. Answers those for one time that had been given before. */
function countUses(context: YearContext, ids: number[], info: string, saleId: number): string[] {
  const { db, year } = context;
  const given: string[] = [];
  db.transaction(() => {
    // A discount that was deleted meanwhile is passed over, for the sale can't help it.
    for (const rule of discountItem.rows(context, ids).values()) {
      const { id, title } = rule;
      // The sale may have got another name since it was counted, or have been told by that alone.
      const isCounted = db.run(
        `UPDATE OR IGNORE discountUse SET info = ?3, invoiceId = max(invoiceId, ?4)
         WHERE discountItemId = ?1 AND year = ?2
           AND (invoiceId = ?4 AND ?4 > 0 OR info = ?3 AND 0 IN (invoiceId, ?4))`,
        id,
        year.number,
        info,
        saleId,
      );
      if (isCounted) continue;
      if (isSpent(context, rule, [saleId])) given.push(title);
      const use = [saleId, id, year.number, info, toWireDate(clock.now())];
      db.run('INSERT INTO discountUse VALUES (?, ?, ?, ?, ?)', ...use);
    }
  });
  return given;
}

// ---------------------------------------------------------------------------------------------- spreadsheet

function descriptionOf({ product, contact, category }: Rule): string {
  if (product) return `${product.code} - ${product.name}`;
  return contact ? `${contact.code} - ${contact.displayName}` : (category?.path ?? '');
}

defineExport('export/discountItems', view, (context, body) => {
  const rules = withUses(context, openRules(context)).map((rule) => ({
    ...rule,
    description: descriptionOf(rule),
  }));
  return table({
    title: 'Discount-Items',
    rows: gridRows(rules, body.gridOptions),
    columns: {
      Title: { text: (row) => row.title },
      Type: { message: (row) => discountTitles[row.type] },
      Description: { text: (row) => row.description },
      Percent: { number: (row) => row.percent },
      Amount: { amount: (row) => row.amount },
      From: { date: (row) => row.validFrom },
      Till: { date: (row) => row.validTo },
      'One-Time': { flag: (row) => row.oneTime },
      'Use-Count': { number: (row) => row.useCount },
      'Use-Date': { date: (row) => row.useDate },
      Note: { text: (row) => row.info },
    },
  });
});
