import { currencyName, moneyTitle } from '../../common/localization/currency-name';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { round } from '../../common/money';
import { toLatinDigits } from '../../common/localization/digits';
import { isolated, persianLetter } from '../../common/localization/grouped-figures';
import { madeText, withoutSign } from '../../common/localization/message';
import type { Translator } from '../../common/localization/translator';
import { columnWidths, longestColumnTitle, type TableSettingRecord } from '../../common/print/table-setting';
import { FileAnswer } from '../http/file-answer';
import { refuse } from '../http/refusal';
import { captionColor } from './marks';
import { measuresOf, pagesOf } from './pages';
import { nothing, painter } from './painter';
import { beside, given, type Piece, stack, text } from './pieces';
import { dateOf, Printing, type PrintScope, show, translatorOf } from './printing';
import { type Sheet, type SheetCell, writeSheets } from './sheet';
import { type Column, entriesOf, hasFoot, isHeading, Sums, sumTitleOf, type Table, valueOf } from './table';
import { type Chosen, ownColumns, rowNumberKey, TableLayout } from './table-layout';
import { fitColumns } from './table-widths';
import type { Value } from './values';

const mostSheetCells = 2_000_000;

/** The columns that a setting asks for, in its order. */
function chosenBy({ columns }: TableSettingRecord, table: Table): Chosen[] {
  const known = new Map([[rowNumberKey, {}], ...entriesOf(table.columns)]);
  const visible = columns.filter(({ visible }) => visible);
  refuse(visible.length === 0 && 'No-Column-Chosen');
  return visible.map(({ key, title, width }) => {
    const column: Column<unknown> | undefined = known.get(key);
    const sound =
      column && width >= columnWidths.min && width <= columnWidths.max && title.length <= longestColumnTitle;
    refuse(!sound && 'Invalid-Table-Setting');
    // A column that the setting names twice is printed once.
    known.delete(key);
    return { key, width, column: column!, title: title === key ? (column!.title ?? madeText(key)) : madeText(title) };
  });
}

const holdsAmounts = (column: Column<unknown>): boolean =>
  !!column.amount || entriesOf(column.band ?? {}).some(([, part]) => holdsAmounts(part));

function headOf(print: Printing, table: Table, chosen: Chosen[]): Piece {
  const { t, scope } = print;
  const currency = currencyName(t, table.currency ?? t.currency);
  const notes = [
    print.yearName,
    chosen.some(({ column }) => holdsAmounts(column)) && t.translate('Amounts-In-x', currency),
  ];
  // The parts stand in the page's direction. A name in other letters would draw the date behind it into its own.
  const apart = (part: string) =>
    part && persianLetter.test(part) !== print.rtl ? isolated(part, print.runsRightToLeft(part)) : part;
  const about = given((table.about ?? []).map((value) => apart(show(t, value)))).join(print.rtl ? '، ' : ', ');
  const line = (start: Piece, end: Piece) =>
    beside(
      [
        ['3*', start],
        ['2*', end],
      ],
      4,
      true,
    );
  return stack([
    line(
      text({ message: table.title }, { font: 'black', size: 13 }),
      text(scope.business.name, { font: 'bold', size: 9, align: 'end' }),
    ),
    line(
      text(about, { rtl: print.rtl }),
      text(given(notes).join(' | '), { size: 7.5, color: captionColor, align: 'end' }),
    ),
  ]);
}

/** Prints a table. Without a setting, it has all columns by their own widths. `rowCount` ends each page early. */
export async function tablePdf(
  scope: PrintScope,
  table: Table,
  setting?: TableSettingRecord | null,
  rowCount = 0,
): Promise<FileAnswer> {
  const paperSize = setting?.paperSize ?? table.paperSize ?? 'A4-Portrait';
  const [paperWidth] = measuresOf(paperSize);
  const chosen = setting
    ? chosenBy(setting, table)
    : ownColumns({ columns: { [rowNumberKey]: {}, ...table.columns } }, paperWidth);
  if (table.rows.length === 0) return nothing();
  const print = new Printing(scope);
  const sheet = { paperSize, rowCount, head: headOf(print, table, chosen), showDateTime: print.setting.showDateTime };
  // A table with many columns gets the smaller type before its words are broken.
  const largestSize = paperWidth / chosen.length < 20 ? 7 : 8;
  const pages = pagesOf(print, sheet, (width) => {
    const { columns, size } = fitColumns(print, table, chosen, width, largestSize);
    return new TableLayout(print, table, columns, width, { size, padding: 0.7 }).items();
  });
  return painter.pdf(print.t.translate(table.title), pages, print.setting);
}

/** Words in which figures stand as people type them into a spreadsheet's filter. */
const withLatinFigures = (text: string) =>
  toLatinDigits(text).replace(/(?<=\d)[٫٬](?=\d)/g, (sign) => (sign === '٫' ? '.' : ','));

/**
 * A value as a spreadsheet's cell. People work with spreadsheets, so numbers are numbers, codes are text, and digits
 * are Latin.
 */
