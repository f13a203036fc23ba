import { setImmediate } from 'node:timers/promises';
import { barcodesIn } from '../../../common/barcodes';
import { ActionType, CategoryType, ProductType } from '../../../common/enums';
import { calendars } from '../../../common/localization/calendar';
import {
  currencyName,
  namesMoney,
  namesMultiple,
  namesOtherMoney,
  withoutMoney,
} from '../../../common/localization/currency-name';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { isCutShort, toLatinDigits } from '../../../common/localization/digits';
import { round } from '../../../common/money';
import { newProduct } from '../../../common/new-product';
import {
  hasCode,
  isBlank,
  isDash,
  lacksFigure,
  moneyInCell,
  numberInCell,
  percentInCell,
  ofEachRow,
  quantityInCell,
  textInCell,
  uncalculated,
  unitBeside,
} from '../../../common/print/excel-file';
import { addedUp, namesSum } from '../../../common/print/sheet-sums';
import { columnNumbersIn, otherTitles } from '../../../common/print/sheet-titles';
import { comparedIn, severalMobiles } from '../../../common/phone';
import { isMobileOfIran } from '../../../common/sms';
import { provinces } from '../../../common/provinces';
import { toWireDate } from '../../../common/wire-date';
import { Permission } from '../../../common/permission';
import { fold } from '../../../common/fold';
import { groupBy } from '../../../common/group-by';
import { businessAction, openRead, type BusinessContext, type Language } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { notFound, refuse, Refusal } from '../../http/refusal';
import { readUpload } from '../../http/upload';
import { category, type CategoryRow, saveCategory, trees } from '../../kinds/category';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { type CellValue, type ReadSheet, readSheet, type SheetCell, textFormat, writeSheets } from '../../print/sheet';
import { listedFields } from '../../print/described';
import { translatorOf } from '../../print/printing';
import { inClosedYear } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import { type Field, type FieldOptions, inOrder, labelOf, titleOf } from '../../records/fields';
import { formerTitles } from '../../records/former-names';
import type { RecordKind } from '../../records/record-kind';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { inTurn } from '../../store/in-turn';
import { markOf } from '../../store/request-marks';

/** One column of a spreadsheet to import; the sample file and the import both follow the list. */
interface Column {
  field: string;
  /** Message keys of its titles: the sample's own, and others that exported lists bear or people write. */
  labels: Message[];
  example: [fa: string, en: string];
  kind: Field['kind'] | 'type' | 'province';
  typed: FieldOptions['typed'];
}

/** The columns of the exported list, in the order of the sample file, whose examples stand in `own`. */
function columnsOf(kind: RecordKind, heads: string, own: Record<string, Partial<Column>>): Column[] {
  return Object.entries(inOrder(listedFields(kind), heads)).map(([field, about]) => ({
    field,
    kind: about.kind,
    typed: about.options.typed,
    example: ['', ''],
    labels: [labelOf(field, about), titleOf(field, about)],
    ...own[field],
  }));
}

const contactColumns = columnsOf(
  contact,
  'code displayName category company title isCustomer mobile country contactCredit',
  {
    // In Persian, "Name" is the first name's title, which stands below and wins.
    displayName: { labels: ['Display-Name', 'Name'], example: ['سارا احمدی', 'Sara Ahmadi'] },
    title: { example: ['خانم', 'Ms'] },
    firstName: { example: ['سارا', 'Sara'] },
    lastName: { example: ['احمدی', 'Ahmadi'] },
    isCustomer: { example: ['بله', 'Yes'] },
    isVendor: { example: ['خیر', 'No'] },
    isEmployee: { example: ['خیر', 'No'] },
    mobile: { example: ['09120000000', '09120000000'] },
    phone: { example: ['02100000000', '02100000000'] },
    email: { example: ['sara@example.com', 'sara@example.com'] },
    country: { example: ['ایران', 'Iran'] },
    state: { example: ['تهران', 'تهران'], kind: 'province' },
    nationalCode: { labels: ['National-Code', 'National-Code2'] },
    birthDate: { example: ['1370/05/12', '1991-08-03'] },
  },
);

const productColumns = columnsOf(product, 'code name productType category productCode description active', {
  name: { example: ['چای سیاه ۵۰۰ گرمی', 'Black tea 500 g'] },
  productType: { example: ['کالا', 'Product'], kind: 'type' },
  barcode: { example: ['6260000000017', '6260000000017'] },
  mainUnit: { labels: ['Main-Unit', 'Unit'], example: ['کارتن', 'Carton'] },
  subUnit: { example: ['بسته', 'Pack'] },
  conversionFactor: { example: ['12', '12'] },
  salesPrice: { example: ['18000000', '18000000'] },
  purchaseCost: { labels: ['Purchase-Cost', 'Purchase-Price'], example: ['14400000', '14400000'] },
  salesTax: { example: ['10', '10'] },
  purchaseTax: { example: ['10', '10'] },
});

/** How people compare titles and words: without spaces. */
const plain = (text: string) => fold(text).replace(/\s/g, '');
const words = <T>(groups: [T, string][]) =>
  new Map(groups.flatMap(([value, list]) => list.split(' ').map((word): [string, T] => [plain(word), value])));

const flags = words([
  [true, 'بله بلی آری دارد فعال yes y true active 1 * ✓ ✔ ☑'],
  [false, 'خیر نه ندارد غیرفعال no n false inactive 0 - ✗ ✘ ☐'],
]);
const typeWords = words([
  [ProductType.Product, 'کالا کالاها محصول محصولات product products good goods 1'],
  [ProductType.Service, 'خدمت خدمات سرویس service services 2'],
]);

