import {
  ActionType,
  CheckStatus,
  DocumentType,
  InstallmentAgreementStatus,
  InstallmentPaymentMethod,
  InvoiceStatus,
  TransactionType,
} from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { agreementTitle, installmentStatus, interestShares } from '../../../common/installments';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, spread, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { toWireDate } from '../../../common/wire-date';
import { contact } from '../../kinds/contact';
import { seenProjectIds } from '../../kinds/project';
import { addInvariant, breaches } from '../../ledger/faults';
import { owedBy, type OwedScope } from '../../ledger/owed';
import { ownWords, phrase } from '../../ledger/own-words';
import { attachable } from '../../records/attachable';
import {
  choice,
  day,
  type Field,
  figure,
  flag,
  json,
  lines,
  link,
  list,
  number,
  optionalNumber,
  text,
  type ReadScope,
  type Row,
} from '../../records/fields';
import { recordNumber } from '../../records/numbers';
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { bookOnce, bookTables } from '../../store/book';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { formOf } from '../../store/form';
import { bookTriggers, updateOf } from '../../store/triggers';
import { amountOf } from '../../store/units';
import { addOrigin, document } from '../documents/document';
import { awaitsSettlement, invoice, owedBeside, owedPart, returnedUnder, settle, takesOver } from '../invoices/invoice';
import { checkSources } from '../treasury/check';
import { receipt } from '../treasury/receipt';

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;
const own = { own: true };
const workedOut = () => number(0, own);
const rights = {
  view: Permission.Installment_View,
  save: Permission.Installment_Save,
  delete: Permission.Installment_Delete,
};

/** The terms of an agreement: they can be changed while it is a draft only. */
export const termFields = {
  contact: link(contact),
  invoices: lines({
    invoice: link(invoice, {
      required: true,
      closes: true,
      tells: ['dateTime', 'contactTitle', 'totalAmount', 'paidAmount'],
    }),
    /** The part of the loan that the invoice owed when the agreement was put in progress; null in lines from before this. */
    takenOn: optionalNumber(own),
  }),
  loan: number(0, { range: [1, 1e15], required: true, label: 'Loan-Amount' }),
  formula: number(1, { among: [1, 2], label: 'Calculation-Method' }),
  annualInterestRate: number(0, { range: [0, 300] }),
  installmentCount: number(10, { range: [1, 120], whole: true }),
  installmentPeriod: number(30, { range: [1, 360], whole: true, label: 'Period' }),
  paymentMethod: choice(InstallmentPaymentMethod, InstallmentPaymentMethod.Online),
  /** A request sends it to tell how the instalments are rounded; the server works out the rest. */
  installmentAmount: number(),
};

export const headFields = {
  number: recordNumber(),
  date: day({ required: true }),
  note: text(2000),
  guarantors: text(2000),
};

