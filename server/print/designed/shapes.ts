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

/** Millimetres in a pixel of the designer. */
export const pixel = 0.254;

/** What a shape shows: a value, or a picture. */
export type Content = Value | Buffer;

/** A shape as the designer shows it, with its content; counted from its section's corner. */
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

/** It lies inside the shape, as on the screen. */
function border(shape: FormShape): Mark[] {
  const { borderSetting: setting, borderColor: color } = shape;
  if (isClear(color)) return [];
  const [width, height] = [shape.width * pixel, shape.height * pixel];
  if (hasSameSides(setting)) {
    const thickness = setting.topWidth * pixel;
    const [half, stroke] = [thickness / 2, { thickness, color, dash: setting.topStyle }];
    const radius = Math.max(0, cornerRadius(shape) * pixel - half);
    const area = { x: half, y: half, width: Math.max(0, width - thickness), height: Math.max(0, height - thickness) };
    return thickness ? [{ kind: 'box', ...area, radius, stroke }] : [];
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
  // A scanner wants the figure, not its groups of thousands.
  const figure =
    content &&
    typeof content === 'object' &&
    ('amount' in content ? content.amount : 'number' in content ? content.number : null);
  const value = typeof figure === 'number' ? String(figure) : show(print.t, content);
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

/** Text wraps and is clipped by its box; a figure shrinks; what is turned stands in the middle and doesn't wrap. */
function textMarks(print: Printing, shape: Lettering, value: Value, inner: Area): Mark[] {
  const shown = show(print.t, value);
  if (!shown) return [];
  const { rotation, foreColor: color, fontItalic: italic, fontUnderline: underline } = shape;
  const font = fontOf(shape);
  const width = Math.max(pixel, inner.width - 2 * textPadding * pixel);
  const figure = isFigure(value);
  const fitting = figure && !rotation ? width / print.widthOf(shown, font, 1) : Infinity;
  const size = Math.min(shape.fontSize, fitting);
  const lines = figure ? [shown] : print.wrap(shown, font, size, rotation ? Infinity : width);
  const step = lineHeight(shape.fontSize);
  const height = lines.length * step;
  // A date may have the month's name in it; other figures would swap their groups.
  const rtl = figure ? print.runsRightToLeft(shown) : shape.textRTL;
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
  const free = Math.max(0, inner.height - height);
  const marks = set(x, { top: 0, middle: free / 2, bottom: free }[shape.textVAlign], shape.textHAlign);
  return height > inner.height
    ? clipped(marks.filter(({ y }) => y - step / 2 < inner.height))
    : [moved(inner.x, inner.y, marks)];
}
