import type { Image } from '@napi-rs/canvas';
import { jpegSize } from '../http/jpeg';

/** Twice what screens show, so that it is sharp on fine displays too. */
const side = 256;
/** Larger than any camera's picture; unpacked it takes four bytes for each pixel. */
const mostPixels = 120_000_000;

/** Unpacks a picture; null for what is none, or one too large to unpack. */
export async function loadPicture(content: Buffer, most = mostPixels): Promise<Image | null> {
  const size = sizeOf(content);
  if (!size || size[0] * size[1] > most) return null;
  const { loadImage } = await import('@napi-rs/canvas');
  // It may only begin like a picture.
  return loadImage(content).catch(() => null);
}

/** A small JPEG of a picture on white; null where it can't be unpacked. */
export async function thumbnailOf(content: Buffer): Promise<Buffer | null> {
  const picture = await loadPicture(content);
  if (!picture) return null;
  const { createCanvas } = await import('@napi-rs/canvas');
  const scale = Math.min(1, side / Math.max(picture.width, picture.height));
  const [width, height] = [picture.width, picture.height].map((length) => Math.max(1, Math.round(length * scale)));
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  return canvas.encode('jpeg', 80);
}

/** Width and height as the file's head tells them: they must be known before anything is unpacked. */
function sizeOf(data: Buffer): [width: number, height: number] | null {
  if (data.length < 30) return null;
  const head = data.toString('latin1', 0, 16);
  if (head.startsWith('\x89PNG')) return [data.readUInt32BE(16), data.readUInt32BE(20)];
  if (head.startsWith('GIF8')) return [data.readUInt16LE(6), data.readUInt16LE(8)];
  if (head.startsWith('BM')) return [Math.abs(data.readInt32LE(18)), Math.abs(data.readInt32LE(22))];
  if (head.startsWith('RIFF') && head.endsWith('WEBPVP8 '))
    return [data.readUInt16LE(26) & 0x3fff, data.readUInt16LE(28) & 0x3fff];
  if (head.startsWith('RIFF') && head.endsWith('WEBPVP8L')) {
    const bits = data.readUInt32LE(21);
    return [(bits & 0x3fff) + 1, ((bits >>> 14) & 0x3fff) + 1];
  }
  if (head.startsWith('RIFF') && head.endsWith('WEBPVP8X'))
    return [data.readUIntLE(24, 3) + 1, data.readUIntLE(27, 3) + 1];
  return jpegSize(data);
}