/** Instalment and loan agreements. They are listed in every year; what they book goes into the open one. */
export const agreement = new RecordKind('installmentAgreement', {
  rights,
  notFound: 'Agreement-Not-Found',
  fields: {
    ...headFields,
    ...termFields,
    /**
     * The years in which the agreement was made, put in progress, and settled or cancelled by a command; 0 for not yet.
     */
    year: workedOut(),
    startedIn: workedOut(),
    endedIn: workedOut(),
    currency: text(3, own),
    invoiceText: text(4000, own),
    invoiceAmount: workedOut(),
    prepayment: workedOut(),
    interest: workedOut(),
    totalAmount: workedOut(),
    paidCount: workedOut(),
    paidAmount: workedOut(),
    remainingCount: workedOut(),
    remainingAmount: workedOut(),
    /** What returned goods, and money for the invoices themselves, have taken off the instalments. */
    returned: workedOut(),
    /** What returned goods and money beyond the paid instalments have brought: it counts for what remains. */
    surplus: workedOut(),
    status: choice(InstallmentAgreementStatus, Draft, { own: true, decided: true }),
    settledDate: day(own),
    /** What an early settlement has left the contact owing, beside what was paid until then; null where there is none. */
    settledFor: optionalNumber(own),
    canceledDate: day(own),
    /** How it had ended in years before those in which it was put in progress again. */
    earlierEnds: list(
      {
        reopenedIn: number(),
        status: choice(InstallmentAgreementStatus, Draft),
        endedIn: number(),
        settledDate: day(),
        settledFor: optionalNumber(),
        canceledDate: day(),
      },
      1000,
      own,
    ),
    /**
     * The first books the agreement's interest and cheques, the second what its end waived. Each is missing while it
     * would book nothing.
     */
    document: link(document, { own: true, loose: true }),
    endDocument: link(document, { own: true, loose: true }),
    /** What the agreement was as a draft of earlier years, before it was written anew in a later one; the latest last. */
    formerDrafts: json<object[] | null>(own),
  },
  // A loan belongs to no project, as an invoice without one: who is kept to some projects has no part in it.
  limit: (_, scope) =>
    seenProjectIds(scope)
      ? { text: 'EXISTS (SELECT 1 FROM "installmentAgreement.invoices" WHERE ownerId = t.id)', values: [] }
      : null,
  indexes: [['number'], ['date']],
  log: (row, scope, verb) => scope.log(ActionType[`InstallmentAgreement${verb}`], row.id, nameOf(row)(scope.language)),
  content: ({ db }, id) =>
    db.all(`SELECT ${Object.keys(itemFields).join()} FROM installment WHERE agreementId = ? ORDER BY number`, id),
});

/** The members of an instalment that a request may set. */
export const itemFields = {
  date: day({ required: true, label: 'Due-Date' }),
  note: text(2000),
  checkNumber: text(50, { label: 'Check-Number' }),
  checkSayyad: text(16, { label: 'Sayyad' }),
  checkBank: text(50, { label: 'Bank-Of-Check' }),
  checkBranch: text(50, { label: 'Branch' }),
};

/** SQL: the sum of an instalment's receipts. */
export function receivedFor(installmentId: string): string {
  return `(SELECT total(amount) FROM installmentReceipt WHERE installmentId = ${installmentId})`;
}

/**
 * Instalments are records of their own: they are found by their day, and keep their ids when the agreement is saved.
 */
