import { currencyPrecision } from '@common/localization/currency-precision';
import {
  currencyName,
  isMoney,
  namesMoney,
  namesMultiple,
  namesOtherMoney,
  withoutMoney,
} from '@common/localization/currency-name';
import { languagePacks } from '@common/localization/texts';
import { translator } from '@common/localization/translator';
import { hasAmountInWords } from '@common/localization/words';
import {
  amountInCell,
  countInCell,
  type ExcelFile,
  isBlank,
  isMerged,
  lacksFigure,
  moneyInCell,
  numberInCell,
  ofEachRow,
  priceInCell,
  quantityInCell,
  textInCell,
  uncalculated,
  withoutRate,
  withPlainDay,
} from '@common/print/excel-file';
import { columnNumbersIn, otherTitles } from '@common/print/sheet-titles';
import {
  figureIn,
  figuresOf,
  lastWordOf,
  namesChange,
  namesLineSum,
  namesOwnDiscount,
  namesTaxWithin,
  ofEach,
  ofSeveral,
} from './line-figures';

/** What the cells of a column hold, below its title and in the host's currency; NaN where that can't be told. */
type Reading = (cell: unknown, title: string, currency: string) => unknown;

export interface ExcelMappingField {
  /** The member of a row's record that the column fills. */
  field: string;
  title: string;
  /** The titles that name the field in a sheet, its own first: those of a colleague may be in the other language. */
  known: string[];
  required: boolean;
  read: Reading;
  hint?: RegExp;
  /** The place of the column; -1 for none. */
  columnIndex: number;
}

/** A cell with the title of its field, and the word of its column's own title that may be a unit. */
export type NamedCell = [title: string, cell: unknown, word?: string];

/** Names a row and what can't be read in it: "12 (Unit price: free)". */
export function nameCells(rowNumber: number, cells: NamedCell[]): string {
  const shown = (cell: unknown) => {
    if (isMerged(cell)) return translator().translate('Merged-Cell');
    if (cell === uncalculated) return translator().translate('Formula-Without-Result');
    return String(withPlainDay(cell)).trim().slice(0, 40);
  };
  return `${rowNumber} (${translator().listed(cells.map(([title, cell]) => `${title}: ${shown(cell)}`))})`;
}

/** What a spreadsheet calls the column at a place. */
const lettersOf = (place: number): string =>
  (place < 26 ? '' : lettersOf(Math.floor(place / 26) - 1)) + String.fromCharCode(65 + (place % 26));

/** The titles of a message key in both languages. */
const inBoth = (key: string): string[] => Object.values(languagePacks).flatMap((texts) => texts[key] ?? []);

/** The titles of a message key in both languages, and others that sheets have. */
const titlesOf = (key: string): string[] => [...inBoth(key), ...(otherTitles[key as MessageKey] ?? [])];

/**
 * The fields whose titles may name another. The maker's code, which few use, stands beside the accounting one, and where
 * somebody has only scanned, barcodes are the codes.
 */
const alike: Record<string, string[]> = { Code: ['Accounting-Code', 'Product-Code', 'Barcode'] };

const isCount = /شمارش|تعداد|مقدار|موجودی|\b(count|counted|quantity|qty|stock)\b/i;
/** The words of titles that seem to name a field. */
const hints: Record<string, RegExp> = {
  Quantity: /جایزه|اشانتیون|رایگان|هدیه|\b(free|bonus|gifts?)\b/i,
  Unit: /^(?!.*(قیمت|مبلغ|بها|پول|price|cost|amount|currency)).*(واحد|\b(units?|uom)\b)/i,
  Discount: /تخفیف|\b(discounts?|disc)\b/i,
  Tax: /مالیات|ارزش\s*افزوده|عوارض|\b(tax|vat|gst)\b/i,
  'First-Count': isCount,
  'Second-Count': isCount,
  'Third-Count': isCount,
  'Final-Quantity': isCount,
};

/** A line may have several of these. Of what other hints name one column is enough. */
const severalOf = ['Quantity', 'Discount', 'Tax'].map((key) => hints[key]);

