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
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { yearDeleting } from '../../records/year-events';
import { bookColumn, bookTables } from '../../store/book';
import { clock } from '../../store/clock';
import type { Database, SqlValue } from '../../store/database';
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
    useCount: number(0, { own: true }),
    useDate: day({ own: true }),
    /** Names the invoice that used the discount last. */
    info: text(500, { own: true }),
    validFrom: day({ required: true, label: 'From' }),
    validTo: day({ required: true, label: 'Till' }),
  },
  check: ({ validFrom, validTo }) => (validFrom! > validTo! ? 'Discount-Ends-Before-Start' : null),
  deleting: ({ id, contact: buyer, category: group }, scope) => {
    const isClosed = (kind: RecordKind, named: { id: number } | null) =>
      !!named && !kind.seen(scope, [named.id]).has(named.id);
    refuse((isClosed(contact, buyer) || isClosed(category, group)) && 'Record-Partly-Closed');
    scope.db.run('DELETE FROM discountUse WHERE discountItemId = ?', id);
  },
});
type Rule = Row<typeof discountItem.fields>;

// The invoices that have been counted as uses of a discount; older rows know them by their names alone.
bookTables(`CREATE TABLE IF NOT EXISTS discountUse (
  discountItemId INTEGER NOT NULL, year INTEGER NOT NULL, info TEXT NOT NULL, PRIMARY KEY (discountItemId, year, info)
) STRICT`);
bookColumn('discountUse', 'invoiceId', 'INTEGER NOT NULL DEFAULT 0');
addReference({ targets: [invoice.name], table: 'discountUse', column: 'invoiceId', loose: true });

/** Takes back the uses for which a condition holds, so that discounts for one time are offered again. */
function takeBackUses(db: Database, condition: string, ...values: SqlValue[]): void {
  const used = db.all<{ id: number; uses: number; earlier: string | null }>(
    `SELECT discountItemId AS id, count(*) FILTER (WHERE ${condition}) AS uses,
       max(info) FILTER (WHERE NOT (${condition})) AS earlier
     FROM discountUse GROUP BY discountItemId HAVING uses > 0`,
    ...values,
  );
  for (const { id, uses, earlier } of used) {
    const { useCount } = db.get<{ useCount: number }>('SELECT useCount FROM discountItem WHERE id = ?', id)!;
    discountItem.update(db, id, { useCount: Math.max(useCount - uses, 0), useDate: null, info: earlier ?? '' });
  }
  db.run(`DELETE FROM discountUse WHERE ${condition}`, ...values);
}

yearDeleting.listen(({ db, year }) => takeBackUses(db, 'year = ?1', year.number));
invoiceListeners.deleting.push(({ db, year }, { id, invoiceType, number }) => {
  if (invoiceType !== InvoiceType.Sales) return;
  const names = (['fa', 'en'] as const).map((language) => `${textOf(language, 'Sales-Invoice')} ${number}`);
  const isNamed = "1 IN (instr(info || ' - ', ?3 || ' - '), instr(info || ' - ', ?4 || ' - '))";
  takeBackUses(db, `year = ?1 AND (invoiceId = ?2 OR invoiceId = 0 AND ${isNamed})`, year.number, id, ...names);
});

const inOrder = [{ selector: 'id' }];

function answer({ category, ...rule }: Rule) {
  const pathFor = (type: DiscountItemType) => (rule.type === type && category?.path) || '';
  return {
    ...rule,
    productCategoryPath: pathFor(DiscountItemType.ProductCategory),
    contactCategoryPath: pathFor(DiscountItemType.ContactCategory),
  };
}

/** Rules are edited as the list has them, so each comes with the mark of its state. */
const marked = (context: BusinessContext, rule: Rule) => ({
  ...answer(rule),
  stateMark: discountItem.stateMark(context, rule),
});

businessRead('discountItem/list', view, (context) =>
  discountItem.all(context, null, inOrder).map((rule) => marked(context, rule)),
);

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
    return marked(context, discountItem.save(context, rule));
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
businessAction(
  'discountItem/deleteAll',
  remove,
  (context) =>
    discountItem.remove(
      context,
      discountItem.all(context).map(({ id }) => id),
    ),
  inClosedYear,
);

// ---------------------------------------------------------------------------------------------- on an invoice

