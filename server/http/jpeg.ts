import { refuse } from './refusal';

const prefix = 'data:image/jpeg;base64,';

/** The bytes of a picture that came as a data address. Only real JPEG data is kept: it is served as such. */
export function readJpeg(address: string, maxBytes: number): Buffer {
  refuse(address.length > maxBytes * 1.4 && 'File-Is-Too-Large');
  const bytes = Buffer.from(address.slice(prefix.length), 'base64');
  refuse((!address.startsWith(prefix) || !isJpeg(bytes)) && 'Invalid-Data');
  refuse(bytes.length > maxBytes && 'File-Is-Too-Large');
  return bytes;
}

/** Width and height, from the segment that holds them; null for what is no JPEG. */
export function jpegSize(data: Buffer): [width: number, height: number] | null {
  if (data.length < 4 || data.readUInt16BE(0) !== 0xffd8) return null;
  for (let at = 2; at + 9 < data.length && data[at] === 0xff; at += 2 + data.readUInt16BE(at + 2)) {
    const marker = data[at + 1];
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return [data.readUInt16BE(at + 7), data.readUInt16BE(at + 5)];
  }
  return null;
}

function isJpeg(data: Buffer): boolean {
  const size = jpegSize(data);
  return size !== null && size[0] > 0 && size[1] > 0;
}
