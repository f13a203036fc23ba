import {
  AccountType,
  CategoryType,
  CheckStatus,
  DocumentType,
  ReceiptTransactionType,
  TransactionType,
} from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { refuse } from '../../http/refusal';
import { accountOf } from '../../kinds/account';
import { bank } from '../../kinds/bank';
import { category } from '../../kinds/category';
import { contact } from '../../kinds/contact';
import { findChecksIn } from '../../ledger/document-lines';
import { addInvariant, breaches, signedAmount } from '../../ledger/faults';
import { type Books, documentsOf, type EntryLine } from '../../ledger/posting';
import { fieldFault } from '../../records/faults';
import {
  choice,
  day,
  type Field,
  figure,
  flag,
  link,
  number,
  type ReadScope,
  reference,
  type Row,
  text,
  unlimited,
} from '../../records/fields';
import { bodyOf, readFields } from '../../records/read-fields';
import { allOf, type Sql } from '../../records/query';
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { bookOnce, nextId } from '../../store/book';
import type { Database } from '../../store/database';
import { Stage } from '../../store/stage';
import { amountOf, unitsOf } from '../../store/units';
import { amountIn, type BookScope, type Place, roleOf, type WholeBooks } from './money-lines';

/** The date that stands for "not yet" among a cheque's days. */
export const never = '1000-01-01T00:00:00';
const own = { own: true };
const stepDay = (): Field<string | null> => ({ ...day(own), initial: never });
/** A name that is looked up for each answer, so that it is still right after its record was renamed. */
const lookedUp = (sql: (id: string) => string, values: (scope: ReadScope) => string[] = () => []) =>
  figure({ sql: (id) => `ifnull((${sql(id)}), '')`, values }) as Field as Field<string>;

/** The fields that are written on the cheque itself. */
const written = {
  number: text(50, { required: true }),
  sayyad: text(16),
  amount: number(),
  date: day({ required: true, label: 'Due-Date' }),
  payer: link(contact),
  payerBank: text(50, { label: 'Bank-Of-Check' }),
  payerBankBranch: text(50, { label: 'Branch' }),
  payBank: link(bank, { label: 'Bank-Of-Check' }),
  payee: text(100),
  payeeNationalId: text(50, { label: 'National-Code' }),
};

/** What can be read on a cheque, and where it stands: who sees the money that it brought or paid sees this too. */
export const onPaper = [...Object.keys(written), 'paidCheck', 'status', 'laterStatus'];

