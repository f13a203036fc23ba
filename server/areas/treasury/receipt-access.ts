import {
  DetailType,
  MainAccountType,
  type ReceiptKind,
  ReceiptTransactionType,
  ReceiptType,
} from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import { groupBy } from '../../../common/group-by';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import {
  groupsClosedToMoney,
  invoiceReceiptRights,
  mayGiveAway,
  type ReceiptAction,
  receiptRights,
  receiptTypes,
} from '../../../common/receipt-rights';
import type { BusinessContext } from '../../http/calls';
import { holds } from '../../http/context';
import { notAllowed, refuse } from '../../http/refusal';
import type { Account } from '../../kinds/account';
import { textOf } from '../../records/faults';
import type { ReadScope } from '../../records/fields';
import type { SaveScope } from '../../records/saving';
import { translators } from '../../texts';
import { ownRateText, ratesFor } from '../settings/rates';
import { allowedReceipts, findReceipt, kindOf, type Receipt, type Settled } from './receipt';

type Rights = Pick<BusinessContext, 'can'>;

/**
 * Whether a member may do that with a receipt: by the rights of its type, or by those of its invoice. Without the right to
 * delete receipts, only one goes that its invoice doesn't need any more: whoever records the money of a sale also gives it
 * back when goods are returned, and nothing may be left in the receipt then.
 */
export function mayReceipt(
  { can }: Rights,
  row: Pick<Receipt, 'isPayment' | 'receiptType2' | 'invoice' | 'amount'>,
  action: ReceiptAction,
): boolean {
  const { invoice } = row;
  const kind = kindOf(row);
  if (can(...receiptRights(kind, row.receiptType2, action))) return true;
  if (invoice && action === 'Delete') return -invoice.remaining >= row.amount && mayReceipt({ can }, row, 'Save');
  return !!invoice && can(...invoiceReceiptRights(kind, invoice.invoiceType, action));
}

/** The type of record in which the editor books on an account. */
function typeOn({ mainAccountType, detailType }: Account, isPayment: boolean): ReceiptType {
  if (mainAccountType === MainAccountType.Expenses) return ReceiptType.Expense;
  if (mainAccountType === MainAccountType.Revenue) return ReceiptType.Revenue;
  if (detailType !== DetailType.Contact) return ReceiptType.Unknown;
  return isPayment ? ReceiptType.Pay : ReceiptType.Receive;
}

/** Whether a member may neither bring money straight to an account nor take it from there. */
export const isClosedToMoney = ({ member }: Pick<ReadScope, 'member'>, { mainAccountType }: Account) =>
  !!member && groupsClosedToMoney((rights) => holds(member, rights)).includes(mainAccountType);

/** What was stored, where its amounts are in the currency of what is sent. */
const comparable = ({ currency }: Receipt, old: Receipt | null) => (old?.currency === currency ? old : null);

/** What each contact of a receipt settles by it; the id is 0 for rows without one. */
function settledIn({ items, currency }: Receipt): Settled[] {
  const people = groupBy(items, ({ contact }) => contact?.id ?? 0);
  return [...people].map(([id, own]) => {
    const amounts = own.map(({ amount }) => amount);
    return { id, amount: sum(amounts, currencyPrecision(currency)) };
  });
}

/**
 * The same where everybody in it still settles as much, or the only one all of what is sent: what was given away for one isn't
 * meant for another, not even for somebody whom the member himself has added before. Those for whom it was given may do so
 * too: whom else somebody has added, he may take out again.
 */
function granted(row: Receipt, old: Receipt | null): Receipt | null {
  const before = comparable(row, old);
  if (row.invoice || !before) return before;
  const now = new Map(settledIn(row).map(({ id, amount }) => [id, amount]));
  const isKept = (people: Settled[]) => {
    const most = people.length > 1 ? Infinity : row.amount;
    return people.every(({ id, amount }) => (now.get(id) ?? 0) >= Math.min(amount, most));
  };
  return isKept(settledIn(before)) || (before.grantedTo && isKept(before.grantedTo)) ? before : null;
}

/** The rows on accounts on which more stands than before. */
function grown<L extends { account: Account | null; amount: number }>(currency: string, rows: L[], before: L[] = []) {
  const standsOn = (all: L[], id: number) => {
    const amounts = all.filter(({ account }) => account?.id === id).map(({ amount }) => amount);
    return sum(amounts, currencyPrecision(currency));
  };
  return rows.filter(({ account }) => account && standsOn(rows, account.id) > standsOn(before, account.id));
}

/**
 * Refuses a record that books on an account for which the member has no type of record, for its rows and its ways of
 * payment may name any account. Other receipts and payments reach them all, and what was booked on an account before may
 * stay there, but not grow.
 */
