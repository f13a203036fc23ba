import { namedIds } from '@common/calls/named-ids';
import type { Message } from './http-send';

/** Stands for all that a list holds, where records have their ids. */
const wholeList = 0;

/** So many entries have room in an address. */
const mostTold = 200;

/**
 * Up to which entry of the server's log this page knows the records that it has read. Whatever is then done to them from
 * a list says so, and the server asks first if somebody has changed them since.
 */
export class KnownRecords {
  private readonly entries = new Map<string, Map<number, number>>();

  constructor(private readonly root: string) {}

  /** Keeps in mind what an answer has told, which took account of the log up to `entry`. */
  learn(message: Message, answer: any, entry: number): void {
    const { place, path } = this.partsOf(message);
    // The entries of a history have ids of their own. What a select has read leaves the list on the screen as old as it is.
    if (!entry || /\/(history\/|active|selective)/.test(path)) return;
    const known = this.entries.get(place) ?? new Map<number, number>();
    this.entries.set(place, known);
    // A list, a page of one, or a single record.
    const told = answer?.data ?? answer;
    if (Array.isArray(told)) known.set(wholeList, entry);
    for (const row of [told].flat()) if (row?.id) known.set(row.id, entry);
  }

  /**
   * The entry up to which the page knows each record that a message names, with 0 for those of which nothing was read; one
   * entry where it is the same for all, or where they are very many. Undefined where nothing was read of any.
   */
  lastEntry(message: Message): string | undefined {
    const { place, path } = this.partsOf(message);
    const known = this.entries.get(place);
    if (!known) return undefined;
    const body: unknown = typeof message.body === 'string' ? JSON.parse(message.body) : null;
    const ids = path.endsWith('/deleteAll') ? [wholeList] : namedIds(path, body);
    const entries = ids.map((id) => known.get(id) ?? 0);
    const told = new Set(entries.filter((entry) => entry));
    if (!told.size) return undefined;
    const isShort = new Set(entries).size > 1 && entries.length <= mostTold;
    return isShort ? entries.join('-') : String([...told].reduce((first, entry) => Math.min(first, entry)));
  }

  /**
   * The area of a business to which a message belongs. Records are known by its calls alone: a report that names some
   * leaves their list as old as it is.
   */
  partsOf({ url, headers }: Message): { place: string; path: string } {
    const [path] = url.slice(this.root.length).split('?');
    const [business] = (headers['LEDGORA-BUSINESS-KEY'] ?? '').split('y');
    return { place: `${business} ${path.split('/')[0]}`, path };
  }
}
