/*
 * Turns pages of marks into one PDF answer. The pages are taken one by one: the pictures of a page
 * are loaded and scaled first, because that has to be awaited, and then a pen draws its marks in
 * one go without waiting. Marks count in millimetres and the PDF in points, and the pen converts
 * between them at the last moment, mirroring pages that count from the right. Scaled pictures are
 * shared by the whole print, while each page gets a new pen.
 */
import type { Canvas, PDFDocument, SKRSContext2D } from '@napi-rs/canvas';
import { setImmediate } from 'node:timers/promises';
import { templateBounds } from '../../common/print/read-template';
import { FileAnswer } from '../http/file-answer';
import { loadPicture } from '../pictures/thumbnail';
import { canvasLibrary, cssFont, fontFeatures } from './libraries';
import {
  type Area,
  type BoxMark,
  type Dash,
  type GroupMark,
  type Mark,
  type Page,
  type PictureMark,
  point,
  type TextMark,
} from './marks';

/**
 * Points in a millimetre, about 2.83: a page 210 wide becomes about 595 points.
 */
const pt = 1 / point;
const dotsPerMillimetre = 300 / 25.4;
/** Dots are strokes without a length, whose round ends make them. */
const dashes: Record<Dash, number[]> = { solid: [], dashed: [3, 2], dotted: [0, 2] };

/** The answer when there is nothing to print: no body. */
export const nothing = () => new FileAnswer(Buffer.alloc(0), 'application/octet-stream');

/** The pages of a print. Each may be made when it is drawn: a long print then needs no more memory than a short one. */
export type Pages = Iterable<Page> | AsyncIterable<Page>;

/** The painter is an object, so that tests can read the pages on their way. */
export const painter = {
  async pdf(title: string, pages: Pages, { complexScript }: { complexScript: boolean }): Promise<FileAnswer> {
    let pdf: PDFDocument | undefined;
    const pictures = new Pictures();
    for await (const page of pages) {
      // The document begins with the first page, so a print without pages ends as `nothing` below.
      pdf ??= new (canvasLibrary().PDFDocument)({ title, creator: 'Ledgora' });
      // This has to come before the drawing, which skips a picture that it doesn't find here.
      await pictures.load(page.marks);
      const context = pdf.beginPage(page.width * pt, page.height * pt) as SKRSContext2D;
      context.fontFeatureSettings = complexScript ? 'normal' : fontFeatures;
      // A mirrored page starts at minus its width and `across` turns the sign: on a page 210 wide,
      // x = 10 becomes -200 and is drawn 200 from the left.
      new Pen(context, page.mirrored, pictures).draw(page.marks, page.mirrored ? -page.width : 0, 0);
      pdf.endPage();
      // The server answers other calls between two pages.
      await setImmediate();
    }
    return pdf ? new FileAnswer(pdf.close(), 'application/pdf') : nothing();
  },
};

/** A PDF stores pictures without loss: each is scaled to its place first, and embedded once. */
class Pictures {
  /**
   * By the buffer itself, not its bytes, and then by size. Null remembers content that is no
   * picture, so that it isn't tried again; undefined means not loaded yet.
   */
  private readonly scaled = new Map<Buffer, Map<string, Canvas | null>>();

  async load(marks: Mark[]): Promise<void> {
    for (const mark of marks) {
      if (mark.kind === 'group' && holdsPicture(mark)) await this.load(mark.marks);
      // Loading one after the other lets a repeated picture find the first one's result.
      if (mark.kind !== 'picture' || this.of(mark) !== undefined) continue;
      const sizes = this.scaled.get(mark.content) ?? new Map<string, Canvas | null>();
      this.scaled.set(mark.content, sizes.set(`${mark.width} ${mark.height}`, await scale(mark)));
    }
  }

  /** The picture at its size; null for content that is no picture. */
  of({ content, width, height }: PictureMark): Canvas | null | undefined {
    return this.scaled.get(content)?.get(`${width} ${height}`);
  }
}

const holdsPicture = (mark: Mark): boolean =>
  mark.kind === 'picture' || (mark.kind === 'group' && mark.marks.some(holdsPicture));

async function scale({ content, width, height }: PictureMark): Promise<Canvas | null> {
  const picture = await loadPicture(content, templateBounds.dots);
  if (!picture) return null;
  // Pictures are made smaller, never larger: 2000 by 1000 pixels in an area of 50 by 50 get the
  // factor 0.295 and become 591 by 295.
  const by = Math.min(1, Math.min(width / picture.width, height / picture.height) * dotsPerMillimetre);
  // At least one dot each way, or a very thin picture would round to nothing.
  const [across, down] = [picture.width, picture.height].map((length) => Math.max(1, Math.round(length * by)));
  const canvas = canvasLibrary().createCanvas(across, down);
  const context = canvas.getContext('2d');
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, across, down);
  return canvas;
}

/** Draws the marks of one page. */
class Pen {
  /** The context's present settings: setting them again costs more than the drawing. */
  private set: Partial<Record<'font' | 'direction' | 'textAlign' | 'fillStyle', string>> = {};

  constructor(
    private readonly context: SKRSContext2D,
    private readonly mirrored: boolean,
    private readonly pictures: Pictures,
  ) {}