/** Further titles that stand in the lists of many, by the fields that they name; a row's number and the stock name none. */
const usualTitles = words([
  [['address'], 'آدرس'],
  [['category'], 'گروه گروهکالا گروهمحصول گروهمشتری group productgroup customergroup'],
  [['mobile'], 'همراه تلفنهمراه شمارهموبایل'],
  [['phone'], 'شمارهتلفن شمارهتماس phonenumber'],
  [['postalCode'], 'zipcode postcode'],
  [['name'], 'شرحکالا شرحکالایاخدمات ناممحصول itemname'],
  [['displayName'], 'نامونامخانوادگی ناممشتری fullname customername'],
  [['code'], 'کدمشتری customercode'],
  [['birthDate'], 'dateofbirth birthdate'],
  [['salesPrice'], 'قیمت price'],
  [['purchaseCost'], 'cost'],
  [['reorderPoint'], 'reorderlevel'],
  [['contactCredit'], 'اعتبار سقفاعتبار credit creditlimit'],
  [['description'], 'description'],
  [[], 'ردیف # no. no onhand'],
]);

const moneyFields = ['salesPrice', 'purchaseCost', 'contactCredit'];
const percentFields = ['salesTax', 'purchaseTax'];

/** The columns with quantities of a product, and in which of its units they are. */
const quantityFields: Record<string, (mainUnit: string, subUnit: string) => string> = {
  conversionFactor: (mainUnit, subUnit) => subUnit || mainUnit,
  reorderPoint: (mainUnit) => mainUnit,
};

/**
 * The value of a cell as a request would send it; undefined where it is empty, so that a new record's value holds. An
 * empty day is none: a list that comes from another business knows no other.
 */
function valueOf(
  { field, labels, kind, typed }: Column,
  cell: CellValue | null | undefined,
  { language, business }: BusinessContext,
): unknown {
  const empty = kind === 'day' ? null : undefined;
  if (cell === null || cell === undefined) return empty;
  const text = cell instanceof Date ? dayOf(cell) : toLatinDigits(String(cell)).trim();
  // Among Persian words a day with dashes would stand the wrong way round.
  const quotedDay = language === 'fa' ? text.replaceAll('-', '/') : text;
  if (text === '') return empty;
  if (textInCell(cell) === null) {
    // A text may be missing, but a record with another code or unit would be a wrong one.
    const decides = ['code', 'mainUnit', 'subUnit'].includes(field) || !['text', 'province'].includes(kind);
    if (decides) throw unknownWord(language, labels[0], text);
    return undefined;
  }
  const known = (values: Map<string, unknown>) => {
    if (!values.has(plain(text))) throw unknownWord(language, labels[0], text);
    return values.get(plain(text));
  };
  switch (kind) {
    case 'flag':
      return known(flags);
    case 'number': {
      const isMoney = moneyFields.includes(field);
      if (isDash(cell) && !percentFields.includes(field)) return undefined;
      const readOther = percentFields.includes(field) ? percentInCell : numberInCell;
      const read = field in quantityFields ? quantityInCell : readOther;
      const number = isMoney ? moneyInCell(cell, business.currency) : read(cell);
      // Whether a product is taxed may stand in place of the rate, which is then the usual one.
      if (Number.isNaN(number) && percentFields.includes(field)) return known(flags) ? undefined : 0;
      if (Number.isNaN(number)) throw unknownWord(language, labels[0], cell instanceof Date ? quotedDay : text);
      return isMoney && number !== null ? round(number, currencyPrecision(business.currency)) : number;
    }
    case 'type':
      return known(typeWords);
    case 'province':
      // Contacts keep the province's number; one abroad stays as it is written.
      return String(provinces.find(({ name }) => fold(name) === fold(text.replace(/^استان\s+/, '')))?.id ?? text);
    case 'day': {
      const isBeyond = cell instanceof Date && Number.isNaN(cell.getTime());
      const day = isBeyond ? text : dateOf(text);
      if (day) return day;
      throw new Refusal(textOf(language, 'Import-No-Date', textOf(language, labels[0]), quotedDay));
    }
    default:
      if ((typed || field === 'code') && !hasCode(text)) return undefined;
      if (cell instanceof Date)
        throw new Refusal(textOf(language, 'Import-Text-Became-Date', textOf(language, labels[0])));
      if (isCutShort(text)) throw unknownWord(language, labels[0], text);
      if (typeof cell === 'number') return withZeros(field, typed, text);
      return text;
  }
}

/** Refuses a row with a quantity beside which another unit is named than the one in which it counts. */
function refuseOtherUnits(
  columns: (Column | null)[],
  cells: ReadSheet['rows'][number],
  language: Language,
  { mainUnit = textOf(language, 'Pieces'), subUnit = '' }: Record<string, unknown>,
): void {
  const units = [String(mainUnit), String(subUnit)] as const;
  for (const [place, column] of columns.entries()) {
    const unit = column && quantityFields[column.field]?.(...units);
    if (!unit) continue;
    const besideIn = (among: string[]) => unitBeside(cells[place], among, unit);
    // The pieces that a factor counts are the second unit, whatever that is called.
    const beside = besideIn([...units]) ?? (column.field === 'conversionFactor' ? besideIn([unit]) : undefined);
    if (beside !== unit) throw unknownWord(language, column.labels[0], String(cells[place]));
  }
}

function unknownWord(language: Language, label: Message, word: string): Refusal {
  const shown = word === uncalculated ? textOf(language, 'Formula-Without-Result') : word.slice(0, 100);
  return new Refusal(textOf(language, 'Import-Unknown-Word', textOf(language, label), shown));
}