/** What names a cost of the whole invoice, which no line holds, and not the number of a shipment. */
const isCost =
  /^(سایر )?هزینه|^کرایه|^(?!.*(شماره|\b(no|number)\b)).*(حمل|\b(freight|shipping|carriage|(other|delivery) (costs?|charges?))\b)/is;

/** The titles may stand below so many rows, with a name, a date and the like. */
const rowsAbove = 30;

/** Below the table so many rows may hold sums and notes. */
const rowsBelow = 10;

const namesProduct =
  /^(نام|عنوان|کالا|name|title|product)$|(نام|عنوان|شرح)\s*(کالا|محصول|جنس)|(product|item|goods)\s*(name|title|description)/i;
const isWord = (cell: string) => /\p{L}/u.test(cell);
const isNumber = (cell: string) => Number.isFinite(numberInCell(cell));

/** Whether a cell holds no more than a quantity, such as "12 packs" or "carton 12". "Tea 500 g" is a name. */
function isQuantity(cell: unknown): boolean {
  const text = String(ofEachRow(cell) ?? '').trim();
  return !Number.isNaN(quantityInCell(ofEachRow(cell))) && /^(\p{N}|\S+\s*\p{N}[^\p{L}]*$)/u.test(text);
}

const textsIn = (rows: ExcelFile['rows']): string[] =>
  rows.flatMap((row) => row.map((cell) => String(ofEachRow(cell) ?? '')));

/** Says which column of a spreadsheet fills which field of an editor. */
export class ExcelMapping {
  readonly items: ExcelMappingField[] = [];
  file: ExcelFile | null = null;
  /** The currency of the host's amounts. */
  currency = translator().currency;
  /** The rows above the titles. */
  private notes: string[][] = [];
  /** The titles among which the columns were chosen. */
  private titles: string[] = [];

  addField(field: string, titleKey: string, required = false, read: Reading = ofEachRow): void {
    const title = translator().translate(titleKey);
    const known = [title, ...[titleKey, ...(alike[titleKey] ?? [])].flatMap(titlesOf)];
    this.items.push({ field, title, known, required, read, hint: hints[titleKey], columnIndex: -1 });
  }

  /**
   * Compares two titles. White space, stretched and Arabic letters and the form of digits make no difference; case and
   * signs do.
   */
  areEqual(a: string, b: string): boolean {
    const persian = (text: string) =>
      text
        .replace(/[\s\u0640\u200c]/g, '')
        .replaceAll('ك', 'ک')
        .replaceAll('ي', 'ی');
    const plain = (text: string) => translator().convertDigits(persian(text), true);
    return plain(a) === plain(b);
  }

