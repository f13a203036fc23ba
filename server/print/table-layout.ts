import { currencyName } from '../../common/localization/currency-name';
import { madeText } from '../../common/localization/message';
import type { Translator } from '../../common/localization/translator';
import type { Item } from './flow';
import { captionColor, type Font, frameRules, innerRules, type Line, type Mark, moved, shade } from './marks';
import { type Block, given, lineHeight, setText, stackBlocks, type TextStyle } from './pieces';
import { type Printing, show } from './printing';
import { type Column, entriesOf, hasFoot, isHeading, Sums, sumTitleOf, type Table, valueOf } from './table';
import { isFigure, type Value } from './values';

/** A column as it is printed. */
export interface Chosen {
  key: string;
  title: Message;
  width: number;
  column: Column<any>;
}

/** A column without others under it, at its place. */
interface Leaf extends Chosen {
  x: number;
  band?: Chosen & { x: number };
}

export interface TableLook {
  /** The size of the type in points. */
  size: number;
  /** The room above and below the text of a cell. */
  padding: number;
}

const sidePadding = 1.3;
/** The least room beside a word of a head. */
const leastSide = 0.7;
const narrow = 13;
/**
 * The share of a narrow cell's width that its text takes. Words need the room, or they are broken; figures shrink
 * instead.
 */
const textShare = (figure: boolean) => (figure ? 0.8 : 0.92);

function sideOf(width: number, figure: boolean): number {
  const share = textShare(figure);
  // A cell that is a little wider than a narrow one has no less room for its text.
  const side = Math.max((width * (1 - share)) / 2, (width - narrow * share) / 2);
  return Math.min(side, sidePadding);
}

/** The width of a cell in which a text of this width stands whole. */
export function leastCell(text: number, figure: boolean): number {
  const share = textShare(figure);
  return text < narrow * share ? text / share : text + 2 * sidePadding;
}

const indentStep = 3;
const headSize = 7.5;
const belowSize = 7;
export const rowNumberKey = '#';

/** All columns of a table by their own widths. */
export function ownColumns({ columns }: Pick<Table, 'columns'>, pageWidth: number): Chosen[] {
  const usual = (column: Column<unknown>) => (column.band ? 56 : column.text ? 45 : column.amount ? 28 : 20);
  return entriesOf(columns)
    .filter(([, { onlyWide, onlySheet }]) => !onlySheet && (!onlyWide || pageWidth > 150))
    .map(([key, column]) => ({
      key,
      column,
      title: column.title ?? key,
      width: column.width ?? (key === rowNumberKey ? 9 : usual(column)),
    }));
}

export const headTitle = (print: Printing, title: Message) => (title === rowNumberKey && print.rtl ? 'Row' : title);

/**
 * A figure below zero stands in brackets, a number names its unit, and an amount in another currency than the table's
 * names that.
 */
export function namedFigure(t: Translator, value: Value, tableCurrency: string, unit?: string | null): Value {
  if (!value || typeof value !== 'object') return value;
  const figure = 'amount' in value ? value.amount : 'number' in value ? value.number : null;
  if (figure == null) return value;
  const currency = 'amount' in value ? value.currency : undefined;
  const name = unit || (currency !== tableCurrency && currency);
  if (figure >= 0 && !name) return value;
  const text = show(t, 'amount' in value ? { amount: Math.abs(figure), currency } : { number: Math.abs(figure) });
  return { code: given([figure < 0 ? `(${text})` : text, name]).join(' ') };
}

/** Turns a table into blocks: its head, a block for each row, its sums. */
export class TableLayout {
  private readonly leaves: Leaf[] = [];
  private readonly currency: string;
  /** The rules of a row by its height: most rows share them. */
  private readonly grids = new Map<number, Mark[]>();

  constructor(
    private readonly print: Printing,
    private readonly table: Omit<Table, 'title'>,
    chosen: Chosen[],
    private readonly width: number,
    private readonly look: TableLook = { size: 8, padding: 0.7 },
  ) {
    this.currency = table.currency ?? print.t.currency;
    const scale = width / chosen.reduce((sum, one) => sum + one.width, 0);
    let x = 0;
    for (const one of chosen) {
      const whole = { ...one, x, width: one.width * scale };
      const parts = entriesOf(one.column.band ?? {});
      const part = whole.width / parts.length;
      if (!parts.length) this.leaves.push(whole);
      parts.forEach(([key, column], place) =>
        this.leaves.push({ key, column, title: column.title ?? key, x: x + place * part, width: part, band: whole }),
      );
      x += whole.width;
    }
  }