/** Digits that a spreadsheet took for a number have lost their first zeros: they return where the length is known. */
function withZeros(field: string, typed: Column['typed'], digits: string): string {
  if (typed === 'tel' && /^[1-9]\d{9}$/.test(digits)) return `0${digits}`;
  if (field === 'barcode' && digits.length === 11 && isChecked(digits)) return `0${digits}`;
  if (field === 'nationalCode' && /^\d{8,9}$/.test(digits)) return digits.padStart(10, '0');
  return digits;
}

/** Whether the last of a barcode's digits fits the others. */
const isChecked = (digits: string) =>
  [...digits].reverse().reduce((sum, digit, place) => sum + Number(digit) * (place % 2 ? 3 : 1), 0) % 10 === 0;

/**
 * The day of a spreadsheet's own date, which stands at midnight UTC. A number may stand for one beyond all calendars: the
 * record's own check then refuses the text.
 */
const dayOf = (date: Date) => date.toJSON()?.slice(0, 10) ?? 'no date';

/** The date that somebody has written, perhaps a solar one, also in a cell for dates; null for any other text. */
function dateOf(text: string): string | null {
  // Databases write midnight behind each day.
  const [year, month, day] = text
    .replace(/[ T]0?0:00[0:.]*$/, '')
    .split(/[/.-]/)
    .map(Number);
  const calendar = year < 1700 ? calendars.Persian : calendars.Gregorian;
  const date = calendar.date(year, month - 1, day);
  if (Number.isNaN(date.getTime())) return null;
  // A calendar takes a day too many for one of the next month, and a date that begins with its day for ancient.
  const read = calendar.read(date);
  return year > 1200 && read.month === month - 1 && read.day === day ? toWireDate(date) : null;
}

interface Imported {
  /** The row's place in the sheet, from 0: the titles have one too. */
  index: number;
  success: boolean;
  /** Why a row was refused. */
  message?: string;
  /** Whether the row was left out because its record is there already, so that nothing has to be put right. */
  isThere?: boolean;
}

class AlreadyThere extends Refusal {}

/** What a spreadsheet of one kind of record holds. */
interface Sheet {
  kind: RecordKind;
  columns: Column[];
  /** Message keys of titles that exported lists have besides: no record takes these figures from a request. */
  figures: MessageKey[];
  log: ActionType;
  /** The field by which people know a record, and the signs of two of one name: the first that both have decides. */
  identity: [name: string, ...others: string[]];
  /** What tells several records of one name apart that have no signs. */
  sizes: string[];
  /** The name of a record whose row has none, from what stands in other columns; empty where nothing does. */
  nameOf(body: Record<string, unknown>): string;
  /** Whose categories a row may name; the first type is meant where it names none. */
  types(body: Record<string, unknown>): CategoryType[];
  /** What a new record has before anybody has typed something: the same as in its editor. */
  begin(context: BusinessContext, body: Record<string, unknown>, category?: CategoryRow): Record<string, unknown>;
}

const sheets: Record<'contacts' | 'products', Sheet> = {
  contacts: {
    kind: contact,
    columns: contactColumns,
    figures: [],
    log: ActionType.ImportContact,
    identity: ['displayName', 'nationalCode', 'mobile', 'economicCode', 'registrationNumber', 'phone'],
    sizes: [],
    nameOf: ({ firstName, lastName, company }) =>
      [firstName, lastName].filter(Boolean).join(' ') || String(company ?? ''),
    types: () => [CategoryType.Contact],
    begin: () => ({ membershipDate: toWireDate(clock.now()) }),
  },
  products: {
    kind: product,
    columns: productColumns,
    figures: ['Quantity', 'Inventory'],
    log: ActionType.ImportProduct,
    identity: ['name', 'productCode', 'barcode'],
    sizes: ['mainUnit', 'salesPrice', 'purchaseCost'],
    nameOf: () => '',
    types: ({ productType }) =>
      productType ? [productType as CategoryType] : [CategoryType.Product, CategoryType.Service],
    begin: ({ business, language }, { name, subUnit, ...body }, category) => ({
      productType: category?.type,
      // How many pieces a carton holds must stand in the sheet.
      conversionFactor: subUnit ? 0 : 1,
      ...newProduct(business.taxRate, textOf(language, 'Pieces'), body),
      salesInfo: name,
      purchaseInfo: name,
    }),
  },
};

/**
 * The column of each title, in either language; refuses titles that name none, or one that another has named. Behind the
 * title of a price its money may be named, as exported lists do; they may come from a business with another currency.
 */
function namedColumns(
  titles: (CellValue | null)[],
  { columns, figures }: Sheet,
  context: BusinessContext,
): (Column | null)[] {
  const { language } = context;
  const { currency } = context.business;
  const namesOf = (label: Message) => (['fa', 'en'] as const).map((one) => plain(textOf(one, label)));
  const known = new Map(figures.flatMap(namesOf).map((name): [string, Column | null] => [name, null]));
  for (const [name, fields] of usualTitles) {
    const column = columns.find(({ field }) => fields.includes(field));
    if (column || !fields.length) known.set(name, column ?? null);
  }
  for (const column of columns) {
    const others = column.labels.flatMap((label) => otherTitles[label as MessageKey] ?? []);
    for (const title of others) known.set(plain(title), column);
  }
  for (const column of columns) column.labels.flatMap(namesOf).forEach((name) => known.set(name, column));
  const names = titles.map((title) => {
    const [name, priced] = [String(title ?? ''), withoutMoney(String(title ?? ''))].map(plain);
    return moneyFields.includes(known.get(priced)?.field ?? '') ? priced : name;
  });
  const found = names.map((name) => known.get(name) ?? null);
  const unknown = titles.filter((_, place) => {
    const name = names[place];
    return name && (!known.has(name) || (found[place] && found.indexOf(found[place]) < place));
  });
  if (unknown.length > 0) {
    const shown = (title: CellValue | null) => (title instanceof Date ? dayOf(title) : String(title).trim());
    const named = unknown.slice(0, 30).map((title) => `«${shown(title).slice(0, 40)}»`);
    throw new Refusal(textOf(language, 'Import-Unknown-Titles', named.join(' ')));
  }
  const other = titles.find((title, place) => {
    const words = String(title ?? '');
    return (
      moneyFields.includes(found[place]?.field ?? '') && (namesOtherMoney(words, currency) || namesMultiple(words))
    );
  });
  const own = currencyName(translatorOf(context), currency);
  if (other) throw new Refusal(textOf(language, 'Import-Other-Money', String(other).trim(), own));
  return found;
}

