import { TransactionType } from '../../../common/enums';
import { signedAmount } from '../../ledger/faults';
import type { Books, EntryLine } from '../../ledger/posting';
import { amountOf } from '../../store/units';

/** What stands in one place of the books, in whole units: a debit above zero, a credit below. */
export interface Balance {
  accountId: number;
  detailId?: number;
  checkId?: number;
  /** The amount in whole units of the business's currency. */
  units: number;
  /** The currency in which it was booked, and how much of it. */
  currency?: string;
  ownUnits?: number;
}

/** Both amounts of a `Balance`, summed from the table `line`. */
export const summedUnits = `sum(${signedAmount}) AS units,
  sum(iif(line.type = ${TransactionType.Debit}, line.currencyAmount, -line.currencyAmount)) AS ownUnits`;

export const reversed = <B extends Balance>(balance: B): B => ({
  ...balance,
  units: -balance.units,
  ownUnits: -(balance.ownUnits ?? 0),
});

export const totalOf = (balances: Pick<Balance, 'units'>[]) => balances.reduce((sum, { units }) => sum + units, 0);

export function linesFor({ business }: Books, balances: Balance[]): EntryLine[] {
  return balances.map(({ accountId, detailId, checkId, units, currency = business.currency, ownUnits = 0 }) => ({
    accountId,
    detailId,
    checkId,
    type: TransactionType.Debit,
    amount: amountOf(units, business.currency),
    currency,
    currencyAmount: amountOf(ownUnits, currency),
  }));
}
