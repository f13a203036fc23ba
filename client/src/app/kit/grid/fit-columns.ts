/** A column as it is fitted into the box around its table. */
export interface FittedColumn {
  id: string;
  width: number;
  /** The width in which all that it shows is whole, if that is more. */
  whole: number;
  /** The width for what it shows: what lies beyond gives way first. A text may need a little more than its `width`. */
  needs: number;
  /** The width that a figure needs, for a cut one would be another. A text ends in "…" and may be narrower. */
  least: number;
  /** Whether it holds amounts or quantities: names are shortened for them, not for one more text. */
  isFigure: boolean;
  /** Whether the table is read for it: the name to which a row belongs, and its figure. They give way last. */
  leads: boolean;
  /** Whether it stays at an edge while the others scroll. */
  isFixed: boolean;
  /** Whether it shares the room that the others leave free. */
  takesRest: boolean;
}

/** The width down to which a text gives way. */
export const leastText = 90;
/** What shows behind the last column that fits, as the sign that the table goes on. */
const rest = 20;

const sumOf = (columns: FittedColumn[], width: (column: FittedColumn) => number) =>
  columns.reduce((sum, column) => sum + width(column), 0);

export const widthOf = (columns: FittedColumn[]) => sumOf(columns, ({ width }) => width);

const wants = ({ width, needs }: FittedColumn) => Math.min(width, needs);
const likes = ({ width, needs }: FittedColumn) => Math.max(width, needs);
/** The widths that a column has, from where there is little room for the table to where there is enough. */
const steps = [({ least }: FittedColumn) => least, wants, ({ needs }: FittedColumn) => needs, likes];

/** Whether the columns have to share out the room: with less of it, they give up what they don't need, then more. */
export const isTight = (room: number, columns: FittedColumn[]) => sumOf(columns, likes) > room;

/**
 * Gives the columns the room that there is. Where the texts of a table that is too wide can't give way that far, it ends
 * between two columns, and the others follow when it is scrolled. With `keepsAll`, no column goes out of sight for names
 * that would be read more easily.
 */
export function fitInto(room: number, columns: FittedColumn[], keepsAll = false): FittedColumn[] {
  if (!isTight(room, columns)) return widen(room, columns);
  const narrowest = ({ least }: FittedColumn) => least;
  // A text that gives a third can still be read. The name that leads gives it only for a figure.
  const shortened = ({ least, needs }: FittedColumn) => Math.max(least, (2 / 3) * needs);
  const readable = (column: FittedColumn) => (column.leads ? column.needs : shortened(column));
  const asNeeded = columns.map((column) => ({ ...column, width: wants(column) }));
  const fixed = asNeeded.filter(({ isFixed }) => isFixed);
  const moving = asNeeded.filter(({ isFixed }) => !isFixed);
  /** How many columns are in sight if each has that width, up to the last one for which they give way so far. */
  const reach = (width: typeof readable, isMeant: (column: FittedColumn) => boolean) => {
    let left = room - rest - sumOf(fixed, width);
    const fitting = moving.filter((column) => (left -= width(column)) >= 0);
    return fitting.findLastIndex(isMeant) + 1;
  };
  const count = Math.max(
    reach(readable, () => true),
    reach(shortened, ({ isFigure }) => isFigure),
    reach(narrowest, ({ leads }) => leads),
  );
  const inSight = [...fixed, ...moving.slice(0, count)];
  const hidesFigure = asNeeded.some((column) => column.isFigure && !inSight.includes(column));
  const neededRoom = sumOf(columns, hidesFigure || keepsAll ? narrowest : readable);
  return neededRoom <= room ? shareOut(room, columns, columns) : shareOut(room - rest, asNeeded, inSight);
}

/** Gives columns that would be cut what the takers of the rest don't need, beginning with those that lack least. */
function widen(room: number, columns: FittedColumn[]): FittedColumn[] {
  const takers = columns.filter(({ takesRest }) => takesRest);
  const others = columns.filter(({ takesRest }) => !takesRest);
  // The takers are all of one width.
  let free = room - widthOf(others) - takers.length * Math.max(0, ...takers.map(({ whole }) => whole));
  const lacks = ({ whole, width }: FittedColumn) => whole - width;
  const widths = new Map<FittedColumn, number>();
  for (const column of others.sort((a, b) => lacks(a) - lacks(b))) {
    const more = Math.max(0, Math.min(free, lacks(column)));
    widths.set(column, column.width + more);
    free -= more;
  }
  return columns.map((column) => ({ ...column, width: widths.get(column) ?? column.width }));
}

/**
 * Lets some of the columns fill a width together. The widest give way first, those that lead only after all others, and
 * none gives what its texts need.
 */
function shareOut(room: number, columns: FittedColumn[], some: FittedColumn[]): FittedColumn[] {
  const sparing = steps.map(
    (width) => (column: FittedColumn) => Math.max(width(column), column.leads ? column.needs : 0),
  );
  const widths = sumOf(some, sparing[0]) <= room ? sparing : steps;
  const fits = widths.slice(0, -1).findLastIndex((width) => sumOf(some, width) <= room);
  const [low, high] = widths.slice(Math.max(0, fits));
  const at = (level: number) => (column: FittedColumn) => Math.max(low(column), Math.min(high(column), level));
  let level = Math.max(...some.map(high));
  while (level > 0 && sumOf(some, at(level)) > room) level--;
  const left = room - sumOf(some, at(level));
  const gives = (column: FittedColumn) => wants(column) - column.least;
  const [taker] = some.filter(({ isFixed }) => !isFixed).sort((a, b) => gives(b) - gives(a));
  return columns.map((column) => {
    const width = some.includes(column) ? at(level)(column) : column.width;
    return { ...column, width: column === taker ? width + left : width };
  });
}

/**
 * The widths, behind the fixed columns at the start and before those at the end, in which a scrolled table would show
 * a part of a column; null where it shows none.
 */
export function coversAt(scrolled: number, room: number, columns: FittedColumn[]) {
  if (widthOf(columns) <= room) return null;
  const moving = columns.findIndex(({ isFixed }) => !isFixed);
  const behind = columns.findLastIndex(({ isFixed }) => !isFixed) + 1;
  const from = widthOf(columns.slice(0, moving));
  const to = room - widthOf(columns.slice(behind));
  let [start, end] = [0, 0];
  let at = from - scrolled;
  for (const { width } of columns.slice(moving, behind)) {
    const next = at + width;
    // A column that is wider than all the room can only be shown in part.
    if (width <= to - from) {
      if (at < from && next > from) start = next - from;
      if (at < to && next > to) end = to - at;
    }
    at = next;
  }
  return { start: { at: from, width: start }, end: { at: to - end, width: end } };
}
