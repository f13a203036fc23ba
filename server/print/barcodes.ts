import { toLatinDigits } from '../../common/localization/digits';
import { barcodeLibrary } from './libraries';
import type { Area, BarsMark } from './marks';

/** "Code 39", "Code 128A", "Code 128B", "Code 128C" or "QR Barcode". */
export type Symbology = string;

/** The modules that stay free on each side: without them scanners don't find the beginning. */
const quietZone = 10;

/** The bars of a value in a place of this size; null for a value that the symbology can't hold. */
export function barsOf(value: string, symbology: Symbology, width: number, height: number): BarsMark | null {
  const square = symbology.startsWith('QR');
  const text = toLatinDigits(value).trim();
  // Code 128 would take Persian letters without complaint, and scanners read something else.
  if (!text || (!square && !/^[ -~]+$/.test(text))) return null;
  // One encoder serves Code 128 A, B and C: it picks the shortest form of the same text.
  const code = encode(square ? 'qrcode' : symbology === 'Code 39' ? 'code39' : 'code128', text);
  if (!code) return null;
  const bars = 'sbs' in code ? stripes(code.sbs, width, height) : dots(code.pixs, code.pixx, width, height);
  return { kind: 'bars', x: 0, y: 0, width, height, bars, text };
}

function encode(encoder: string, text: string) {
  try {
    return barcodeLibrary().raw(encoder, text, {})[0];
  } catch {
    return null; // The text has small letters, which Code 39 lacks, or more than the code holds.
  }
}

/** Turns the widths of bars and gaps, in turn and in modules, into areas. */
function stripes(widths: number[], width: number, height: number): Area[] {
  const module = width / widths.reduce((sum, one) => sum + one, 2 * quietZone);
  let x = quietZone * module;
  return widths.flatMap((modules, place) => {
    const bar = { x, y: 0, width: modules * module, height };
    x += bar.width;
    return place % 2 === 0 ? [bar] : [];
  });
}

function dots(dark: number[], inRow: number, width: number, height: number): Area[] {
  const size = Math.min(width, height) / (inRow + 4);
  const [left, top] = [(width - inRow * size) / 2, (height - inRow * size) / 2];
  return dark.flatMap((on, place) =>
    on
      ? [{ x: left + (place % inRow) * size, y: top + Math.floor(place / inRow) * size, width: size, height: size }]
      : [],
  );
}
