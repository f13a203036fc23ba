/* The things that stand on a page, as plain objects in millimetres. Layouts make them, the painter draws them. */

export type Font = 'regular' | 'bold' | 'black' | 'serif' | 'serifBold' | 'display';
export type Dash = 'solid' | 'dashed' | 'dotted';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One line of text; `y` is its middle, `x` the end or the middle that `align` names. */
export interface TextMark {
  kind: 'text';
  x: number;
  y: number;
  text: string;
  font: Font;
  /** The size in points. */
  size: number;
  align: 'left' | 'center' | 'right';
  rtl: boolean;
  color?: string;
  italic?: boolean;
  underline?: boolean;
}

export type Line = [x1: number, y1: number, x2: number, y2: number];

export interface RulesMark {
  kind: 'rules';
  lines: Line[];
  thickness: number;
  color: string;
  dash?: Dash;
}

export interface BoxMark extends Area {
  kind: 'box';
  fill?: string;
  stroke?: { thickness: number; color: string; dash?: Dash };
  radius?: number;
}

/** A picture that stands in the middle of its area, as large as it fits. */
export interface PictureMark extends Area {
  kind: 'picture';
  content: Buffer;
}

/** The dark parts of a barcode, counted from its own top left corner. */
export interface BarsMark extends Area {
  kind: 'bars';
  bars: Area[];
  text: string;
  color?: string;
}

export interface GroupMark {
  kind: 'group';
  x: number;
  y: number;
  marks: Mark[];
  clip?: { width: number; height: number };
  /** The turn in degrees, clockwise about the group's origin. */
  turn?: number;
  scale?: number;
}

export type Mark = TextMark | RulesMark | BoxMark | PictureMark | BarsMark | GroupMark;

export interface Page {
  width: number;
  height: number;
  marks: Mark[];
  /** Built-in layouts count from the start side: in Persian, left and right change places. */
  mirrored: boolean;
}

/** The millimetres in a point. */
export const point = 25.4 / 72;
export const shade = '#eee';
export const captionColor = '#555';

export const moved = (x: number, y: number, marks: Mark[]): GroupMark => ({ kind: 'group', x, y, marks });
export const frameRules = (...lines: Line[]): RulesMark => ({ kind: 'rules', lines, thickness: 0.2, color: '#000' });
export const innerRules = (...lines: Line[]): RulesMark => ({ kind: 'rules', lines, thickness: 0.1, color: '#aaa' });

/** All marks that are no groups, at their place on the page; turns and scales are not followed. */
export function flatten(marks: Mark[], x = 0, y = 0): Exclude<Mark, GroupMark>[] {
  return marks.flatMap((mark) => {
    if (mark.kind === 'group') return flatten(mark.marks, x + mark.x, y + mark.y);
    if (mark.kind !== 'rules') return [{ ...mark, x: x + mark.x, y: y + mark.y }];
    return [{ ...mark, lines: mark.lines.map(([x1, y1, x2, y2]): Line => [x + x1, y + y1, x + x2, y + y2]) }];
  });
}
