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
};
const drawn = new Map<string, Buffer>();

const svg = (background: string, content: string) =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" width="96" height="96">` +
      `<rect width="48" height="48" rx="6" fill="${background}"/>${content}</svg>`,
  );

/** The default picture of a kind of record; undefined when there is none of that name. */
export function defaultPicture(name: string): Buffer | undefined {
  if (!Object.hasOwn(icons, name)) return undefined;
  if (!drawn.has(name)) {
    const icon = readFileSync(resolve(`@tabler/icons/outline/${icons[name]}.svg`), 'utf8');
    const paths = [...icon.matchAll(/<path d="[^"]+" \/>/g)].join('');
    const stroke = 'fill="none" stroke="#304967" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"';
    drawn.set(name, svg('#e8edf3', `<g transform="translate(12 12)" ${stroke}>${paths}</g>`));
  }
  return drawn.get(name);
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
