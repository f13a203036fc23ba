import { DocumentType, InvoiceStatus, InvoiceType, ReceiptKind, TransactionType } from '../../../../common/enums';
import { invoiceTypes } from '../../../../common/invoice-kinds';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { round, sum } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import {
  balanceOf,
  type CardItem,
  type CardLine,
  type OpenAmount,
  productRows,
  runBalance,
  signedAmount,
} from '../../../../common/reports/contact-card';
import { dayOf, toDay } from '../../../../common/wire-date';
import { yearQuery } from '../../../http/calls';
import { balanceAccounts } from '../../../kinds/account';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { countedProjects, seenProjectIds } from '../../../kinds/project';
import { balanceToSettle, newRates } from '../../../ledger/balance-to-settle';
import { openMoney } from '../../../ledger/contact-changes';
import { owedBy } from '../../../ledger/owed';
import { addDays, todayIn } from '../../../ledger/periods';
import { inScope } from '../../../ledger/reports';
import { translatorOf } from '../../../print/printing';
import type { ReadScope } from '../../../records/fields';
import { clock } from '../../../store/clock';
import { amountOf } from '../../../store/units';
import { invoice, isMarkedReturned, settledAtHome } from '../../invoices/invoice';
import { isReported } from '../../invoices/reported-invoices';
import { check } from '../../treasury/check';
import { receipt } from '../../treasury/receipt';
import { warehouseReceipt } from '../../warehouse/receipt';
import { sumClosed } from '../closed-lines';
import { scopeOf } from '../report';
import { accountsOf, type CardReader, cardScope, onWire, type Period, wholeYear } from './card';
import { contactAccounts } from './contact-balances';

interface StoredLine {
  id: number;
  type: TransactionType;
  /** These two amounts are in whole units. */
  amount: number;
  currencyAmount: number;
  currency: string;
  documentId: number;
  number: number;
  day: string;
  description: string;
  documentType: DocumentType;
  sourceId: number;
}

/**
 * The contact's lines from the year's start. In a document of several contacts, each line says itself what it is for.
 */
function readLines(reader: CardReader, contactId: number, period: Period): StoredLine[] {
  const { sql, values } = inScope(cardScope(reader, { ...period, start: reader.year.startDate }));
  return reader.db.all(
    `SELECT line.id, line.type, line.amount, line.currency, line.currencyAmount, line.documentId, document.number,
       document.dateTime AS day, document.type AS documentType, document.sourceId,
       iif(document.isManual AND line.description <> '', line.description, document.description) AS description
     FROM journalLine AS line CROSS JOIN document ON document.id = line.documentId
     WHERE line.detailId = ? AND line.accountId IN (SELECT value FROM json_each(?)) AND ${sql.join(' AND ')}
     ORDER BY document.dateTime, document.number, line.documentId, line.id`,
    contactId,
    contactAccounts(reader),
    ...values,
  );
}

/** Debit less credit, in whole units. */
const owed = (lines: StoredLine[], figure: 'amount' | 'currencyAmount') =>
  lines.reduce((sum, line) => sum + (line.type === TransactionType.Debit ? line[figure] : -line[figure]), 0);

/** What came before a day, as one line for each currency, since the card may be narrowed to one. */
function carried(reader: CardReader, before: StoredLine[], start: string): StoredLine[] {
  const description = translatorOf(reader).translate('Beginning-Balance');
  const head = { id: 0, documentId: 0, number: 0, day: addDays(start, -1), description, sourceId: 0 };
  return [...new Set(before.map(({ currency }) => currency))].map((currency) => {
    const lines = before.filter((line) => line.currency === currency);
    const [amount, currencyAmount] = [owed(lines, 'amount'), owed(lines, 'currencyAmount')];
    const sign = (amount || currencyAmount) > 0 ? 1 : -1;
    const type = sign > 0 ? TransactionType.Debit : TransactionType.Credit;
    const amounts = { amount: Math.abs(amount), currencyAmount: sign * currencyAmount || 0 };
    return { ...head, ...amounts, type, currency, documentType: DocumentType.Opening };
  });
}

function grouped<T extends { ownerId: number }>(rows: T[]): Map<number, T[]> {
  const groups = new Map<number, T[]>(rows.map(({ ownerId }) => [ownerId, []]));
  for (const row of rows) groups.get(row.ownerId)!.push(row);
  return groups;
}

const shownOfProduct = ['code', 'name', 'mainUnit', 'category'] as const;

