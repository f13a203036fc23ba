import type { Database } from '../store/database';
import { jpegSize } from '../http/jpeg';
import { readLogo } from '../store/business';
import { canvasLibrary } from './libraries';

export interface Logo {
  content: Buffer;
  /** How many times as wide as high it is. */
  ratio: number;
}

/** Unpacked at once, so that a layout knows the shape; larger logos than the client's are printed as they are. */
const mostPixels = 1_000_000;
/** From here on a colour is white: a JPEG leaves traces around a drawing. */
const white = 245;

/** The business's logo. It is stored as a white square with the drawing in its middle; papers show the drawing alone. */
export function printedLogo(db: Database): Logo | null {
  const stored = readLogo(db);
  if (!stored) return null;
  const content = Buffer.from(stored);
  const [width, height] = jpegSize(content) ?? [1, 1];
  return (width * height <= mostPixels && withoutRim(content, width, height)) || { content, ratio: width / height };
}

/** Null for a picture that is white all over or can't be unpacked. */
function withoutRim(content: Buffer, width: number, height: number): Logo | null {
  const { createCanvas, Image } = canvasLibrary();
  const picture = new Image();
  picture.onerror = () => undefined; // Without it a damaged picture throws.
  picture.src = content;
  const whole = createCanvas(width, height).getContext('2d');
  whole.drawImage(picture, 0, 0);
  const { data } = whole.getImageData(0, 0, width, height);
  let [left, top, right, bottom] = [width, height, 0, 0];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (data[at + 3] === 0 || Math.min(data[at], data[at + 1], data[at + 2]) >= white) continue;
      [left, top, right, bottom] = [Math.min(left, x), Math.min(top, y), Math.max(right, x + 1), y + 1];
    }
  }
  if (right === 0) return null;
  const drawing = createCanvas(right - left, bottom - top);
  drawing.getContext('2d').drawImage(whole.canvas, -left, -top);
  return { content: drawing.toBuffer('image/png'), ratio: drawing.width / drawing.height };
}
