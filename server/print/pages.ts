import { isPaperSize, paperMeasures } from '../../common/print/paper';
import { Refusal } from '../http/refusal';
import { flow, type Item } from './flow';
import { type Mark, moved, type Page } from './marks';
import { beside, captionStyle, type Piece, rule, stack, text } from './pieces';
import type { Printing } from './printing';

/** A sheet as the built-in layouts use it: the same head and foot on every page. */
export interface Sheet {
  paperSize: string;
  /**
   * The margins at the top, right, bottom and left in millimetres, joined by commas; each is 10 where the text is
   * absent.
   */
  margins?: string;
  head: Piece;
  footer?: string;
  showDateTime: boolean;
  /** The rows on a page; 0 for as many as fit. */
  rowCount?: number;
}

export function measuresOf(paperSize: string): [width: number, height: number] {
  if (!isPaperSize(paperSize)) throw new Refusal('Invalid-Paper');
  return paperMeasures[paperSize];
}

/** The margins at the top, right, bottom and left. */
export function marginsOf(text = ''): number[] {
  const parts = text.split(',').map((part) => parseInt(part));
  return [0, 1, 2, 3].map((side) =>
    parts.length === 4 && !isNaN(parts[side]) ? Math.min(Math.max(parts[side], 0), 50) : 10,
  );
}

const gap = 2;
/** The least height for content, in millimetres: the head of a table and a row or two. */
const leastRoom = 25;

/**
 * So many pages are kept until their total is known, which each page names. Of a longer print, each page is laid out a
 * second time when it is drawn.
 */
const mostKept = 50;

/** The pages of one table or record, which counts them by itself. */
export async function* pagesOf(
  print: Printing,
  sheet: Sheet,
  content: (width: number) => Iterable<Item>,
): AsyncGenerator<Page, void> {
  const [width, height] = measuresOf(sheet.paperSize);
  const [top, right, bottom, left] = marginsOf(sheet.margins);
  const inner = width - left - right;
  const head = sheet.head(print, inner);
  const foot = (page: number, count: number) => footOf(print, sheet, page, count)(print, inner);
  const footTop = height - bottom - foot(1, 1).height;
  const bodyTop = top + head.height + gap;
  if (footTop - bodyTop < leastRoom) throw new Refusal('No-Room-On-Paper');

  const bodies = () => flow(content(inner), footTop - bodyTop - 1, sheet.rowCount);
  const kept: Mark[][] = [];
  let count = 0;
  for await (const body of bodies()) if (++count <= mostKept) kept.push(body);
  const start = print.rtl ? right : left;
  let number = 0;
  for await (const body of count > mostKept ? bodies() : kept) {
    yield {
      width,
      height,
      mirrored: print.rtl,
      marks: [
        moved(start, top, head.marks),
        moved(start, bodyTop, body),
        moved(start, footTop, foot(++number, count).marks),
      ],
    };
  }
}

function footOf({ t, now }: Printing, { footer, showDateTime }: Sheet, page: number, count: number): Piece {
  const printed = t.translate('Printed-At', t.formatDate(now), t.formatDate(now, 'shortTime'));
  return stack([
    footer && text(footer, { align: 'center' }),
    footer && rule('solid', '#aaa'),
    beside([
      ['2*', text(showDateTime ? printed : '', captionStyle)],
      ['1*', text(t.translate('Page-x-Of-y', page, count), { ...captionStyle, align: 'end' })],
    ]),
  ]);
}