/**
 * The items and warehouse receipts of some invoices, as far as these are the contact's own and the member may see them.
 */
function behindInvoices(reader: CardReader, contactId: number, ids: number[]) {
  const seen = JSON.stringify([...invoice.seen(reader, ids)]);
  const reported = JSON.stringify(invoiceTypes.filter((type) => isReported(reader, type)));
  const own = `invoice.id IN (SELECT value FROM json_each(?)) AND +invoice.contactId = ?
    AND +invoice.invoiceType IN (SELECT value FROM json_each(?))`;
  const items = reader.db.all<Omit<CardItem, 'product'> & { ownerId: number; productId: number }>(
    `SELECT ownerId, productId, quantity, unit, line.mainQuantity, unitPrice, line.totalAmount, currency, line.homeAmount
     FROM invoice CROSS JOIN "invoice.items" AS line ON ownerId = invoice.id WHERE ${own} ORDER BY ownerId, position`,
    seen,
    contactId,
    reported,
  );
  const products = product.briefs(
    reader,
    items.map(({ productId }) => productId),
    shownOfProduct,
  );
  const { text, values } = warehouseReceipt.where(reader);
  const receipts = reader.db.all<{ id: number; ownerId: number }>(
    `SELECT t.id, invoice.id AS ownerId FROM invoice CROSS JOIN warehouseReceipt t INDEXED BY "warehouseReceipt: invoiceId"
       ON t.invoiceId = invoice.id WHERE ${own} AND ${text}`,
    seen,
    contactId,
    reported,
    ...values,
  );
  return {
    items: grouped(items.map(({ productId, ...item }) => ({ ...item, product: products.get(productId)! }))),
    receipts: grouped(receipts),
  };
}

function transactionsOf(reader: CardReader, contactId: number, period: Period) {
  const all = readLines(reader, contactId, period);
  const before = all.filter(({ day }) => day < period.start);
  const lines = [...carried(reader, before, period.start), ...all.slice(before.length)];
  // An id names one record in the whole business, so each kind finds only its own among these ids.
  const sources = lines.map(({ sourceId }) => sourceId);
  const invoices = invoice.briefs(reader, sources, ['number', 'reference', 'invoiceType']);
  const receipts = receipt.briefs(reader, sources, ['isPayment', 'receiptType2']);
  const behind = behindInvoices(reader, contactId, [...invoices.keys()]);

  const transactions = lines.map(
    ({ id, type, currency, sourceId, documentId, number, description, ...line }, place) => {
      // An invoice's document begins with its contact's line; freight or a commission may follow for the same contact.
      const leads = lines[place - 1]?.documentId !== documentId;
      const paid = receipts.get(sourceId) ?? null;
      return {
        id,
        type,
        amount: amountOf(line.amount, reader.business.currency),
        currency,
        currencyAmount: amountOf(line.currencyAmount, currency),
        ...balanceOf(0),
        document: { id: documentId, number, dateTime: onWire(line.day), description },
        invoice: invoices.get(sourceId) ?? null,
        invoiceType: invoices.get(sourceId)?.invoiceType ?? null,
        receipt: paid,
        receiptType: paid?.isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt,
        installmentAgreement: line.documentType === DocumentType.Installment ? { id: sourceId } : null,
        items: (leads && behind.items.get(sourceId)) || [],
        warehouseReceipts: (leads && behind.receipts.get(sourceId)) || [],
      };
    },
  );
  const told = sumClosed(reader, transactions, {
    invoice: null,
    invoiceType: null,
    receipt: null,
    installmentAgreement: null,
    items: [],
    warehouseReceipts: [],
  });
  runBalance(told);
  return told;
}

/**
 * What was bought from and sold to the contact, by product. It is read from the invoices, for the statement can't tell it:
 * goods that were given free book nothing on the contact, and an item may stand on another project than its invoice.
 */