/** The rows of a sheet that hold something, with their places. */
type Filled = [index: number, row: ReadSheet['rows'][number]][];

/** The last rows without a price that name other money than the business's, where no title says in which the prices are. */
function notesOnMoney(
  { business }: BusinessContext,
  titles: ReadSheet['rows'][number],
  columns: (Column | null)[],
  filled: Filled,
): Filled {
  const priced = columns.flatMap((column, place) => (moneyFields.includes(column?.field ?? '') ? place : []));
  if (priced.every((place) => namesMoney(String(titles[place])))) return [];
  // What has a price is no note, but may be called "Euro 4".
  const notes = filled.slice(-10).filter(([, row]) => priced.every((place) => lacksFigure(row[place])));
  return notes.filter(([, row]) => row.some((cell) => namesOtherMoney(String(cell ?? ''), business.currency)));
}

/** Asks about the notes that name other money. */
function tellOtherMoney(context: BusinessContext, notes: Filled): string | undefined {
  const { currency } = context.business;
  const texts = notes.flatMap(([, row]) => row.map((cell) => String(cell ?? '').trim()));
  const others = texts.filter((text) => namesOtherMoney(text, currency));
  const t = translatorOf(context);
  const told = t.translate('Sheet-Has-Other-Money', currencyName(t, currency), t.listed(others));
  return others.length ? `${told} ${t.translate('Import-All-The-Same')}` : undefined;
}

/** Asks about amounts that change noticeably, as the business's money has fewer decimals. */
function findRounded(context: BusinessContext, columns: (Column | null)[], filled: Filled): string | undefined {
  const { currency } = context.business;
  const places = columns.flatMap((column, place) => (moneyFields.includes(column?.field ?? '') ? place : []));
  const amounts = filled.flatMap(([, row]) => places.map((place) => moneyInCell(row[place], currency) || 0));
  const change = (amount: number) => Math.abs(round(amount, currencyPrecision(currency)) - amount);
  const rounded = new Set(amounts.filter((amount) => change(amount) > Math.abs(amount) / 200));
  const t = translatorOf(context);
  return rounded.size ? t.translate('Import-Rounded', t.listed([...rounded].map(String))) : undefined;
}

/** The name at the top of a category's tree. */
const topOf = ({ path }: CategoryRow) => path.split(' : ')[0];

/** What the rows have in the column of categories; "" for those without one. */
function categoriesIn(columns: (Column | null)[], filled: Filled): string[] {
  const place = columns.findIndex((column) => column?.field === 'category');
  return place < 0 ? [] : filled.map(([, row]) => String(textInCell(row[place]) ?? '').trim());
}

/** The names that a colon may part from a category below, in whatever row of the sheet they stand. */
function categoryNames(all: CategoryRow[], inSheet: string[]): Set<string> {
  const names = [...all.map(({ name }) => name), ...inSheet.flatMap((path) => path.split(/\s:\s/))];
  return new Set(names.filter(Boolean).map(plain));
}

/** The parts of a category's path, and the tree that its first part names. */
function partsOf(
  named: string,
  names: Upload['categoryNames'],
): [tree: CategoryType | undefined, first: string, ...below: string[]] {
  // Between spaces a colon stands before a category below, elsewhere it may belong to a name.
  const isSpaced = /\s:\s/.test(named);
  const [first, ...below] = named.split(isSpaced ? /\s:\s/ : ':').map((name) => name.trim());
  // The sheet may come from a business in the other language, where the tops of the trees have other names.
  const tree = trees.find(([, ...names]) => names.some((name) => plain(name) === plain(first)))?.[0];
  const typed = typeWords.get(plain(first)) as CategoryType | undefined;
  const isThere = (tree ?? typed) !== undefined || names.has(plain(first));
  if (!isSpaced && !isThere && /:\s/.test(named)) return [undefined, named];
  return [tree ?? (below.length ? typed : undefined), first, ...below];
}

/** Asks whether categories are wanted that stand in no tree: a plain list of groups names none. */
function findNewCategories(
  context: BusinessContext,
  { types }: Sheet,
  inSheet: string[],
  all: CategoryRow[],
  names: Upload['categoryNames'],
): string | undefined {
  const own = all.filter(({ type }) => types({}).includes(type));
  // The top of the tree is closed to who sees only some categories.
  const mayAdd = context.can(Permission.Category_Save) && own.some(({ parentId }) => !parentId);
  if (!mayAdd) return undefined;
  const known = new Set([...all.map(topOf), ...own.map(({ name }) => name)].map(plain));
  const missing = [...groupBy(inSheet, plain)].flatMap(([key, [name]]) => {
    const [tree, first] = partsOf(name, names);
    return !key || tree || known.has(key) || known.has(plain(first)) ? [] : name;
  });
  const t = translatorOf(context);
  return missing.length ? t.translate('Import-New-Categories', t.listed(missing)) : undefined;
}

/**
 * The category that a row names by its path or its name. The parts of a path that are missing are made; what stands in no
 * tree only if the user has been asked.
 */