export function refuseAccountsOfOthers(context: BusinessContext, row: Receipt, old: Receipt | null): void {
  const { can } = context;
  const before = comparable(row, old);
  const isClosed = ({ type, account }: Receipt['transactions'][0]) =>
    type === ReceiptTransactionType.Account && isClosedToMoney(context, account!);
  const takesMore = (than: Receipt | null) => grown(row.currency, row.transactions, than?.transactions).some(isClosed);
  if (takesMore(before)) throw notAllowed();
  refuse(takesMore(granted(row, old)) && 'Discount-For-Other-Contact');
  if (row.invoice) return;
  const own = receiptTypes(kindOf(row)).flatMap(({ type, right }) => (can(right) ? type : []));
  const isOwn = ({ account }: Receipt['items'][0]) => own.includes(typeOn(account!, row.isPayment));
  const isOpen = own.includes(ReceiptType.Unknown) || grown(row.currency, row.items, before?.items).every(isOwn);
  if (!isOpen) throw notAllowed();
}

/** The part of an amount that a bank takes at most, and by which the rate of a day may lie beside the business's own. */
const usualPart = 0.05;

const givesNothingAway = ({ member }: Pick<ReadScope, 'member'>, kind: ReceiptKind) =>
  !!member && !mayGiveAway(kind, (rights) => holds(member, rights));

/**
 * Refuses a fee that no bank takes to a member who may give nothing away: the rest would be a discount. What was stored
 * `before` may stay.
 */
export function refuseHighFee(
  scope: SaveScope,
  kind: ReceiptKind,
  { amount, currency }: Pick<Receipt, 'amount' | 'currency'>,
  fee: number,
  before = 0,
): void {
  const most = Math.max(round(amount * usualPart, currencyPrecision(currency)), before);
  if (fee <= most || !givesNothingAway(scope, kind)) return;
  const text = translators[scope.language].formatCurrency(most, { currency });
  refuse(textOf(scope.language, 'Fee-Not-Allowed', text));
}

/** Refuses the same member a rate that lies far from the business's own, for what it takes off an amount is given away, too. */
export function refuseOwnRate(
  scope: SaveScope,
  kind: ReceiptKind,
  money: Pick<Receipt, 'currency' | 'currencyRate' | 'dateTime'>,
  before?: number,
): void {
  if (money.currencyRate === before || !givesNothingAway(scope, kind)) return;
  const isNear = (rate: number) => Math.abs(money.currencyRate / rate - 1) <= usualPart;
  const isUsual = ratesFor(scope, money).some(isNear);
  refuse(!isUsual && textOf(scope.language, 'Rate-Not-Allowed', ownRateText(scope, money)));
}

/** Refuses the same member a receipt or payment by which less comes in, or more goes out, than it settles. */
export function refuseGivenAway(context: BusinessContext, row: Receipt, old: Receipt | null): void {
  const before = granted(row, old);
  const feesOf = ({ transactions, currency }: Receipt) =>
    sum(
      transactions.map(({ transactionFee }) => transactionFee),
      currencyPrecision(currency),
    );
  refuseHighFee(context, kindOf(row), row, feesOf(row), before ? feesOf(before) : 0);
  refuseOwnRate(context, kindOf(row), row, before?.currencyRate);
}

/**
 * For whom it was given away what a receipt settles without money, where somebody changes it who could not have given that;
 * null where it goes for those whom the receipt names. Whoever only writes a note on it leaves it to the same people.
 */
export function grantedTo(context: BusinessContext, row: Receipt, old: Receipt | null): Settled[] | null {
  const before = comparable(row, old);
  if (!before) return null;
  const figuresOf = (one: Receipt) => [
    one.currencyRate,
    settledIn(one),
    one.transactions.map(({ account, amount, transactionFee }) => [account?.id, amount, transactionFee]),
  ];
  if (JSON.stringify(figuresOf(row)) === JSON.stringify(figuresOf(before))) return before.grantedTo;
  const mayGive =
    !givesNothingAway(context, kindOf(row)) &&
    !row.transactions.some(({ account }) => account && isClosedToMoney(context, account));
  return mayGive ? null : (before.grantedTo ?? settledIn(before));
}

/** The receipt, if the member may do that with it; refused otherwise. */
export function allowedReceipt(
  context: BusinessContext,
  kind: ReceiptKind,
  id: number,
  action: ReceiptAction,
): Receipt {
  const row = findReceipt(context, kind, id);
  if (!mayReceipt(context, row, action)) throw notAllowed();
  return row;
}

/** The same filter, for calls that are refused when the member may see none at all. */
export function receiptsToShow(context: Rights, kind: ReceiptKind, action: 'View' | 'Print' = 'View'): Filter {
  const filter = allowedReceipts(context, kind, action);
  if (!filter) throw notAllowed();
  return filter;
}
