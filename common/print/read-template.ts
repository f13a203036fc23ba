/*
 * Checks a template of unknown origin and rebuilds it from known members. Small readers for texts,
 * numbers and choices are combined into readers for shapes, sections and the page, and these into
 * the one for a whole template. A reader returns the value to keep or throws `Unsound`, which ends
 * the reading at the first bad value; `readTemplate` turns that into null.
 */
import { PrintFormType } from './form-type';
import {
  borderStyles,
  type FormShape,
  greatestRadius,
  newBorderSetting,
  newPageSetting,
  newSection,
  newShape,
  type PrintTemplate,
  sides,
  symbologies,
} from './template';

/** Reads one value of a template: answers it as it is kept, or throws `Unsound`. */
type Reader = (value: any) => unknown;
/**
 * Marks bad input, so that `readTemplate` can tell it from a fault in the program, which it throws
 * on.
 */
class Unsound extends Error {}

const passing =
  (test: (value: any) => boolean): Reader =>
  (value) => {
    if (!test(value)) throw new Unsound();
    return value;
  };
/**
 * The length is tested first, so the pattern never runs over a longer text. Patterns must not have
 * the flag `g`, with which `test` would go on from its last match.
 */
const text = (longest: number, form = /^/) =>
  passing((value) => typeof value === 'string' && value.length <= longest && form.test(value));
/**
 * NaN fails both comparisons and is refused, as is a number written as text.
 */
const number = (least: number, most: number) =>
  passing((value) => typeof value === 'number' && value >= least && value <= most);
const whole = (least: number, most: number) =>
  passing((value) => Number.isInteger(value) && value >= least && value <= most);
const oneOf = (...values: unknown[]) => passing((value) => values.includes(value));
const flag = oneOf(true, false);
const list =
  (most: number, item: Reader): Reader =>
  (value) =>
    (passing((all) => Array.isArray(all) && all.length <= most)(value) as unknown[]).map(item);

/** Reads the members of `defaults` and no others, in their order; one that is missing keeps its default. */
const record =
  (defaults: () => object, readers: Record<string, Reader>): Reader =>
  (value) => {
    // Null has to be refused here: reading a member of it would throw a TypeError, which
    // `readTemplate` passes on.
    passing((one) => typeof one === 'object' && one !== null)(value);
    const members = Object.entries(defaults());
    // Null counts as missing, and a default goes through its reader too. So a default that its
    // reader refuses makes the member required. Every member of the defaults needs a reader here,
    // or the call throws a TypeError.
    return Object.fromEntries(members.map(([name, usual]) => [name, readers[name](value[name] ?? usual)]));
  };

/**
 * Limits for texts count characters. An image is held as base64, four characters for three bytes,
 * so 3,000,000 characters carry about 2.25 million bytes.
 */
export const templateBounds = {
  name: 100,
  text: 50_000,
  dateFormat: 20,
  image: 3_000_000,
  /** The most dots that a picture may have: an A4 page at 400 to the inch has fewer. */
  dots: 20_000_000,
  shapes: 1000,
  pixels: 20_000,
};
export const imageForm = /^data:image\/(png|jpeg|gif|webp|bmp);base64,[\w+/]*={0,2}$/;

const pixels = number(0, templateBounds.pixels);
const place = number(-templateBounds.pixels, templateBounds.pixels);
const color = text(40, /^(#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})|[a-z]+|rgba?\([\d.,% ]+\))$/i);

/**
 * One table serves all types of shapes: `record` uses just the readers whose names occur in the
 * defaults of the type at hand.
 */
const shapeReaders: Record<string, Reader> = {
  type: text(10),
  left: place,
  top: place,
  width: pixels,
  height: pixels,
  borderColor: color,
  backColor: color,
  foreColor: color,
  borderSetting: record(newBorderSetting, {
    ...Object.fromEntries(
      sides.flatMap((side) => [
        [`${side}Width`, number(0, 5)],
        [`${side}Style`, oneOf(...borderStyles)],
      ]),
    ),
    radius: whole(0, greatestRadius),
  }),
  fontName: text(50),
  fontSize: number(1, 200),
  fontBold: flag,
  fontItalic: flag,
  fontUnderline: flag,
  dataField: text(50, /^\w*$/),
  tooltip: text(500),
  text: text(templateBounds.text),
  textHAlign: oneOf('left', 'center', 'right'),
  textVAlign: oneOf('top', 'middle', 'bottom'),
  textRTL: flag,
  readonly: flag,
  rotation: number(0, 360),
  image: text(templateBounds.image, imageForm),
  empty: flag,
  symbology: oneOf(...symbologies),
};

/**
 * The type is checked before it picks the function that makes the defaults. With `?.`, a null
 * shape fails that check as `Unsound` too.
 */
const shape: Reader = (value) =>
  record(newShape[oneOf(...Object.keys(newShape))(value?.type) as FormShape['type']], shapeReaders)(value);

const section = record(() => newSection('', 0), {
  title: text(100),
  key: text(50, /./),
  height: pixels,
  shapes: list(templateBounds.shapes, shape),
  repeatable: flag,
  repeat: whole(1, 20),
  highlightHeight: flag,
});

/**
 * Margins are a record of their own, so one that gives only `left` keeps the usual other three.
 */
const pageSetting = record(newPageSetting, {
  margins: record(() => newPageSetting().margins, Object.fromEntries(sides.map((side) => [side, number(0, 100)]))),
  orientation: oneOf('Portrait', 'Landscape'),
  paperKind: text(30),
  columnsCount: whole(1, 6),
  width: number(10, 1000),
  height: number(10, 1000),
});

/**
 * `type` and `sections` default to null, which their readers refuse, so both must be given. The
 * empty `pageSetting` is filled up by its own reader.
 */
const template = record(() => ({ id: 0, name: '', type: null, sections: null, pageSetting: {}, dateFormat: '' }), {
  id: whole(0, Number.MAX_SAFE_INTEGER),
  name: text(templateBounds.name),
  type: oneOf(...Object.values(PrintFormType)),
  sections: list(20, section),
  pageSetting,
  dateFormat: text(templateBounds.dateFormat),
});

/**
 * Reads a template that was posted, stored or uploaded, and keeps only the members that templates have. Answers null if
 * it is no template.
 */
export function readTemplate(json: unknown): PrintTemplate | null {
  try {
    const read = template(json) as PrintTemplate;
    const keys = new Set(read.sections.map(({ key }) => key));
    // Refuses a template without sections, and one where two share a key: two sections with one
    // key give a set of size 1.
    return keys.size > 0 && keys.size === read.sections.length ? read : null;
  } catch (error) {
    if (error instanceof Unsound) return null;
    throw error;
  }
}