  /**
   * Finds the row of titles and guesses the columns by it: the one in which most fields find theirs, and where somebody
   * has titles of his own, the one with most words and no numbers, but numbers below it. Of two prices the one in the
   * host's currency is meant. A field that no title fits keeps the column of the title that was chosen for it.
   */
  findColumns(): void {
    if (!this.file) return;
    const { columns, rows, rowNumbers, hiddenColumns = [] } = this.file;
    const heads = [columns, ...rows.slice(0, rowsAbove).map((row) => row.map((cell) => String(ofEachRow(cell) ?? '')))];
    const placeOf = (titles: string[], known: string[]) => {
      const placesOf = (name: string) => titles.flatMap((title, place) => (this.areEqual(title, name) ? place : []));
      const places = known.map(placesOf).find(({ length }) => length > 0);
      // Of two columns with one title the visible one is meant.
      return places?.find((place) => !hiddenColumns.includes(place)) ?? places?.[0];
    };
    const isOwn = (words: string) => namesMoney(words) && !namesOtherMoney(words, this.currency);
    const placesIn = (titles: string[]) => {
      const without = (isMoney: (words: string) => boolean) =>
        titles.map((title) => withoutMoney(withoutRate(title), isMoney));
      const [bare, own, plain] = [() => false, isOwn, namesMoney].map(without);
      const named = own.map((name, place) => (name === bare[place] ? '' : name));
      const places = ({ known }: ExcelMappingField) => [named, titles, plain].map((names) => placeOf(names, known));
      return this.items.map((item) => places(item).find((place) => place !== undefined) ?? -1);
    };
    // A title beside a number names that number alone, such as a discount above the table.
    const fitting = heads.map((titles) =>
      titles.some(isNumber) ? 0 : placesIn(titles).filter((place) => place >= 0).length,
    );
    const numbers = heads.map((titles) => titles.filter(isNumber).length);
    const ranks = heads.map((titles, place) => {
      const likeness = titles.filter(isWord).length - numbers[place] + (numbers[place + 1] ?? 0);
      // One known title counts for more than all of that.
      return fitting[place] * 3 * titles.length + likeness;
    });
    const above = ranks.indexOf(Math.max(...ranks));
    this.notes = heads.slice(0, above);
    const columnNumbers = new Set(columnNumbersIn(rows.slice(above)));
    const isBelow = (place: number) => place >= above && !columnNumbers.has(rows[place]);
    const below = rows.filter((_, place) => isBelow(place));
    this.file = {
      ...this.file,
      columns: heads[above],
      colCount: heads[above].length,
      rowCount: below.length,
      rows: below,
      rowNumbers: rowNumbers.filter((_, place) => isBelow(place)),
    };
    const places = placesIn(heads[above]);
    // A list that nobody has given titles begins with its first row.
    if (numbers[above] && places.every((place) => place < 0)) {
      const first = numbers.findIndex((count) => count > 0);
      const number = Math.max((rowNumbers[0] ?? 2) - 1, 1);
      this.file.rows = [columns, ...rows].slice(first);
      this.file.rowNumbers = [number, ...rowNumbers].slice(first);
      this.file.rowCount = this.file.rows.length;
    }
    for (const [index, item] of this.items.entries()) {
      const chosen = this.titles[item.columnIndex];
      item.columnIndex = places[index] < 0 && chosen ? (placeOf(heads[above], [chosen]) ?? -1) : places[index];
    }
    this.titles = heads[above];
  }

  private placeOf(field: string): number {
    return this.items.find((item) => item.field === field)?.columnIndex ?? -1;
  }

  /** Whether one of the titles stands above the column of a field, in either language. */
  isTitled(field: string, titles: MessageKey[]): boolean {
    const title = this.file?.columns[this.placeOf(field)] ?? '';
    return titles.flatMap(inBoth).some((one) => this.areEqual(one, title));
  }

  /** A column's title, with its letters where others have the same. */
  nameOf(place: number): string {
    const { columns } = this.file!;
    const isAlone = columns.filter((title) => this.areEqual(title, columns[place])).length === 1;
    return isAlone ? columns[place] : `${columns[place]} (${lettersOf(place)})`.trim();
  }

  /** What of the sheet may come in otherwise than it is meant: a sentence for each kind of doubt. */
  doubts(): string[] {
    const t = translator();
    const about = (text: MessageKey, told: string[], ...params: string[]) =>
      told.length ? [t.translate(text, ...params, t.listed(told))] : [];
    return [
      ...about('Sheet-Has-Unread-Parts', this.unreadTitles()),
      ...about('Sheet-Has-Other-Money', this.otherUnits(), currencyName(t, this.currency)),
      ...about('Sheet-Has-Other-Terms', this.otherTerms()),
    ];
  }

  /**
   * The titles of filled columns that seem meant for a field, but none of them fills it: it would get its usual value. So
   * does a second column of codes, as in a list that goes on beside itself, and any with figures that may change what a
   * line comes to. Amounts above the titles that no column holds are named too.
   */
  unreadTitles(): string[] {
    const { columns = [], rows = [], hiddenColumns = [] } = this.file ?? {};
    const chosen = this.items.filter(({ columnIndex }) => columnIndex >= 0);
    const filled = chosen.map(({ hint }) => hint);
    const open = this.items.flatMap(({ hint }) => (hint && !filled.includes(hint) ? hint : []));
    const hasAmounts = this.items.some(({ read }) => read === amountInCell);
    if (hasAmounts) open.push(isCost);
    const hasCells = (place: number) => rows.some((row) => !isBlank(row[place]));
    const codes = columns[this.placeOf('code')];
    const isSecond = (title: string, place: number) =>
      !!codes && this.areEqual(title, codes) && !hiddenColumns.includes(place);
    const further = this.furtherFigures();
    const isMeant = (title: string, place: number) =>
      (open.some((hint) => hint.test(title) && !namesLineSum(title)) || isSecond(title, place)) && hasCells(place);
    const unread = this.unreadPlaces().filter((place) => further.includes(place) || isMeant(columns[place], place));
    const titles = unread.map((place) => this.nameOf(place));
    return hasAmounts ? [...this.amountsAbove(open, filled), ...titles] : titles;
  }

