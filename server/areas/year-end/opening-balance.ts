import { type Static, Type } from '../../../common/calls/schema';
import { DocumentType, TransactionType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { type CurrencyRate, isRate, round } from '../../../common/money';
import { OpeningBalanceItemType, sectionOf } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { numberedPieces, piecesInUnit, quantityMeant } from '../../../common/quantities';
import { mayReadOpening } from '../../../common/rights';
import { yearAction, type YearContext, yearRead } from '../../http/calls';
import { notAllowed, notFound, refuse, rowFault } from '../../http/refusal';
import { readChart } from '../../kinds/account';
import { product } from '../../kinds/product';
import { isTracked } from '../../kinds/tracking';
import { closedLines, linesOf, readWrittenLines } from '../../ledger/document-lines';
import { type Books, type EntryLine, readLines } from '../../ledger/posting';
import { writtenRates } from '../../ledger/written-rates';
import { nameAllDetails } from '../../ledger/reports';
import { detailKinds } from '../../ledger/rules';
import { askFirst, textOf } from '../../records/faults';
import { bodyOf, idIn } from '../../records/read-fields';
import { overwritingFault, stateMark } from '../../records/state-mark';
import { MoveKind } from '../../stock/moves';
import { serialsOf } from '../../stock/serials';
import type { Move } from '../../stock/stock';
import { amountOf } from '../../store/units';
import { digest } from '../../store/request-marks';
import { listed } from '../../texts';
import { addOrigin, document } from '../documents/document';
import { type Check, check, nameOf } from '../treasury/check';
import { type BookScope, sentence } from '../treasury/money-lines';
import { owedIn } from './adjustments';
import { checkSections, isLocked, replaceChecks } from './opening-checks';
import { changeOpening, findOpening, openingLines, OpeningRates, refuseFixedOpening } from './opening-document';

const currencyCode = Type.String({ maxLength: 3 });

/** A line as it is sent; its links and its description are read as those of any journal line. */
const item = Type.Object({
  /** The amount in the line's own currency. */
  balance: Type.Number(),
  currencyRate: Type.Number(),
  currency: Type.Optional(Type.Union([currencyCode, Type.Null()])),
  check: Type.Optional(Type.Unknown()),
  serialNumbers: Type.Optional(Type.Array(Type.String({ maxLength: 200 }), { maxItems: 100_000 })),
});
export type Item = Static<typeof item> & Record<string, unknown>;

const rate = Type.Object({ from: currencyCode, to: currencyCode, rate: Type.Number() });
const sectionBody = Type.Object({
  itemType: Type.Enum(OpeningBalanceItemType),
  items: Type.Array(item, { maxItems: 100_000 }),
  /** The rates that were typed for the record, with the state of those that it had. */
  currencyTable: Type.Optional(
    Type.Union([
      Type.Null(),
      Type.Object({ items: Type.Array(rate, { maxItems: 1000 }), stateMark: Type.Optional(Type.String()) }),
    ]),
  ),
  /** Only the rates were edited: the sent lines are as old as the page. */
  ratesOnly: Type.Optional(Type.Boolean()),
});
type SectionBody = Omit<Static<typeof sectionBody>, 'items'> & { items: Item[]; stateMark?: unknown };

const titles: Record<OpeningBalanceItemType, MessageKey> = {
  [OpeningBalanceItemType.Bank]: 'Bank',
  [OpeningBalanceItemType.Cash]: 'Cash',
  [OpeningBalanceItemType.PettyCash]: 'PettyCash',
  [OpeningBalanceItemType.Inventory]: 'Inventory',
  [OpeningBalanceItemType.AccountReceivable]: 'Debtors',
  [OpeningBalanceItemType.NotesReceivable]: 'NotesReceivable',
  [OpeningBalanceItemType.ChecksInCollection]: 'ChecksInCollection',
  [OpeningBalanceItemType.OtherAssets]: 'OtherAssets',
  [OpeningBalanceItemType.AccountsPayable]: 'Creditors',
  [OpeningBalanceItemType.NotesPayable]: 'NotesPayable',
  [OpeningBalanceItemType.OtherLiabilities]: 'OtherLiabilities',
  [OpeningBalanceItemType.OtherEquity]: 'Equity',
  [OpeningBalanceItemType.OtherEquityOther]: 'Equity',
};

/**
 * Replaces one section of the year's opening balance. Where the record's own rates come with it and differ from the
 * stored ones, the lines of all other sections follow them too.
 */
export function saveSection(scope: BookScope, body: SectionBody): void {
  const { itemType, items, currencyTable, ratesOnly } = body;
  const stateMark = ratesOnly ? undefined : body.stateMark;
  refuseFixedOpening(scope);
  const sentRates = (currencyTable?.items ?? []).flatMap(({ from, to, rate }) =>
    isRate(rate) ? { from, to, rate } : [],
  );
  scope.db.transaction(() => {
    const rates = new OpeningRates(scope, sentRates);
    const { own, others } = openingLines(scope, itemType);
    // Rates are compared only where some are sent: all other saves leave them alone.
    const statesWith = (lines: EntryLine[]) => [
      writtenIn(scope, itemType, lines),
      sentRates.length ? ratesIn(scope) : null,
    ];
    const before = statesWith(own);
    const faults = [stateMark, currencyTable?.stateMark].map((mark, place) =>
      overwritingFault(scope.db, mark, before[place], findOpening(scope)),
    );
    const known = groupBy(subjectsOf(scope, own), ({ key }) => key);
    const read = checkSections.includes(itemType) ? replaceChecks : readItems;
    const [stored, rest] = [own, others].map((lines) => revalued(scope, lines, rates));
    const lines = ratesOnly ? stored : read(scope, itemType, items, stored, rates);
    const opening =
      itemType === OpeningBalanceItemType.Inventory
        ? withStock(scope, rest, lines, items)
        : { lines: [...rest, ...lines] };
    const kept = rates.kept([...own, ...others], [...rest, ...lines]);
    changeOpening(scope, { ...opening, rates: kept }, sentence(scope, titles[itemType]));
    // A save that changes nothing, such as one that is sent again because its answer was lost, overwrites nobody's
    // work.
    const after = statesWith(openingLines(scope, itemType).own);
    after.forEach((state, place) => refuse(digest(state) !== digest(before[place]) && faults[place]));
    askFirst(body, () => {
      const subjects = groupBy(subjectsOf(scope, lines), ({ key }) => key);
      const isNew = ([key, rows]: [string, unknown[]]) => rows.length > Math.max(1, known.get(key)?.length ?? 0);
      const names = listed(
        scope.language,
        [...subjects].filter(isNew).map(([, [{ name }]]) => name),
        5,
      );
      return names && textOf(scope.language, 'Opening-Balance-Has-Twice', names);
    });
  });
}

/** What each line is about. Of two that are about the same, the second may have been typed by mistake. */
function subjectsOf(scope: BookScope, lines: EntryLine[]): { key: string; name: string }[] {
  const { db, business } = scope;
  const checks = check.rows(
    scope,
    lines.flatMap(({ checkId }) => checkId || []),
  );
  const names = nameAllDetails(
    db,
    lines.flatMap(({ detailId }) => detailId || []),
  );
  const accounts = new Map(readChart(db).map(({ id, name }) => [id, name]));
  return lines.map(({ accountId, detailId, currency, warehouseId, projectId, checkId }) => {
    const cheque = checks.get(checkId ?? 0);
    if (cheque) return { key: nameOf(cheque), name: nameOf(cheque) };
    const place = [accountId, detailId, warehouseId, projectId].map((id) => id || 0);
    const name = names.get(detailId ?? 0) ?? accounts.get(accountId)!;
    return { key: [...place, currency ?? business.currency].join(), name };
  });
}

/**
 * The lines whose rate has changed, at their new value. A cheque that has moved on keeps the value at which it did; and of
 * what the years before have left on a contact, only what is still open follows the rate.
 */
function revalued(scope: BookScope, lines: EntryLine[], rates: OpeningRates): EntryLine[] {
  const changed = new Set(lines.filter(({ currency }) => rates.hasChanged(currency)));
  const checkIds = [...changed].flatMap(({ checkId }) => checkId || []);
  const locked = [...check.rows(scope, checkIds).values()].filter((row) => isLocked(scope.db, row)).map(({ id }) => id);
  const placeOf = ({ accountId, detailId, currency }: Pick<EntryLine, 'accountId' | 'detailId' | 'currency'>) =>
    [accountId, detailId, currency].join();
  const currencies = [...new Set([...changed].flatMap(({ currency }) => currency ?? []))];
  const owed = scope.year.firstYear || changed.size === 0 ? [] : owedIn(scope, currencies, true);
  const differences = new Map(
    owed.map((money) => {
      const worth = rates.worthOf(money.currency, amountOf(money.ownUnits, money.currency));
      return [placeOf(money), worth - amountOf(money.units, scope.business.currency)];
    }),
  );
  return lines.map((line) => {
    const { type, currency, currencyAmount = 0, checkId = 0 } = line;
    if (!changed.has(line) || locked.includes(checkId)) return line;
    const difference = checkId ? undefined : differences.get(placeOf(line));
    if (difference === undefined) {
      return currencyAmount === 0 ? line : { ...line, amount: rates.worthOf(currency!, currencyAmount) };
    }
    differences.set(placeOf(line), 0);
    return { ...line, amount: line.amount + (type === TransactionType.Debit ? difference : -difference) };
  });
}

/**
 * The stored lines that are sent as they stand, by their places. The year before may have left what nobody could type:
 * stock that is worth nothing, or a value without an amount in its own currency.
 */
function unchangedLines(
  scope: BookScope,
  items: Item[],
  own: EntryLine[],
  rates: OpeningRates,
): (EntryLine | undefined)[] {
  const home = scope.business.currency;
  const key = (
    line: Pick<EntryLine, 'accountId' | 'detailId' | 'warehouseId' | 'projectId' | 'quantity'>,
    more: unknown[],
  ) =>
    [line.accountId, line.detailId, line.warehouseId, line.projectId, line.quantity, ...more]
      .map((one) => one || 0)
      .join();
  const stored = groupBy(own, (line) => key(line, [line.type, line.currency, line.currencyAmount]));
  return items.map((sent) => {
    const currency = sent.currency || home;
    const alike = stored.get(key(namedIn(sent), [sent['type'], currency, sent.balance])) ?? [];
    // After a merger, lines may differ in nothing but their value.
    const place = alike.findIndex(({ amount }) => amount === sent['amount']);
    const [line] = alike.splice(Math.max(place, 0), 1);
    return line && (!(sent.balance > 0) || rates.keeps(line, sent.currencyRate)) ? line : undefined;
  });
}

function namedIn(sent: Item) {
  const id = (name: string) => idIn(bodyOf(sent[name] ?? {}));
  return {
    accountId: id('account'),
    detailId: detailKinds.map(({ member }) => id(member)).find((one) => one > 0),
    warehouseId: id('warehouse'),
    projectId: id('project'),
    quantity: Number(sent['quantity'] ?? 0),
  };
}

function readItems(
  scope: BookScope,
  section: OpeningBalanceItemType,
  sent: Item[],
  own: EntryLine[],
  rates: OpeningRates,
): EntryLine[] {
  const home = scope.business.currency;
  // What is finer than the currency falls away first: the value belongs to the amount that is stored.
  const items = sent.map((item) => ({
    ...item,
    balance: round(item.balance, currencyPrecision(item.currency || home)),
  }));
  const unchanged = unchangedLines(scope, items, own, rates);
  const subject = ({ accountId, detailId }: Pick<EntryLine, 'accountId' | 'detailId'>, currency = '') =>
    [accountId, detailId ?? 0, currency].join();
  const stored = new Map(own.map((line) => [subject(line, line.currency), line]));
  const bodies = items.map((sent, place) => {
    const currency = sent.currency || home;
    const before = stored.get(subject(namedIn(sent), currency));
    const amount = unchanged[place]?.amount ?? rates.worthOf(currency, sent.balance, before);
    return { ...sent, currencyAmount: sent.balance, amount };
  });
  const lines = readWrittenLines(scope, bodies, unchanged);
  const sections = new Map(readChart(scope.db).map((account) => [account.id, sectionOf(account)]));
  const stray = lines.findIndex(({ accountId }) => sections.get(accountId) !== section);
  refuse(stray >= 0 && rowFault('Transaction--Invalid-Account', stray));
  return lines;
}

/** The moves of the stock are written anew, also those that are closed to the member: of other warehouses, say. */
function withStock(scope: BookScope, others: EntryLine[], lines: EntryLine[], items: Item[]) {
  const serials = groupBy(serialsOf(scope.db, scope.year.number, 0), ({ productId }) => productId);
  const closed = others.filter(({ moveId }) => moveId);
  const sent = closed.map(({ detailId }) => ({
    serialNumbers: (serials.get(detailId!) ?? []).map(({ serial }) => serial),
  }));
  return {
    lines: others.filter(({ moveId }) => !moveId),
    moves: movesOf(scope, [...lines, ...closed], [...items, ...sent]),
  };
}

/** Every row of a product names all its serial numbers: they come in with the first. */
function movesOf(scope: BookScope, lines: EntryLine[], items: Pick<Item, 'serialNumbers'>[]): Move[] {
  const products = product.rows(scope, [...new Set(lines.map(({ detailId }) => detailId!))]);
  const met = new Set<number>();
  const stored = groupBy(serialsOf(scope.db, scope.year.number, 0), ({ productId }) => productId);
  const sql = 'SELECT productId AS detailId, quantity FROM stockMove WHERE sourceId = 0 AND year = ?';
  const storedLines = scope.db.all<Pick<EntryLine, 'detailId' | 'quantity'>>(sql, scope.year.number);
  const countOf = (id: number, among: typeof storedLines) =>
    among.reduce((sum, line) => sum + (line.detailId === id ? (line.quantity ?? 0) : 0), 0);
  return lines.map(({ detailId, type, quantity, amount, warehouseId, projectId, description }, row) => {
    const goods = products.get(detailId!)!;
    refuse(!isTracked(goods) && textOf(scope.language, 'Product-Is-Not-Tracked', goods.name));
    refuse(!quantity && rowFault('Transaction--Quantity-Must-Be-Greater-Than-0', row));
    refuse(type !== TransactionType.Debit && 'Invalid-Data');
    const named = met.has(goods.id) ? [] : (items[row].serialNumbers ?? []);
    met.add(goods.id);
    const serials = [...new Set(named.map((serial) => serial.trim()).filter((serial) => serial))];
    const isAdding = serials.length > (stored.get(goods.id)?.length ?? 0);
    // What was stored with too many may be saved again, but gets no more of them, and no fewer pieces.
    if (serials.length > 0 && (isAdding || countOf(goods.id, lines) < countOf(goods.id, storedLines))) {
      const pieces = numberedPieces(countOf(goods.id, lines), piecesInUnit(goods));
      refuse(serials.length > pieces && rowFault('InvoiceItem--Too-Many-Serial-Numbers', row));
    }
    const isStored = storedLines.some((line) => line.detailId === goods.id && line.quantity === quantity);
    return {
      kind: MoveKind.Opening,
      productId: goods.id,
      quantity: isStored ? quantity! : quantityMeant(quantity!, piecesInUnit(goods)),
      amount,
      warehouseId,
      projectId,
      description: description || undefined,
      serials,
    };
  });
}

/**
 * A section as people see it, by which two saves are compared; null while it is empty. Two people may fill in different
 * sections at a time.
 */
function writtenIn(scope: BookScope, section: OpeningBalanceItemType, own: EntryLine[]): unknown[] | null {
  const checkIds = own.flatMap(({ checkId }) => checkId || []);
  return own.length === 0
    ? null
    : [
        own.map(({ accountId, detailId, type, amount, currency, currencyAmount, quantity, projectId, warehouseId }) =>
          [accountId, detailId, type, amount, currency, currencyAmount, quantity, projectId, warehouseId].join(),
        ),
        [...check.rows(scope, checkIds).values()].map((row) => check.writtenIn(scope, row)),
        section === OpeningBalanceItemType.Inventory && serialsOf(scope.db, scope.year.number, 0),
      ];
}

/** The record's exchange rates, of which two saves are compared; null while it has none. */
function ratesIn(books: Books): CurrencyRate[] | null {
  const items = writtenRates(books.db, findOpening(books))?.items ?? [];
  return items.length ? items : null;
}

/** The state of each section that isn't empty. */
function stateMarks(context: YearContext, openingId: number): Partial<Record<OpeningBalanceItemType, string>> {
  const sections = new Map(readChart(context.db).map((account) => [account.id, sectionOf(account)]));
  const { others } = openingLines(context);
  const closed = new Set(closedLines(context, others));
  const lines = groupBy(
    others.filter((line) => !closed.has(line)),
    ({ accountId }) => sections.get(accountId),
  );
  return Object.fromEntries(
    [...lines].flatMap(([section, own]) =>
      section ? [[section, stateMark(context.db, writtenIn(context, section, own), openingId)]] : [],
    ),
  );
}

/** The record as its editor shows it. Its id is 0 as long as nothing has been entered. */
function wholeOpening(context: YearContext) {
  const { db, year } = context;
  const id = findOpening(context);
  const lines = linesOf(context, id, 0, true);
  const rates = ratesIn(context);
  const serials = serialsOf(db, year.number, 0);
  const products = product.rows(context, [...new Set(serials.map(({ productId }) => productId))]);
  const isPartlyClosed = lines.length < readLines(db, id).length;
  return {
    id,
    ...document.rows(context, [id]).get(id),
    ...(isPartlyClosed && { debit: undefined, credit: undefined }),
    transactions: lines.map((line) => {
      const check = line.check as Check | null;
      return check ? { ...line, check: { ...check, locked: isLocked(db, check) } } : line;
    }),
    serialNumbers: serials.map(({ productId, serial }) => ({ productCode: products.get(productId)!.code, serial })),
    currencyConversionTable: { items: rates ?? [], stateMark: stateMark(db, rates, id) },
    stateMarks: stateMarks(context, id),
    /** Lines that are closed to the member are left out, so the others need not balance. */
    isPartlyClosed,
  };
}

addOrigin(DocumentType.Opening, null, () => ({ type: 'openingBalance', id: 0 }));

yearRead('openingBalance/get', null, (context) => {
  if (!mayReadOpening(context.member)) throw notAllowed();
  if (!findOpening(context)) throw notFound('Opening-Balance-Not-Found');
  return wholeOpening(context);
});

/** A section that is saved again after a lost answer follows that save, and not those of other sections. */
function followSection(body: SectionBody, lost: ReturnType<typeof wholeOpening> & SectionBody): SectionBody {
  const { itemType, currencyTable } = body;
  if (lost.itemType !== itemType) return body;
  const { stateMark } = lost.currencyConversionTable;
  return {
    ...body,
    stateMark: lost.stateMarks[itemType] ?? '',
    currencyTable: currencyTable && { ...currencyTable, stateMark },
  };
}

yearAction(
  'openingBalance/update',
  Permission.OpeningBalance_Edit,
  sectionBody,
  (context, body) => {
    saveSection(context, body);
    return { ...wholeOpening(context), itemType: body.itemType };
  },
  { follow: followSection },
);