  /** `withNext`: the table's end stays with what follows it. */
  *items(withNext = false): Iterable<Item> {
    const { rows, filtered, between, parted } = this.table;
    const head = this.head();
    const columns = this.leaves.map(({ column }) => column);
    const noSums = () => new Sums(columns, this.currency, filtered);
    let sums = noSums();
    const summed = rows.length > 0 && columns.some(hasFoot);
    const carry = summed && this.table.carry;
    const reserve = carry ? this.foot('Carried-Forward', sums.values()).height : 0;
    const end: Block = { height: 0, marks: [frameRules([0, 0, this.width, 0])] };
    const feet = () => (summed ? this.feet(sums) : []);

    yield { ...head, withNext: rows.length > 0 || withNext };
    const above = (brought: Value[], heading: Block[]) => () => {
      const sums = brought.length ? [this.foot('Brought-Forward', brought, false)] : [];
      return stackBlocks([head, ...(parted ? [...heading, ...sums] : [...sums, ...heading])]);
    };
    let before: Value[] = [];
    let number = 0;
    /** What says to which account or document the rows below it belong, so each page with some of them repeats it. */
    let heading: Block[] = [];
    const beginsPart = (row: unknown) => !!parted && isHeading(this.table, row);
    for (const [index, row] of rows.entries()) {
      if (index > 0 && beginsPart(row)) {
        yield stackBlocks(feet());
        [sums, before] = [noSums(), []];
      }
      sums.add(row);
      const [brought, carried] = [before, carry ? sums.values() : before];
      before = carried;
      const block = this.row(row, between?.(row) ? null : ++number);
      const heads = isHeading(this.table, row);
      if (heads) heading = [];
      yield {
        ...block,
        counted: true,
        reserve,
        withNext: heads || index === rows.length - 1 || beginsPart(rows[index + 1]),
        opening: above(brought, heading),
        resumed: above(carried, heading),
        closing: () => (carry ? this.foot('Carried-Forward', carried) : end),
      };
      if (heads) heading = [block];
    }
    const last = feet();
    yield { ...(last.length ? stackBlocks(last) : end), withNext };
  }

  /** The rows of sums below the rows that have gone by. */
  private feet(sums: Sums<unknown>): Block[] {
    const { total } = this.table;
    const title = sumTitleOf(this.table);
    const named = (currency: string) =>
      madeText(`${this.print.t.translate(title)} (${currencyName(this.print.t, currency)})`);
    return [
      ...(total || sums.any ? [this.foot(title, sums.values(total))] : []),
      ...(total ? [] : sums.currencies.map((currency) => this.foot(named(currency), sums.valuesIn(currency)))),
    ];
  }

  private alignOf({ column }: Leaf): TextStyle['align'] {
    if (column.amount || column.number) return 'right';
    return column.text || (column.message && !column.running) || column.indent ? 'start' : 'center';
  }

  /** Writes the text of a cell; answers its height. */
  private write(
    marks: Mark[],
    value: Value,
    style: TextStyle & { size: number },
    { x, width }: { x: number; width: number },
    y: number,
    indent = 0,
  ) {
    const figure = isFigure(value);
    let side = sideOf(width, figure);
    if (!figure && side < sidePadding) {
      // A short word has the usual room beside it also in a narrow cell. Figures don't, for they stand in line.
      const text = this.print.widthOf(show(this.print.t, value), style.font ?? 'regular', style.size);
      side = Math.min(sidePadding, Math.max(side, (width - text) / 2));
    }
    const inset = Math.min(indent, width / 2);
    return setText(this.print, marks, value, style, x + side + inset, y, width - 2 * side - inset);
  }

  private named(value: Value, unit?: string | null): Value {
    return namedFigure(this.print.t, value, this.currency, unit);
  }

  private row(row: unknown, number: number | null): Block {
    const { size, padding } = this.look;
    const emphasis = this.table.emphasis?.(row);
    const font: Font = emphasis ? 'bold' : 'regular';
    const texts: Mark[] = [];
    let tallest = 0;
    for (const leaf of this.leaves) {
      const { key, column } = leaf;
      const value =
        key === rowNumberKey ? { code: number } : this.named(valueOf(column, row, this.currency), column.unit?.(row));
      const style = { font, size, align: this.alignOf(leaf), wholeWords: !column.text };
      const indent = (column.indent?.(row) ?? 0) * indentStep;
      let height = this.write(texts, value, style, leaf, padding, indent);
      const below = column.below?.(row);
      if (below)
        height += this.write(
          texts,
          below,
          { size: Math.min(belowSize, size), color: captionColor },
          leaf,
          padding + height,
          indent,
        );
      tallest = Math.max(tallest, height);
    }
    const height = tallest + 2 * padding;
    return { height, marks: [...(emphasis === 'top' ? [this.ground(height)] : []), ...this.grid(height), ...texts] };
  }

