import { barsOf, type Symbology } from './barcodes';
import { type BoxMark, captionColor, type Dash, type Font, type Mark, moved, point } from './marks';
import { type Printing, show } from './printing';
import { isFigure, type Value } from './values';

/** Marks that take so much of a page's height; they count from the block's own top at the start side. */
export interface Block {
  height: number;
  marks: Mark[];
}

/** A part of a layout: given a width, it is a block. */
export type Piece = (print: Printing, width: number) => Block;
/** A value that an option may leave out: then it is simply falsy. */
export type Maybe<T> = T | false | null | undefined | '' | 0;

export const given = <T>(items: Maybe<T>[]) => items.filter((item): item is T => !!item);

export interface TextStyle {
  font?: Font;
  /** The size in points. */
  size?: number;
  color?: string;
  /** With "right" the text stands there in both languages, as amounts do. */
  align?: 'start' | 'center' | 'end' | 'right';
  /** Whether the text runs from right to left; left out, its letters say so. */
  rtl?: boolean;
  /** Whether the text gets smaller before a word is broken. */
  wholeWords?: boolean;
}

export const captionStyle: TextStyle = { size: 7, color: captionColor };
export const lineHeight = (size: number) => size * 1.5 * point;
const smallestSize = 4;

/**
 * The parts of a text that are not broken: words and figures. A row of barcodes is a code too, but better read on two
 * lines than under a lens.
 */
export const partsOf = (shown: string, figure: boolean) =>
  figure && !shown.includes('; ') ? [shown] : shown.split(/\s/);

/** Writes the lines of a value into a place `width` wide whose corner is at x, y; answers their height. */
export function setText(
  print: Printing,
  marks: Mark[],
  value: Value,
  style: TextStyle,
  x: number,
  y: number,
  width: number,
): number {
  const { font = 'regular', color } = style;
  let { size = 8 } = style;
  const step = lineHeight(size);
  const shown = show(print.t, value);
  if (!shown) return step;
  const align = style.align === 'right' ? (print.rtl ? 'start' : 'end') : (style.align ?? 'start');
  const figure = isFigure(value);
  const parts = partsOf(shown, figure);
  if (figure || style.wholeWords) {
    const fitting = (size * width) / Math.max(...parts.map((part) => print.widthOf(part, font, size)));
    size = Math.min(size, figure ? fitting : Math.max(fitting, smallestSize));
  }
  // Each line that was typed has its own direction: a Latin one in a Persian note would lose its dot to the front.
  const lines = shown.split('\n').flatMap((typed) => {
    const rtl = style.rtl ?? print.runsRightToLeft(typed);
    const wrapped = figure && parts.length === 1 ? [typed] : print.wrap(typed, font, size, width, rtl);
    return wrapped.map((text) => ({ text, rtl }));
  });
  const [at, side] = sides[align];
  lines.forEach(({ text, rtl }, line) =>
    marks.push({
      kind: 'text',
      x: x + at * width,
      y: y + (line + 0.5) * step,
      text,
      font,
      size,
      align: side,
      rtl,
      color,
    }),
  );
  return lines.length * step;
}

const sides = { start: [0, 'left'], center: [0.5, 'center'], end: [1, 'right'] } as const;

export const text =
  (value: Value, style: TextStyle = {}): Piece =>
  (print, width) => {
    const marks: Mark[] = [];
    return { marks, height: setText(print, marks, value, style, 0, 0, width) };
  };

/** A message key in the small grey of captions, as high as the text beside it. */
export const caption = (message: Message, style: TextStyle = {}): Piece =>
  padded(text({ message }, { ...captionStyle, wholeWords: true, ...style }), 0, (lineHeight(8) - lineHeight(7)) / 2);

export const space =
  (height: number): Piece =>
  () => ({ height, marks: [] });

