/*
 * Answers the calls about the cheques of a year. One loop registers the same reading and removing
 * calls for received and paid cheques, which differ in path, rights and the paidCheck filter. A
 * table then adds the steps that move a cheque on, which all run through takeStep. On loading, the
 * step types are also given a way from their documents back to the record behind the cheque.
 */
import { loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { CheckStatus, ReceiptKind } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { yearAction, type YearContext, yearQuery, yearRead, yearRemove } from '../../http/calls';
import { notAllowed } from '../../http/refusal';
import { anyRecord } from '../../records/define-record';
import { historyOf, lastToChange } from '../../store/action-log';
import { addOrigin, document, originOf } from '../documents/document';
import { check } from './check';
import {
  carriersOf,
  deleteCheck,
  findCheck,
  followLostStep,
  paidSteps,
  receivedSteps,
  takeStep,
  undoSteps,
} from './check-steps';
import { allowedReceipts, receipt } from './receipt';

/** The year's cheques of one side, those due first at the top. */
export function checksOf(context: YearContext, paid: boolean) {
  return check.all(context, ['paidCheck', '=', paid], [{ selector: 'date' }]);
}

// The documents of a cheque's steps lead to the record that brought the cheque.
for (const { type } of [...Object.values(receivedSteps), ...Object.values(paidSteps)]) {
  addOrigin(type, check, (context, id) => {
    // The id here is the cheque's, as a step's document has the cheque for its source. The
    // cheque's own source is then followed in turn.
    const { sourceType, sourceId } = check.rows(context, [id]).get(id)!;
    return originOf(context, sourceType, sourceId);
  });
}

for (const paid of [false, true]) {
  const area = paid ? 'paidCheck' : 'receivedCheck';
  const right = (name: 'View' | 'ViewDocuments' | 'DeleteDocuments' | 'Refund') =>
    Permission[`${paid ? 'Paid' : 'Received'}Check_${name}`];
  const ofSide: Filter = ['paidCheck', '=', paid];
  const named = (context: YearContext) => findCheck(context, paid, Number(context.params['id']));

  /** Whoever writes payments may pick among the received cheques in hand, even without the right to see the others. */
  const shown = (context: YearContext): Filter => {
    if (context.can(right('View'))) return ofSide;
    // Paid cheques have no such exception: without the right to view them the call is refused.
    if (paid || !allowedReceipts(context, ReceiptKind.Payment, 'Save')) throw notAllowed();
    return joinFilters(ofSide, ['status', '=', CheckStatus.Normal])!;
  };

  yearRead(`${area}/get/:id`, null, (context) => {
    // The row is read again through the filter of the list, so whoever sees only cheques in hand
    // is refused one whose status is no longer Normal.
    const [row] = check.all(context, joinFilters(shown(context), ['id', '=', named(context).id]));
    if (!row) throw notAllowed();
    return row;
  });
  yearQuery(`${area}/list`, null, loadOptions, (context, body) => check.page(context, body, shown(context)));
  yearRead(`${area}/list2`, right('View'), (context) => checksOf(context, paid));
  yearRead(`${area}/history/:id`, right('View'), (context) => historyOf(context.db, named(context).id));
  yearQuery(
    `${area}/duplicateNumber`,
    null,
    Type.Object({ number: Type.String({ maxLength: 50 }) }),
    (context, { number }) => {
      // This is the kind of record that brings a cheque of this side, unlike in shown, where a
      // payment spends a received one.
      const kind = paid ? ReceiptKind.Payment : ReceiptKind.Receipt;
      if (!context.can(right('View')) && !allowedReceipts(context, kind, 'Save')) throw notAllowed();
      // Whatever the member sees: the cheque must not be entered twice.
      const everybody = { ...context, member: null };
      return check.page(everybody, { filter: ['number', '=', number.trim()], take: 1 }, ofSide).data.length > 0;
    },
  );

  yearRead(`${area}/getDocuments/:id`, right('ViewDocuments'), (context) => {
    // A step's document may both have the cheque as its source and hold a line for it; UNION gives
    // it once.
    const found = context.db.all<{ id: number }>(
      `SELECT documentId AS id FROM journalLine WHERE checkId = ?1 AND checkId > 0
       UNION SELECT id FROM document WHERE sourceId = ?1 AND sourceId > 0`,
      named(context).id,
    );
    const seen = document.seen(
      context,
      found.map(({ id }) => id),
    );
    return [...document.rows(context, [...seen]).values()];
  });
  // The editor of a refund proposes what the payment says, so the right to refund is enough.
  yearRead(`${area}/getReceipts/:id`, null, (context) => {
    if (!context.can(right('ViewDocuments')) && !context.can(right('Refund'))) throw notAllowed();
    const row = named(context);
    // A cheque that was carried over was brought by a record of an earlier year.
    const carriers = [row.id, row.firstId].flatMap((id) => (id ? carriersOf(context, { id }) : []));
    // The year is taken out of the context because a carrier may belong to an earlier one.
    const seen = receipt.seen(
      { ...context, year: null },
      carriers.map(({ id }) => id),
    );
    return [...receipt.rows(context, [...seen]).values()].map((row) => ({ receipt: row, isPayment: row.isPayment }));
  });

  yearRemove(`${area}/deleteDocuments/:id`, right('DeleteDocuments'), (context) => undoSteps(context, named(context)));
  // Deleting the cheque asks for the same right as undoing its steps.
  yearRemove(`${area}/delete/:id`, right('DeleteDocuments'), (context) => deleteCheck(context, named(context)));
}

const steps = [
  ['receivedCheck/deposit', Permission.ReceivedCheck_Deposit, receivedSteps.deposit],
  ['receivedCheck/clear', Permission.ReceivedCheck_Clear, receivedSteps.clear],
  ['receivedCheck/clearDeposit', Permission.ReceivedCheck_Clear, receivedSteps.clearDeposit],
  ['receivedCheck/refund', Permission.ReceivedCheck_Refund, receivedSteps.refund],
  ['paidCheck/clear', Permission.PaidCheck_Clear, paidSteps.clear],
  ['paidCheck/refund', Permission.PaidCheck_Refund, paidSteps.refund],
] as const;
for (const [path, right, step] of steps)
  yearAction(path, right, anyRecord, (context, body) => takeStep(context, step, body), {
    follow: followLostStep,
    // Somebody else may have changed its amount in the record that brought the cheque.
    loggedAs: ({ user, ...context }, ids) => {
      const sources = [...check.rows(context, ids).values()].map(({ sourceId }) => sourceId);
      // If cheque 8 came from record 40 and user 5 takes the step, the log gets 8 alone when user
      // 5 was the last to change record 40, but 8 and 40 when it was user 6.
      return [...ids, ...sources.filter((id) => lastToChange(context.db, id) !== user.id)];
    },
  });
