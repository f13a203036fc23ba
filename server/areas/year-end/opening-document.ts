import { AccountType, ActionType, DocumentType, TransactionType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { type CurrencyRate, findRate, isSameRate, keptRates, moneyOf, round, toldRate } from '../../../common/money';
import { type OpeningBalanceItemType, sectionOf } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { mayReadOpening } from '../../../common/rights';
import { holds } from '../../http/context';
import { notAllowed, refuse } from '../../http/refusal';
import { accountOf, readChart } from '../../kinds/account';
import { currencyTable } from '../../kinds/settings';
import { closedLines } from '../../ledger/document-lines';
import { type Books, type EntryLine, post, readLines } from '../../ledger/posting';
import { writtenRates } from '../../ledger/written-rates';
import { textOf } from '../../records/faults';
import { sharesChanged } from '../../records/year-events';
import { type Move, postWithStock } from '../../stock/stock';
import { amountOf, unitsOf } from '../../store/units';
import { type BookScope, sentence } from '../treasury/money-lines';
import { writeOpeningReceipts } from '../warehouse/receipt-store';
import { type Balance, linesFor, totalOf } from './balances';
import { sharesOf } from './shares';

type Rates = { items: CurrencyRate[] };

/** The id of the year's opening document; 0 while there is none. */
export function findOpening({ db, year }: Books): number {
  const found = db.get<{ id: number }>(
    'SELECT id FROM document WHERE year = ? AND dateTime = ? AND type = ?',
    year.number,
    year.startDate,
    DocumentType.Opening,
  );
  return found?.id ?? 0;
}

/** What the lines of an opening balance are worth at the rates with which it is saved. */
export class OpeningRates {
  private readonly home: string;
  private readonly old: readonly CurrencyRate[];
  private readonly ofBusiness: readonly CurrencyRate[];

  /** The rates that are sent along; those that they leave out stay as they were. */
  constructor(
    private readonly scope: BookScope,
    private readonly sent: readonly CurrencyRate[],
  ) {
    this.home = scope.business.currency;
    this.old = writtenRates(scope.db, findOpening(scope))?.items ?? [];
    this.ofBusiness = currencyTable.read(scope).items;
  }

  /** The worth of an amount; `before` is the stored line that it corrects. */
  worthOf(currency: string, amount: number, before?: EntryLine): number {
    const rate = findRate(currency, this.home, this.sent, this.old, toldRate(this.home, before), this.ofBusiness);
    refuse(rate === null && textOf(this.scope.language, 'Exchange-Rate-Is-Missing', currency));
    return this.worthBy(rate!, amount);
  }

  /** Whether the save gives the currency another rate than the record had. */
  hasChanged(currency = this.home): boolean {
    const rate = findRate(currency, this.home, this.sent);
    return rate !== null && !isSameRate(rate, findRate(currency, this.home, this.old));
  }

  /**
   * The rates to store with the lines: those of the record, and those of the business that led to all lines of their
   * money. A rate goes with the last line in its money.
   */
  kept(before: EntryLine[], lines: EntryLine[]): Rates {
    const moneyIn = ({ currency = this.home }: EntryLine) => moneyOf(currency);
    const used = groupBy(lines, moneyIn);
    const gone = before.map(moneyIn).filter((money) => !used.has(money));
    const old = this.old.filter(
      ({ from, to }) =>
        findRate(from, to, this.sent) === null && !gone.some((one) => one === moneyOf(from) || one === moneyOf(to)),
    );
    const isTaken = ({ amount, currency = this.home, currencyAmount = 0 }: EntryLine) =>
      this.worthBy(findRate(currency, this.home, this.ofBusiness) ?? 0, currencyAmount) === amount;
    const taken = [...used].flatMap(([money, own]) => (own.every(isTaken) ? money : []));
    return { items: keptRates(this.home, taken, [...this.sent, ...old], this.ofBusiness) };
  }

  /**
   * A stored line keeps its value until the record's rate is changed. In the first year, where people type the lines
   * themselves, it must also be sent with that value: else it was entered anew.
   */
  keeps({ amount, currency = this.home, currencyAmount = 0 }: EntryLine, sentRate: number): boolean {
    if (currency === this.home) return true;
    return !this.scope.year.firstYear || this.worthBy(sentRate, currencyAmount) === amount;
  }

  private worthBy(rate: number, amount: number): number {
    return round(amount * rate, currencyPrecision(this.home));
  }
}

/** A later year's opening balance is what the year before has left, unless its settings let it be changed. */
export function refuseFixedOpening({ year, member }: BookScope): void {
  if (member && !(holds(member, Permission.OpeningBalance_Edit) && mayReadOpening(member))) throw notAllowed();
  refuse(!year.firstYear && !year.allowEditOpeningBalance && 'Opening-Balance-Is-Fixed');
}

/**
 * The stored lines, as they would be posted again: those of a section, and all others. What is closed to the member
 * counts to the others, which no save of the section changes.
 */
export function openingLines(books: BookScope, section: OpeningBalanceItemType | null = null) {
  const { db, business } = books;
  const inSection = new Set(readChart(db).flatMap((account) => (sectionOf(account) === section ? account.id : [])));
  const lines = readLines(db, findOpening(books)).map((line): EntryLine => ({
    ...line,
    amount: amountOf(line.amount, business.currency),
    currencyAmount: amountOf(line.currencyAmount, line.currency),
  }));
  const closed = new Set(closedLines(books, lines));
  const isOwn = (line: EntryLine) => section !== null && inSection.has(line.accountId) && !closed.has(line);
  return { own: lines.filter(isOwn), others: lines.filter((line) => !isOwn(line)) };
}

interface Opening {
  lines: EntryLine[];
  /** The moves of the stock, where it changes; otherwise the stock's lines stand among the others. */
  moves?: Move[];
  /** The rates to store; the stored ones stay without them. */
  rates?: Rates;
}

/**
 * Writes the opening document, with its lines in the order of the chart. What they leave unbalanced becomes capital.
 */
export function postOpening(scope: BookScope, { lines, moves, rates }: Opening): number {
  const old = findOpening(scope);
  // The document keeps its words, whatever language a colleague's page speaks.
  const words = scope.db.get<{ description: string }>('SELECT description FROM document WHERE id = ?', old);
  const places = new Map(readChart(scope.db).map(({ id }, place) => [id, place]));
  const entry = {
    type: DocumentType.Opening,
    date: scope.year.startDate,
    description: words?.description ?? sentence(scope, 'Opening-Document'),
    currencyTable: rates ?? writtenRates(scope.db, old),
    lines: withCapital(scope, lines, moves).sort((a, b) => places.get(a.accountId)! - places.get(b.accountId)!),
  };
  if (!moves) return post(scope, entry, old);
  const id = postWithStock(scope, entry, moves, old);
  writeOpeningReceipts(scope);
  return id;
}

/** Writes the opening document after a person has changed it, and says so in its history. None is begun for nothing. */
export function changeOpening(scope: BookScope, opening: Opening, what: string): void {
  const isThere = findOpening(scope) > 0;
  if (!isThere && ![opening.lines, opening.moves, opening.rates?.items].some((held) => held?.length)) return;
  const action = isThere ? ActionType.OpeningBalanceEdit : ActionType.OpeningBalanceSave;
  scope.log(action, postOpening(scope, opening), what);
}

/** Whether a business is still being set up: nothing but its opening balance is booked. */
const isBeingSetUp = ({ db, year }: BookScope) =>
  year.firstYear && !db.get('SELECT 1 FROM document WHERE year = ? AND type <> ?', year.number, DocumentType.Opening);

sharesChanged.listen((scope) => {
  const isOpen = scope.db.get('SELECT 1 FROM document WHERE id = ? AND NOT locked', findOpening(scope));
  if (!isOpen || !isBeingSetUp(scope)) return;
  changeOpening(scope, { lines: openingLines(scope).others }, sentence(scope, 'Share-Holders'));
});

/** While a business is being set up, all of its capital is divided anew; once other documents follow, only its change is. */
function withCapital(scope: BookScope, lines: EntryLine[], moves: Move[] = []): EntryLine[] {
  const { db, business } = scope;
  const dividesAll = isBeingSetUp(scope);
  const accountId = accountOf(db, AccountType.OpeningCapital);
  const signed = ({ type, amount }: Pick<EntryLine, 'type' | 'amount'>) => ({
    units: unitsOf(amount, business.currency) * (type === TransactionType.Debit ? 1 : -1),
  });
  const isCapital = (line: EntryLine) =>
    line.accountId === accountId && (dividesAll || (line.currency ?? business.currency) === business.currency);
  const others = lines.filter((line) => !isCapital(line));
  const held = dividesAll ? [] : lines.filter(isCapital).map((line) => ({ ...signed(line), id: line.detailId! }));
  const stock = moves.map(({ amount = 0 }) => signed({ type: TransactionType.Debit, amount }));
  const gap = totalOf([...others.map(signed), ...held, ...stock]);

  const capital = new Map<number, Balance>();
  const add = (detailId: number, units: number) =>
    capital.set(detailId, { accountId, detailId, units: units + (capital.get(detailId)?.units ?? 0) });
  held.forEach(({ id, units }) => add(id, units));
  sharesOf(db, gap).forEach(({ contactId, units }) => add(contactId, -units));
  return [...others, ...linesFor(scope, [...capital.values()])];
}