  draw(marks: Mark[], x: number, y: number): void {
    const { context } = this;
    for (const mark of marks) {
      switch (mark.kind) {
        case 'text':
          this.text(mark, this.across(x + mark.x), (y + mark.y) * pt);
          break;
        case 'rules':
          context.beginPath();
          for (const [x1, y1, x2, y2] of mark.lines) {
            context.moveTo(this.across(x + x1), (y + y1) * pt);
            context.lineTo(this.across(x + x2), (y + y2) * pt);
          }
          this.stroke(mark);
          break;
        case 'box':
          this.box(mark, this.place(mark, x, y));
          break;
        case 'picture':
          this.picture(mark, this.place(mark, x, y));
          break;
        case 'bars': {
          const [left, top] = this.place(mark, x, y);
          context.beginPath();
          // Bars count from the left edge on mirrored pages too; mirrored one by one, they would
          // stand in reverse order.
          for (const bar of mark.bars)
            context.rect(left + bar.x * pt, top + bar.y * pt, bar.width * pt, bar.height * pt);
          this.use('fillStyle', mark.color ?? '#000');
          context.fill();
          break;
        }
        case 'group':
          this.group(mark, x + mark.x, y + mark.y);
      }
    }
  }

  private across(x: number): number {
    return (this.mirrored ? -x : x) * pt;
  }

  private place(area: Area, x: number, y: number): Place {
    // Mirrored, the far edge becomes the left one: on a page 210 wide, a box at 10 with width 50
    // covers 150 to 200.
    const left = this.across(x + area.x + (this.mirrored ? area.width : 0));
    return [left, (y + area.y) * pt, area.width * pt, area.height * pt];
  }

  private use(property: keyof Pen['set'], value: string): void {
    // These four settings must change only through here, or the remembered values no longer match
    // the context.
    if (this.set[property] !== value) Object.assign(this.context, { [property]: (this.set[property] = value) });
  }

  private text({ text, font, size, align, rtl, color = '#000', italic, underline }: TextMark, x: number, y: number) {
    const side = this.mirrored && align !== 'center' ? (align === 'left' ? 'right' : 'left') : align;
    // Canvas text stands on its baseline, but `y` is the middle of the line: at size 10 the
    // baseline lies 2.9 points lower.
    const baseline = y + 0.29 * size;
    this.use('font', cssFont(font, size, italic));
    this.use('direction', rtl ? 'rtl' : 'ltr');
    this.use('textAlign', side);
    this.use('fillStyle', color);
    this.context.fillText(text, x, baseline);
    if (!underline) return;
    // Measured after the font is set, on which the width depends.
    const { width } = this.context.measureText(text);
    this.context.fillRect(
      x - { left: 0, center: width / 2, right: width }[side],
      baseline + size / 8,
      width,
      size / 16,
    );
  }

  private stroke({ thickness, color, dash = 'solid' }: NonNullable<BoxMark['stroke']>): void {
    const { context } = this;
    context.lineWidth = thickness * pt;
    context.strokeStyle = color;
    context.lineCap = dash === 'dotted' ? 'round' : 'butt';
    // Dashes grow with the line: at a thickness of 0.2, strokes of 0.6 with gaps of 0.4.
    if (dash !== 'solid') context.setLineDash(dashes[dash].map((length) => length * thickness * pt));
    context.stroke();
    // Solid lines set no dash themselves, so none may be left behind.
    if (dash !== 'solid') context.setLineDash([]);
  }

  private box({ fill, stroke, radius = 0 }: BoxMark, [x, y, width, height]: Place): void {
    const { context } = this;
    context.beginPath();
    if (radius) context.roundRect(x, y, width, height, Math.min(radius * pt, width / 2, height / 2));
    else context.rect(x, y, width, height);
    // The fill comes first, or it would cover the inner half of the stroke.
    if (fill) {
      this.use('fillStyle', fill);
      context.fill();
    }
    if (stroke) this.stroke(stroke);
  }

  private picture(mark: PictureMark, [x, y, width, height]: Place): void {
    const picture = this.pictures.of(mark);
    if (!picture) return;
    // Here a small picture does grow: 100 by 50 dots in an area of 50 by 50 millimetres fill its
    // width and leave 12.5 above and below.
    const by = Math.min(width / picture.width, height / picture.height);
    const [across, down] = [picture.width * by, picture.height * by];
    this.context.drawImage(picture, x + (width - across) / 2, y + (height - down) / 2, across, down);
  }

  private group({ marks, clip, turn, scale }: GroupMark, x: number, y: number): void {
    // A group that only moves its marks needs no change of the context, and the remembered
    // settings stay valid.
    if (!clip && !turn && !scale) return this.draw(marks, x, y);
    const { context } = this;
    context.save();
    // The group's corner becomes the origin, so that turn and scale work about it and the marks
    // inside are drawn from 0, 0.
    context.translate(this.across(x), y * pt);
    if (turn) context.rotate((turn * Math.PI) / 180);
    if (scale) context.scale(scale, scale);
    if (clip) {
      context.beginPath();
      // Set after the turn and scale, so the clip turns and shrinks with the marks.
      context.rect(...this.place({ ...clip, x: 0, y: 0 }, 0, 0));
      context.clip();
    }
    this.draw(marks, 0, 0);
    context.restore();
    // `restore` brings back the settings from before the group, while `set` may hold those made
    // inside it; emptied, it makes the next mark set its own again.
    this.set = {};
  }
}

/** An area in points. */
type Place = [x: number, y: number, width: number, height: number];
