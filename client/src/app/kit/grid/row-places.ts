import type { Place } from '../types';
import type { GridColumn } from './grid-column';

/** The places of a table's columns in a row of two lines. A column is left out there if the row has no value for it. */
export interface RowPlaces<R = any> {
  title: GridColumn<R>[];
  /** Debit and credit stand here together: a row shows the filled side. */
  figure: GridColumn<R>[];
  second: GridColumn<R>[];
  /**
   * The notes in the order in which they are wanted: a row has room for the first few, and shows the others when it is
   * tapped.
   */
  notes: GridColumn<R>[];
  more: GridColumn<R>[];
  /** The columns under all bands but the last; each band is a line of its own. */
  bands: { name: Message; columns: GridColumn<R>[] }[];
  /** Columns without a caption or field, such as the magnifier. */
  commands: GridColumn<R>[];
  /** The columns that stay with the one before them. */
  behind: Map<GridColumn<R>, GridColumn<R>>;
}

/** Finds the places: those that columns name, and for the others what follows from their kinds. */
export function rowPlaces<R>(shown: GridColumn<R>[], hasTotal: (column: GridColumn<R>) => boolean): RowPlaces<R> {
  const behind = new Map<GridColumn<R>, GridColumn<R>>();
  const commands: GridColumn<R>[] = [];
  let free: GridColumn<R>[] = [];
  for (const column of shown) {
    if (column.kind !== 'data') continue;
    if (column.options.place === 'behind' && free.length) behind.set(free.at(-1)!, column);
    else if (!column.options.dataField && !column.options.calculateDisplayValue) commands.push(column);
    else free.push(column);
  }
  const take = (columns: (GridColumn<R> | undefined)[]) => {
    const taken = free.filter((column) => columns.includes(column));
    free = free.filter((column) => !taken.includes(column));
    return taken;
  };
  const marked = (place: Place) => take(free.filter(({ options }) => options.place === place));
  /** The columns that are marked for a place, else the last one with a total, else the last. */
  const leading = (place: Place, isMeant: (column: GridColumn<R>) => boolean) => {
    const own = marked(place);
    const meant = free.filter((column) => !column.options.place && isMeant(column));
    return own.length ? own : take([meant.findLast(hasTotal) ?? meant.at(-1)]);
  };

  const bandNames = [...new Set(free.flatMap(({ band }) => band || []))];
  const bands = bandNames.map((name) => ({ name, columns: take(free.filter(({ band }) => band === name)) }));
  const more = marked('more');
  const figure = bands.pop()?.columns ?? leading('figure', isAmount);
  if (!figure.length) figure.push(...leading('figure', isCounted));
  const second = leading('second', isCounted);
  const title = marked('title');
  if (!title.length) title.push(...take([nameAmong(free.filter(({ options }) => !options.place))]));
  const notes = [...marked('note'), ...take(free.filter(isNote))];
  return { title, figure, second, notes, more: [...free, ...more], bands, commands, behind };
}

/** The column with the text to which the row belongs: the first without a width of its own, else the widest. */
export function nameAmong<R>(columns: GridColumn<R>[]): GridColumn<R> | undefined {
  const texts = columns.filter(isText);
  const widest = texts.reduce((best, column) => (widthOf(column) > widthOf(best) ? column : best), texts[0]);
  return texts.find(({ options }) => !options.width) ?? widest;
}

const isText = ({ type, options }: GridColumn) => type === 'string' && !options.lookup;

const isAmount = ({ type, options: { format, lookup } }: GridColumn) =>
  type === 'number' && !lookup && typeof format === 'object';

/** Whether a column holds quantities: other numbers, such as those of records, are written without groups. */
const isCounted = ({ type, options: { format, lookup } }: GridColumn) =>
  type === 'number' && !lookup && String(format).startsWith('#,##0');

const isNote = (column: GridColumn) => column.type !== 'boolean' && !isAmount(column) && !isCounted(column);

const widthOf = (column: GridColumn) => parseInt(String(column.options.width)) || 0;