/** A line across, with a little room above and below. */
export const rule =
  (dash: Dash = 'solid', color = '#000', room = 1): Piece =>
  (_, width) => ({
    height: 2 * room,
    marks: [{ kind: 'rules', lines: [[0, room, width, room]], thickness: color === '#000' ? 0.2 : 0.1, color, dash }],
  });

export function stackBlocks(blocks: Block[], gap = 0): Block {
  let y = 0;
  const marks = blocks.map(({ height, marks }) => moved(0, (y += height + gap) - height - gap, marks));
  return { marks, height: Math.max(0, y - gap) };
}

/** Pieces one below the other. */
export const stack =
  (pieces: Maybe<Piece>[], gap = 0): Piece =>
  (print, width) =>
    stackBlocks(
      given(pieces).map((piece) => piece(print, width)),
      gap,
    );

/** A width in millimetres, or a share of what the others leave: "1*", "2*". */
export type Width = number | `${number}*`;

/** Pieces side by side from the start; they stand at the top, or with `middle` at half the height of the highest. */
export const beside =
  (parts: Maybe<[Width, Piece]>[], gap = 0, middle = false): Piece =>
  (print, width) => {
    const present = given(parts);
    const sum = (of: (size: Width) => number) => present.reduce((total, [size]) => total + of(size), 0);
    const rest = Math.max(1, width - gap * (present.length - 1) - sum((size) => (typeof size === 'number' ? size : 0)));
    const share = rest / sum((size) => (typeof size === 'number' ? 0 : parseFloat(size)));
    const widths = present.map(([size]) => (typeof size === 'number' ? size : parseFloat(size) * share));
    const blocks = present.map(([, piece], place) => piece(print, widths[place]));
    const height = Math.max(0, ...blocks.map((block) => block.height));
    let x = 0;
    const marks = blocks.map((block, place) => {
      const group = moved(x, middle ? (height - block.height) / 2 : 0, block.marks);
      x += widths[place] + gap;
      return group;
    });
    return { height, marks };
  };

export const padded =
  (piece: Piece, sides: number, above: number, below = above): Piece =>
  (print, width) => {
    const { height, marks } = piece(print, width - 2 * sides);
    return { height: above + height + below, marks: [moved(sides, above, marks)] };
  };

export const frame = { thickness: 0.2, color: '#000' };

/** A piece on a ground, in a frame, or both. */
export const boxed =
  (piece: Piece, look: Pick<BoxMark, 'fill' | 'stroke' | 'radius'> = { stroke: frame }): Piece =>
  (print, width) => {
    const { height, marks } = piece(print, width);
    const box: BoxMark = { kind: 'box', x: 0, y: 0, width, height, radius: look.radius };
    return {
      height,
      marks: given([
        look.fill && { ...box, fill: look.fill },
        ...marks,
        look.stroke && { ...box, stroke: look.stroke },
      ]),
    };
  };

export const logoHeight = 14;

/** The business's logo in the middle; nothing where it has none. */
export const logo =
  (): Piece =>
  ({ logo }, width) => {
    if (!logo) return { height: 0, marks: [] };
    const height = Math.min(logoHeight, width / logo.ratio);
    return { height, marks: [{ kind: 'picture', x: 0, y: 0, width, height, content: logo.content }] };
  };

/** Bars with their value below. A value that the symbology can't hold is printed as text alone. */
export const barcode =
  (value: string, symbology: Symbology, height: number): Piece =>
  (print, width) => {
    const bars = barsOf(value, symbology, width, height);
    const size = 6.5;
    // The value stands in Latin digits, as it is scanned.
    const label: Mark = {
      kind: 'text',
      x: width / 2,
      y: height + lineHeight(size) / 2,
      text: bars?.text ?? value,
      font: 'regular',
      size: Math.min(size, (size * width) / print.widthOf(value, 'regular', size)),
      align: 'center',
      rtl: false,
    };
    return { height: height + lineHeight(size), marks: given([bars, label]) };
  };
