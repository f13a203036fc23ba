import type { PrintFormType } from './form-type';

/*
 * A designed template as it is edited, stored and printed. Places and sizes are whole pixels at 100 to the inch, page
 * sizes and margins millimetres, font sizes points.
 */

export interface PrintTemplate {
  /** The id is 0 until the template is stored. */
  id: number;
  name: string;
  type: PrintFormType;
  sections: FormSection[];
  pageSetting: PageSetting;
  /** A pattern such as "yyyy/MM/dd"; empty for the usual one of the language. */
  dateFormat: string;
}

export interface FormSection {
  title: string;
  key: string;
  height: number;
  /** The shapes from the lowest to the topmost. */
  shapes: FormShape[];
  repeatable: boolean;
  /** How often the section is printed. */
  repeat: number;
  /** Whether the designer shades what lies beyond one page. */
  highlightHeight: boolean;
}

export const newSection = (key: string, height: number): FormSection => ({
  title: key,
  key,
  height,
  shapes: [],
  repeatable: false,
  repeat: 1,
  highlightHeight: false,
});

export const newPageSetting = () => ({
  margins: { left: 10, top: 10, right: 10, bottom: 10 },
  orientation: 'Portrait' as 'Portrait' | 'Landscape',
  paperKind: 'A4',
  columnsCount: 1,
  /** The measures of "Custom" paper; other kinds have their own. */
  width: 100,
  height: 100,
});
export type PageSetting = ReturnType<typeof newPageSetting>;

export const borderStyles = ['solid', 'dashed', 'dotted'] as const;
export type BorderStyle = (typeof borderStyles)[number];
export const sides = ['left', 'top', 'right', 'bottom'] as const;
export type Side = (typeof sides)[number];

export const newBorderSetting = () => ({
  leftWidth: 1,
  topWidth: 1,
  rightWidth: 1,
  bottomWidth: 1,
  leftStyle: 'solid' as BorderStyle,
  topStyle: 'solid' as BorderStyle,
  rightStyle: 'solid' as BorderStyle,
  bottomStyle: 'solid' as BorderStyle,
  /** The radius counts in steps of five pixels. */
  radius: 0,
});
export type BorderSetting = ReturnType<typeof newBorderSetting>;

const box = () => ({
  left: 0,
  top: 0,
  width: 100,
  height: 24,
  borderColor: '#000',
  backColor: '#FFF',
  foreColor: '#000',
  borderSetting: newBorderSetting(),
  fontName: 'IranSans-Web',
  fontSize: 8,
  fontBold: false,
  fontItalic: false,
  fontUnderline: false,
  /** The code of the field that the shape shows; empty for fixed content. */
  dataField: '',
  /** The field's path in the tree. */
  tooltip: '',
});

/** Grey and white squares, which stand for a picture until one is chosen. */
const placeholderImage =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAABQAAAAUCAAAAACo4kLRAAAAGElEQVR42mO4Cwf/4YBhSAsimAjpIS0IACFDc/AddhpiAAAAAElFTkSuQmCC';

export const newShape = {
  shape: () => ({ type: 'shape' as const, ...box() }),
  text: () => ({
    type: 'text' as const,
    ...box(),
    text: '',
    textHAlign: 'left' as 'left' | 'center' | 'right',
    textVAlign: 'top' as 'top' | 'middle' | 'bottom',
    textRTL: false,
    /** True for the value of a field, whose text can't be edited. */
    readonly: false,
    rotation: 0,
  }),
  image: () => ({ type: 'image' as const, ...box(), image: placeholderImage, empty: true }),
  barcode: () => ({ type: 'barcode' as const, ...box(), symbology: 'Code 128B' }),
};
export type TextShape = ReturnType<typeof newShape.text>;
export type ImageShape = ReturnType<typeof newShape.image>;
export type BarcodeShape = ReturnType<typeof newShape.barcode>;
export type FormShape = ReturnType<typeof newShape.shape> | TextShape | ImageShape | BarcodeShape;

export const symbologies = ['Code 39', 'Code 128A', 'Code 128B', 'Code 128C', 'QR Barcode'];