function categoryOf(
  context: BusinessContext,
  types: CategoryType[],
  named: string | undefined,
  { categories: all, categoryNames: names }: Pick<Upload, 'categories' | 'categoryNames'>,
) {
  const open = types.flatMap((type) => all.filter((one) => one.type === type));
  const at = (path: string) => open.find((one) => plain(one.path) === plain(path));
  if (!named) return open[0];
  const byName = open.filter(({ name }) => plain(name) === plain(named));
  const known = at(named) ?? (byName.length === 1 ? byName[0] : undefined);
  if (known) return known;
  const unknown = unknownWord(context.language, 'Category', named);
  if (byName.length > 1 || !open.length) throw unknown;

  const [tree, first, ...below] = partsOf(named, names);
  const beginsSo = (one: CategoryRow) => plain(topOf(one)) === plain(first);
  const isOfTree = ({ type }: CategoryRow) => type === tree;
  const inTree = open.find(beginsSo) ?? open.find(isOfTree);
  const found = inTree && at([topOf(inTree), ...below].join(':'));
  if (found) return found;
  if (!context.can(Permission.Category_Save)) throw unknown;
  const isOfOther = !inTree && all.some((one) => beginsSo(one) || isOfTree(one));
  if (isOfOther || (!inTree && !context.query['asksFirst'])) {
    const fault = isOfOther ? 'Import-Other-Tree' : 'Import-Unknown-Category';
    throw new Refusal(textOf(context.language, fault, named.slice(0, 100), open[0].path));
  }
  let category = at(topOf(inTree ?? open[0]));
  // The top of the tree is closed to who sees only some categories.
  if (!category) throw unknown;
  for (const name of inTree ? below : [first, ...below]) {
    const parent: CategoryRow = category;
    category = at(`${parent.path}:${name}`) ?? saveCategory(context, { name, parentId: parent.id }, parent.type);
    if (!all.includes(category)) all.push(category);
  }
  return category;
}

const isEmpty = (row: (CellValue | null)[]) => row.every(isBlank);

/** The places of the rows that hold nothing but one text across the columns of several fields: it heads those below. */
const headingsIn = ({ rows, wide }: ReadSheet, columns: (Column | null)[]) =>
  wide
    .filter(({ column, lastColumn }) => columns.slice(column, lastColumn + 1).filter(Boolean).length > 1)
    .filter(({ row, column }) => isEmpty(rows[row - 1]?.toSpliced(column, 1) ?? []))
    .map(({ row }) => row - 1);

/** Answers whether a row has nothing but a name. */
const isAloneIn =
  (nameColumn: number) =>
  ([, row]: Filled[number]) =>
    row.every((cell, place) => isBlank(cell) || place === nameColumn);

/**
 * The names alone among rows that have more, about which the user is asked. They may be headings of those below them as
 * well as goods without a price, if one of them begins the list or stands behind an empty row; and where nothing but the
 * list's end has them, they may be notes.
 */
function namesAloneIn(
  context: BusinessContext,
  rows: ReadSheet['rows'],
  filled: Filled,
  nameColumn: number,
  mayHead: boolean,
): Filled {
  const isAlone = isAloneIn(nameColumn);
  const last = filled.findLastIndex((one) => !isAlone(one));
  const above = filled.filter((one, place) => place < last && isAlone(one));
  // What stands below the sums is left out.
  const foot =
    last < 0 || isSum(rows, filled[last][1], filled[last][1][nameColumn], context) ? [] : filled.slice(last + 1);
  const begins = mayHead && above.some(([index]) => index === filled[0][0] || isEmpty(rows[index - 1]));
  const alone = (begins || !above.length ? [...above, ...foot] : []).filter(([, row]) => !isSumName(row[nameColumn]));
  return alone.length * 2 > filled.length ? [] : alone;
}

/**
 * The notes that end a list, where others of its rows have more than a name: names alone that go on after a colon or name
 * other money, and what stands behind the last empty row, if it is a single one or has such a note.
 */
function notesBelow(filled: Filled, nameColumn: number, moneyNotes: Filled): number[] {
  const isAlone = isAloneIn(nameColumn);
  const last = filled.findLastIndex((one) => !isAlone(one));
  if (last < 0) return [];
  const foot = filled.slice(last + 1);
  const goesOn = (one: Filled[number]) =>
    moneyNotes.includes(one) || /[^\d\s]\s*:\s*\S/.test(String(one[1][nameColumn]));
  const gap = foot.findLastIndex(([index], place) => index > filled[last + place][0] + 1);
  const apart = gap < 0 ? [] : foot.slice(gap);
  const notes = apart.length === 1 || apart.some(goesOn) ? apart : [];
  return foot.filter((one) => notes.includes(one) || goesOn(one)).map(([index]) => index);
}

/** What the rows of one upload are read and compared with. */
interface Upload {
  sheet: Sheet;
  rows: ReadSheet['rows'];
  columns: (Column | null)[];
  categories: CategoryRow[];
  /** The names of these categories, and of those that the sheet has in whatever row. */
  categoryNames: Set<string>;
  /** The records that a row may be compared with, by all their names. */
  known: Map<string, Record<string, string>[]>;
  /** Those of them that a row has in the same size. They are not meant by its other rows of the name. */
  sized: Set<Record<string, string>>;
  /** The codes of the upload's own records, by all that their rows say. */
  made: Map<string, string>;
  /** The records that were there before the upload, by their codes. */
  codes: Map<string, Record<string, string>>;
  /** What remains of merged records and of those that have got another code, by the former code and name. */
  former: Map<string, Record<string, string>>;
  /** The products by their barcodes. */
  barcodes: Map<string, Record<string, string>>;
  /** The names of the contacts, by their national codes. */
  nationalCodes: Map<string, string>;
  /** Whether the sums have been met: below them people sign, and write the date. */
  hasEnded: boolean;
  /** The rows with nothing but a name that the user wants all the same. */
  wanted: Set<ReadSheet['rows'][number]>;
  /** The codes that the sheet names. A refused row leaves its own free, and needs it when it is uploaded again. */
  named: Set<string>;
}

