import {
  AccountType,
  ActionType,
  CheckStatus,
  DocumentType,
  ReceiptKind,
  ReceiptTransactionType,
  TransactionType,
} from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { account } from '../../kinds/account';
import { bank } from '../../kinds/bank';
import { cash } from '../../kinds/cash';
import { contact } from '../../kinds/contact';
import { pettyCash } from '../../kinds/petty-cash';
import { namedIn, refuseClosedLines } from '../../ledger/document-lines';
import { documentsOf, type EntryLine, post, unpost } from '../../ledger/posting';
import { fieldFault } from '../../records/faults';
import { day, link, number, type Row, text } from '../../records/fields';
import { bodyOf, readFields } from '../../records/read-fields';
import {
  check,
  type Check,
  checkPlace,
  checkSources,
  heldOn,
  leavingLine,
  moveCheck,
  nameOf,
  never,
  type Standing,
} from './check';
import { refuseEarlyStep } from './check-days';
import { debtorOf } from './check-party';
import {
  type BookScope,
  feeLines,
  holderOf,
  type Holders,
  type Money,
  moneyLine,
  moneyOf,
  type Place,
  refuseOtherCurrency,
  roleOf,
  sentence,
  withExchangeGap,
} from './money-lines';
import { itemPlace } from './places';
import { isClosedToMoney, refuseHighFee } from './receipt-access';

const { Debit, Credit } = TransactionType;
const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;

/** All that the request for a step may hold; each step reads what it needs. */
const fields = {
  checkId: number(0, { whole: true }),
  dateTime: day({ required: true, label: 'Date' }),
  currencyRate: number(),
  bank: link(bank),
  cash: link(cash),
  pettyCash: link(pettyCash),
  bankFee: number(0, { range: [0, 1e15], label: 'BankFees' }),
  reference: text(50),
  description: text(200),
  contactId: number(0, { whole: true }),
  accountId: number(0, { whole: true }),
};
type Told = Omit<Row<typeof fields>, 'id'>;

/** One step of a cheque while it is booked: its lines are put together from here. */
class Booking {
  private readonly money: Money;

  constructor(
    readonly scope: BookScope,
    readonly check: Check,
    readonly told: Told,
  ) {
    this.money = moneyOf(scope, check.currency, told.currencyRate);
  }

  line(type: TransactionType, place: Place): EntryLine {
    return moneyLine(this.scope, type, place, this.check.amount, this.money);
  }

  /** The line by which the cheque leaves the account of its present state. */
  leaves(): EntryLine {
    return leavingLine(this.scope, this.check.paidCheck ? Debit : Credit, this.check, this.check.status as Standing);
  }

  holder(holders: Holders): Place {
    const { name, currency, place } = holderOf(this.scope, holders);
    refuseOtherCurrency(this.scope, name, currency, this.check.currency);
    return place;
  }

  /** The lines by which the money comes into a holder, which bears the bank's fee. */
  cashedInto(holders: Holders): EntryLine[] {
    const place = this.holder(holders);
    const fee = round(this.told.bankFee, currencyPrecision(this.check.currency));
    refuseHighFee(this.scope, ReceiptKind.Receipt, this.check, fee);
    const cashed = { ...this.line(Debit, place), info: this.told.reference };
    return [cashed, this.leaves(), ...feeLines(this.scope, place, fee, this.money)];
  }

  payerOwesAgain(): EntryLine {
    return this.line(Debit, roleOf(this.scope.db, AccountType.AccountsReceivable, debtorOf(this.scope, this.check)));
  }

  /** Whether the payment that wrote the cheque has booked on an account, perhaps in an earlier year. */
  private hasPaid(accountId: number): boolean {
    const { scope, check } = this;
    const sql = `SELECT 1 FROM "receipt.transactions" AS money JOIN "receipt.items" AS item USING (ownerId)
      WHERE money.checkId IN (?, ?) AND item.accountId = ?`;
    return !!scope.db.get(sql, check.id, check.firstId || check.id, accountId);
  }

  /** The line by which what the cheque had paid is owed again: on the given account, else by the contact. */
  owedAgain(accountId = 0): EntryLine {
    const { scope, told } = this;
    const party = told.contactId ? contact.get(scope, told.contactId) : null;
    if (accountId) {
      const target = account.get(scope, accountId);
      if (isClosedToMoney(scope, target) && !this.hasPaid(accountId)) throw notAllowed();
      return this.line(Credit, itemPlace(scope, target, party));
    }
    if (!party) throw fieldFault(scope.language, 'Validation-Required-Select', 'Contact');
    return this.line(Credit, roleOf(scope.db, AccountType.AccountsPayable, party.id));
  }
}