// Copies a shape by hand: a structured clone would copy the pictures' texts too.
export const cloneShape = <T extends FormShape>(shape: T): T => ({
  ...shape,
  borderSetting: { ...shape.borderSetting },
});
export const cloneSection = (section: FormSection): FormSection => ({
  ...section,
  shapes: section.shapes.map(cloneShape),
});
export const clonePageSetting = (page: PageSetting): PageSetting => ({ ...page, margins: { ...page.margins } });

const pixelsPerMillimetre = 3.937;

/** The measures of upright papers: in pixels, then in millimetres. */
const papers: Record<string, [width: number, height: number, widthMm: number, heightMm: number]> = {
  A4: [827, 1169, 210, 297],
  A5: [583, 827, 148, 210],
  Letter: [850, 1100, 216, 279],
  Legal: [850, 1400, 216, 356],
  'Thermal 80mm': [315, 787, 80, 200],
  'Thermal 57mm': [224, 787, 57, 200],
};
export const paperKinds = [...Object.keys(papers), 'Custom'];

export const isThermal = ({ paperKind }: PageSetting) => paperKind === 'Thermal 80mm' || paperKind === 'Thermal 57mm';

/** The size of the paper as it lies, upright or turned; a roll is never turned. */
export function paperSize(page: PageSetting) {
  const { paperKind, orientation } = page;
  const [width, height, widthMm, heightMm] =
    paperKind === 'Custom'
      ? [Math.round((827 * page.width) / 210), Math.round((1169 * page.height) / 297), page.width, page.height]
      : papers[paperKinds.includes(paperKind) ? paperKind : 'A4'];
  return orientation === 'Portrait' || isThermal(page)
    ? { width, height, widthMm, heightMm }
    : { width: height, height: width, widthMm: heightMm, heightMm: widthMm };
}

/** A roll has one column, whatever another paper had: it has no end at which a second could begin. */
export const columnsOf = (page: PageSetting) => (isThermal(page) ? 1 : page.columnsCount);

/** The size of one column between the margins, in pixels. A roll has no end: its height is -1. */
export function columnSize(page: PageSetting): { width: number; height: number } {
  const { width, height } = paperSize(page);
  const { left, top, right, bottom } = page.margins;
  return {
    width: Math.round(Math.round(width - pixelsPerMillimetre * left - pixelsPerMillimetre * right) / columnsOf(page)),
    height: isThermal(page) ? -1 : Math.round(height - pixelsPerMillimetre * top - pixelsPerMillimetre * bottom),
  };
}

/** What a format of dates holds: a letter for a day, a month or a year. A date as it shall look has none. */
export const datePart = /[dmy]/i;

/** Whether the margins leave room for anything. */
export function hasRoom(page: PageSetting): boolean {
  const { width, height } = columnSize(page);
  return width >= 10 && (height >= 10 || isThermal(page));
}

/* What the designer's paper and the printed one must draw alike. */

/** Pixels between a text and the sides of its box. */
export const textPadding = 2;

export const hasSameSides = (border: BorderSetting) =>
  sides.every((side) => border[`${side}Width`] === border.topWidth && border[`${side}Style`] === border.topStyle);

export const greatestRadius = 10;

/**
 * The radius of a shape's corners in pixels. With the greatest radius a plain box is round however large it is: that is
 * how circles are kept.
 */
export function cornerRadius({ type, borderSetting, width, height }: FormShape): number {
  if (!hasSameSides(borderSetting)) return 0;
  const half = Math.min(width, height) / 2;
  return type === 'shape' && borderSetting.radius === greatestRadius ? half : Math.min(half, borderSetting.radius * 5);
}

export type TemplateFont = 'regular' | 'bold' | 'serif' | 'serifBold' | 'display';

/** The free font that stands in for the chosen one. */
export function fontOf({ fontName, fontBold }: FormShape): TemplateFont {
  if (fontName === 'B Titr') return 'display';
  if (fontName === 'B Nazanin' || fontName === 'Times New Roman') return fontBold ? 'serifBold' : 'serif';
  return fontBold ? 'bold' : 'regular';
}
