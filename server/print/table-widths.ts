import type { Font } from './marks';
import { partsOf } from './pieces';
import { type Printing, show } from './printing';
import { type Column, entriesOf, Sums, type Table, valueOf } from './table';
import { type Chosen, headTitle, leastCell, namedFigure, rowNumberKey } from './table-layout';
import { isFigure, type Value } from './values';

const smallestSize = 5;
/** The number of rows, spread from the first to the last, that are measured to find how wide the values are. */
const mostMeasured = 200;
/** Columns of text keep at least this share of their width, so that they don't become towers. */
const keptByTexts = 0.7;
/** The longest word in millimetres that is kept whole; longer ones may be broken. */
const longestWord = 30;
/** The most by which a single figure widens its column; one that needs more gets smaller alone. */
const mostGrowth = 2.5;

/** The widest figure and the widest word of a column, in millimetres for each point of its type. */
interface Widest {
  figure: number;
  word: number;
}

const total = (lengths: number[]) => lengths.reduce((sum, length) => sum + length, 0);

/**
 * The chosen widths, scaled to the page, with the size of the table's type. Where they are too narrow for figures and
 * whole words, the whole table takes a smaller type, and the columns with room to spare give some of it.
 */
export function fitColumns(
  print: Printing,
  table: Omit<Table, 'title'>,
  chosen: Chosen[],
  width: number,
  largestSize: number,
): { columns: Chosen[]; size: number } {
  const scale = width / total(chosen.map((one) => one.width));
  const columns = chosen.map((one) => ({ ...one, width: one.width * scale }));
  const widest = widestOf(print, table, chosen);
  const needsIn = (size: number) =>
    columns.map(({ key, column, width }) => {
      const parts = column.band ? entriesOf(column.band).map(([part]) => `${key} ${part}`) : [key];
      const least = parts.map((part) => {
        const { figure, word } = widest.get(part)!;
        return Math.max(leastCell(figure * size, true), leastCell(word * size, false));
      });
      const need = parts.length * Math.max(...least);
      return column.text
        ? Math.max(Math.min(need, longestWord), keptByTexts * width)
        : Math.min(need, mostGrowth * width);
    });

  let size = largestSize;
  let needs = needsIn(size);
  while (total(needs) > width && size > smallestSize) needs = needsIn((size -= 0.5));
  const spare = columns.map((one, place) => one.width - needs[place]);
  const [free, missing] = [1, -1].map((sign) => total(spare.map((length) => Math.max(0, sign * length))));
  const given = free && Math.min(1, missing / free);
  return {
    size,
    columns: columns.map((one, place) => ({
      ...one,
      width: one.width - spare[place] * (spare[place] > 0 ? given : 1),
    })),
  };
}

/** The widest values of each column by its key; that of a column under another begins with the other's. */
function widestOf(print: Printing, table: Omit<Table, 'title'>, chosen: Chosen[]): Map<string, Widest> {
  const currency = table.currency ?? print.t.currency;
  const leaves = chosen.flatMap(({ key, title, column }): { key: string; title: Message; column: Column<unknown> }[] =>
    column.band
      ? entriesOf(column.band).map(([name, part]) => ({
          key: `${key} ${name}`,
          title: part.title ?? name,
          column: part,
        }))
      : [{ key, title, column }],
  );
  const sums = new Sums(
    leaves.map(({ column }) => column),
    currency,
  );
  table.rows.forEach((row) => sums.add(row));
  const sumValues = sums.values(table.total);
  const every = Math.ceil(table.rows.length / mostMeasured);
  const rows = table.rows.filter((_, place) => place % every === 0);

  return new Map(
    leaves.map(({ key, title, column }, place) => {
      const widest: Widest = { figure: 0, word: 0 };
      const measure = (value: Value, font: Font, unit?: string | null) => {
        const shown = show(print.t, namedFigure(print.t, value, currency, unit));
        const kind = isFigure(value) ? 'figure' : 'word';
        for (const part of partsOf(shown, isFigure(value)))
          widest[kind] = Math.max(widest[kind], print.widthOf(part, font, 1));
      };
      measure({ message: headTitle(print, title) }, 'bold');
      if (key === rowNumberKey) measure({ code: table.rows.length }, 'regular');
      measure(sumValues[place], 'bold');
      for (const foreign of sums.currencies) measure(sums.valuesIn(foreign)[place], 'bold');
      for (const row of rows)
        measure(valueOf(column, row, currency), table.emphasis?.(row) ? 'bold' : 'regular', column.unit?.(row));
      return [key, widest];
    }),
  );
}