  private unreadPlaces(): number[] {
    const taken = this.items.map(({ columnIndex }) => columnIndex);
    return (this.file?.columns ?? []).flatMap((_, place) => (taken.includes(place) ? [] : place));
  }

  /** The unread columns that say what each line comes to, in the money of its price. */
  sumPlaces(): number[] {
    const { columns = [] } = this.file ?? {};
    const isOther = (title = '') => namesOtherMoney(title, this.currency);
    const isOtherPrice = isOther(columns[this.placeOf('unitPrice')]);
    const isSameMoney = (title: string) => !namesMoney(title) || isOther(title) === isOtherPrice;
    return this.unreadPlaces().filter((place) => namesLineSum(columns[place]) && isSameMoney(columns[place]));
  }

  /** Where a row below the table may say what all lines come to, the likeliest place first. */
  totalPlaces(): number[] {
    const price = this.placeOf('unitPrice');
    const others = this.file!.columns.flatMap((title, place) => (!title.trim() || place === price ? place : []));
    return [...this.sumPlaces().reverse(), ...others.reverse()];
  }

  /**
   * The unread columns that may change what a line comes to, for their figures don't follow from what is read of it. Where
   * all of the sheet's own sums do, only bonus goods, a second discount and the like are left.
   */
  private furtherFigures(): number[] {
    const { columns = [], rows = [], hiddenColumns = [] } = this.file ?? {};
    const further = this.items.flatMap(({ hint }) => (hint && severalOf.includes(hint) ? hint : []));
    const hasAmounts = this.items.some(({ read }) => read === amountInCell);
    const lines = rows.flatMap((cells, index) => {
      const line = this.getRow(index);
      return line['quantity'] > 0 && (!hasAmounts || line['unitPrice'] > 0)
        ? { cells, discount: figureIn(line['discount'], this.currency), ...figuresOf(line) }
        : [];
    });
    const rounded = 10 ** -currencyPrecision(this.currency) / 2;
    const isAmong = (figures: number[], figure: number) =>
      figures.some((one) => Math.abs(one - figure) <= Math.max(rounded, Math.abs(one) / 1000));
    const figured = this.unreadPlaces().flatMap((place) => {
      const found = lines.map((line) => ({ ...line, figure: figureIn(line.cells[place], this.currency) }));
      const filled = found.filter(({ figure }) => figure);
      const settles = filled.every(({ figure, sums }) => isAmong(sums, figure));
      const follows = filled.every(({ figure, sums, others }) => isAmong([...sums, ...others], figure));
      return filled.length ? { place, title: columns[place], filled, settles, follows } : [];
    });
    const sumPlaces = this.sumPlaces();
    const otherTotals = figured.filter(({ place, follows }) => sumPlaces.includes(place) && !follows);
    const isSettled = !otherTotals.length && figured.some(({ settles }) => settles);
    /** Whether a total is higher by these very figures, whatever they are called. */
    const isInTotal = ({ filled }: (typeof figured)[number]) =>
      otherTotals.some(({ place }) =>
        filled.every(({ cells, figure, sums }) => isAmong(sums, figureIn(cells[place], this.currency) - figure)),
      );
    const changes = (column: (typeof figured)[number]) => {
      const { place, title, filled, follows } = column;
      const isHinted = further.some((hint) => hint.test(title));
      const most = Math.max(...filled.map(({ figure }) => Math.abs(figure)));
      // The same figure again, and not the share beside its amount.
      const isSecondDiscount =
        !isSettled &&
        hints['Discount'].test(title) &&
        namesOwnDiscount(title) &&
        filled.every(({ figure, discount }) => figure === discount);
      const isOwn = isHinted && (hints['Quantity'].test(title) || isSecondDiscount);
      if (namesLineSum(title) || (follows && !isOwn)) return false;
      if (isHinted || !hasAmounts) return isHinted;
      return isInTotal(column) || (!isSettled && !hiddenColumns.includes(place) && namesChange(title, most));
    };
    return figured.filter(changes).map(({ place }) => place);
  }