export const installment = new RecordKind('installment', {
  rights,
  notFound: 'Installment-Not-Found',
  fields: {
    ...itemFields,
    agreement: link(agreement, { own: true, closes: true, tells: ['status'] }),
    /** The same as its agreement's. */
    year: workedOut(),
    number: workedOut(),
    amount: workedOut(),
    /** The interest that nobody owes since the agreement was cancelled. */
    waived: workedOut(),
    paymentMethod: choice(InstallmentPaymentMethod, InstallmentPaymentMethod.Online, own),
    paid: flag(false, own),
    payDate: day(own),
    /** The year in which the payment was recorded. */
    paidIn: workedOut(),
    paidByCheck: flag(false, own),
    /** What its marks by hand stand for: money that came without naming the instalment. */
    marked: workedOut(),
    /** The same by the years in which it was marked; nothing for older marks. */
    marks: list({ year: number(), amount: number() }, 1000, own),
    /** What it said of payments that were taken back in a later year than theirs, with the number of that year. */
    takenBack: json<{ year: number; payment: object }[] | null>(own),
    /** For one that the agreement's surplus has paid, wholly or in part, the number of the instalment with whose money it was; else 0. */
    paidBySurplusOf: workedOut(),
    /** The latest receipt that pays the instalment or a part of it; none where it is paid in another way. */
    receipt: link(receipt, own),
    /** All receipts that pay the instalment or a part of it, as JSON: the id, number and year of each. */
    receipts: figure({
      sql: (
        id,
      ) => `(SELECT json_group_array(json_object('id', receipt.id, 'number', receipt.number, 'year', receipt.year)
          ORDER BY receipt.id)
        FROM installmentReceipt JOIN receipt ON receipt.id = receiptId WHERE installmentId = ${id})`,
      values: () => [],
    }) as Field as Field<string>,
    /** The sum of its receipts. */
    received: figure({ sql: (id) => receivedFor(id), values: () => [] }),
    /**
     * What it came to; until it is paid, what it still asks for beside the agreement's surplus.
     */
    asked: figure({
      sql: (id) => `(SELECT round(iif(due.paid, due.amount - due.waived, ${askedBeside('own.surplus')}), 4)
        FROM installment AS due JOIN installmentAgreement AS own ON own.id = due.agreementId WHERE due.id = ${id})`,
      values: () => [],
    }),
    owedPart: owedPart(
      (id) => `(SELECT contactId FROM installment AS due
      JOIN installmentAgreement AS own ON own.id = due.agreementId WHERE due.id = ${id})`,
    ),
    /**
     * Whether its contact owes it: not under a draft or a settlement. An agreement that was cancelled before anything was
     * paid has given its invoices back, which are asked for by themselves: only once they are settled is it owed what is
     * left of its interest.
     */
    expected: figure({
      sql: (
        id,
      ) => `(SELECT own.status = ${InProgress} OR (own.status = ${Canceled} AND (${takesOver('own')} OR own.returned >= own.loan
          OR NOT EXISTS (SELECT 1 FROM "installmentAgreement.invoices" WHERE ownerId = own.id)))
        FROM installment AS due JOIN installmentAgreement AS own ON own.id = due.agreementId WHERE due.id = ${id})`,
      values: () => [],
    }),
    /** The state of the latest of its cheques: each year's end copies those that are still open. */
    checkStatus: figure({
      sql: (id) => `(SELECT "check".status FROM installment own JOIN "check"
        ON "check".agreementId = own.agreementId AND installmentNumber = own.number
        WHERE own.id = ${id} ORDER BY "check".id DESC LIMIT 1)`,
      values: () => [],
    }) as Field as Field<CheckStatus | null>,
  },
  indexes: [['date'], ['paid', 'date']],
});

export type Installment = Row<typeof installment.fields>;
export type AgreementHead = Row<typeof agreement.fields>;
export type Agreement = AgreementHead & { items: Installment[] };

/** An agreement with its invoices and instalments. */
export function findAgreement(scope: ReadScope, id: number): Agreement {
  const row = agreement.get(scope, id);
  return { ...row, items: installment.all(scope, ['agreement.id', '=', id], [{ selector: 'number' }]) };
}

export const invoicesOf = (row: Pick<Agreement, 'invoices'>) => row.invoices.map((line) => line.invoice!);

/** Whether all goods of an agreement were given back: its contact is asked for no more, until somebody ends it. */
export const isGivenBack = (row: Pick<Agreement, 'invoices'>) =>
  row.invoices.length > 0 && invoicesOf(row).every(({ allReturned }) => allReturned);

export const nameOf = (row: AgreementHead) =>
  phrase`${ownWords(agreementTitle(row))} ${row.number} - ${row.contact!.displayName}`;

/**
 * An instalment tells only the ids, numbers and years of its receipts: these have rights of their own. What a mark stood
 * for counts as received once it pays the instalment no longer.
 */
function shownItem({ agreement: owner, receipt, marked, marks: _, takenBack: _payments, ...item }: Installment) {
  const state = {
    ...item,
    received: item.received + (item.paid ? 0 : marked),
    expected: item.expected === 1,
    agreementStatus: owner!.status,
  };
  return {
    ...state,
    status: installmentStatus(state, toWireDate(clock.now())),
    receipt: receipt && { id: receipt.id, number: receipt.number, year: receipt.year },
    receipts: JSON.parse(item.receipts) as { id: number; number: number; year: number }[],
  };
}

export const shownHead = ({
  invoices: _,
  document: _start,
  endDocument: _end,
  earlierEnds: _ends,
  formerDrafts: _drafts,
  ...head
}: AgreementHead) => head;

