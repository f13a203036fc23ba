import { isolated, persianLetter } from '../../../common/localization/grouped-figures';
import { round } from '../../../common/money';
import {
  cornerRadius,
  fontOf,
  type FormShape,
  hasSameSides,
  sides,
  textPadding,
  type TextShape,
} from '../../../common/print/template';
import { barsOf } from '../barcodes';
import { type Area, type Line, type Mark, moved, type TextMark } from '../marks';
import { given, lineHeight } from '../pieces';
import { type Printing, show } from '../printing';
import { isFigure, type Value } from '../values';

/** The millimetres in a pixel of the designer. */
export const pixel = 0.254;

/** What a shape shows: a value, or a picture. */
export type Content = Value | Buffer;

/** The marks of a shape as the designer shows it, with its content; they count from its section's corner. */
export function shapeMarks(print: Printing, shape: FormShape, content: Content): Mark {
  const { leftWidth, topWidth, rightWidth, bottomWidth } = shape.borderSetting;
  const inner: Area = {
    x: leftWidth * pixel,
    y: topWidth * pixel,
    width: (shape.width - leftWidth - rightWidth) * pixel,
    height: (shape.height - topWidth - bottomWidth) * pixel,
  };
  const inside = inner.width > 0 && inner.height > 0 ? contentMarks(print, shape, content, inner) : [];
  return moved(shape.left * pixel, shape.top * pixel, given([ground(shape), ...inside, ...border(shape)]));
}