interface Step {
  title: Message;
  type: DocumentType;
  action: ActionType;
  /** What the step books, by the state that the cheque is in. In any other state the step is refused. */
  from: Partial<Record<CheckStatus, (booking: Booking) => EntryLine[]>>;
  to(told: Told): Partial<Check> & Pick<Check, 'status'>;
}

const cleared = ({ dateTime, reference }: Told) => ({
  status: Cleared,
  clearDate: dateTime,
  clearReference: reference,
});
const refunded = ({ dateTime }: Told) => ({ status: Refunded, refundDate: dateTime });

export const receivedSteps = {
  deposit: {
    title: 'Deposit-Check',
    type: DocumentType.DepositReceivedCheck,
    action: ActionType.ReceivedCheckDeposit,
    from: {
      [Normal]: (booking) => {
        const { scope, check, told } = booking;
        if (!told.bank) throw fieldFault(scope.language, 'Validation-Required-Select', 'Deposit-Bank');
        booking.holder({ bank: told.bank });
        return [
          { ...booking.line(Debit, checkPlace(scope.db, check, Deposited)), info: told.reference },
          booking.leaves(),
        ];
      },
    },
    to: ({ bank, dateTime, reference }) => ({
      status: Deposited,
      depositBank: bank,
      depositDate: dateTime,
      depositBankReference: reference,
    }),
  },
  clear: {
    title: 'Clear-Received-Check',
    type: DocumentType.ClearReceivedCheck,
    action: ActionType.ReceivedCheckClear,
    from: { [Normal]: (booking) => booking.cashedInto(booking.told) },
    to: cleared,
  },
  clearDeposit: {
    title: 'Clear-Received-Check',
    type: DocumentType.ClearDepositReceivedCheck,
    action: ActionType.ReceivedCheckClear,
    from: { [Deposited]: (booking) => booking.cashedInto({ bank: booking.check.depositBank }) },
    to: cleared,
  },
  refund: {
    title: 'Refund-Received-Check',
    type: DocumentType.RefundReceivedCheck,
    action: ActionType.ReceivedCheckRefund,
    from: {
      [Normal]: (booking) => [booking.payerOwesAgain(), booking.leaves()],
      [Spent]: (booking) => [booking.payerOwesAgain(), booking.owedAgain()],
    },
    to: refunded,
  },
} satisfies Record<string, Step>;

export const paidSteps = {
  clear: {
    title: 'Clear-Paid-Check',
    type: DocumentType.ClearPaidCheck,
    action: ActionType.PaidCheckClear,
    from: {
      [Normal]: (booking) => [booking.leaves(), booking.line(Credit, booking.holder({ bank: booking.check.payBank }))],
    },
    to: cleared,
  },
  refund: {
    title: 'Refund-Paid-Check',
    type: DocumentType.RefundPaidCheck,
    action: ActionType.PaidCheckRefund,
    from: { [Normal]: (booking) => [booking.leaves(), booking.owedAgain(booking.told.accountId)] },
    to: refunded,
  },
} satisfies Record<string, Step>;

/** A cheque of the open year. A written one is not found among the received, and the other way round. */
export function findCheck(scope: BookScope, paid: boolean, id: number): Check {
  const row = check.get(scope, id);
  if (row.paidCheck !== paid) throw new Refusal('Check-Not-Found', 404);
  return row;
}

/** The state in which an earlier try has left the cheque, whose answer was lost. No request can bring this by itself. */
const leftBefore = Symbol();

/** Lets a step that was changed after a lost answer take the place of the first try, if that was on the same cheque. */
export const followLostStep = (body: { checkId?: unknown }, lost: Check) =>
  Number(body.checkId) === lost.id ? { ...body, [leftBefore]: lost } : body;

/** Whether nobody has moved the cheque since, be it to the same status in another way. */
const isAsLeft = (row: Check, left: Check) =>
  (['status', 'depositDate', 'clearDate', 'refundDate'] as const).every((field) => row[field] === left[field]) &&
  row.depositBank?.id === left.depositBank?.id;

