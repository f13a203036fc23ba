import { CheckStatus, InvoiceStatus, ReceiptKind, TransactionType } from '../../../common/enums';
import { anyFilter, type Filter, joinFilters } from '../../../common/filter';
import { settledBy } from '../../../common/receipt-rights';
import type { YearContext } from '../../http/calls';
import type { StatementLine } from '../../outside/bank';
import type { ReadScope } from '../../records/fields';
import type { RecordKind } from '../../records/record-kind';
import type { SqlValue } from '../../store/database';
import { addDays, daysBetween } from '../../ledger/periods';
import { document } from '../documents/document';
import { invoice, type Invoice } from '../invoices/invoice';
import { check, type Check } from '../treasury/check';
import { moneyTransfer } from '../treasury/money-transfer';
import { kindOf, receipt } from '../treasury/receipt';
import type { BankAccount } from './connection';

/** A record may be dated so many days before or after the bank's line. */
const nearDays = 3;
/** So many open invoices, and as many open cheques, are offered for one line. */
const mostOffered = 5;

// A suggestion holds what names its record and no more: the member may lack the right to open it.

const invoiceSuggestion = ({ id, number, reference, contactTitle, invoiceType }: Invoice) => ({
  type: 'Invoice',
  invoiceType,
  item: { id, number, reference, contactTitle },
});

function checkSuggestion({ id, number, paidCheck, payee, payer, payerBank, payerBankBranch, payBank }: Check) {
  const parties = {
    payer: payer && { displayName: payer.displayName },
    payBank: payBank && { name: payBank.name, branch: payBank.branch },
  };
  return { type: 'Check', item: { id, number, paidCheck, payee, payerBank, payerBankBranch, ...parties } };
}

/** The suggestions by their records' ids, as far as these lie within the member's limits. */
function suggestionsOf(scope: ReadScope, ids: number[]): Map<number, object> {
  const seen = <K extends RecordKind>(kind: K) =>
    [...kind.rows(scope, [...kind.seen(scope, ids)]).values()] as ReturnType<K['get']>[];
  const suggestions = [
    ...seen(receipt).map((row) => {
      const { id, number, receiptType2, description } = row;
      return { type: 'Receipt', receiptType: kindOf(row), item: { id, number, receiptType2, description } };
    }),
    ...seen(moneyTransfer).map(({ id, number, description }) => ({
      type: 'Transfer',
      item: { id, number, description },
    })),
    ...seen(check).map(checkSuggestion),
    // Documents that were written by hand count like those of records.
    ...seen(document).map(({ id, number, description }) => ({ type: 'Document', item: { id, number, description } })),
  ];
  return new Map(suggestions.map((one) => [one.item.id, one]));
}

/** Stands for all records that are closed to the member: nobody should record their money once more. */
const closed = { type: 'Closed' };

const dayOf = ({ dateTime }: { dateTime: string }) => dateTime.slice(0, 10);

/**
 * What records have booked with the amounts of these lines, a row for each time: a payment may name one bank twice.
 * `found` is SQL for the documents and lines to search.
 */
function booked(context: YearContext, lines: StatementLine[], found: string, ...values: SqlValue[]) {
  type Booked = { sourceId: number; year: number; day: string; amount: number; reference: string };
  const booked = context.db.all<Booked>(
    `SELECT iif(isManual, document.id, sourceId) AS sourceId, year, dateTime AS day, info AS reference,
        iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount) AS amount
      FROM ${found} AND year IN (SELECT number FROM financialYear) AND (sourceId > 0 OR isManual)
        AND currencyAmount IN (SELECT abs(value) FROM json_each(?))`,
    ...values,
    JSON.stringify(lines.map(({ amount }) => amount)),
  );
  // All years are searched, for a statement may reach back into the year before.
  const suggestions = suggestionsOf({ ...context, year: null }, [...new Set(booked.map(({ sourceId }) => sourceId))]);
  return booked.map((one) => ({ ...one, suggestion: suggestions.get(one.sourceId) ?? closed }));
}

/** What is booked around the days of these lines. */
function bookedNear(context: YearContext, account: BankAccount, lines: StatementLine[]) {
  const days = lines.map(dayOf).sort();
  return booked(
    context,
    lines,
    `document CROSS JOIN journalLine AS line ON line.documentId = document.id
      WHERE +line.detailId = ? AND dateTime BETWEEN date(?, '-${nearDays} days') AND date(?, '+${nearDays} days')`,
    account.id,
    days[0],
    days.at(-1)!,
  );
}

/**
 * Answers, for a line that nothing near it matches, the record that bears its reference on another day: people also
 * record what came weeks ago, or in a closed year. A reference may come back every month, such as "rent"; so the record
 * must be the only one, and stand for no other line of the bank.
 */