/** Cheques, received and written. They are made by what brings them, with `writeCheck`, and moved by `check-steps.ts`. */
export const check = new RecordKind('check', {
  rights: { view: Permission.ReceivedCheck_View, save: 'owner', delete: Permission.ReceivedCheck_DeleteDocuments },
  notFound: 'Check-Not-Found',
  yearly: true,
  fields: {
    ...written,
    year: number(0, own),
    currency: text(3, own),
    paidCheck: flag(false, own),
    status: choice(CheckStatus, CheckStatus.Normal, own),
    /** The record that brought the cheque, by the type of its document, and the day on which it did. */
    sourceType: choice(DocumentType, DocumentType.Receipt, own),
    sourceId: number(0, own),
    receiptDate: stepDay(),
    /** The instalment that the cheque pays. Each year's copy of the cheque names it too. */
    agreementId: number(0, own),
    installmentNumber: number(0, own),
    /** The first of the cheques that the years' ends have copied; 0 on that one itself. */
    firstId: number(0, own),
    /** How much it was entered in place of that stood in the opening balance without a cheque. */
    replaces: number(0, own),
    /** How much of it stood there beside that already, and so isn't entered in its place. */
    apart: number(0, own),
    /** Whether its record names another contact by now, whom the cheque is to be named after once it can be. */
    isBehind: flag(false, own),
    /** The state that its copy in the latest year has; null for one that was not carried on. */
    laterStatus: figure({
      sql: (id) => `(SELECT copy.status FROM "check" own
        JOIN "check" copy ON copy.firstId = iif(own.firstId > 0, own.firstId, own.id) AND copy.id > own.id
        WHERE own.id = ${id} ORDER BY copy.id DESC LIMIT 1)`,
      values: () => [],
    }) as Field as Field<CheckStatus | null>,
    projectId: reference('project', own),
    depositBank: link(bank, own),
    depositDate: stepDay(),
    depositBankReference: text(50, own),
    clearDate: stepDay(),
    clearReference: text(50, own),
    refundDate: stepDay(),
    project: lookedUp(
      (id) => `SELECT title FROM project JOIN "check" own ON own.projectId = project.id WHERE own.id = ${id}`,
    ),
    spentContact: lookedUp(
      (
        id,
      ) => `SELECT group_concat(DISTINCT coalesce(contact.displayName, account.name)) FROM "receipt.transactions" spent
        JOIN "receipt.items" item ON item.ownerId = spent.ownerId
        JOIN account ON account.id = item.accountId LEFT JOIN contact ON contact.id = item.contactId
        WHERE spent.checkId = ${id} AND spent.type = ${ReceiptTransactionType.SpendCheck}
          AND (contact.id IS NULL OR contact.categoryId IN (SELECT value FROM json_each(?)))`,
      // The categories of contacts that the member may see.
      (scope) => [JSON.stringify(category.all(scope, ['type', '=', CategoryType.Contact]).map(({ id }) => id))],
    ),
  },
  // Rights alone close no cheque to who sees a record that names it.
  toldWhole: true,
  // A cheque is seen with the record that brought it, and so are its copies in later years.
  limit: (_, scope, ofFew) => {
    const source = `iif(own.agreementId > 0, ${DocumentType.Installment}, own.sourceType)`;
    const open = [...checkSources].flatMap(([type, { seen }]) => {
      const condition = seen?.(scope, ofFew);
      return condition ? [{ text: `(${source} <> ${type} OR ${condition.text})`, values: condition.values }] : [];
    });
    if (open.length === 0) return null;
    const { text, values } = allOf(open);
    return {
      text: `EXISTS (SELECT 1 FROM "check" own WHERE own.id = iif(t.firstId > 0, t.firstId, t.id) AND ${text})`,
      values,
    };
  },
  indexes: [
    ['year', 'paidCheck', 'status', 'date'],
    ['number', 'year', 'paidCheck'],
    ['sourceId'],
    ['agreementId'],
    ['firstId'],
  ],
});
findChecksIn(check);
addReference({ targets: ['check'], table: 'check', column: 'firstId', loose: true });

// In older files, the copies that a year's end has made don't name the first cheque. Equal ones follow in their order.
bookOnce('know the first of carried cheques', (db) => {
  const face = ['paidCheck', 'number', 'sayyad', 'amount', 'currency', 'date', 'payerId', 'payee'];
  const [ofCopy, ofOwn] = ['copy', 'own'].map((row) => face.map((column) => `${row}.${column}`).join());
  const first = 'iif(own.firstId > 0, own.firstId, own.id)';
  const copies = `SELECT id FROM "check" WHERE sourceType = ${DocumentType.Opening} AND firstId = 0 ORDER BY year, id`;
  for (const { id } of db.all<{ id: number }>(copies)) {
    const found = db.get<{ firstId: number }>(
      `SELECT ${first} AS firstId FROM "check" AS copy JOIN "check" AS own ON (${ofOwn}) IS (${ofCopy})
       WHERE copy.id = ? AND own.year = (SELECT max(number) FROM financialYear WHERE number < copy.year)
         AND own.status IN (${CheckStatus.Normal}, ${CheckStatus.Deposited})
         AND NOT EXISTS (SELECT 1 FROM "check" AS other WHERE other.year = copy.year AND other.firstId = ${first})
       ORDER BY own.id`,
      id,
    );
    if (found) db.run('UPDATE "check" SET firstId = ? WHERE id = ?', found.firstId, id);
  }
});

export type Check = Row<typeof check.fields>;

/** The number of a cheque, and whose it is: the log tells it to people of both languages. */
export const nameOf = ({ number, payer, payee }: Check) => titleOf(number, payer?.displayName ?? payee);
export const titleOf = (number: string, party: string) => [number, party].filter((part) => part).join(' - ');

/** What the record that brings a cheque says of it. A written cheque is in the currency of its bank. */
export type Bringing = Pick<Check, 'paidCheck' | 'currency' | 'sourceType' | 'sourceId' | 'receiptDate'> &
  Partial<Check>;

