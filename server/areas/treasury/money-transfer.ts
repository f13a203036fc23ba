/*
 * Keeps transfers of money between two of the business's own holders and books each one in the
 * ledger. A save first passes through check, which rounds the amounts and fees, settles rates,
 * number and description on the row itself, and refuses what doesn't fit. Then saved turns the row
 * into an entry through entryOf and writes the document's id back to it, by which deleting later
 * withdraws the entry. The calls at the end expose this, and saving runs in a transaction so that
 * row and entry stand or fall together.
 */
import { idList, loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { DocumentType, ReceiptKind, TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { transferWords } from '../../../common/own-words';
import { Permission } from '../../../common/permission';
import { yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { bank } from '../../kinds/bank';
import { cash } from '../../kinds/cash';
import { pettyCash } from '../../kinds/petty-cash';
import { project } from '../../kinds/project';
import { addBookedRecords } from '../../ledger/faults';
import { type Entry, post, unpost } from '../../ledger/posting';
import { attachable } from '../../records/attachable';
import { anyRecord } from '../../records/define-record';
import { day, flag, link, linkTo, number, type Row, text } from '../../records/fields';
import { bodyOf } from '../../records/read-fields';
import { recordNumber } from '../../records/numbers';
import { RecordKind } from '../../records/record-kind';
import { historyOf } from '../../store/action-log';
import { addOrigin, document } from '../documents/document';
import {
  amountIn,
  askIfRecorded,
  type BookScope,
  feeLines,
  holderOf,
  moneyLine,
  moneyOf,
  withExchangeGap,
} from './money-lines';
import { idByNumber, numberOf } from './numbering';
import { describeRecord } from './own-description';
import { refuseHighFee, refuseOwnRate } from './receipt-access';

const fee = () => number(0, { range: [0, 1e15], label: 'BankFees' });

/**
 * The two sides must keep the same endings after from and to, because the code below builds field
 * names out of the side, such as the side followed by Amount.
 */
const fields = {
  year: number(0, { own: true }),
  number: recordNumber(),
  dateTime: day({ required: true, label: 'Date' }),
  description: text(400),
  fromBank: link(bank),
  fromCash: link(cash),
  fromPettyCash: link(pettyCash),
  fromAmount: number(0, { label: 'Amount' }),
  fromTransactionFee: fee(),
  fromReference: text(50, { label: 'Reference' }),
  fromCurrencyRate: number(0, { label: 'Currency-Rate' }),
  toBank: link(bank),
  toCash: link(cash),
  toPettyCash: link(pettyCash),
  toAmount: number(0, { label: 'Amount' }),
  toTransactionFee: fee(),
  toReference: text(50, { label: 'Reference' }),
  toCurrencyRate: number(0, { label: 'Currency-Rate' }),
  /** Whether a bank has named what has come in: then the source's amount follows from it. */
  toGiven: flag(),
  project: link(project),
  document: link(document, { own: true, loose: true }),
};
export type MoneyTransfer = Row<typeof fields>;
export type Side = 'from' | 'to';

export const holdersOf = (row: MoneyTransfer, side: Side) => ({
  bank: row[`${side}Bank`],
  cash: row[`${side}Cash`],
  pettyCash: row[`${side}PettyCash`],
});

const partiesOf = (row: MoneyTransfer) =>
  (['from', 'to'] as const).flatMap((side) => Object.values(holdersOf(row, side)));

/**
 * Needs a row whose side names a holder. In check that holds for the new row because holderOf has
 * gone over both sides before ratesOf is called.
 */
const currencyOn = (row: MoneyTransfer, side: Side) =>
  Object.values(holdersOf(row, side)).find((holder) => holder !== null)!.currency;

/** At what a side's money is counted: by its own rate, and by what the other side has for it if that is more than rounding. */
function ratesOf(row: MoneyTransfer, side: Side): number[] {
  const other = side === 'from' ? 'to' : 'from';
  const [amount, rate] = [row[`${side}Amount`], row[`${side}CurrencyRate`]];
  const [otherAmount, otherRate] = [row[`${other}Amount`], row[`${other}CurrencyRate`]];
  // For 500 rials at rate 1 against 1.66 dollars at 300, worth is 500. Seen from the dollar side,
  // 500 / 300 = 1.667 lies within 0.01 of 1.66, so only 300 counts. With 1.50 dollars the gap is
  // real, and 500 / 1.50 = 333.33 is returned as a second rate.
  const worth = otherAmount * otherRate;
  const isSame = (one: number, two: number, of: Side) =>
    Math.abs(one - two) < 10 ** -currencyPrecision(currencyOn(row, of));
  // Either direction is enough, since rounding in the coarser currency looks large in the other:
  // 1.66 × 300 = 498 misses 500 by 2 rials, yet 1.66 is merely 1.667 cut short.
  const isRounded = isSame(amount, worth / rate, side) || isSame(otherAmount, (amount * rate) / otherRate, other);
  return isRounded ? [rate] : [rate, worth / amount];
}

/** Money moved between two of the business's own holders. `moneyTransfer.save` takes it as its editor sends it. */
export const moneyTransfer: RecordKind<typeof fields> = new RecordKind('moneyTransfer', {
  rights: { view: Permission.Transfer_View, save: Permission.Transfer_Save, delete: Permission.Transfer_Delete },
  notFound: 'Transfer-Not-Found',
  yearly: true,
  fields,
  indexes: [
    ['year', 'number'],
    ['year', 'dateTime'],
  ],
  // Members with this permission are narrowed to the transfers they created themselves; null sets
  // no such limit.
  limit: (member) => (member.permissions.has(Permission.Transfer_Limit) ? ['createdBy', '=', member.userId] : null),
  // Changes the row in place and returns the key of a refusal, or null if the transfer may be
  // saved.
  check: (row, scope, old) => {
    const [from, to] = (['from', 'to'] as const).map((side) => {
      const holder = holderOf(scope, holdersOf(row, side));
      const { currency } = holder;
      // The amount comes first, because the limit on the fee is measured against it: for a member
      // who may give nothing away, 500 allows a fee of up to 25, or the fee stored before if that
      // was higher.
      row[`${side}Amount`] = amountIn(row[`${side}Amount`], currency);
      const fee = round(row[`${side}TransactionFee`], currencyPrecision(currency));
      const moved = { amount: row[`${side}Amount`], currency };
      refuseHighFee(scope, ReceiptKind.Receipt, moved, fee, old?.[`${side}TransactionFee`]);
      row[`${side}TransactionFee`] = fee;
      // The old rate travels with its currency, so that a rate stored for dollars can be told from
      // one for euros when the holder changes.
      const before = old && { currency: currencyOn(old, side), currencyRate: old[`${side}CurrencyRate`] };
      row[`${side}CurrencyRate`] = moneyOf(scope, currency, row[`${side}CurrencyRate`], before).rate;
      return holder;
    });
    row.number = numberOf(scope, moneyTransfer, row, old);
    row.description = describeRecord(scope as BookScope, row, old, transferWords, partiesOf);
    if (from.id === to.id) return 'Transfer-Sides-Are-The-Same';
    const home = scope.business.currency;
    if (from.currency !== to.currency) {
      // One side must be in the business's own currency, unless both share the same foreign one.
      if (![from.currency, to.currency].includes(home)) return 'Transfer-Between-Foreign-Currencies';
    } else if (row.fromAmount !== row.toAmount) return 'Transfer-Amounts-Differ';
    // Picks the side whose rate is worth checking: the foreign one, or the source if both are in
    // the same foreign currency. A different rate on the target then shows up as the second rate
    // from ratesOf.
    const [side, { currency }] = from.currency === home ? (['to', to] as const) : (['from', from] as const);
    // Rates that the stored transfer already had may stay, so somebody can edit its description
    // without being refused for them. With another currency nothing is carried over, and all rates
    // are checked.
    const before = old && currencyOn(old, side) === currency ? ratesOf(old, side) : [];
    for (const currencyRate of ratesOf(row, side).filter((rate) => !before.includes(rate)))
      refuseOwnRate(scope, ReceiptKind.Receipt, { currency, currencyRate, dateTime: row.dateTime });
    return null;
  },
  // Posting has to wait until the row is stored, because the entry names the row's id as its
  // source. A later save hands the old document's id to post along with the new entry.
  saved: (row, scope, old) => {
    const id = post(scope as BookScope, entryOf(scope as BookScope, row), old?.document?.id);
    moneyTransfer.update(scope.db, row.id, { document: linkTo({ id }) });
  },
  deleting: (row, { db }) => unpost(db, row.document!.id),
});

/** Each side is worth what its own rate makes of it. */
function entryOf(scope: BookScope, row: MoneyTransfer): Entry {
  const sides = [
    ['to', TransactionType.Debit],
    ['from', TransactionType.Credit],
  ] as const;
  // Each side is booked at its own rate, and its fee at that same rate and place.
  const booked = sides.map(([side, type]) => {
    const { place, currency } = holderOf(scope, holdersOf(row, side));
    const money = { currency, rate: row[`${side}CurrencyRate`] };
    return {
      line: { ...moneyLine(scope, type, place, row[`${side}Amount`], money), info: row[`${side}Reference`] },
      fees: feeLines(scope, place, row[`${side}TransactionFee`], money),
    };
  });
  // The lines of both sides come before the fees, and withExchangeGap receives them all together,
  // so it can close what the two rates leave open, such as 498 against 500.
  return {
    type: DocumentType.MoneyTransfer,
    date: row.dateTime!.slice(0, 10),
    description: row.description,
    sourceId: row.id,
    projectId: row.project?.id,
    lines: withExchangeGap(scope, [...booked.map(({ line }) => line), ...booked.flatMap(({ fees }) => fees)]),
  };
}

addBookedRecords('moneyTransfer', [DocumentType.MoneyTransfer]);
addOrigin(DocumentType.MoneyTransfer, moneyTransfer, (_, id) => ({ type: 'transfer', id }));
attachable(moneyTransfer, {
  type: 'MoneyTransfer',
  noteKey: 'money-transfer-',
  by: 'id',
});

const { view, save, delete: remove } = moneyTransfer.description.rights;
/**
 * History also loads the transfer through this first, so a transfer that can't be found is refused
 * before its log is read.
 */
const named = (context: YearContext) => moneyTransfer.get(context, Number(context.params['id']));

yearRead('moneyTransfer/get/:id', view, named);
yearRead('moneyTransfer/history/:id', view, (context) => historyOf(context.db, named(context).id));
yearQuery('moneyTransfer/list', view, loadOptions, (context, body) => moneyTransfer.page(context, body));
yearQuery('moneyTransfer/findByNumber', view, Type.Object({ number: Type.Integer() }), (context, { number }) =>
  moneyTransfer.get(context, idByNumber(context, moneyTransfer, number)),
);
yearAction('moneyTransfer/save', save, anyRecord, (context, body) =>
  context.db.transaction(() => {
    // Has to be determined before the save, after which the transfer exists in either case.
    const isNew = !moneyTransfer.idIn(context, body);
    const row = moneyTransfer.save(context, body);
    // Runs after the save because it needs the id of the new document. If it throws, the
    // transaction takes the transfer and its entry back.
    if (isNew) askIfRecorded(context, bodyOf(body), row.document!.id);
    return row;
  }),
);
yearAction('moneyTransfer/delete', remove, idList, (context, ids) => moneyTransfer.remove(context, ids));