/** The uploads of each business wait for each other, for each looks at what is there before it begins. */
const turns = new WeakMap<Database, ReturnType<typeof inTurn>>();

/** What two rows are compared by. */
const plainIn = (row: Record<string, unknown>, field: string): string =>
  plain(comparedIn(field, String(row[field] ?? '')));

function recordsBefore(
  context: BusinessContext,
  { kind, identity, sizes }: Sheet,
): Pick<Upload, 'known' | 'codes' | 'former' | 'barcodes' | 'nationalCodes'> {
  const ids = context.db.all<{ id: number }>(`SELECT id FROM "${kind.name}"`).map(({ id }) => id);
  const fields = ['code', 'barcode', 'phoneList', 'note', ...identity, ...sizes].filter(
    (field) => field in kind.fields,
  );
  const records = kind.briefs(context, kind.seen(context, ids), fields) as Map<number, Record<string, string>>;
  const rows = [...records.values()];
  const barcodes = rows.flatMap((row) =>
    barcodesIn(row['barcode'] ?? '').map((one): [string, typeof row] => [one, row]),
  );
  const codes = new Map(rows.map((row) => [row['code'], row]));
  const nationalCodes = new Map(rows.map((row) => [plainIn(row, 'nationalCode'), row[identity[0]]]));
  const known = groupBy(rows, (row) => plainIn(row, identity[0]));
  const former: Upload['former'] = new Map();
  for (const { id, code, name, isMerged } of formerTitles(context.db, kind.name)) {
    const row = records.get(id);
    if (!row) continue;
    const namesakes = known.get(plain(name)) ?? [];
    const named = isMerged ? numbersOf(row) : row;
    if (!namesakes.includes(named)) known.set(plain(name), [...namesakes, named]);
    former.set(`${code} ${plain(name)}`, row);
  }
  return { known, codes, former, barcodes: new Map(barcodes), nationalCodes };
}

/** What remains of a merged contact's signs: the numbers by which people call. Those without room stand in the note. */
function numbersOf({ code, mobile, phone, phoneList, note }: Record<string, string>): Record<string, string> {
  const noted = note.split('\n').filter((line) => /^[\d\s()/.+-]{7,}$/.test(line));
  return { code, mobile, phone, phoneList: [phoneList, ...noted].join() };
}

/**
 * What a record or a row says for a sign of the `identity`. Phone numbers count in whatever column, for people correct the
 * title of a list and upload it again. A mobile is one person's, while several of one name may share a phone.
 */
function signsOf(row: Record<string, unknown>, sign: string): string[] {
  const phones = [row['phone'], ...String(row['phoneList'] ?? '').split(',')];
  const isMobile = (phone: unknown) => isMobileOfIran(comparedIn('phone', String(phone ?? '')));
  const others = { mobile: phones.filter(isMobile), phone: [row['mobile'], ...phones] }[sign] ?? [];
  return [row[sign], ...others].filter(hasCode).map((one) => plainIn({ [sign]: one }, sign));
}

/** Whether a row says nothing else of a record's size than what is stored. */
const isOfSize = ({ sizes }: Sheet, record: Record<string, unknown>, body: Record<string, unknown>) =>
  sizes.every((field) => (body[field] ?? '') === '' || plainIn(body, field) === plainIn(record, field));

/** What people write beside the sums below a list. */
const sumNames = words([
  [true, 'جمع جمعکل جمعصفحه جمعاینصفحه مجموع مجموعکل میانگین sum total subtotal grandtotal average'],
]);

/** People fill the column with dashes, zeros and the like where they don't know one. */
const isNationalCode = /^(?!(\d)\1+$)\d{10,11}$/;

const bareName = (name: unknown) => plain(withoutMoney(String(name ?? ''))).replace(/[\p{P}\p{S}]/gu, '');

const isSumName = (name: unknown) => sumNames.has(bareName(name));

/** Whether a row of this name, or of none, has the sums of those above it. */
function isSum(rows: ReadSheet['rows'], row: ReadSheet['rows'][number], name: unknown, { business }: BusinessContext) {
  if (!namesSum(name) && bareName(name)) return false;
  const counts = addedUp(rows.slice(0, rows.indexOf(row)), row, business.currency) ?? [];
  // Some columns may have but one figure above.
  return counts.some((count) => count > 1);
}

/**
 * Refuses a row that would make a second record of what is there, for the same sheet may be uploaded again, one with the
 * sums of the others, and what stands below them.
 */