function takeBackLast(scope: BookScope, step: Step, row: Check): Check {
  unpost(scope.db, documentsOf(scope.db, row.id).at(-1)!);
  const status = Deposited in step.from ? Deposited : isSpent(scope, row) ? Spent : Normal;
  return moveCheck(scope, row.id, { status });
}

const isSpent = (scope: BookScope, row: Check) =>
  carriersOf(scope, row).some(({ type }) => type === ReceiptTransactionType.SpendCheck);

/** Books one step as a document of its own, and answers the cheque as it is afterwards. */
export function takeStep(scope: BookScope, step: Step, request: unknown): Check {
  return scope.db.transaction(() => {
    const [told] = readFields(fields, [bodyOf(request)], scope);
    const found = findCheck(scope, Object.values<Step>(paidSteps).includes(step), told.checkId);
    const { [leftBefore]: left } = request as { [leftBefore]?: Check };
    const row = left && isAsLeft(found, left) ? takeBackLast(scope, step, found) : found;
    const book = step.from[row.status];
    if (!book) throw new Refusal('Check-State-Has-Changed');
    refuseEarlyStep(scope, row, told.dateTime!.slice(0, 10));
    const name = sentence(scope, 'Check-Named', nameOf(row));
    post(scope, {
      type: step.type,
      date: told.dateTime!.slice(0, 10),
      description: [`${sentence(scope, step.title)}: ${name}`, told.description].filter((part) => part).join(' - '),
      sourceId: row.id,
      projectId: row.projectId,
      lines: withExchangeGap(scope, book(new Booking(scope, row, told))),
    });
    scope.log(step.action, row.id, nameOf(row));
    return moveCheck(scope, row.id, step.to(told));
  });
}

/** The ids of the receipt that brought a cheque and of the payment that carries it. */
export function carriersOf({ db }: BookScope, { id }: Pick<Check, 'id'>) {
  return db.all<{ id: number; type: ReceiptTransactionType }>(
    'SELECT ownerId AS id, type FROM "receipt.transactions" WHERE checkId = ? ORDER BY ownerId',
    id,
  );
}

function unpostSteps(scope: BookScope, row: Check): void {
  const documents = documentsOf(scope.db, row.id);
  // Only the documents know the desk or bank into which a cheque was cleared.
  refuseClosedLines(scope, namedIn(scope.db, 'documentId', documents));
  for (const id of documents) unpost(scope.db, id);
  const action = row.paidCheck ? ActionType.PaidCheckDeleteDocuments : ActionType.ReceivedCheckDeleteDocuments;
  scope.log(action, row.id, nameOf(row));
}

/** Takes back all steps: the cheque is in hand again, or spent while a payment carries it. */
export function undoSteps(scope: BookScope, row: Check): Check {
  return scope.db.transaction(() => {
    refuse((row.status === Normal || row.status === Spent) && 'Check-State-Has-Changed');
    unpostSteps(scope, row);
    if (!row.paidCheck && heldOn(scope, checkPlace(scope.db, row, Deposited)).lines > 0) fetchBack(scope, row);
    return moveCheck(scope, row.id, {
      status: isSpent(scope, row) ? Spent : Normal,
      depositBank: null,
      depositDate: never,
      depositBankReference: '',
      clearDate: never,
      clearReference: '',
      refundDate: never,
    });
  });
}

/** A cheque that was in collection when the year opened has no deposit to take back: a document brings it back. */
function fetchBack(scope: BookScope, row: Check): void {
  const leaving = leavingLine(scope, Credit, row, Deposited);
  post(scope, {
    type: DocumentType.DepositReceivedCheck,
    date: scope.year.startDate,
    description: `${sentence(scope, 'Change-To-Normal')}: ${sentence(scope, 'Check-Named', nameOf(row))}`,
    sourceId: row.id,
    projectId: row.projectId,
    lines: [{ ...leaving, ...checkPlace(scope.db, row), type: Debit }, leaving],
  });
}

/** Only a cheque that its source lets go can be deleted; others go when their record drops them. */
export function deleteCheck(scope: BookScope, row: Check): void {
  scope.db.transaction(() => {
    const release = checkSources.get(row.sourceType)?.release;
    if (!release || carriersOf(scope, row).length > 0) throw new Refusal('Check-Is-Carried');
    unpostSteps(scope, row);
    release(scope, row);
    check.erase(scope.db, row);
  });
}
