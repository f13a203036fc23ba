import { CheckStatus, DocumentType, ReceiptTransactionType } from '../../../common/enums';
import { refuse } from '../../http/refusal';
import { textOf } from '../../records/faults';
import { dateOf, translatorOf } from '../../print/printing';
import type { Check } from './check';
import type { BookScope } from './money-lines';

/* The steps of a cheque keep the order of their days. Days are texts without a time. */

/** What the opening balance holds was there from the year's first day, whatever day it is said to have come in. */
const arrival = ({ year }: BookScope, { sourceType, receiptDate }: Check) =>
  sourceType === DocumentType.Opening ? year.startDate : receiptDate!.slice(0, 10);

/** The days of a cheque's steps and of the payment that spent it, the earliest first. */
const stepDays = ({ db }: BookScope, { id }: Check) =>
  db
    .all<{ day: string }>(
      `SELECT dateTime AS day FROM document WHERE sourceId = ?1 AND sourceId > 0
       UNION ALL SELECT dateTime FROM "receipt.transactions" line JOIN receipt ON receipt.id = ownerId
         WHERE checkId = ?1 AND type = ${ReceiptTransactionType.SpendCheck} ORDER BY day`,
      id,
    )
    .map(({ day }) => day);

function refuseDay(scope: BookScope, key: MessageKey, { number }: Check, day: string): void {
  const t = translatorOf(scope);
  refuse(textOf(scope.language, key, number, t.formatDate(dateOf(`${day}T00:00:00`))));
}

/** A new step comes after all that was done with the cheque before. */
export function refuseEarlyStep(scope: BookScope, row: Check, day: string): void {
  const latest = [arrival(scope, row), ...stepDays(scope, row)].sort().at(-1)!;
  if (day < latest) refuseDay(scope, 'Check-Step-Too-Early', row, latest);
}

/** The record that brings a cheque can't be given a day after the cheque has moved on. */
export function refuseLateArrival(scope: BookScope, row: Check, day: string): void {
  const [first] = stepDays(scope, row);
  if (first && day > first) refuseDay(scope, 'Check-Arrives-Too-Late', row, first);
}

/** A payment can't spend a cheque before it came in, nor after it was taken back. */
export function refuseSpendingOn(scope: BookScope, row: Check, day: string): void {
  const came = arrival(scope, row);
  if (day < came) refuseDay(scope, 'Check-Step-Too-Early', row, came);
  const back = row.status === CheckStatus.Refunded && row.refundDate!.slice(0, 10);
  if (back && day > back) refuseDay(scope, 'Check-Arrives-Too-Late', row, back);
}