/** Reads the cheque of a request, a new one or one that is to stand in place of `old`. */
export function readCheck(scope: BookScope, request: unknown, bringing: Bringing, old: Check | null): Check {
  const { db, language } = scope;
  const [sent] = readFields(check.fields, [bodyOf(request)], scope, old);
  const row: Check = { ...sent, id: old?.id ?? nextId(db), year: scope.year.number, ...bringing };
  if (row.paidCheck) {
    if (!row.payBank) throw fieldFault(language, 'Validation-Required-Select', 'Bank-Of-Check');
    Object.assign(row, { payer: null, currency: row.payBank.currency });
  } else {
    if (!row.payer) throw fieldFault(language, 'Validation-Required-Select', 'Payer');
    row.payBank = null;
  }
  row.amount = amountIn(row.amount, row.currency);
  // Who names somebody by hand means it.
  row.isBehind &&= row.payer?.id === old?.payer?.id && row.payee === old?.payee;
  return row;
}

/**
 * Stores the cheque of a request, as a new one or in place of `old`; the caller books it, on `checkPlace`. What stands
 * on a cheque that has moved on can't be changed.
 */
export function writeCheck(scope: BookScope, request: unknown, bringing: Bringing, old: Check | null = null): Check {
  const row = readCheck(scope, request, bringing, old);
  if (old && hasMovedOn(scope.db, old)) refuseOtherFace(row, old);
  check.write(scope.db, row, scope.user.id);
  return row;
}

/** Refuses to change what stands on a cheque. */
export const refuseOtherFace = (row: Check, old: Check): void =>
  refuse(faceOf(row) !== faceOf(old) && 'Unable-To-Delete-Receipt');

function faceOf(row: Check): string {
  const values = (Object.keys(written) as (keyof typeof written)[]).map((field) => row[field]);
  return JSON.stringify([row.currency, ...values.map((value) => (typeof value === 'object' ? value?.id : value))]);
}

/** Whether something was done with the cheque since its record brought it. */
export function hasMovedOn(db: Database, { id, status }: Check): boolean {
  return status === CheckStatus.Spent || documentsOf(db, id).length > 0;
}

/** Takes away a cheque that its record no longer carries. */
export function dropCheck(db: Database, row: Check): void {
  refuse(hasMovedOn(db, row) && 'Unable-To-Delete-Receipt');
  check.erase(db, row);
}

/** The account on which a cheque stands in a state; null for the states in which it stands on none. */
function roleIn(paidCheck: boolean, status: CheckStatus) {
  if (status === CheckStatus.Deposited) return AccountType.ChecksInCollection;
  if (status !== CheckStatus.Normal) return null;
  return paidCheck ? AccountType.NotesPayable : AccountType.NotesReceivable;
}

export type Standing = CheckStatus.Normal | CheckStatus.Deposited;

export function checkPlace(db: Database, row: Check, status: Standing = CheckStatus.Normal): Place {
  return { ...roleOf(db, roleIn(row.paidCheck, status)!, row.payer?.id), checkId: row.id };
}

/** What the books hold of a cheque on an account, leaving out a document that is about to be written anew. */
export function heldOn({ db }: Books, { accountId, checkId }: Place, exceptDocument = 0) {
  return db.get<{ units: number; lines: number }>(
    `SELECT abs(total(${signedAmount})) AS units, count(*) AS lines FROM journalLine AS line
     WHERE checkId = ? AND checkId > 0 AND +accountId = ? AND documentId <> ?`,
    checkId!,
    accountId,
    exceptDocument,
  )!;
}

/** The line by which a cheque leaves the account of a state: at the value at which it came there. */
export function leavingLine(
  books: Books,
  type: TransactionType,
  row: Check,
  status: Standing,
  exceptDocument = 0,
): EntryLine {
  const place = checkPlace(books.db, row, status);
  const amount = amountOf(heldOn(books, place, exceptDocument).units, books.business.currency);
  return { ...place, type, amount, currency: row.currency, currencyAmount: row.amount };
}