function refuseKnown(
  upload: Upload,
  body: Record<string, unknown>,
  cells: ReadSheet['rows'][number],
  context: BusinessContext,
) {
  const { language } = context;
  const { sheet, rows, columns, sized, codes, barcodes } = upload;
  const [name, ...others] = sheet.identity;
  const namesakes = upload.known.get(plainIn(body, name)) ?? [];
  const refuseTaken = (fault: MessageKey, sign: string, owner: Record<string, string>) => {
    const isOwn = plainIn(owner, name) === plainIn(body, name) || namesakes.includes(owner);
    throw new (isOwn ? AlreadyThere : Refusal)(textOf(language, fault, sign, owner[name]));
  };
  const code = sheet.kind.codes.stored(String(body['code'] ?? ''));
  if (codes.has(code)) refuseTaken('Import-Code-Taken', code, codes.get(code)!);
  const taken = barcodesIn(String(body['barcode'] ?? '')).find((one) => barcodes.has(one));
  if (taken) refuseTaken('Import-Barcode-Taken', taken, barcodes.get(taken)!);
  if (body['code']) {
    const remaining = upload.former.get(`${code} ${plainIn(body, name)}`);
    if (remaining) throw new AlreadyThere(textOf(language, 'Import-Already-There', remaining['code']));
    return;
  }
  const hasSums = isSum(rows, cells, body[name], context);
  if (hasSums || isSumName(body[name])) {
    // A sum further down may be that of the same rows.
    rows.splice(rows.indexOf(cells), 1);
    upload.hasEnded ||= hasSums;
    throw new Refusal('Import-Sum-Row');
  }
  const isNameAlone = cells.every((cell, place) => isBlank(cell) || columns[place]?.field === name);
  if (upload.hasEnded && isNameAlone && !upload.wanted.has(cells)) throw new Refusal('Import-Row-Below-List');
  const twin = namesakes.find((row) => {
    const isMeant = !sized.has(row) || isOfSize(sheet, row, body);
    const signs = others.map((sign) => [row, body].map((one) => signsOf(one, sign)));
    // The first that both have decides.
    const [known, said] = signs.find((both) => both.every(({ length }) => length > 0)) ?? [];
    // A sheet names two people of one name by a mobile and by a national code; the next sheet may know one by either.
    const areTwo = !codes.has(row['code']) && [0, 1].every((one) => signs.some((both) => both[one].length > 0));
    return isMeant && (known ? known.some((one) => said.includes(one)) : !areTwo);
  });
  const twinCode = twin?.['code'] ?? upload.made.get(JSON.stringify(body));
  if (twinCode) throw new AlreadyThere(textOf(language, 'Import-Already-There', twinCode));
  const nationalCode = plainIn(body, 'nationalCode');
  const owner = isNationalCode.test(nationalCode) && upload.nationalCodes.get(nationalCode);
  if (owner) throw new Refusal(textOf(language, 'Import-National-Code-Taken', nationalCode, owner));
}

/** The code after the highest one, passing over those that the sheet names. */
function nextCode({ sheet: { kind }, named }: Upload, db: Database): string {
  let code = kind.codes.next(db);
  while (named.has(code)) code = kind.codes.stored(String(Number(code) + 1));
  return code;
}

async function importRows(context: BusinessContext, sheet: Sheet): Promise<() => Imported[]> {
  const { content } = await readUpload(context);
  const read = await readSheet(content);
  // Of a record each number is its own, also where several have one cell.
  const rows = read.rows.map((row) => row.map((cell) => ofEachRow(cell) as CellValue | null));
  if (!turns.has(context.db)) turns.set(context.db, inTurn());
  const imported = await turns.get(context.db)!(() => saveRows(context, sheet, { ...read, rows }));
  return () => imported;
}

/** What a row's cells say, by the fields of their columns. */
function bodyOf(context: BusinessContext, columns: (Column | null)[], cells: ReadSheet['rows'][number]) {
  const values = columns.flatMap((column, place) =>
    column ? [[column.field, valueOf(column, cells[place], context)]] : [],
  );
  const body = Object.fromEntries(values.filter(([, value]) => value !== undefined)) as Record<string, unknown>;
  // Who has two mobiles has them in one cell. A contact has three further numbers.
  const [mobile, ...others] = severalMobiles(String(body['mobile'] ?? ''));
  return others.length > 0 && others.length <= 3 ? { ...body, mobile, phoneList: others.join(',') } : body;
}

/** The stored records that a row of their name has in the same size. */
function sizedIn(context: BusinessContext, { sheet, columns, known }: Omit<Upload, 'sized'>, filled: Filled) {
  const fields = [sheet.identity[0], ...sheet.sizes];
  const telling = columns.map((column) => (column && fields.includes(column.field) ? column : null));
  const records = filled.flatMap(([, row]) => {
    try {
      const body = bodyOf(context, telling, row);
      const named = known.get(plainIn(body, sheet.identity[0])) ?? [];
      return named.filter((record) => isOfSize(sheet, record, body));
    } catch (error) {
      // The row is refused when its turn comes.
      if (error instanceof Refusal) return [];
      throw error;
    }
  });
  return new Set(records);
}