  /**
   * The amounts above the titles that are of an `open` field, or lead from the sum of the lines to the total but not by a
   * `filled` one. There anybody's title may name a cost.
   */
  private amountsAbove(open: RegExp[], filled: (RegExp | undefined)[]): string[] {
    const pairs = this.notes.flatMap((row) => {
      const cells = row.filter((cell) => cell.trim());
      return cells.slice(1).map((cell, place) => ({ title: cells[place], amount: moneyInCell(cell, this.currency) }));
    });
    const placeOf = (key: string) =>
      pairs.findIndex(({ title }) => inBoth(key).some((one) => this.areEqual(one, title)));
    const [sum, total] = ['Sum', 'Total-Amount'].map(placeOf);
    const leadsOn = (title: string, place: number) =>
      sum >= 0 && place > sum && place < total && !filled.some((hint) => hint?.test(title));
    return pairs
      .filter(({ title, amount }, place) => amount && (leadsOn(title, place) || open.some((hint) => hint.test(title))))
      .map(({ title, amount }) => `${title}: ${translator().formatNumber(amount)}`);
  }

  /** What stands below the table: rows without a price in its column. One with a price may be called "Euro 4". */
  private textsBelow(price = this.placeOf('unitPrice')): string[] {
    return textsIn((this.file?.rows ?? []).slice(-rowsBelow).filter((row) => lacksFigure(row[price])));
  }

  /** The titles and notes by which amounts are of other money than the host's, or thousands of it. */
  otherUnits(): string[] {
    const { columns = [], rows = [] } = this.file ?? {};
    const money = this.items.filter(({ read }) => read === priceInCell || read === amountInCell);
    // The first of them is the price.
    const place = money.find(({ columnIndex }) => columnIndex >= 0)?.columnIndex;
    if (place === undefined) return [];
    const titles = this.items.map(({ columnIndex }) => columns[columnIndex] ?? '');
    const below = [...this.textsBelow(place), ...textsIn(rows).filter(isMoney)];
    const above = this.notes.flat();
    // Where the price's title names no money, that of another column may, or what stands below the table.
    const around = namesMoney(columns[place]) ? above : [...above, ...columns, ...below];
    const isOther = (text: string) => namesOtherMoney(text, this.currency);
    // There a thousand may stand in a name or an address.
    const isInThousands = (text: string) => namesMultiple(text) && namesMoney(text) && !hasAmountInWords(text);
    const notes = around.filter((text) => isOther(text) || isInThousands(text));
    return [...new Set([...titles.filter((title) => isOther(title) || namesMultiple(title)), ...notes])];
  }

  /**
   * The titles and notes by which a price holds for more than one unit or includes the tax, or a discount holds for each
   * unit.
   */
  private otherTerms(): string[] {
    const titleOf = (field: string) => this.file?.columns[this.placeOf(field)] ?? '';
    const [price, discount] = ['unitPrice', 'discount'].map(titleOf);
    const notes = [...this.notes.flat(), ...this.textsBelow()];
    return [
      ...(ofSeveral.test(price) || namesTaxWithin(price) ? [price] : []),
      ...(ofEach.test(discount) ? [discount] : []),
      ...notes.filter((text) => /قیمت|نرخ|price/i.test(text) && lacksFigure(text) && namesTaxWithin(text)),
    ];
  }