export function cellOf(t: Translator, value: Value): SheetCell {
  if (typeof value !== 'object' || value === null) return value ?? '';
  if ('amount' in value) {
    const decimals = '0'.repeat(currencyPrecision(value.currency ?? t.currency));
    return value.amount == null ? '' : { value: value.amount, format: decimals ? `#,##0.${decimals}` : '#,##0' };
  }
  if ('number' in value) {
    const { number } = value;
    if (number == null) return '';
    // Shares of a unit stay exact for who reckons with them, and are shown as on the screen.
    return round(number, 4) === number ? { value: number } : { value: number, format: '#,##0.0000' };
  }
  if ('code' in value) return String(value.code ?? '');
  const date = 'date' in value && !value.format && t.calendar === 'Gregorian' && dateOf(value.date);
  // Spreadsheets know no other calendar than the Gregorian, and no time zone.
  if (date)
    return { value: new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())), format: 'yyyy-mm-dd' };
  return toLatinDigits(show(t, value));
}

export const sheetAnswer = (content: Buffer) =>
  new FileAnswer(content, 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet');

/**
 * A spreadsheet with all columns of the table, and their sums below. Each of several tables gets a sheet by its title,
 * if it has rows.
 */
export async function tableSheet(scope: PrintScope, ...tables: Table[]): Promise<FileAnswer> {
  const t = translatorOf(scope);
  const sheets = tables
    .filter(({ rows }) => rows.length > 0)
    .map((table) => ({ ...sheetOf(t, table), name: tables.length > 1 ? withoutSign(t.translate(table.title)) : '' }));
  return sheets.length > 0 ? sheetAnswer(await writeSheets(sheets, scope.language === 'fa')) : nothing();
}

function sheetOf(t: Translator, table: Table): Sheet {
  const currency = table.currency ?? t.currency;
  const isForeign = ({ currency: of }: Column<unknown>) =>
    !!of && table.rows.some((row) => (of(row) || currency) !== currency);
  // Where the rows may be of several currencies, the column beside the amounts names that of each.
  const isNamedByRow = (column: Column<unknown>) =>
    !!column.currency && (!!table.columns['Currency'] || isForeign(column));
  const titleOf = (key: string, column: Column<unknown>) => {
    const shown = t.translate(column.title ?? key);
    return column.amount && !isNamedByRow(column) ? moneyTitle(t, shown, currency) : shown;
  };
  // As in the titles, currencies bear their names: codes are for narrow paper.
  const nameOf = (code: unknown) => (code ? currencyName(t, String(code)) : '');
  const leaves = entriesOf(table.columns)
    .filter(([key]) => key !== rowNumberKey)
    .flatMap(([key, column]): [string, Column<unknown>][] => {
      const title = withoutSign(titleOf(key, column));
      if (column.band) return entriesOf(column.band).map(([name, part]) => [`${title} - ${titleOf(name, part)}`, part]);
      if (key === 'Currency' && column.code) return [[title, { text: (row) => nameOf(column.code!(row)) }]];
      const named = isNamedByRow(column) && !table.columns['Currency'];
      return given([
        [title, column],
        named && [
          t.translate('Currency'),
          { text: (row) => (column.amount!(row) == null ? '' : nameOf(column.currency!(row) || currency)) },
        ],
        column.unit && !table.columns['Unit'] && [t.translate('Unit'), { text: column.unit }],
      ]);
    });
  refuse(table.rows.length * leaves.length > mostSheetCells && 'Too-Much-To-Print');

  const columns = leaves.map(([, column]) => column);
  const noSums = () => new Sums(columns, currency, table.filtered);
  let sums = noSums();
  const foot = () => {
    if (!columns.some(hasFoot) || !(table.total || sums.any)) return [];
    const titled = columns.findIndex((column) => !hasFoot(column));
    const values = sums.values(table.total);
    return [values.map((value, place) => cellOf(t, place === titled ? { message: sumTitleOf(table) } : value))];
  };
  const rows = table.rows.flatMap((row, place) => {
    const above = table.parted && place > 0 && isHeading(table, row) ? foot() : [];
    if (above.length) sums = noSums();
    sums.add(row);
    const cells = columns.map((column) => {
      const cell = cellOf(t, valueOf(column, row, currency));
      if (typeof cell !== 'string') return cell;
      const value = given([cell, withLatinFigures(column.below?.(row) ?? '')]).join(' - ');
      // Spaces before a name would make another of it for filters and sums.
      return column.indent ? { value, indent: column.indent(row) ?? 0 } : value;
    });
    return [...above, cells];
  });
  rows.push(...foot());
  const facts = (table.facts ?? []).map(([caption, value]) => {
    const cell = cellOf(t, value);
    if (caption === 'Currency') return [t.translate(caption), nameOf(cell)];
    return [t.translate(caption), typeof cell === 'string' ? withLatinFigures(cell) : cell];
  });
  return { titles: leaves.map(([title]) => title), rows, above: facts };
}