/** SQL: whether the cheque `row` was returned, perhaps as the copy of a later year, until the end of the year `until`. */
export const wasReturned = (row: string, until = `copy.year`) => `EXISTS (SELECT 1 FROM "check" AS copy
  WHERE (copy.id = ${row}.id OR copy.firstId = ${row}.id) AND copy.status = ${CheckStatus.Refunded} AND copy.year <= ${until})`;

/**
 * SQL: whether a return has booked the cheque `row`, which `receipt` carries, back to a contact. The cheque may have been
 * another one's.
 */
export const wasGivenBackTo = (contactId: string, row: string) => `EXISTS (
  SELECT 1 FROM "check" AS copy JOIN document ON document.sourceId = copy.id JOIN journalLine AS line ON documentId = document.id
  WHERE (copy.id = ${row}.id OR copy.firstId = ${row}.id) AND copy.status = ${CheckStatus.Refunded}
    AND document.type IN (${DocumentType.RefundReceivedCheck}, ${DocumentType.RefundPaidCheck})
    AND line.type = iif(receipt.isPayment, ${TransactionType.Credit}, ${TransactionType.Debit})
    AND +line.detailId = ${contactId} AND line.checkId = 0 AND document.sourceId > 0)`;

/** What an area that brings cheques says of them. */
export interface CheckSource {
  /** The condition on the cheques, as the table `own`, whose record the member may see; null for all. */
  seen?(scope: ReadScope, ofFew: boolean): Sql | null;
  /**
   * Takes a cheque out of its record when it is deleted; its steps are undone already. Without it no cheque can be
   * deleted.
   */
  release?(scope: BookScope, row: Check): void;
}
export const checkSources = new Map<DocumentType, CheckSource>();

/** Called in the same transaction whenever a cheque changes its state, whatever has changed it. */
export const checkMoved: ((scope: WholeBooks, row: Check) => void)[] = [];

/** Gives a cheque its next state, and answers it as it is afterwards. */
export function moveCheck(scope: BookScope, id: number, changes: Partial<Check> & Pick<Check, 'status'>): Check {
  check.update(scope.db, id, changes);
  const read = () => check.rows(scope, [id]).get(id)!;
  const row = read();
  checkMoved.forEach((listener) => listener(unlimited(scope), row));
  return read();
}

addInvariant(function checks({ db }) {
  type Held = Pick<Check, 'id' | 'status' | 'amount' | 'currency'> &
    Record<'paidCheck' | 'role' | 'units' | 'ownUnits', number>;
  const roles = [AccountType.NotesReceivable, AccountType.ChecksInCollection, AccountType.NotesPayable] as const;
  const held = db.all<Held>(
    `SELECT own.id, own.status, own.amount, own.currency, paidCheck, account.accountType AS role,
       total(${signedAmount}) AS units, total(iif(line.type = 0, line.currencyAmount, -line.currencyAmount)) AS ownUnits
     FROM "check" own JOIN account ON account.id IN (${roles.map((role) => accountOf(db, role)).join(', ')})
     LEFT JOIN journalLine AS line ON line.checkId = own.id AND line.checkId > 0 AND +line.accountId = account.id
       AND (SELECT stage FROM document WHERE id = line.documentId) <= ${Stage.Ordinary}
     GROUP BY own.id, account.id`,
  );
  const isWrong = ({ status, amount, currency, paidCheck, role, units, ownUnits }: Held) =>
    role === roleIn(paidCheck === 1, status)
      ? ownUnits !== unitsOf(amount, currency) * (paidCheck ? -1 : 1)
      : units !== 0 || ownUnits !== 0;
  const steps = [
    DocumentType.ClearPaidCheck,
    DocumentType.RefundPaidCheck,
    DocumentType.ClearReceivedCheck,
    DocumentType.DepositReceivedCheck,
    DocumentType.ClearDepositReceivedCheck,
    DocumentType.RefundReceivedCheck,
  ];
  return [
    ...held.filter(isWrong).map((row) => `cheque does not stand where its state says: ${JSON.stringify(row)}`),
    ...breaches(
      db,
      'document without its cheque',
      `SELECT id FROM document WHERE type IN (${steps.join(', ')}) AND sourceId NOT IN (SELECT id FROM "check")
       UNION SELECT documentId FROM journalLine WHERE checkId > 0 AND checkId NOT IN (SELECT id FROM "check")`,
    ),
  ];
});
