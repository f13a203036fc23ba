import { CheckStatus, DocumentType, TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { OpeningBalanceItemType } from '../../../common/opening-balance';
import { Refusal, refuse } from '../../http/refusal';
import { bank } from '../../kinds/bank';
import { seenProjectIds } from '../../kinds/project';
import { currenciesOf } from '../../ledger/document-lines';
import { ownWords } from '../../ledger/own-words';
import type { EntryLine } from '../../ledger/posting';
import { fieldFault } from '../../records/faults';
import { day, link, text } from '../../records/fields';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { yearMoved } from '../../records/year-events';
import type { Database } from '../../store/database';
import {
  type Bringing,
  check,
  type Check,
  checkPlace,
  checkSources,
  dropCheck,
  hasMovedOn,
  readCheck,
  refuseOtherFace,
  writeCheck,
} from '../treasury/check';
import { type BookScope, refuseOtherCurrency, sentence } from '../treasury/money-lines';
import { changeOpening, openingLines, type OpeningRates, refuseFixedOpening } from './opening-document';

const { NotesReceivable, ChecksInCollection, NotesPayable } = OpeningBalanceItemType;
export const checkSections = [NotesReceivable, ChecksInCollection, NotesPayable];

/** Whether the opening balance may not change a cheque: it has moved on, or came along with an instalment agreement. */
export const isLocked = (db: Database, row: Check) => row.agreementId > 0 || hasMovedOn(db, row);

const deposit = {
  depositBank: link(bank, { required: true }),
  depositDate: day({ required: true }),
};

/** Stores the cheques of a section in place of those on its old lines, and answers the section's new lines. */
export function replaceChecks(
  scope: BookScope,
  section: OpeningBalanceItemType,
  items: { check?: unknown; currencyRate: number }[],
  oldLines: EntryLine[],
  rates: OpeningRates,
): EntryLine[] {
  const { db } = scope;
  const stored = check.rows(
    scope,
    oldLines.flatMap(({ checkId }) => checkId || []),
  );
  const locked = new Map([...stored].filter(([, row]) => isLocked(db, row)));
  const left = new Map([...stored].filter(([id]) => !locked.has(id)));
  const sentIds = new Set(items.map(({ check: sent }) => idIn(bodyOf(sent))));
  const missing = new Map([...locked].filter(([id]) => !sentIds.has(id)));
  /**
   * After a lost answer a cheque still comes as a new one, though it is stored and may have moved on. Then its amount can't
   * be corrected any more.
   */
  const isStored = ({ number, amount }: Record<string, unknown>) => {
    const alike = [...missing.values()].filter((row) => row.number === number);
    const same = alike.find((row) => row.amount === amount);
    refuse(alike.length > 0 && !same && 'Unable-To-Delete-Receipt');
    return !!same && missing.delete(same.id);
  };
  const lines = items.flatMap(({ check: sent, currencyRate }) => {
    const id = idIn(bodyOf(sent));
    const fixed = locked.get(id);
    if (fixed) refuseOtherFace(readCheck(scope, sent, bringingOf(scope, section, bodyOf(sent), fixed), fixed), fixed);
    if (fixed || (!id && isStored(bodyOf(sent)))) return [];
    const old = left.get(id) ?? null;
    if (id > 0 && !old) throw new Refusal('Check-Not-Found');
    left.delete(id);
    const row = storeCheck(scope, section, bodyOf(sent), old);
    const before = oldLines.find(({ checkId }) => checkId === row.id);
    const isSame = before?.currency === row.currency && before.currencyAmount === row.amount;
    const isKept = isSame && rates.keeps(before, currencyRate);
    return lineOf(scope, row, isKept ? before.amount : rates.worthOf(row.currency, row.amount, before));
  });
  refuse([...missing.values()].some((row) => hasMovedOn(db, row)) && 'Unable-To-Delete-Receipt');
  const kept = oldLines.filter(({ checkId }) => !checkId || locked.has(checkId));
  const all = withRest(scope, oldLines, [...kept, ...lines]);
  left.forEach((row) => dropCheck(db, row));
  return all;
}

/** A line with another amount in its own currency; nothing where that leaves none. */
function withAmount({ business }: BookScope, line: EntryLine, own: number): EntryLine[] {
  const currencyAmount = round(own, currencyPrecision(line.currency!));
  if (currencyAmount === line.currencyAmount) return [line];
  const amount = round((line.amount * currencyAmount) / line.currencyAmount!, currencyPrecision(business.currency));
  return amount > 0 ? [{ ...line, amount, currencyAmount }] : [];
}

/** Sums of lines by whose they are: a cheque can stand for what came for the same contact in the same currency. */
class Sums extends Map<string, number> {
  private readonly keyOf = (line: EntryLine) => [line.accountId, line.type, line.detailId, line.currency].join();
  of = (line: EntryLine) => this.get(this.keyOf(line)) ?? 0;
  add = (line: EntryLine, amount: number) =>
    this.set(this.keyOf(line), round(this.of(line) + amount, currencyPrecision(line.currency!)));
}

/**
 * The lines after a change of the cheques, with what is left of the money without one, which no row of a section shows. In the
 * first year it came with an account that was merged, say, and the cheques that are entered afterwards stand for it. In whatever
 * order they are entered, corrected and deleted: together both are as much as had come, or as the cheques alone if that is more.
 */
function withRest(scope: BookScope, before: EntryLine[], after: EntryLine[]): EntryLine[] {
  if (!scope.year.firstYear) return after;
  const others = after.filter(({ checkId }) => !checkId);
  const [old, now] = [before, after].map((lines) => lines.filter(({ checkId }) => checkId));
  const rows = check.rows(
    scope,
    [...old, ...now].map(({ checkId }) => checkId!),
  );
  const rowOf = ({ checkId }: EntryLine) => rows.get(checkId!)!;
  const [held, free] = [new Sums(), new Sums()];
  for (const line of others) for (const sums of [held, free]) sums.add(line, line.currencyAmount!);
  for (const line of old) {
    const row = rowOf(line);
    free.add(line, row.replaces);
    // Some is left without a cheque only where those entered since stand for all that they can. The rest was there before.
    if (held.of(line) > 0) row.apart = Math.max(row.apart, line.currencyAmount! - row.replaces);
  }
  for (const line of now) {
    const { apart } = rowOf(line);
    const replaces = Math.min(Math.max(line.currencyAmount! - apart, 0), free.of(line));
    free.add(line, -replaces);
    check.update(scope.db, line.checkId!, { replaces, apart });
  }
  const follow = (line: EntryLine, own: number) => {
    const change = Math.max(free.of(line) - held.of(line), -own);
    held.add(line, change);
    return withAmount(scope, line, own + change);
  };
  return [
    ...others.flatMap((line) => follow(line, line.currencyAmount!)),
    ...old.flatMap((line) => follow({ ...line, checkId: 0, description: '' }, 0)),
    ...now,
  ];
}

type Sent = Record<string, unknown>;

function bringingOf(scope: BookScope, section: OpeningBalanceItemType, sent: Sent, old: Check | null): Bringing {
  const { business, language, year } = scope;
  const [told] = readFields({ currency: text(3) }, [sent], scope, old);
  const currency = told.currency || business.currency;
  const paidCheck = section === NotesPayable;
  if (!paidCheck && !currenciesOf(business).includes(currency)) {
    throw fieldFault(language, 'Validation-Custom', 'Currency');
  }
  const receiptDate = old?.receiptDate ?? `${year.startDate}T00:00:00`;
  return { sourceType: DocumentType.Opening, sourceId: 0, paidCheck, currency, receiptDate };
}

function storeCheck(scope: BookScope, section: OpeningBalanceItemType, sent: Sent, old: Check | null): Check {
  const bringing = bringingOf(scope, section, sent, old);
  if (section !== ChecksInCollection) return writeCheck(scope, sent, bringing, old);
  const [{ depositBank, depositDate }] = readFields(deposit, [sent], scope);
  refuseOtherCurrency(scope, depositBank!.name, depositBank!.currency, bringing.currency);
  return writeCheck(scope, sent, { ...bringing, status: CheckStatus.Deposited, depositBank, depositDate }, old);
}

function lineOf(scope: BookScope, row: Check, amount: number): EntryLine {
  const place = checkPlace(scope.db, row, row.status === CheckStatus.Deposited ? row.status : CheckStatus.Normal);
  const side = row.paidCheck ? TransactionType.Credit : TransactionType.Debit;
  const description = ownWords('Check-Named', row.number);
  return { ...place, type: side, amount, currency: row.currency, currencyAmount: row.amount, description };
}

checkSources.set(DocumentType.Opening, {
  seen(scope) {
    const projects = seenProjectIds(scope);
    const text = 'own.projectId IN (SELECT value FROM json_each(?))';
    return projects ? { text, values: [JSON.stringify(projects)] } : null;
  },
  // A cheque that is deleted in the list of cheques leaves the opening balance too.
  release(scope, row) {
    refuse(row.agreementId > 0 && 'Check-Is-Carried');
    refuseFixedOpening(scope);
    const { others } = openingLines(scope);
    const kept = others.filter(({ checkId }) => checkId !== row.id);
    const lines = withRest(scope, others, kept);
    changeOpening(scope, { lines }, sentence(scope, 'Check-Named', row.number));
  },
});

// Cheques that were carried over keep the day on which they came.
yearMoved.listen(({ db, year }) =>
  db.run(
    'UPDATE "check" SET receiptDate = ? WHERE year = ? AND sourceType = ? AND firstId = 0',
    year.startDate,
    year.number,
    DocumentType.Opening,
  ),
);