  /**
   * The columns of taxes and discounts whose numbers are far too small for money: at most 100 each, and together less than
   * a hundredth of what their rows come to, in a currency without decimals. Most probably they are percentages that no sign
   * and no title calls so.
   */
  bareShares(): ExcelMappingField[] {
    if (!this.file || currencyPrecision(this.currency)) return [];
    const [price, quantity] = [priceInCell, quantityInCell].map((read) =>
      this.items.find((item) => item.read === read),
    );
    const numberIn = (row: number, item?: ExcelMappingField) => (item ? Number(this.read(row, item)) || 0 : 1);
    const amounts = this.file.rows.map((_, row) => numberIn(row, price) * numberIn(row, quantity));
    const total = (numbers: number[]) => numbers.reduce((sum, one) => sum + one, 0);
    return this.items.filter((item) => {
      if (item.read !== amountInCell) return false;
      // What has no price is a sum or a note.
      const filled = amounts.flatMap((amount, row) => {
        const cell = amount && this.read(row, item);
        return cell ? { amount, share: Number(cell) } : [];
      });
      const shares = filled.map(({ share }) => share);
      const isSmall = total(shares) * 100 <= total(filled.map(({ amount }) => amount));
      return shares.length > 0 && isSmall && shares.every((share) => share >= 1 && share <= 100);
    });
  }

  /** Reads the numbers of a column as percentages. */
  readAsShare({ columnIndex }: ExcelMappingField): void {
    this.file!.columns[columnIndex] += ' %';
  }

  isValid(): boolean {
    return this.items.every(({ required, columnIndex }) => !required || columnIndex !== -1);
  }

  /**
   * The columns that may name the products of the rows: they have words in most rows with a code, and not just beside a
   * figure, as in "12 packs", and fill no field with a code, a unit or a number. Where a title says that it names them, the
   * others are about shelves and the like.
   */
  textColumns(): number[] {
    const { columns } = this.file!;
    const codes = ['code', 'barcode'].map((field) => this.placeOf(field));
    const rows = this.file!.rows.filter((row) => codes.some((place) => !isBlank(row[place])));
    const taken = this.items.filter(({ read }) => read !== textInCell).map(({ columnIndex }) => columnIndex);
    const has = (place: number, isName: (cell: unknown) => boolean) =>
      !taken.includes(place) && rows.filter((row) => isName(row[place])).length * 2 >= rows.length;
    const isText = (cell: unknown) => isWord(String(cell ?? ''));
    const places = columns.map((_, place) => place);
    const named = places.filter((place) => namesProduct.test(String(columns[place]).trim()) && has(place, isText));
    return named.length ? named : places.filter((place) => has(place, (cell) => isText(cell) && !isQuantity(cell)));
  }

  /** Reads a row as a record. What can't be read is NaN. */
  getRow(index: number): Record<string, any> {
    return Object.fromEntries(this.items.map((item) => [item.field, this.read(index, item)]));
  }

  /** Names the cells of a row that can't be read; empty if all are right. */
  faultsOf(index: number): string {
    const faults = this.items.filter((item) => Number.isNaN(this.read(index, item)));
    const cells = faults.map((item): NamedCell => [item.title, this.cell(index, item)]);
    return cells.length ? nameCells(this.file!.rowNumbers[index], cells) : '';
  }

  /** The cells of a row that hold quantities. */
  quantitiesOf(index: number): NamedCell[] {
    const isQuantity = ({ read }: ExcelMappingField) => read === quantityInCell || read === countInCell;
    const filled = this.items.filter((item) => isQuantity(item) && this.read(index, item) !== null);
    return filled.map((item) => [item.title, this.cell(index, item), this.lastWordOf(item)]);
  }

  /** The figure of a row's price, if it has one. */
  priceOf(index: number): NamedCell | undefined {
    const item = this.items.find(({ read }) => read === priceInCell);
    const price = item && this.read(index, item);
    // "Price per unit" is that of whatever is counted.
    const word = item && this.lastWordOf(item).replace(/^(واحد|units?)$/i, '');
    return item && price ? [item.title, price, word] : undefined;
  }

  private lastWordOf({ columnIndex }: ExcelMappingField): string {
    return lastWordOf(this.file!.columns[columnIndex] ?? '');
  }

  private read(index: number, item: ExcelMappingField): unknown {
    return item.read(this.cell(index, item), this.file?.columns[item.columnIndex] ?? '', this.currency);
  }

  private cell(index: number, { columnIndex }: ExcelMappingField): unknown {
    return this.file?.rows[index][columnIndex] ?? null;
  }

  clear(): void {
    this.file = null;
    this.notes = [];
    this.titles = [];
    for (const item of this.items) item.columnIndex = -1;
  }
}
