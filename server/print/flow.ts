import { setImmediate } from 'node:timers/promises';
import { refuse } from '../http/refusal';
import { flatten, type Line, type Mark, moved } from './marks';
import { type Block, lineHeight } from './pieces';

/** A block on its way onto pages. */
export interface Item extends Block {
  withNext?: boolean;
  /** Makes the block that stands above the item when it begins a page: the head of its table. */
  opening?: () => Block;
  /** The same for the rest of an item that was split, if its beginning changes what stands there. */
  resumed?: () => Block;
  /** Makes the block that stands below the item when it ends a page, and says how much room that needs. */
  closing?: () => Block;
  reserve?: number;
  /** Whether the item counts for `perPage`, after which a page ends. */
  counted?: boolean;
  /** Whether a run that fits on no page may part above the item. */
  parting?: boolean;
  /** The item's block with less height, which saves a page where the usual one doesn't fit. */
  lower?: Block;
}

/** The most pages of a print: far more than anybody prints, and what the server's memory holds. */
export const mostPages = 3000;

/** Fills pages, or columns, of a height with blocks. Only a block that is taller than a page is split. */
export async function* flow(items: Iterable<Item>, height: number, perPage = 0): AsyncGenerator<Mark[], void> {
  let page: Mark[] = [];
  let [y, count, pages] = [0, 0, 1];
  let last: Item | null = null;

  const put = (block?: Block) => {
    if (!block) return;
    page.push(moved(0, y, block.marks));
    y += block.height;
  };
  const fits = (run: Item[]) => y + heightOf(run) + (run.at(-1)!.reserve ?? 0) <= height + 1e-6;
  async function* turn(next: Item) {
    put(last?.closing?.());
    yield page;
    refuse(++pages > mostPages && 'Too-Much-To-Print');
    [page, y, count, last] = [[], 0, 0, null];
    put(next.opening?.());
    await setImmediate();
  }

  for (let run of runsOf(items, height)) {
    if (!fits(run) && (fits(lowered(run)) || heightOf(run) > height)) run = lowered(run);
    const full = perPage > 0 && count >= perPage && run.some(({ counted }) => counted);
    // Items that fit on no page may as well begin here, if the last of them, which is split, still does.
    const tall = heightOf(run) > height && y + heightOf(run.slice(0, -1)) < height / 2;
    if (last && (full || (!fits(run) && !tall))) {
      yield* turn(run[0]);
      // What stands above the run here may take the room that it needs.
      if (!fits(run)) run = lowered(run);
    }
    for (let item of run) {
      if (last && !fits([item]) && (item.height < height * 0.75 || y > height / 2)) yield* turn(item);
      while (!fits([item]) && item.height > smallestPart) {
        const [first, rest] = split(item, Math.max(smallestPart, height - y - (item.reserve ?? 0)));
        put(first);
        last = item;
        yield* turn((item = { ...item, ...rest, opening: item.resumed ?? item.opening }));
      }
      put((last = item));
      if (item.counted) count++;
    }
  }
  yield page;
}

const smallestPart = 10;

const heightOf = (run: Item[]) => run.reduce((sum, item) => sum + item.height, 0);
const lowered = (run: Item[]) => run.map((item) => ({ ...item, ...item.lower }));

/** Joins the items that stay together; where they fit on no page, as many as do at the end. */
function* runsOf(items: Iterable<Item>, height: number): Iterable<Item[]> {
  const fits = (run: Item[]) => (run[0]?.opening?.().height ?? 0) + heightOf(lowered(run)) <= height;
  let run: Item[] = [];
  for (const item of items) {
    run.push(item);
    if (item.withNext) continue;
    yield run;
    run = [];
  }
  const end = fits(run) ? 0 : run.findIndex(({ parting }, place) => parting && fits(run.slice(place)));
  if (end > 0) yield run.splice(0, end);
  if (run.length) yield run;
}

/** Parts a block above the first line of text that doesn't fit. */
function split({ marks, height }: Block, room: number): [Block, Block] {
  const all = flatten(marks);
  const tops = all.flatMap((mark) =>
    mark.kind === 'text' && mark.y + lineHeight(mark.size) / 2 > room ? [mark.y - lineHeight(mark.size) / 2] : [],
  );
  const cut = Math.max(
    room / 2,
    tops.reduce((least, top) => Math.min(least, top), room),
  );
  const part = (from: number, to: number): Block => {
    const within = (y: number) => Math.min(Math.max(y, from), to);
    const kept = all.flatMap((mark): Mark[] => {
      if (mark.kind === 'rules') {
        const lines = mark.lines.filter(([, y1, , y2]) => Math.max(y1, y2) >= from && Math.min(y1, y2) <= to);
        return [{ ...mark, lines: lines.map(([x1, y1, x2, y2]): Line => [x1, within(y1), x2, within(y2)]) }];
      }
      if (mark.kind !== 'box') return mark.y >= from && mark.y < to ? [mark] : [];
      const [top, bottom] = [within(mark.y), within(mark.y + mark.height)];
      return bottom > top ? [{ ...mark, y: top, height: bottom - top }] : [];
    });
    return { height: to - from, marks: [moved(0, -from, kept)] };
  };
  return [part(0, cut), part(cut, height)];
}
