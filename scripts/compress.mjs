// Lays a compressed copy beside every text of a built client; the server sends it to browsers that can read it.
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';

const folder = process.argv[2];
const files = (await readdir(folder, { recursive: true })).filter((name) => /\.(js|css|svg|json|txt)$/.test(name));
await Promise.all(
  files.map(async (name) => {
    const text = await readFile(join(folder, name));
    const compressed = await promisify(brotliCompress)(text);
    if (compressed.length < text.length) await writeFile(join(folder, `${name}.br`), compressed);
  }),
);