export function shownAgreement(row: Agreement) {
  const invoices = invoicesOf(row).map(
    ({ id, year, number, dateTime, contactTitle, project, currency, totalAmount, paidAmount, remaining, toPay }) => ({
      id,
      year,
      number,
      dateTime,
      contactTitle,
      project,
      currency,
      totalAmount,
      paidAmount,
      remaining,
      toPay,
      contact: row.contact,
    }),
  );
  return { ...shownHead(row), invoices, items: row.items.map(shownItem) };
}

/** The numbers of the returns by which goods of an agreement came back. */
export const returnsOf = ({ db }: ReadScope, row: Agreement) =>
  db
    .all<{ number: string }>(
      `SELECT DISTINCT own.number FROM "installmentAgreement.invoices" line JOIN invoice AS own ON own.returnOf = invoiceId
       WHERE line.ownerId = ? AND own.status = ${InvoiceStatus.Approved}`,
      row.id,
    )
    .map(({ number }) => number);

/** What agreements still ask for. */
export const isAskedFor = joinFilters(['paid', '=', false], ['expected', '=', 1], ['asked', '>', 0])!;

/** The instalments that pass a filter, each with its agreement; those due first at the top. */
export function installmentRows(scope: ReadScope, filter: Filter) {
  const rows = installment.all(scope, filter, [{ selector: 'date' }]);
  const ids = rows.map(({ id }) => id);
  const owed = installment.briefs(scope, ids, ['owedPart']);
  return rows.map((row) => ({
    installment: { ...shownItem(row), ...owed.get(row.id) },
    agreement: shownHead(row.agreement!),
  }));
}

/** What the contact still owes of each of some instalments beside the money on his account. */
export function owedOfItems(scope: ReadScope, items: Pick<Installment, 'id' | 'asked'>[], currency: string): number[] {
  const ids = items.map(({ id }) => id);
  const parts = installment.briefs(scope, ids, ['owedPart']);
  return items.map(({ id, asked }) => round(asked * parts.get(id)!.owedPart, currencyPrecision(currency)));
}

/** What an agreement's instalments still ask for, and what of that is owed. */
export function openInstallments(scope: ReadScope, { id, currency }: Pick<Agreement, 'id' | 'currency'>) {
  const items = installment.all(scope, joinFilters(['agreement.id', '=', id], isAskedFor)!);
  const owed = owedOfItems(scope, items, currency);
  return items.map(({ asked }, place) => ({ asked, owed: owed[place] }));
}

/** What each receipt brings the instalment for which it was saved. */
bookTables(`
  CREATE TABLE IF NOT EXISTS installmentReceipt (
    receiptId INTEGER PRIMARY KEY REFERENCES receipt (id) ON DELETE CASCADE,
    installmentId INTEGER NOT NULL REFERENCES installment (id) ON DELETE CASCADE, amount REAL NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS installmentReceiptOf ON installmentReceipt (installmentId);
`);
// In older files, an instalment's one receipt paid it whole.
bookOnce('know the receipts of instalments', (db) =>
  db.exec(`INSERT OR IGNORE INTO installmentReceipt
    SELECT receiptId, id, amount FROM installment WHERE receiptId IS NOT NULL`),
);

/** SQL: whether an unpaid instalment is still to come. An early settlement leaves the contact owing its own amount. */
const isOpen = `(NOT item.paid AND installmentAgreement.status <> ${Settled})`;
/** SQL: whether a cheque of the instalment `row` can still be cashed. It brings all of it, whatever came back. */
const hasOpenCheck = (row: string) => `ifnull((SELECT status IN (${CheckStatus.Normal}, ${CheckStatus.Deposited})
  FROM "check" WHERE agreementId = ${row}.agreementId AND installmentNumber = ${row}.number ORDER BY id DESC LIMIT 1), 0)`;
/** SQL: what has come for the instalment `row`. */
const came = (row: string) => `(${receivedFor(`${row}.id`)} + ${row}.marked)`;
/** SQL: what the instalment `row` has brought beyond its amount. Below zero, another's surplus has to pay it. */
const beyond = (row: string) => `(${came(row)} + ${row}.waived - ${row}.amount)`;
/**
 * SQL: what the unpaid instalment `due` still asks for beside a surplus of its agreement. The first ones get that first, and
 * those whose cheque can still be cashed last.
 */
