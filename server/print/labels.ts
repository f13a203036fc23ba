import { setImmediate } from 'node:timers/promises';
import type { FileAnswer } from '../http/file-answer';
import { refuse } from '../http/refusal';
import { mostPages } from './flow';
import { type Mark, moved, type Page } from './marks';
import { marginsOf, measuresOf } from './pages';
import { painter } from './painter';
import { frame, given, type Piece } from './pieces';
import { Printing, type PrintScope } from './printing';

/** The members that every setting of labels has; measures are millimetres. */
export interface LabelSheet {
  width: number;
  height: number;
  horizontalSpacing: number;
  verticalSpacing: number;
  drawBorder: boolean;
  paperKind: string;
  /** The margins of a sheet as "top,right,bottom,left". Label paper has none. */
  margins?: string;
}

export const mostLabels = 20_000;
const rolls = new Map([
  ['Label', 1],
  ['2Columns-Label', 2],
  ['3Columns-Label', 3],
]);
/** The room inside a label on each side, in millimetres. */
export const labelPadding = 1.5;

/** Where the labels stand on a page. On label paper a page is one row. */
function tile({ width, height, horizontalSpacing, verticalSpacing, paperKind, margins }: LabelSheet, rtl: boolean) {
  const within = (value: number, least: number) => value >= least && value <= 297;
  const sound = within(width, 10) && within(height, 10) && within(horizontalSpacing, 0) && within(verticalSpacing, 0);
  refuse(!sound && 'Invalid-Label-Size');
  const inRow = rolls.get(paperKind);
  const paper = inRow ? [inRow * (width + horizontalSpacing) - horizontalSpacing, height] : measuresOf(paperKind);
  refuse((width > paper[0] + 1e-6 || height > paper[1]) && 'Invalid-Label-Size');
  const [top, right, bottom, left] = inRow ? [0, 0, 0, 0] : marginsOf(margins);
  const starts = (length: number, size: number, spacing: number, before: number, after: number) => {
    // The margins give way to a label that would not fit between them.
    const kept = before + after > 0 ? Math.min(1, (length - size) / (before + after)) : 0;
    const count = Math.floor((length - kept * (before + after) + spacing) / (size + spacing) + 1e-6);
    return Array.from({ length: count }, (_, place) => kept * before + place * (size + spacing));
  };
  const across = starts(paper[0], width, horizontalSpacing, rtl ? right : left, rtl ? left : right);
  return {
    paper,
    places: starts(paper[1], height, verticalSpacing, top, bottom).flatMap((y) => across.map((x) => [x, y])),
  };
}

/** Puts a piece into the middle of its label, and makes it smaller where it would not fit. */
function fitted(print: Printing, piece: Piece, { width, height, drawBorder }: LabelSheet): Mark[] {
  const [across, down] = [width - 2 * labelPadding, height - 2 * labelPadding];
  let [scale, block] = [1, piece(print, across)];
  while (block.height * scale > down) block = piece(print, across / (scale *= 0.92));
  const top = (height - block.height * scale) / 2;
  const border = {
    kind: 'box',
    x: 0.2,
    y: 0.2,
    width: width - 0.4,
    height: height - 0.4,
    radius: 1.5,
    stroke: frame,
  } as const;
  return given([
    drawBorder && border,
    { ...moved(labelPadding, top, block.marks), scale: scale < 1 ? scale : undefined },
  ]);
}

/** Tiles labels over the paper, each `count` times. */
export async function labelsPdf(
  scope: PrintScope,
  title: Message,
  sheet: LabelSheet,
  labels: { label: Piece; count?: number }[],
): Promise<FileAnswer> {
  const { paper, places } = tile(sheet, scope.language === 'fa');
  const total = labels.reduce((sum, { count = 1 }) => sum + Math.max(0, count), 0);
  refuse(total > Math.min(mostLabels, mostPages * places.length) && 'Too-Much-To-Print');
  const print = new Printing(scope);
  const pages: Page[] = [];
  let placed = 0;
  for (const { label, count = 1 } of labels) {
    const marks = fitted(print, label, sheet);
    for (let copy = 0; copy < count; copy++) {
      const place = placed++ % places.length;
      if (place === 0) pages.push({ width: paper[0], height: paper[1], mirrored: print.rtl, marks: [] });
      pages.at(-1)!.marks.push(moved(places[place][0], places[place][1], marks));
    }
    await setImmediate();
  }
  return painter.pdf(print.t.translate(title), pages, print.setting);
}
