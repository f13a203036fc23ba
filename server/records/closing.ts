import { groupBy } from '../../common/group-by';
import type { Field, Fields, LinkedKind, ReadScope } from './fields';
import { allOf, anyOf, type Sql } from './query';

/**
 * How records close to a member together with the limited ones that they name: one closed contact closes a receipt
 * ("one"), but of the banks, desks and warehouses that it names "all" must be closed. A function answers the condition on
 * the column of the record's own link; what its lines name closes nothing then.
 */
export type Closing = 'one' | 'all' | ((scope: ReadScope, column: string) => Sql | null);

/** What closing asks of a kind of record that others name. */
interface LimitedKind extends LinkedKind {
  readonly description: LinkedKind['description'] & { closes?: Closing };
  isOpen(scope: ReadScope, id: string, ofFew: boolean): Sql | null;
}

export interface ClosingLink {
  field: string;
  /** The table of the lines that hold the link; empty where the record itself does. */
  lines: string;
  /** The column of the lines that names their record, where it isn't `ownerId`. */
  owner?: string;
  column: string;
  target: LimitedKind;
  closes: Closing;
}

/** The links by which the records of a kind close to a member. */
export function closingLinks(name: string, fields: Fields, lines = ''): ClosingLink[] {
  return Object.entries(fields).flatMap(([field, about]): ClosingLink[] => {
    if (about.kind === 'lines') return closingLinks(name, about.fields!, `${name}.${field}`);
    const found = about.kind === 'link' && closingLink(about, `${lines ? 'line' : 't'}.${field}Id`);
    return found ? [{ field, lines, ...found }] : [];
  });
}

function closingLink(
  { target, options: { closes } }: Field,
  column: string,
): Pick<ClosingLink, 'column' | 'target' | 'closes'> | null {
  const linked = target as LimitedKind;
  if (typeof closes === 'string') {
    return closingLink(linked.fields[closes], `(SELECT ${closes}Id FROM "${linked.name}" WHERE id = ${column})`);
  }
  const how = closes ? 'one' : closes === undefined && linked.description.closes;
  // The plus keeps SQLite from taking the link's index in place of the one that the list needs.
  return how ? { column: `+${column}`, target: linked, closes: how } : null;
}

/**
 * The conditions on the table `t` for the records that these links leave open to the member; none where he sees all. For
 * `ofFew`, see `RecordKind.where`.
 */
export function openByLinks(scope: ReadScope, links: ClosingLink[], ofFew: boolean): Sql[] {
  const named = ({ column }: ClosingLink): Sql => ({ text: `${column} IS NOT NULL`, values: [] });
  const isOpen = ({ column, target }: ClosingLink) => target.isOpen(scope, column, ofFew);
  const alone = links.flatMap((link) => {
    const { lines, column, closes } = link;
    if (typeof closes === 'function') return (!lines && closes(scope, column)) || [];
    const open = closes === 'one' && isOpen(link);
    return open ? not(inRecord(link, allOf([named(link), not(open)]))) : [];
  });

  const holders = links.filter(({ closes }) => closes === 'all');
  const open = new Map(holders.map((link) => [link, isOpen(link)]));
  if (![...open.values()].some((one) => one)) return alone;
  // For the record itself and for each table of lines: 1 where one of those that it names is open, 0 where all are closed,
  // and -1 where it names none.
  const states = [...groupBy(holders, ({ lines }) => lines)].map(([lines, some]): Sql => {
    const [anyOpen, anyNamed] = [anyOf(some.map((link) => open.get(link) ?? named(link))), anyOf(some.map(named))];
    const state = `CASE WHEN ${anyOpen.text} THEN 1 WHEN ${anyNamed.text} THEN 0 ELSE -1 END`;
    const text = lines ? `ifnull((SELECT max(${state}) FROM ${ownLines(some[0])}), -1)` : state;
    return { text, values: anyOpen.values };
  });
  const values = states.flatMap((state) => state.values);
  return [...alone, { text: `max(-1, ${states.map(({ text }) => text).join(', ')}) <> 0`, values }];
}

/** The field that a member has to fill, for without its link the record would be closed to him or her; null for none. */
export function missingLink(scope: ReadScope, links: ClosingLink[], row: object): string | null {
  const missing = links.find(
    ({ field, lines, column, closes }) =>
      !lines && typeof closes === 'function' && !row[field as keyof typeof row] && closes(scope, column),
  );
  return missing?.field ?? null;
}

const not = ({ text, values }: Sql): Sql => ({ text: `NOT (${text})`, values });

/** The condition on a link for the record `t`, or for one of its lines where the link stands there. */
const inRecord = (link: ClosingLink, { text, values }: Sql): Sql => ({
  text: link.lines ? `EXISTS (SELECT 1 FROM ${ownLines(link)} AND ${text})` : text,
  values,
});

const ownLines = ({ lines, owner = 'ownerId' }: ClosingLink) => `"${lines}" line WHERE line.${owner} = t.id`;
