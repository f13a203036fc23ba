import { refuse } from './refusal';

const prefix = 'data:image/jpeg;base64,';

/** The bytes of a picture that came as a data address. Only real JPEG data is kept: it is served as such. */
export function readJpeg(address: string, maxBytes: number): Buffer {
  const bytes = Buffer.from(address.slice(prefix.length), 'base64');
  refuse(
    !address.startsWith(prefix) || bytes.readUIntBE(0, Math.min(3, bytes.length)) !== 0xffd8ff ? 'Invalid-Data' : null,
  );
  refuse(bytes.length > maxBytes && 'File-Is-Too-Large');
  return bytes;
}
