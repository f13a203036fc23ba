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
  left.forEach((row) => dropCheck(db, row));
  const others = oldLines.filter(({ checkId }) => !checkId);
  const kept = oldLines.filter(({ checkId }) => checkId && locked.has(checkId));
  const before = oldLines.filter(({ checkId }) => checkId && !locked.has(checkId));
  return [...kept, ...(scope.year.firstYear ? leftBeside(scope, others, before, lines, stored) : others), ...lines];
}

/** A line with another amount in its own currency; nothing where that leaves none. */
function withAmount({ business }: BookScope, line: EntryLine, own: number): EntryLine[] {
  const currencyAmount = round(own, currencyPrecision(line.currency!));
  const amount = round((line.amount * currencyAmount) / line.currencyAmount!, currencyPrecision(business.currency));
  return amount > 0 ? [{ ...line, amount, currencyAmount }] : [];
}

/** Whose a line is: a cheque can be entered in place of what stood there for the same contact in the same currency. */
const ownerOf = (line: EntryLine) => [line.accountId, line.type, line.detailId, line.currency].join();

/** Adds to the other lines what a cheque was entered in place of, or a part of that. */
function giveBack(scope: BookScope, others: EntryLine[], line: EntryLine, part: number): EntryLine[] {
  const [back] = withAmount(scope, { ...line, checkId: 0, description: '' }, part);
  const same = others.find((other) => !other.checkId && ownerOf(other) === ownerOf(line));
  if (!back || !same) return back ? [...others, back] : others;
  const [amount, currencyAmount] = [same.amount + back.amount, same.currencyAmount! + back.currencyAmount!];
  return others.map((other) => (other === same ? { ...same, amount, currencyAmount } : other));
}

/**
 * What is left of lines without a cheque, which no row of the section shows. In the first year they came with an account that
 * was merged, say: by as much as a cheque of the same contact grows, it is entered in their place. It gives that back when it
 * shrinks, goes or turns out to be somebody else's.
 */
function leftBeside(
  scope: BookScope,
  others: EntryLine[],
  before: EntryLine[],
  after: EntryLine[],
  stored: ReadonlyMap<number, Check>,
): EntryLine[] {
  const keyOf = (line: EntryLine) => `${line.checkId} ${ownerOf(line)}`;
  const [old, now] = [before, after].map((lines) => new Map(lines.map((line) => [keyOf(line), line.currencyAmount!])));
  const keptBy = (line: EntryLine) =>
    old.has(keyOf(line)) ? Math.min(stored.get(line.checkId!)!.replaces, now.get(keyOf(line)) ?? 0) : 0;
  let left = others;
  for (const line of before) left = giveBack(scope, left, line, stored.get(line.checkId!)!.replaces - keptBy(line));
  for (const line of after) {
    const growth = Math.max(line.currencyAmount! - (old.get(keyOf(line)) ?? 0), 0);
    let rest = growth;
    left = left.flatMap((other) => {
      const taken = ownerOf(other) === ownerOf(line) ? Math.min(rest, other.currencyAmount!) : 0;
      rest -= taken;
      return taken > 0 ? withAmount(scope, other, other.currencyAmount! - taken) : other;
    });
    const replaces = round(keptBy(line) + growth - rest, currencyPrecision(line.currency!));
    check.update(scope.db, line.checkId!, { replaces });
  }
  return left;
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
    const rest = others.filter(({ checkId }) => checkId !== row.id);
    const own = others.find(({ checkId }) => checkId === row.id);
    const lines = own ? giveBack(scope, rest, own, row.replaces) : rest;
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