const isClear = (color: string) => /^(transparent|#...0|#......00)$/.test(color);

function ground(shape: FormShape): Mark | null {
  if (isClear(shape.backColor)) return null;
  const [width, height, radius] = [shape.width, shape.height, cornerRadius(shape)].map((length) => length * pixel);
  return { kind: 'box', x: 0, y: 0, width, height, radius, fill: shape.backColor };
}

/** The border lies inside the shape, as on the screen. */
function border(shape: FormShape): Mark[] {
  const { borderSetting: setting, borderColor: color } = shape;
  if (isClear(color)) return [];
  const [width, height] = [shape.width * pixel, shape.height * pixel];
  if (hasSameSides(setting)) {
    const thickness = setting.topWidth * pixel;
    if (!thickness) return [];
    const [half, dash] = [thickness / 2, setting.topStyle];
    // A line is a shape without a height, or a width: on the screen, too, its two borders lie side by side.
    const both = 2 * thickness;
    if (Math.min(width, height) < both) {
      const line: Line = width < height ? [thickness, 0, thickness, height] : [0, thickness, width, thickness];
      return [{ kind: 'rules', lines: [line], thickness: both, color, dash }];
    }
    const radius = Math.max(0, cornerRadius(shape) * pixel - half);
    const area = { x: half, y: half, width: width - thickness, height: height - thickness };
    return [{ kind: 'box', ...area, radius, stroke: { thickness, color, dash } }];
  }
  return sides.flatMap((side): Mark[] => {
    const thickness = setting[`${side}Width`] * pixel;
    const at = {
      left: thickness / 2,
      top: thickness / 2,
      right: width - thickness / 2,
      bottom: height - thickness / 2,
    }[side];
    const line: Line = side === 'left' || side === 'right' ? [at, 0, at, height] : [0, at, width, at];
    return thickness ? [{ kind: 'rules', lines: [line], thickness, color, dash: setting[`${side}Style`] }] : [];
  });
}

function contentMarks(print: Printing, shape: FormShape, content: Content, inner: Area): Mark[] {
  if (Buffer.isBuffer(content)) return [{ kind: 'picture', ...inner, content }];
  if (shape.type === 'text') return textMarks(print, shape, content, inner);
  if (shape.type !== 'barcode') return [];
  // A scanner wants the bare figure, without groups of thousands.
  const figure =
    content &&
    typeof content === 'object' &&
    ('amount' in content ? content.amount : 'number' in content ? content.number : null);
  const value = typeof figure === 'number' ? String(round(figure, 4)) : show(print.t, content);
  const bars = barsOf(value, shape.symbology, inner.width, inner.height);
  if (bars) return [{ ...bars, x: inner.x, y: inner.y, color: shape.foreColor }];
  return textMarks(
    print,
    { ...shape, textHAlign: 'center', textVAlign: 'middle', textRTL: false, rotation: 0 },
    { code: value },
    inner,
  );
}

type Lettering = FormShape & Pick<TextShape, 'textHAlign' | 'textVAlign' | 'textRTL' | 'rotation'>;

/** The part of a line's height that letters leave free even with all their marks, half above and half below. */
const leading = (size: number) => lineHeight(size) / 5;

/**
 * Text wraps, unless it is turned: then it stands in the middle on one line. The value of a field shrinks to fit, other
 * text is clipped.
 */
function textMarks(print: Printing, shape: Lettering, value: Value, inner: Area): Mark[] {
  const shown = show(print.t, value);
  if (!shown) return [];
  const { rotation, foreColor: color, fontItalic: italic, fontUnderline: underline } = shape;
  const font = fontOf(shape);
  const sides = 2 * textPadding * pixel;
  const width = Math.max(pixel, inner.width - sides);
  const room = inner.height - (rotation ? sides : 0);
  const figure = isFigure(value);
  // A date may have the month's name in it; other figures would swap their groups.
  const rtl = figure ? print.runsRightToLeft(shown) : shape.textRTL;
  const linesIn = (size: number) => print.wrap(shown, font, size, figure || rotation ? Infinity : width, rtl);
  const [sine, cosine] = [Math.sin, Math.cos].map((of) => Math.abs(of((rotation * Math.PI) / 180)));
  const words = shape.dataField && !rotation ? shown.split(/\s/) : [];
  const unbroken = width / Math.max(0, ...words.map((word) => print.widthOf(word, font, 1)));
  // Only what would take less than half of the type is broken, such as the address of a page.
  const largest = unbroken < shape.fontSize / 2 ? Infinity : unbroken;
  const fits = (size: number) => {
    if (size > largest) return false;
    const lines = linesIn(size);
    const across = Math.max(...lines.map((line) => print.widthOf(line, font, size)));
    const down = lines.length * lineHeight(size) - leading(size);
    return across * cosine + down * sine <= width + 1e-6 && across * sine + down * cosine <= room + 1e-6;
  };
  const whole = fits(shape.fontSize);
  const shrinks = !whole && (figure || !!shape.dataField);
  const size = shrinks ? largestBelow(shape.fontSize, fits) : shape.fontSize;
  // In a box for the other language, "Ltd." would lose its dot to the front, and half a name its bracket.
  const lines = linesIn(size).map((line) =>
    shape.dataField && persianLetter.test(line) !== rtl ? isolated(line, !rtl) : line,
  );
  // A single line stays level with its neighbours however small it gets.
  const step = lineHeight(lines.length > 1 ? size : shape.fontSize);
  const height = lines.length * step;
  const set = (x: number, y: number, align: TextMark['align']) =>
    lines.map((text, line): TextMark => ({
      kind: 'text',
      x,
      y: y + (line + 0.5) * step,
      text,
      font,
      size,
      align,
      rtl,
      color,
      italic,
      underline,
    }));

  const clipped = (marks: Mark[]) => [{ ...moved(inner.x, inner.y, marks), clip: inner }];
  if (rotation)
    return clipped([{ ...moved(inner.width / 2, inner.height / 2, set(0, -height / 2, 'center')), turn: rotation }]);
  const x = textPadding * pixel + { left: 0, center: width / 2, right: width }[shape.textHAlign];
  const isWhole = whole || shrinks;
  // A line that is cut off below is left out: the tops of its letters alone would look like a fault of the printer.
  const staying = isWhole ? lines.length : Math.max(1, Math.floor((inner.height + leading(size)) / step + 1e-6));
  const free = inner.height - staying * step;
  const top = free < 0 ? free / 2 : { top: 0, middle: free / 2, bottom: free }[shape.textVAlign];
  if (isWhole) return [moved(inner.x, inner.y, set(x, top, shape.textHAlign))];
  return clipped(set(x, Math.max(top, -leading(size) / 2), shape.textHAlign).slice(0, staying));
}

/** The largest type below `size` that fits, in quarters of a point: at others, searches in a PDF find no words. */
function largestBelow(size: number, fits: (size: number) => boolean): number {
  let [fitting, tooLarge] = [0, Math.ceil(size * 4)];
  while (tooLarge - fitting > 1) {
    const middle = (fitting + tooLarge) >> 1;
    if (fits(middle / 4)) fitting = middle;
    else tooLarge = middle;
  }
  return (fitting || tooLarge) / 4;
}
