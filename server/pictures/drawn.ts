import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

const { resolve } = createRequire(import.meta.url);

/** The icon that stands for a record without a picture of its own. */
const icons: Record<string, string> = {
  contact: 'user',
  product: 'package',
  service: 'tool',
  bank: 'building-bank',
  cash: 'cash-register',
  'petty-cash': 'wallet',
  check: 'cash',
  salesman: 'user-dollar',
  project: 'briefcase',
  warehouse: 'building-warehouse',
  account: 'folder',
  revenue: 'coins',
  expense: 'tags',
  file: 'file',
  'file-picture': 'photo',
  'file-pdf': 'file-type-pdf',
  'file-text': 'file-text',
  'file-sheet': 'file-spreadsheet',
  'file-video': 'movie',
  'file-sound': 'music',
  'file-zip': 'file-zip',
};
const drawn = new Map<string, Buffer>();

const svg = (background: string, content: string) =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" width="96" height="96">` +
      `<rect width="48" height="48" rx="6" fill="${background}"/>${content}</svg>`,
  );

/** The default picture of a kind of record or file; undefined when there is none of that name. */
export function defaultPicture(name: string): Buffer | undefined {
  return drawnOnce(name, name, (icon) => svg('#e8edf3', `<g transform="translate(12 12)" ${stroke(1.5)}>${icon}</g>`));
}

/** The same for the line of a list: the bare icon. */
export function smallPicture(name: string): Buffer | undefined {
  const head = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="16" height="16"';
  return drawnOnce(`${name}/16`, name, (icon) => Buffer.from(`${head} ${stroke(1.7)}>${icon}</svg>`));
}

const stroke = (width: number) =>
  `fill="none" stroke="#304967" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`;

function drawnOnce(key: string, name: string, draw: (icon: string) => Buffer): Buffer | undefined {
  if (!Object.hasOwn(icons, name)) return undefined;
  if (!drawn.has(key)) {
    const icon = readFileSync(resolve(`@tabler/icons/outline/${icons[name]}.svg`), 'utf8');
    drawn.set(key, draw([...icon.matchAll(/<path d="[^"]+" \/>/g)].join('')));
  }
  return drawn.get(key);
}

const colours = ['#1863b4', '#17714a', '#7344ab', '#9a5200', '#bd2c2c', '#304967'];

/** A bank's sign: its first letter on a colour of its own, so that accounts are told apart at a glance. */
export function bankPicture(name: string): Buffer {
  const letters = name.replace(/^بانک\s+/, '').match(/\p{L}/gu);
  if (!letters || name === 'bank') return defaultPicture('bank')!;
  const sum = letters.reduce((total, letter) => (total * 31 + letter.codePointAt(0)!) % 9973, 0);
  const text =
    '<text x="24" y="31" text-anchor="middle" font-family="Vazirmatn, Tahoma, sans-serif" font-size="22" ' +
    `font-weight="600" fill="#fff">${letters[0]}</text>`;
  return svg(colours[sum % colours.length], text);
}