const askedBeside = (surplus: string) => `(-${beyond('due')} - ifnull((
  SELECT min(${surplus}, total(-${beyond('item')})) - min(${surplus}, total(-${beyond('item')} * (item.id <> due.id)))
  FROM installment AS item WHERE item.agreementId = due.agreementId AND NOT item.paid AND ${surplus} > 0
    AND (${hasOpenCheck('item')}, item.number) <= (${hasOpenCheck('due')}, due.number)), 0))`;
/** SQL: the same for a paid one. Its cheque brings the whole amount, and an older mark what was missing. */
const surplus = `iif(item.paidBySurplusOf, ${beyond('item')},
  max(${beyond('item')} + item.amount * item.paidByCheck, 0)) * item.paid`;
/** SQL: what returned goods take off the instalments of an agreement. A draft asks for none. */
const returned = `max(min(iif(installmentAgreement.status = ${Draft}, 0, ${returnedUnder('installmentAgreement')}),
  -total(${beyond('item')} * ${isOpen} * (NOT ${hasOpenCheck('item')}) + ${surplus})), 0)`;
/** SQL: what an agreement says of its instalments. Without `round`, fractions would add up to a little more. */
const counts = {
  paidCount: 'total(item.paid)',
  /** With the surplus, so that this, what came back and what remains are the total. */
  paidAmount: `round(total(iif(item.paid, item.amount - item.waived, ${came('item')}) + ${surplus}), 4)`,
  remainingAmount: `max(round(-total(${beyond('item')} * ${isOpen} + ${surplus}) - ${returned}, 4), 0)`,
  returned: `round(${returned}, 4)`,
  surplus: `round(total(${surplus}) + ${returned}, 4)`,
};
const named = Object.entries(counts).map(([name, sql]) => `${sql} AS ${name}`);
const recounting = `UPDATE installmentAgreement SET (${Object.keys(counts).join()}, remainingCount) =
  (SELECT sums.*, (SELECT count(*) FROM installment AS due WHERE due.agreementId = installmentAgreement.id
      AND NOT due.paid AND installmentAgreement.status <> ${Settled} AND round(${askedBeside('sums.surplus')}, 4) > 0)
    FROM (SELECT ${named.join()} FROM installment AS item WHERE item.agreementId = installmentAgreement.id) AS sums)`;

export const recount = (db: Database, id: number): Record<keyof typeof counts | 'remainingCount', number> =>
  db.get(`${recounting} WHERE id = ? RETURNING ${Object.keys(counts).join()}, remainingCount`, id)!;

// Older files know only the sum that a cancellation has waived.
bookTables((db) => {
  if (formOf(db) >= 4) return;
  const cancelled = db.all<Omit<AgreementHead, 'canceledDate'> & { canceledDate: string; waived: number }>(
    `SELECT own.*, debit AS waived FROM installmentAgreement own JOIN document ON document.id = endDocumentId
     WHERE own.status = ${Canceled}`,
  );
  for (const row of cancelled) {
    const items = db.all<{ id: number; number: number; isLater: number }>(
      'SELECT id, number, date > ? AS isLater FROM installment WHERE agreementId = ? AND (NOT paid OR paidIn > ?)',
      row.canceledDate,
      row.id,
      row.endedIn,
    );
    const shares = interestShares(row);
    const weights = items.map(({ number, isLater }) => shares[number - 1] * isLater);
    const waived = spread(row.waived, weights, currencyPrecision(row.currency));
    items.forEach(({ id }, place) => db.run('UPDATE installment SET waived = ? WHERE id = ?', waived[place], id));
  }
});

const recountOver = (...invoices: string[]) =>
  `${recounting} WHERE id IN (SELECT ownerId FROM "installmentAgreement.invoices" WHERE invoiceId IN (${invoices.join()}))`;