businessQuery('discountItem/inquiry', view, (context, { contactId, productIds, invoiceId }) => {
  const buyer = contactId ? contact.get(context, contactId) : null;
  const goods = [...product.rows(context, [...new Set(productIds)]).values()];
  return inForce(context, invoiceId ?? 0)
    .filter((rule) => applies(rule, buyer, goods))
    .map(answer);
});

/** Whether a rule is for this buyer, or for one of the goods. */
function applies(rule: Rule, buyer: Invoice['contact'], goods: NonNullable<InvoiceLine['product']>[]): boolean {
  switch (rule.type) {
    case DiscountItemType.AllContacts:
      return true;
    case DiscountItemType.AllProducts:
      return goods.length > 0;
    case DiscountItemType.Product:
      return goods.some(({ id }) => id === rule.product!.id);
    case DiscountItemType.Contact:
      return rule.contact!.id === buyer?.id;
    case DiscountItemType.ProductCategory:
      return goods.some(({ category }) => isWithin(category!.path, rule.category!.path));
    case DiscountItemType.ContactCategory:
      return !!buyer?.category && isWithin(buyer.category.path, rule.category!.path);
  }
}

/**
 * Whether the rules of the day give as much as was taken off some lines of an invoice: one for its contact over all of
 * them, or those for products on each.
 */
export function isGivenByRules(context: BusinessContext, invoice: Invoice, lines: InvoiceLine[]): boolean {
  const { contact: buyer, currency, currencyRate, items } = invoice;
  const unit = 10 ** -currencyPrecision(currency);
  const rules = inForce(context, invoice.id);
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

/** The rules of the day. One for a single time is left to the invoice that has used it. */
function inForce(context: BusinessContext, invoiceId = 0): Rule[] {
  const today = toWireDate(clock.now());
  const current = discountItem.all(context, [['validFrom', '<=', today], 'and', ['validTo', '>=', today]], inOrder);
  const used = context.db.all<{ id: number }>(
    'SELECT discountItemId AS id FROM discountUse WHERE invoiceId = ? AND invoiceId > 0',
    invoiceId,
  );
  const own = new Set(used.map(({ id }) => id));
  return current.filter(({ id, oneTime, useCount }) => !oneTime || useCount === 0 || own.has(id));
}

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

// A sale tells the discounts that it takes, so that none for one time is offered again, even if nobody reports its use.
// Two sales may have been open with the same one: the second asks.
invoiceListeners.saved.push((context, { id, invoiceType, number }, _old, sent) => {
  const { discountIds } = sent;
  if (invoiceType !== InvoiceType.Sales || !Array.isArray(discountIds) || !context.can(view)) return;
  const ids = discountIds.filter((one): one is number => Number.isSafeInteger(one));
  const given = countUses(context, ids, `${textOf(context.language, 'Sales-Invoice')} ${number}`, id);
  const names = listed(context.language, given);
  askFirst(sent, () => names && textOf(context.language, 'Discount-Given-Already', names));
});

/** Counts an invoice as a use of some discounts, once. Answers those for one time that had been given before. */
function countUses(context: YearContext, ids: number[], info: string, invoiceId: number): string[] {
  const { db, year } = context;
  const given: string[] = [];
  db.transaction(() => {
    // A discount that was deleted meanwhile is passed over, for the invoice can't help it.
    for (const { id, title, oneTime, useCount } of discountItem.rows(context, ids).values()) {
      const use = [id, year.number, info, invoiceId];
      // The invoice may have got another name since it was counted.
      const isCounted = db.run(
        `UPDATE OR IGNORE discountUse SET info = ?3, invoiceId = max(invoiceId, ?4)
         WHERE discountItemId = ?1 AND year = ?2 AND (info = ?3 OR invoiceId = ?4 AND invoiceId > 0)`,
        ...use,
      );
      if (isCounted) continue;
      if (oneTime && useCount > 0) given.push(title);
      db.run('INSERT INTO discountUse (discountItemId, year, info, invoiceId) VALUES (?, ?, ?, ?)', ...use);
      discountItem.update(db, id, { useCount: useCount + 1, useDate: toWireDate(clock.now()), info });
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
  const rules = discountItem.all(context, null, inOrder).map((rule) => ({ ...rule, description: descriptionOf(rule) }));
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