function productsOf(reader: CardReader, contactId: number, { start, end, projectId }: Period) {
  const items = reader.db.all<
    Pick<CardItem, 'mainQuantity' | 'homeAmount'> & Record<'ownerId' | 'productId' | 'invoiceType', number>
  >(
    `SELECT line.ownerId, line.productId, t.invoiceType, line.mainQuantity, line.homeAmount
     FROM invoice t INDEXED BY "invoice: contactId" CROSS JOIN "invoice.items" AS line ON line.ownerId = t.id
     WHERE t.contactId = ?1 AND t.year = ?2 AND line.tradedOn BETWEEN ?3 AND ?4
       AND (?5 IS NULL OR coalesce(line.projectId, t.projectId, 0) IN (SELECT value FROM json_each(?5))) ORDER BY t.dateTime, t.id, line.position`,
    contactId,
    reader.year.number,
    start,
    end,
    countedProjects(reader, projectId),
  );
  const reported = items.filter(({ invoiceType }) => isReported(reader, invoiceType));
  const seen = invoice.seen(
    reader,
    reported.map(({ ownerId }) => ownerId),
  );
  const invoices = invoice.briefs(reader, seen, ['number', 'reference']);
  const products = product.briefs(
    reader,
    reported.map(({ productId }) => productId),
    shownOfProduct,
  );
  const lines = reported
    .filter(({ ownerId }) => seen.has(ownerId))
    .map(({ ownerId, productId, invoiceType, ...figures }) => ({
      invoice: invoices.get(ownerId)!,
      invoiceType: invoiceType as InvoiceType,
      items: [{ ...figures, product: products.get(productId)! }],
    }));
  return productRows(lines).map((row) => ({
    ...row,
    transactions: row.transactions.map(({ invoice, invoiceType }) => ({ invoice, invoiceType })),
  }));
}

/**
 * The contact's unpaid invoices of the year that the member may see, with what is asked for each and what returned goods
 * take off it, in the business's currency.
 */
export function invoicesOf(reader: ReadScope, contactId: number) {
  const { text, values } = invoice.where(reader);
  const { remaining, returned } = settledAtHome('t');
  type Texts = { day: string; due: string | null; currency: string };
  type Figure =
    'id' | 'invoiceType' | 'status' | 'projectId' | 'currencyRate' | 'rest' | 'returned' | 'isMarkedReturned';
  const found = reader.db.all<Texts & Record<Figure, number>>(
    `SELECT t.id, invoiceType, status, ifnull(projectId, -1) AS projectId, dateTime AS day, dueDate AS due,
       currency, currencyRate, ${remaining} AS rest, ${returned} AS returned,
       ${isMarkedReturned('t')} AS isMarkedReturned
     FROM invoice t INDEXED BY "invoice: contactId" WHERE t.contactId = ? AND NOT paid AND ${text}
     ORDER BY dateTime, t.id`,
    contactId,
    ...values,
  );
  return found.filter(({ invoiceType }) => isReported(reader, invoiceType));
}

/** What a card tells of a cheque. */
export const toldOfCheck = [
  'number',
  'date',
  'amount',
  'currency',
  'payerBank',
  'payerBankBranch',
  'status',
  'laterStatus',
] as const;

/** The cheques that came in the period. One from an earlier year counts as having come on the first day of this. */
function checksOf(reader: CardReader, contactId: number, { start, end, projectId }: Period) {
  const found = reader.db.all<{ id: number }>(
    `SELECT id FROM "check" WHERE payerId = ?1 AND +year = ?2 AND max(receiptDate, ?3) BETWEEN ?4 AND ?5
       AND ?6 IN (0, ifnull(projectId, -1)) ORDER BY date, id`,
    contactId,
    reader.year.number,
    reader.year.startDate,
    start,
    end,
    projectId,
  );
  const seen = check.seen(
    reader,
    found.map(({ id }) => id),
  );
  const checks = check.briefs(reader, seen, toldOfCheck);
  return found.flatMap(({ id }) => checks.get(id) ?? []);
}

/**
 * What is open in all and in each currency at the period's end, where the lines add up to something else. Of one project
 * nobody knows what was paid for what.
 */
function stillOpen(reader: CardReader, contactId: number, period: Period, lines: CardLine[]): OpenAmount[] {
  const currencies = [...new Set(lines.map(({ currency }) => currency))];
  if (period.projectId || seenProjectIds(reader) || currencies.every((one) => one === reader.business.currency))
    return [];
  const { db, year, business } = reader;
  const found = openMoney(db, { year: year.number, day: period.end, contactIds: [contactId] });
  const isPast = period.end < todayIn(year).slice(0, 10);
  const all = isPast ? found.get(contactId)?.balanceIn(business.currency, newRates(db)(period.end)).own : null;
  const owed = all ?? owedBy(reader, contactId);
  const inBooks = sum(
    lines.map((line) => -signedAmount(line, false)),
    currencyPrecision(business.currency),
  );
  const inAll = owed === inBooks ? [] : [{ currency: '', amount: owed }];
  const inEach = currencies.flatMap((currency) => {
    const isIn = (one: { currency: string }) => one.currency === currency;
    const held = found.get(contactId)?.balances.filter(isIn) ?? [];
    const amount = amountOf(Math.round(held.reduce((total, { ownUnits }) => total + ownUnits, 0)), currency);
    const ofLines = lines.filter(isIn).map((line) => -signedAmount(line, true));
    return amount === sum(ofLines, currencyPrecision(currency)) ? [] : [{ currency, amount }];
  });
  return [...inAll, ...inEach];
}