/** SQL: the invoice of an earlier year for which the money of the item `row` of a receipt came. */
const earlierOf = (row: string) => `(SELECT earlierInvoice FROM receipt WHERE id = ${row}.ownerId)`;
/** SQL: the same for the money that a cheque has brought, whose state says whether it came. */
const earlierByCheck = (
  row: string,
) => `SELECT earlierInvoice FROM receipt JOIN "receipt.transactions" ON ownerId = receipt.id
  WHERE checkId IN (${row}.id, ${row}.firstId) AND checkId > 0 AND earlierInvoice > 0`;
const decisive = [
  'returnOf',
  'contactId',
  'currency',
  'currencyRate',
  'status',
  'totalAmount',
  'paidAmount',
  'markedPaid',
  'setOff',
];
// Returns are saved, paid out, deleted and merged in many places, and cheques move in others. Older files count no returns.
bookTriggers(
  'returned goods',
  [
    ['INSERT ON invoice WHEN new.returnOf > 0', recountOver('new.returnOf')],
    [updateOf('invoice', decisive), recountOver('old.returnOf', 'new.returnOf', 'new.id')],
    ['DELETE ON invoice WHEN old.returnOf > 0', recountOver('old.returnOf')],
    [`INSERT ON "receipt.items" WHEN ${earlierOf('new')} > 0`, recountOver(earlierOf('new'))],
    [`${updateOf('receipt.items', ['contactId'])} AND ${earlierOf('new')} > 0`, recountOver(earlierOf('new'))],
    [`DELETE ON "receipt.items" WHEN ${earlierOf('old')} > 0`, recountOver(earlierOf('old'))],
    ['DELETE ON receipt WHEN old.earlierInvoice > 0', recountOver('old.earlierInvoice')],
    [updateOf('check', ['status']), `${recounting} WHERE id = new.agreementId; ${recountOver(earlierByCheck('new'))}`],
    ['DELETE ON "check"', `${recounting} WHERE id = old.agreementId; ${recountOver(earlierByCheck('old'))}`],
  ],
  (db) => db.run(recounting),
);

// Older files don't tell what an early settlement was for: all that was open, less what its document has waived. Where
// money or goods have come since, it can't be said any more.
bookOnce('know what early settlements were for', (db) => {
  const settled = db.all<{ id: number; currency: string; waived: number }>(
    `SELECT id, currency, (SELECT total(iif(type = ${TransactionType.Credit}, amount, -amount)) FROM journalLine
       WHERE documentId = endDocumentId AND detailId = contactId) AS waived
     FROM installmentAgreement AS own WHERE status = ${Settled} AND endedIn > 0 AND settledFor IS NULL
       AND NOT EXISTS (SELECT 1 FROM installment WHERE agreementId = own.id AND payDate > settledDate)
       AND NOT EXISTS (SELECT 1 FROM "installmentAgreement.invoices" AS line JOIN invoice AS back ON returnOf = invoiceId
         WHERE line.ownerId = own.id AND back.id > ifnull(endDocumentId, 0))`,
  );
  const turn = (id: number, status: InstallmentAgreementStatus) => {
    db.run('UPDATE installmentAgreement SET status = ? WHERE id = ?', status, id);
    return recount(db, id);
  };
  for (const { id, currency, waived } of settled) {
    const { remainingAmount } = turn(id, InProgress);
    const settledFor = Math.max(sum([remainingAmount, -amountOf(waived, currency)], 4), 0);
    turn(id, Settled);
    agreement.update(db, id, { settledFor });
  }
});

/**
 * What has come beyond all that a cancelled agreement and its invoices ask for: what the money for the invoices has left to its
 * instalments is more than these still need.
 */
export const overpaidOf = ({ db }: ReadScope, { id }: Agreement): number =>
  db.get<{ overpaid: number }>(
    `SELECT max(round(${returnedUnder('own')} - returned, 4), 0) * (status = ${Canceled}) AS overpaid
     FROM installmentAgreement AS own WHERE id = ?`,
    id,
  )!.overpaid;

