/*
 * Registers the invoice calls when the module is loaded. One loop adds reading, saving, deleting
 * and marking for each invoice type, a second adds the lookup of charged lines for types that
 * return another, and two more calls deal with sales prices. Invoices that are read pass through
 * `showing`, which refuses the member or picks the form without amounts. Saving and deleting are
 * handed on to the shared functions, while the status marks go through `mark`, which checks and
 * logs them.
 */
import { idList, loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { ActionType, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { type Filter, joinFilters, type LoadOptions } from '../../../common/filter';
import { fold } from '../../../common/fold';
import { lineAmounts } from '../../../common/invoice-arithmetic';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { maySeeSalesPrices, mayUseCosts } from '../../../common/rights';
import { businessQuery, yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { isTracked } from '../../kinds/tracking';
import { allOrNone } from '../../records/all-or-none';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { stillThere } from '../../records/deleted';
import { textOf } from '../../records/faults';
import { historyOf } from '../../store/action-log';
import { unitsOf } from '../../store/units';
import { toldCost } from '../products/product-stock';
import { rulesOf } from '../quick-invoice/discount-item';
import { settlingOf } from './earlier-years';
import { findInvoice, type Invoice, invoice, restOf, setPaid, valueOfNumber } from './invoice';
import { chargedLines, returnedParts, returnedYear, shownReturns } from './returns';
import { isEditTimeOver } from './rights';
import { namedIn, readInvoice, removeInvoices, saveInvoice } from './save';
import { blindOptions, opensInvoices, seesAmounts, withoutAmounts } from './without-amounts';

const idOf = ({ params }: YearContext) => Number(params['id']);

for (const type of invoiceTypes) {
  const { area, rights } = invoiceKinds[type];
  const { view, save, changeStatus } = rights;
  const ofType: Filter = ['invoiceType', '=', type];

  /** How an invoice is shown to the member. */
  const showing = (context: YearContext) => {
    // The calls that get, list and find invoices pass null where others pass a right, so they
    // depend on this refusal.
    if (!opensInvoices(context, type)) throw notAllowed();
    return seesAmounts(context, type) ? (row: Invoice) => row : withoutAmounts;
  };

  // The extras are added after `showing` has done its work, so each needs its own test for what
  // the member may see. Where a test fails, `returnedParts` and `isEditTimeOver` are absent from
  // the answer, not false.
  yearRead(`${area}/get/:id`, null, (context) => {
    const row = findInvoice(context, type, idOf(context));
    return {
      ...showing(context)(row),
      returns: shownReturns(context, row),
      ...(seesAmounts(context, type) && { returnedParts: returnedParts(context, row) }),
      returnedYear: returnedYear(context, row),
      ...(isEditTimeOver(context, row) && { isEditTimeOver: true }),
      discountRules: type === InvoiceType.Sales ? rulesOf(context, row.id) : [],
    };
  });
  yearQuery(`${area}/list`, null, loadOptions, (context, body) => {
    const show = showing(context);
    // Hiding amounts in the answer isn't enough, since a filter or sorting by an amount would tell
    // them too. So the options of such a member go through `blindOptions` before the query.
    const options = seesAmounts(context, type) ? body : blindOptions(body as LoadOptions);
    const page = invoice.page(context, options, ofType);
    return { ...page, data: page.data.map(show) };
  });
  yearQuery(`${area}/findByNumber`, null, Type.Object({ number: Type.String({ maxLength: 50 }) }), (context, body) => {
    const show = showing(context);
    const number = fold(body.number.trim());
    const filter = joinFilters(ofType, ['numberValue', '=', valueOfNumber(number)], ['number', '=', number]);
    // Where drafts count by themselves, a draft and an approved invoice may have the same number: the approved one
    // comes first.
    const [row] = invoice.all(context, filter, [{ selector: 'status', desc: true }]);
    if (!row) throw notFound(invoice.description.notFound);
    // The search only yields the id; the invoice is read again by `get` before it is shown.
    return show(invoice.get(context, row.id));
  });
  // The invoice is looked up by its type first, so the history can't be read by an id alone.
  yearRead(`${area}/history/:id`, view, (context) =>
    historyOf(context.db, findInvoice(context, type, idOf(context)).id),
  );

  const saveAs = (status: InvoiceStatus) => (context: YearContext, body: object) =>
    saveInvoice(context, type, body, status);
  yearAction(`${area}/saveApproved`, save, anyRecord, saveAs(InvoiceStatus.Approved));
  yearAction(`${area}/delete`, rights.delete, idList, (context, ids) => removeInvoices(context, type, ids));
  // Types without a `changeStatus` right end here and get no drafts, no reference check and no
  // marks. A call that all types need must stand above this line.
  if (!changeStatus) continue;

  yearAction(`${area}/saveDraft`, save, anyRecord, saveAs(InvoiceStatus.Draft));
  yearQuery(
    `${area}/checkDuplicateReferenceNumber`,
    save,
    ({ db }, { referenceNumber, currentInvoiceId, contactId }) => {
      const reference = fold(referenceNumber.trim());
      // A draft that has become an invoice is the same one.
      const sql = `SELECT 1 FROM invoice
        WHERE contactId = ? AND invoiceType = ? AND referenceFolded = ? AND id <> ? AND approvedAs IS NULL`;
      // An empty reference is never a duplicate, and no query is run for it. The invoice being
      // edited is left out by its id.
      return reference !== '' && !!db.get(sql, contactId, type, reference, currentInvoiceId);
    },
  );

  yearAction(
    `${area}/changePaidStatus`,
    changeStatus,
    (context, { idList: ids, paid, receiptId = 0 }) =>
      mark(context, type, ids, paid ? 'Mark-As-Paid' : 'Mark-As-Not-Paid', (id, row) => {
        // The agreement says what has been paid. A mark from before it can go.
        refuse(row.covered && !row.markedPaid && 'Invoice-In-Installment-Agreement');
        // An invoice that is already marked keeps its `setOff`, so marking it twice doesn't reckon
        // it anew. Otherwise, with 100 remaining, 70 to pay and 10 paid since, it is 20.
        const setOff = row.markedPaid ? row.setOff : row.remaining - row.toPay - row.paidSince;
        setPaid(context, id, { markedPaid: paid, setOff, settledBy: paid ? receiptId || settlingOf(context, row) : 0 });
        if (paid) return;
        // Asks how the invoice would stand without the mark and the agreement. If its payments
        // alone settle it, as 100 paid of 100 do, taking the mark away would change nothing, so it
        // is refused. With nothing paid this never refuses.
        const isSettled = row.paidAmount > 0 && restOf({ ...row, markedPaid: false, covered: false }).paid;
        refuse(isSettled && textOf(context.language, 'Invoice-Settled-By-Receipts', row.number));
      }),
    // The debts of a closed year are paid in the next one, by receipts that can't name its invoices.
    inClosedYear,
  );
  yearAction(`${area}/changeSentStatus`, changeStatus, (context, { idList: ids, sent }) =>
    mark(context, type, ids, sent ? 'Mark-As-Sent' : 'Mark-As-Not-Sent', (id) =>
      invoice.update(context.db, id, { sent }),
    ),
  );
  yearAction(
    `${area}/changeReturnStatus`,
    changeStatus,
    (context, { idList: ids, returned }) =>
      mark(context, type, ids, returned ? 'Mark-As-Returned' : 'Mark-As-Not-Returned', (id) =>
        invoice.update(context.db, id, { returned }),
      ),
    // The mark books nothing, and an agreement goes on asking for its instalments without it.
    inClosedYear,
  );
}

for (const { area, type, returnOf, rights } of Object.values(invoiceKinds)) {
  if (returnOf === null) continue;
  yearQuery(
    `${area as 'salesReturn'}/getChargedLines`,
    rights.save,
    (context, { id, contactId, reference, idList: ids }) => {
      // The return may still be unsaved, so `chargedLines` gets a row made from the request
      // instead of one from the store.
      const row = { id, invoiceType: type, year: context.year.number, dateTime: null, reference, returnOf: 0 };
      const ofContact = { ...row, contact: { id: contact.get(context, contactId).id } };
      // A product sent twice is looked up once: 5, 5, 8 becomes 5, 8. Each product may add several
      // entries or none.
      return [...new Set(ids)].flatMap((productId) =>
        chargedLines(context, ofContact, productId).map(({ line, ...money }) => {
          // Fields of the line are picked by name, so a new one reaches the client only when it is
          // added here.
          const { quantity, unit, unitFactor, subFactor, unitPrice, mainPrice } = line;
          const { amount, discount, discountFormula, tax, totalAmount } = line;
          const figures = { unitPrice, mainPrice, amount, discount, discountFormula, tax, totalAmount };
          return { productId, ...money, quantity, unit, unitFactor, subFactor, ...figures };
        }),
      );
    },
  );
}

/**
 * Sets a flag on all of the invoices, or on none if one of them is a draft. The invoices' history tells it in the words
 * `what`.
 */
function mark(
  context: YearContext,
  type: InvoiceType,
  ids: number[],
  what: MessageKey,
  change: (id: number, row: Invoice) => void,
): void {
  const there = stillThere(context, context.query, ids);
  const rows = invoice.rows(context, [...invoice.seen(context, [...there])]);
  // The enum's reverse lookup gives the type's name, so `Sales` leads to `SalesChangeStatus`. The
  // cast hides a missing name from the compiler: a new type that can be marked needs its own
  // action.
  const action = ActionType[`${InvoiceType[type]}ChangeStatus` as keyof typeof ActionType];
  const find = (id: number) => {
    const row = rows.get(id);
    // An id that isn't there, that the member can't see or that belongs to another type ends in
    // the same refusal, so the answer doesn't tell which it was.
    if (row?.invoiceType !== type) throw notFound(invoice.description.notFound);
    return row;
  };
  // For each invoice the status is tested before `change` runs, and the log entry comes last. Its
  // words are stored in the language of the member who set the mark.
  allOrNone(context, ids, there, find, namedIn(context, type), (row) => {
    refuse(row.status !== InvoiceStatus.Approved && 'Invalid-Invoice-Status');
    change(row.id, row);
    context.log(action, row.id, `${row.number} - ${textOf(context.language, what)}`);
  });
}

/**
 * Names the products that a sale would give away, after discounts, for less than they cost to take out of stock; none to
 * members who are told no costs, for by trying prices they would find these out.
 */
yearQuery('sales/checkSalesPrices', Permission.SaleInvoice_Save, (context, body) => {
  if (!mayUseCosts(context.member)) return [];
  const { items, currency, currencyRate } = readInvoice(context, InvoiceType.Sales, body, null);
  const { currency: home } = context.business;
  const low = items.filter((line) => {
    const { purchaseCost, lastPurchaseCost } = line.product!;
    // `unitFactor` is how many of the line's unit make one main unit: 24 bottles at 12 to a box
    // are 2 boxes.
    const quantity = line.quantity / line.unitFactor;
    // Tracked products add up the values `toldCost` gives for this quantity. Others take
    // `purchaseCost`, or the last one if that is 0: 2 boxes at 30 cost 60.
    const cost = isTracked(line.product!)
      ? toldCost(context, line.product!, quantity).reduce((sum, { value }) => sum + value, 0)
      : unitsOf((purchaseCost || lastPurchaseCost) * quantity, home);
    // The net amount is converted before it is compared: 25 at a rate of 2 is 50, below a cost of
    // 60, so the product is named. A sale at exactly its cost is not.
    return unitsOf(lineAmounts(line, currencyPrecision(currency)).net * currencyRate, home) < cost;
  });
  // Each line is judged by itself, but a product with several low lines is named once.
  return [...new Set(low.map(({ product }) => product!.name))];
});

/** What the contact was last charged for a main unit of the product, in whichever year. */
businessQuery('sales/GetLastSalesPriceToContact', null, (context, { productId, contactId }) => {
  if (!maySeeSalesPrices(context.member)) throw notAllowed();
  const { text, values } = invoice.where({ ...context, year: null }, ['invoiceType', '=', InvoiceType.Sales]);
  // The price is for a main unit: `mainPrice` if there is one, else 5 a bottle at 12 to a box
  // makes 60. In SQLite, `CROSS JOIN` keeps the invoices as the outer table and the plus sign
  // keeps `productId` from choosing an index, so the search starts from the contact's invoices.
  // The values of `${text}` must come last, as its placeholders do.
  const last = context.db.get<{ unitPrice: number; currency: string }>(
    `SELECT iif(mainPrice > 0, mainPrice, unitPrice * unitFactor) AS unitPrice, currency FROM invoice t CROSS JOIN "invoice.items" AS line ON ownerId = t.id
       WHERE t.contactId = ? AND +productId = ? AND tradedOn IS NOT NULL AND unitPrice > 0 AND ${text}
       ORDER BY tradedOn DESC, line.id DESC LIMIT 1`,
    contact.get(context, contactId).id,
    productId,
    ...values,
  );
  // The price stays in the currency of that invoice, which is sent along, and is rounded because
  // the multiplication can leave extra decimals. Null means that no such sale was found.
  return last ? { ...last, unitPrice: round(last.unitPrice, currencyPrecision(last.currency)) } : null;
});
