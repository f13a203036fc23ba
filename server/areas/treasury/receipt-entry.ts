import { CheckStatus, DetailType, DocumentType, ReceiptTransactionType, TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { spread, sum } from '../../../common/money';
import { ownWords, phrase } from '../../ledger/own-words';
import { type Entry, type EntryLine, otherSide } from '../../ledger/posting';
import { checkPlace, leavingLine } from './check';
import { type BookScope, feeLines, holderOf, moneyLine, type Place, placeOn, withExchangeGap } from './money-lines';
import { defaultAccount, itemPlace } from './places';
import type { Receipt, ReceiptTransaction } from './receipt';

/** What a receipt books: each transaction to the debit and each item to the credit. A payment does it the other way. */
export function receiptEntry(scope: BookScope, row: Receipt): Entry {
  const money = { currency: row.currency, rate: row.currencyRate };
  const precision = currencyPrecision(scope.business.currency);
  const side = row.isPayment ? TransactionType.Credit : TransactionType.Debit;

  const fees: EntryLine[] = [];
  const moved = row.transactions.map((transaction): EntryLine => {
    const { amount, transactionFee, reference, check } = transaction;
    const place = placeOf(scope, row, transaction);
    fees.push(...feeLines(scope, place, transactionFee, money));
    const description = check ? phrase`${row.description} - ${ownWords('Check-Named', check.number)}` : row.description;
    return { ...moneyLine(scope, side, place, amount, money), description, info: reference, isChosen: true };
  });

  // The items share what the transactions are worth, so that rounding leaves nothing over.
  const worth = sum(
    moved.map(({ amount }) => amount),
    precision,
  );
  const shares = spread(
    worth,
    row.items.map(({ amount }) => amount),
    precision,
  );
  const items = row.items.map(({ account, contact, amount, description, project }, place): EntryLine => ({
    ...moneyLine(scope, otherSide(side), itemPlace(scope, account!, contact), amount, money),
    amount: shares[place],
    description: description || row.description,
    projectId: project?.id,
    isChosen: true,
  }));

  row.transactions.forEach(({ type, check }, place) => {
    if (type !== ReceiptTransactionType.SpendCheck) return;
    moved[place].amount = leavingLine(scope, side, check!, CheckStatus.Normal, row.document?.id).amount;
  });

  return {
    type: row.isPayment ? DocumentType.Payment : DocumentType.Receipt,
    date: row.dateTime!.slice(0, 10),
    description: row.description,
    sourceId: row.id,
    projectId: row.project?.id,
    lines: withExchangeGap(scope, [...(row.isPayment ? [...items, ...moved] : [...moved, ...items]), ...fees]),
  };
}

export function placeOf(scope: BookScope, row: Receipt, transaction: ReceiptTransaction): Place {
  const { type, check, account, contact, bank, cash, pettyCash } = transaction;
  if (check) return checkPlace(scope.db, check);
  if (type === ReceiptTransactionType.Contact)
    return placeOn(scope.db, accountOfContact(scope, row, transaction), contact!.id);
  if (account?.detailType === DetailType.Contact) return itemPlace(scope, account, contact);
  if (account) return { accountId: account.id, detailId: (bank ?? cash ?? pettyCash)?.id };
  return holderOf(scope, transaction).place;
}

/** The account of a contact who gives or takes the money. It stays, whatever account new records take by default. */
export function accountOfContact(scope: BookScope, row: Receipt, { account, contact }: ReceiptTransaction): number {
  if (account) return account.id;
  // A receipt from before this was kept doesn't tell, but its document does.
  const booked = scope.db.get<{ accountId: number }>(
    `SELECT accountId FROM journalLine WHERE documentId = ? AND detailId = ? AND type = ? AND checkId = 0 ORDER BY id`,
    row.document?.id ?? 0,
    contact!.id,
    row.isPayment ? TransactionType.Credit : TransactionType.Debit,
  );
  // For a contact it is the other way round: one who takes the money of a receipt was paid by it.
  return booked?.accountId ?? defaultAccount(scope, row.isPayment ? 'contactReceipt' : 'contactPayment');
}