/** Whether the contact still owes what an agreement was settled for early: newer debts of his are asked for by themselves. */
export const owesSettlement = (scope: OwedScope, { id, contact: owner }: Pick<Agreement, 'id' | 'contact'>): boolean =>
  owedBy(scope, owner!.id) > 0 &&
  !!scope.db.get(
    `SELECT 1 FROM installmentAgreement AS own
     WHERE id = ? AND ${awaitsSettlement('own')} AND ${owedBeside('own.contactId')} > 0`,
    id,
  );

/** SQL: the number of the agreement through which an invoice is owed, and no longer by itself. */
const covering = (invoiceId: string) => `
  SELECT owner.number FROM "installmentAgreement.invoices" line JOIN installmentAgreement owner ON owner.id = line.ownerId
  WHERE line.invoiceId = ${invoiceId} AND ${takesOver('owner')}`;
export const isCovered = (invoiceId: string) => `EXISTS (${covering(invoiceId)})`;
export const coveringAgreement = (db: Database, invoiceId: number) =>
  db.get<{ number: number }>(covering('?'), invoiceId)?.number;

// In older files, a part of an instalment didn't cover the invoices.
bookOnce('cover invoices by part payments', (db) => {
  const partlyPaid = `SELECT invoiceId FROM "installmentAgreement.invoices" JOIN installmentAgreement own ON own.id = ownerId
    WHERE own.paidCount = 0 AND own.paidAmount > 0`;
  for (const { id } of db.all<{ id: number }>(`SELECT id FROM invoice WHERE NOT covered AND id IN (${partlyPaid})`))
    settle({ db }, id, { covered: true });
});
// In older files, an invoice could be marked as paid while its instalments said what had come.
bookOnce('let instalments alone say what has come', (db) =>
  db.exec('UPDATE invoice SET markedPaid = 0 WHERE covered AND markedPaid'),
);

addReference({ targets: ['installmentAgreement'], table: 'check', column: 'agreementId', loose: true });
checkSources.set(DocumentType.Installment, {
  seen: (scope, ofFew) => agreement.isOpen(scope, 'own.agreementId', ofFew),
});
addOrigin(DocumentType.Installment, agreement, (_, id) => ({ type: 'installment', id }));
attachable(agreement, {
  type: 'InstallmentAgreement',
  noteKey: 'installment-agreement-',
  by: 'id',
});

addInvariant(function agreements({ db }) {
  const differs = (a: string, b: string) => `abs(${a} - ${b}) > 0.00001`;
  const endDebit = 'ifnull((SELECT debit FROM document WHERE id = endDocumentId), 0)';
  return [
    ...breaches(
      db,
      'agreement and its instalments differ',
      `SELECT installmentAgreement.id FROM installmentAgreement LEFT JOIN installment item
         ON item.agreementId = installmentAgreement.id GROUP BY installmentAgreement.id
       HAVING installmentCount <> count(item.id) OR ${differs('totalAmount', 'total(amount)')}
         OR ${Object.entries(counts)
           .map(([field, sql]) => differs(`installmentAgreement.${field}`, sql))
           .join(' OR ')}
         OR (installmentAgreement.status = ${Draft} AND (paidCount > 0 OR documentId IS NOT NULL))
         OR ${differs('total(waived)', `iif(installmentAgreement.status = ${Canceled}, ${endDebit}, 0)`)}`,
    ),
    ...breaches(
      db,
      'instalment paid by a surplus that has gone',
      'SELECT id FROM installmentAgreement AS own WHERE surplus < 0 AND EXISTS (SELECT 1 FROM installment WHERE agreementId = own.id AND paidBySurplusOf)',
    ),
    ...breaches(
      db,
      'document without its agreement',
      `SELECT id FROM document WHERE type = ${DocumentType.Installment} AND NOT EXISTS (
         SELECT 1 FROM installmentAgreement WHERE id = sourceId AND document.id IN (documentId, endDocumentId))`,
    ),
    ...breaches(
      db,
      'invoice and its agreement differ',
      `SELECT id FROM invoice WHERE NOT covered AND ${isCovered('invoice.id')}`,
    ),
  ];
});