/** Saves each row on its own, with the checks of a record that is typed in. */
async function saveRows(context: BusinessContext, sheet: Sheet, read: ReadSheet): Promise<Imported[]> {
  const { rows } = read;
  const t = translatorOf(context);
  // The rows bear it too: if the server ends in the middle, the same request makes only those that are missing.
  const mark = markOf(context.query);
  const head = rows.findIndex((row) => !isEmpty(row));
  const columns = namedColumns(rows[head] ?? [], sheet, context);
  const titles = (rows[head] ?? []).map((title) => plain(String(title ?? '')));
  // Lists that were made to be printed have their titles again on each page.
  const isTitles = (row: (typeof rows)[number]) =>
    row.every((cell, place) => isBlank(cell) || plain(String(cell)) === titles[place]);
  const below = [...rows.entries()].filter(([index, row]) => index > head && !isEmpty(row) && !isTitles(row));
  const columnNumbers = new Set(columnNumbersIn(below.map(([, row]) => row)));
  const filled = below.filter(([, row]) => !columnNumbers.has(row));
  const otherSheets = read.leftOut && textOf(context.language, 'Workbook-Has-Other-Sheets', read.leftOut);
  refuse(filled.length === 0 && (otherSheets || 'Import-Without-Rows'));
  askFirst(context.query, () => {
    const hidden = new Set(read.hidden);
    const unseen = filled.filter(([index]) => hidden.has(index + 1)).length;
    return unseen && textOf(context.language, 'Sheet-Has-Hidden-Rows', unseen);
  });
  askFirst(context.query, () => otherSheets);
  const moneyNotes = notesOnMoney(context, rows[head], columns, filled);
  askFirst(context.query, () => tellOtherMoney(context, moneyNotes));
  const nameColumn = columns.findIndex((column) => column?.field === sheet.identity[0]);
  const headings = headingsIn(read, columns);
  const leftOut = new Map<number, MessageKey>([
    ...notesBelow(filled, nameColumn, moneyNotes).map((index) => [index, 'Import-Row-Below-List'] as const),
    ...headings.map((index) => [index, 'Import-Heading-Row'] as const),
  ]);
  const listed = filled.filter(([index]) => !leftOut.has(index));
  // Many a contact has nothing but a name.
  const mayHead = sheet === sheets.products && !headings.length;
  const alone = namesAloneIn(context, rows, listed, nameColumn, mayHead).map(([, row]) => row);
  askFirst(context.query, () => {
    const names = alone.map((row) => String(row[nameColumn]).trim());
    return names.length && t.translate('Import-Names-Alone', t.listed(names));
  });
  const categories = category.all(context, null, [{ selector: 'id' }]);
  const inSheet = categoriesIn(columns, listed);
  const names = categoryNames(categories, inSheet);
  askFirst(context.query, () => findNewCategories(context, sheet, inSheet, categories, names));
  askFirst(context.query, () => findRounded(context, columns, listed));
  const codeColumn = columns.findIndex((column) => column?.field === 'code');
  const named = new Set(filled.map(([, row]) => sheet.kind.codes.stored(String(row[codeColumn] ?? ''))));
  const before = {
    sheet,
    rows,
    columns,
    categories,
    categoryNames: names,
    named,
    hasEnded: false,
    made: new Map(),
    wanted: new Set(context.query['asksFirst'] ? alone : []),
    ...recordsBefore(context, sheet),
  };
  const upload = { ...before, sized: sizedIn(context, before, filled) };
  // Rows without a code come last, for they would take the codes of others.
  const [others, coded] = [false, true].map((wanted) =>
    filled.filter(([, row]) => hasCode(row[codeColumn]) === wanted),
  );
  const inTheirOrder = [...coded, ...others];
  const result: Imported[] = [];
  while (result.length < inTheirOrder.length) {
    // So that others needn't wait for thousands of rows.
    await setImmediate();
    // Stored together, some rows take half the time.
    context.db.transaction(() => {
      for (const [index, row] of inTheirOrder.slice(result.length, result.length + 50)) {
        const requestMark = mark && `${mark}-${index}`;
        const reason = leftOut.get(index);
        const done = reason
          ? { success: false, message: textOf(context.language, reason) }
          : importRow(context, upload, row, requestMark);
        result.push({ index, ...done });
      }
    });
  }
  context.log(sheet.log, 0, String(result.filter(({ success }) => success).length));
  return result.sort((a, b) => a.index - b.index);
}

function importRow(
  context: BusinessContext,
  upload: Upload,
  cells: (CellValue | null)[],
  requestMark: string,
): Omit<Imported, 'index'> {
  const { db, language } = context;
  const { sheet, columns, categories } = upload;
  const before = categories.length;
  try {
    const body = bodyOf(context, columns, cells);
    const saved = db.transaction(() => {
      refuseOtherUnits(columns, cells, language, body);
      body[sheet.identity[0]] ??= sheet.nameOf(body);
      // A row that was saved before its request came again is known by its mark.
      const isNew = !sheet.kind.idIn(context, { requestMark });
      if (isNew) refuseKnown(upload, body, cells, context);
      const found = categoryOf(context, sheet.types(body), body['category'] as string | undefined, upload);
      const request = { ...sheet.begin(context, body, found), ...body, category: found, requestMark };
      return sheet.kind.save(context, request, isNew && !body['code'] ? { code: nextCode(upload, db) } : {});
    });
    const row = saved as Record<string, any>;
    for (const one of barcodesIn(row['barcode'] ?? '')) upload.barcodes.set(one, row);
    upload.made.set(JSON.stringify(body), row['code']);
    // Within a sheet products of one name are several sizes.
    const [name] = sheet.identity;
    if (sheet === sheets.contacts) {
      upload.known.set(plainIn(row, name), [...(upload.known.get(plainIn(row, name)) ?? []), row]);
      upload.nationalCodes.set(plainIn(row, 'nationalCode'), row[name]);
    }
    return { success: true };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    // What the row has made is undone.
    categories.length = before;
    const message = textOf(language, error.status === 401 ? 'Unauthorized-Access' : error.text);
    return { success: false, message, ...(error instanceof AlreadyThere && { isThere: true }) };
  }
}

const options = { ...inClosedYear, upload: 10 * 1024 * 1024 };
const { contacts, products } = sheets;
businessAction('import/contacts', Permission.Contact_Excel_Import, null, (call) => importRows(call, contacts), options);
businessAction('import/products', Permission.Product_Excel_Import, null, (call) => importRows(call, products), options);

const spreadsheet = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

openRead('bdata/template/:language/:name', null, async ({ params }) => {
  const name = params['name'].replace(/-excel$/, '');
  if (!Object.hasOwn(sheets, name)) throw notFound('Page-Not-Found');
  const { columns } = sheets[name as keyof typeof sheets];
  const language: Language = params['language'] === 'en' ? 'en' : 'fa';
  const titles = columns.map(({ labels }) => textOf(language, labels[0]));
  const example = columns.map(({ kind, example: [fa, en] }): SheetCell => {
    const text = language === 'fa' ? fa : en;
    if (kind === 'number') return text ? { value: Number(text), format: '#,##0' } : '';
    return { value: text, format: textFormat };
  });
  const content = await writeSheets([{ titles, rows: [example], toFill: true }], language === 'fa');
  return new FileAnswer(content, spreadsheet, `${name}.xlsx`);
});