  private grid(height: number): Mark[] {
    let grid = this.grids.get(height);
    if (!grid)
      this.grids.set(
        height,
        (grid = [
          innerRules(...this.between(this.leaves, 0, height), [0, height, this.width, height]),
          this.sides(height),
        ]),
      );
    return grid;
  }

  private between(leaves: { x: number }[], from: number, to: number): Line[] {
    return leaves.filter(({ x }) => x > 0).map(({ x }) => [x, from, x, to]);
  }

  private sides(height: number, ...more: Line[]): Mark {
    return frameRules([0, 0, 0, height], [this.width, 0, this.width, height], ...more);
  }

  /** The ground of a row, which leaves the rule above it uncovered. */
  private ground(height: number): Mark {
    return { kind: 'box', x: 0, y: 0.2, width: this.width, height: height - 0.2, fill: shade };
  }

  private head(): Block {
    const { padding } = this.look;
    const size = Math.min(headSize, this.look.size);
    const titleOf = (place: Chosen & { x: number }, font: Font, align: TextStyle['align']): Block => {
      const marks: Mark[] = [];
      const message = headTitle(this.print, place.title);
      // A head that would touch the lines beside it gets smaller.
      const widest = Math.max(
        ...this.print.t
          .translate(message)
          .split(' ')
          .map((word) => this.print.widthOf(word, font, 1)),
      );
      const style = { font, size: Math.min(size, (place.width - 2 * leastSide) / widest), align, wholeWords: true };
      return { marks, height: this.write(marks, { message }, style, place, padding) + 2 * padding };
    };
    const bands = [...new Set(this.leaves.flatMap(({ band }) => (band ? [band] : [])))];
    const bandTitles = bands.map((band) => titleOf(band, 'bold', 'center'));
    const upper = Math.max(0, ...bandTitles.map(({ height }) => height));
    const titles = this.leaves.map((leaf) => ({
      top: leaf.band ? upper : 0,
      ...titleOf(leaf, leaf.band ? 'regular' : 'bold', this.alignOf(leaf) === 'start' ? 'start' : 'center'),
    }));
    const height = Math.max(...titles.map(({ top, height }) => top + height));
    const inside = this.leaves.filter(({ band, x }) => band && band.x !== x);
    return {
      height,
      marks: [
        this.ground(height),
        innerRules(
          ...this.between(
            this.leaves.filter((leaf) => !inside.includes(leaf)),
            0,
            height,
          ),
          ...this.between(inside, upper, height),
          ...bands.map(({ x, width }): Line => [x, upper, x + width, upper]),
        ),
        this.sides(height, [0, 0, this.width, 0], [0, height, this.width, height]),
        ...bandTitles.flatMap(({ marks }) => marks),
        ...titles.map((title) => moved(0, (title.top + height - title.height) / 2, title.marks)),
      ],
    };
  }

  /** A row of sums. Its title takes the widest stretch of columns that have none. */
  private foot(message: Message, values: Value[], closes = true): Block {
    const { size, padding } = this.look;
    const cells: { x: number; width: number; leaf?: Leaf; value?: Value }[] = [];
    this.leaves.forEach((leaf, place) => {
      const last = cells.at(-1);
      if (hasFoot(leaf.column)) cells.push({ x: leaf.x, width: leaf.width, leaf, value: this.named(values[place]) });
      else if (last && !last.leaf) last.width += leaf.width;
      else cells.push({ x: leaf.x, width: leaf.width });
    });
    const free = cells.filter(({ leaf }) => !leaf);
    const needed = leastCell(this.print.widthOf(this.print.t.translate(message), 'bold', size), false);
    const titled = free.find(({ width }) => width >= needed) ?? free.sort((a, b) => b.width - a.width)[0];
    if (titled) titled.value = { message };
    const texts: Mark[] = [];
    const heights = cells.map((cell) =>
      this.write(
        texts,
        cell.value,
        { font: 'bold', size, align: cell.leaf && this.alignOf(cell.leaf), wholeWords: true },
        cell,
        padding,
      ),
    );
    const height = Math.max(lineHeight(size), ...heights) + 2 * padding;
    const [above, below]: Line[] = [
      [0, 0, this.width, 0],
      [0, height, this.width, height],
    ];
    const rules = [
      innerRules(...this.between(cells, 0, height), below),
      this.sides(height, ...(closes ? [above, below] : [])),
    ];
    return { height, marks: [...(closes ? [this.ground(height)] : []), ...rules, ...texts] };
  }
}