/** The accounts that name the contact without being part of its balance: its cheques, its loan, its capital. */
export function otherAccountsOf(reader: CardReader, contactId: number) {
  const own = balanceAccounts(reader.db);
  return accountsOf(reader, contactId).filter(({ id }) => !own.has(id));
}

/** How many of the invoices are unpaid, and what is asked for them: for all, and for those that are overdue. */
export function unpaidSums({ business }: CardReader, invoices: ReturnType<typeof invoicesOf>) {
  const unpaid = (type: InvoiceType, dueBefore?: string): [count: number, sum: number] => {
    const rests = invoices
      .filter(({ invoiceType, status }) => invoiceType === type && status === InvoiceStatus.Approved)
      .filter(({ due }) => !dueBefore || (due && due < dueBefore))
      .map(({ rest }) => rest)
      .filter((rest) => rest > 0);
    return [
      rests.length,
      round(
        rests.reduce((sum, rest) => sum + rest, 0),
        currencyPrecision(business.currency),
      ),
    ];
  };
  const today = toDay(clock.now());
  const [salesInvoiceCount, salesInvoiceSum] = unpaid(InvoiceType.Sales);
  const [billInvoiceCount, billInvoiceSum] = unpaid(InvoiceType.Bill);
  const [dueDateSalesInvoiceCount, dueDateSalesInvoiceSum] = unpaid(InvoiceType.Sales, today);
  const [dueDateBillInvoiceCount, dueDateBillInvoiceSum] = unpaid(InvoiceType.Bill, today);
  return {
    salesInvoiceCount,
    salesInvoiceSum,
    dueDateSalesInvoiceCount,
    dueDateSalesInvoiceSum,
    billInvoiceCount,
    billInvoiceSum,
    dueDateBillInvoiceCount,
    dueDateBillInvoiceSum,
  };
}

/** All that the books hold of a contact. Its `balance` is below zero when the contact owes. */
export function contactCard(reader: CardReader, contactId: number, period = wholeYear(reader)) {
  contact.get(reader, contactId);
  const transactions = transactionsOf(reader, contactId, period);
  const { balance, balanceType } = transactions.at(-1) ?? balanceOf(0);

  const invoices = invoicesOf(reader, contactId).filter(({ projectId }) => [0, projectId].includes(period.projectId));
  const drafts = invoices.filter(
    ({ status, day }) => status === InvoiceStatus.Draft && day >= period.start && day <= period.end,
  );
  const listed = ['number', 'reference', 'dateTime', 'contactTitle', 'totalAmount', 'currency', 'project'] as const;
  const draftInvoices = invoice.briefs(
    reader,
    drafts.map(({ id }) => id),
    listed,
  );

  return {
    ...unpaidSums(reader, invoices),
    balance: balanceType === TransactionType.Debit ? -balance : balance,
    transactions,
    products: productsOf(reader, contactId, period),
    stillOpen: stillOpen(reader, contactId, period, transactions),
    otherAccounts: otherAccountsOf(reader, contactId).map(({ id, name }) => ({ id, name })),
    checks: checksOf(reader, contactId, period),
    draftInvoices: drafts.map(({ id, invoiceType }) => ({
      invoice: draftInvoices.get(id)!,
      invoiceType: invoiceType as InvoiceType,
    })),
  };
}

yearQuery('report/getContactCard', Permission.Reports_22, (context, body) =>
  contactCard(context, body.contactId, scopeOf(context, body)),
);

// What the contact has paid in another currency is not asked for again. Like the balance in the books, which comes with each
// contact, it is 0 for members who may not see who owes what.
yearQuery('report/getContactBalance', null, (context, { contactId, currency, dateTime }) => {
  contact.get(context, contactId);
  return balanceToSettle(context, contactId, currency, dayOf(dateTime) ?? todayIn(context.year).slice(0, 10));
});