function bookedOtherwise(context: YearContext, account: BankAccount, lines: StatementLine[]) {
  const referred = lines.filter(({ reference }) => reference);
  if (referred.length === 0) return () => undefined;
  const found = booked(
    context,
    referred,
    `journalLine AS line INDEXED BY lineDetail CROSS JOIN document ON document.id = documentId
      WHERE line.detailId = ? AND info IN (SELECT value FROM json_each(?))`,
    account.id,
    JSON.stringify(referred.map(({ reference }) => reference)),
  );
  return (line: StatementLine) => {
    const alike = (one: { amount: number; reference: string }) =>
      one.amount === line.amount && one.reference === line.reference;
    const [record, ...others] = found.filter(alike);
    if (!record || others.some(({ sourceId }) => sourceId !== record.sourceId)) return undefined;
    const days = { from: addDays(record.day, -nearDays), to: addDays(record.day, nearDays) };
    const around = context.openBank.statement(context.db, account, { ...days, offset: 0, length: 1e9, asc: true });
    return around.some((one) => one.id !== line.id && alike(one)) ? undefined : record;
  };
}

/** Answers, for an amount among the given ones, the invoices and cheques that it would settle. */
function openRecords(context: YearContext, account: BankAccount, amounts: number[]): (amount: number) => object[] {
  if (amounts.length === 0) return () => [];
  const among = (field: string, values: number[]) => anyFilter(values.map((value): Filter => [field, '=', value]));
  const sizes = amounts.map(Math.abs);
  const invoices = invoice.all(
    context,
    joinFilters(
      among('invoiceType', Object.values(settledBy).flat()),
      ['status', '=', InvoiceStatus.Approved],
      ['paid', '=', false],
      ['currency', '=', account.currency],
      among('toPay', sizes),
    ),
  );
  const standing = among('status', [CheckStatus.Normal, CheckStatus.Deposited]);
  const checks = check
    .all(context, joinFilters(standing, ['currency', '=', account.currency], among('amount', sizes)))
    .filter(({ payBank, depositBank }) => ((payBank ?? depositBank)?.id ?? account.id) === account.id);
  return (amount) => {
    const types = settledBy[amount < 0 ? ReceiptKind.Payment : ReceiptKind.Receipt];
    const unpaid = invoices.filter((one) => one.toPay === Math.abs(amount) && types.includes(one.invoiceType));
    const uncleared = checks.filter((one) => (one.paidCheck ? -one.amount : one.amount) === amount);
    return [
      ...unpaid.slice(0, mostOffered).map(invoiceSuggestion),
      ...uncleared.slice(0, mostOffered).map(checkSuggestion),
    ];
  };
}

/** Names the year of a suggested record, if it isn't the open one, so that it is opened there. */
const inItsYear = ({ business, year }: YearContext, found: { year: number; suggestion: object }) =>
  found.year === year.number ? found.suggestion : { ...found.suggestion, yearKey: `${business.key}y${found.year}` };

/**
 * How each line stands against the books. Its exact match is the record with its amount, its reference and its day; with
 * a reference also one of a day nearby, unless that is another line's. Of equal lines, such as a day's fees, each has a
 * record of its own; where there are more records than lines, none is chosen. Otherwise all that is near with that amount
 * is suggested, and what is open.
 */
export function withMatches(context: YearContext, account: BankAccount, lines: StatementLine[]) {
  const booked = bookedNear(context, account, lines);
  const matches = new Map<StatementLine, (typeof booked)[number]>();
  const taken = new Set<object>();
  for (const days of [0, nearDays]) {
    for (const line of lines) {
      if (matches.has(line) || (days && !line.reference)) continue;
      const isEqual = (one: { amount: number; reference: string }, day: string) =>
        one.amount === line.amount && one.reference === line.reference && daysBetween(day, dayOf(line)) <= days;
      const records = booked.filter((one) => !taken.has(one) && isEqual(one, one.day));
      const equal = lines.filter((one) => !matches.has(one) && isEqual(one, dayOf(one)));
      if (!records.length || records.length > equal.length) continue;
      matches.set(line, records[0]);
      taken.add(records[0]);
    }
  }
  const unmatched = lines.filter((line) => !matches.has(line));
  const otherwise = bookedOtherwise(context, account, unmatched);
  const open = openRecords(
    context,
    account,
    unmatched.map(({ amount }) => amount),
  );
  return lines.map((line) => {
    const found = matches.get(line) ?? otherwise(line);
    if (found) return { ...line, exactMatch: inItsYear(context, found), suggestions: [] };
    const isNear = (one: (typeof booked)[number]) =>
      one.amount === line.amount && daysBetween(one.day, dayOf(line)) <= nearDays;
    const free = booked.filter((one) => isNear(one) && one.year === context.year.number && !taken.has(one));
    const recorded = new Set(free.map(({ suggestion }) => suggestion));
    return { ...line, exactMatch: null, suggestions: [...recorded, ...open(line.amount)] };
  });
}
