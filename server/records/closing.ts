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
  openIds(scope: ReadScope): Sql | null;
}

interface ClosingLink {
  /** The table of the lines that hold the link; empty where the record itself does. */
  lines: string;
  column: string;
  target: LimitedKind;
  closes: Closing;
}

/** The links by which the records of a kind close to a member. */
export function closingLinks(name: string, fields: Fields, lines = ''): ClosingLink[] {
  return Object.entries(fields).flatMap(([field, about]): ClosingLink[] => {
    if (about.kind === 'lines') return closingLinks(name, about.fields!, `${name}.${field}`);
    const found = about.kind === 'link' && closingLink(about, `${lines ? 'line' : 't'}.${field}Id`);
    return found ? [{ lines, ...found }] : [];
  });
}

function closingLink({ target, options: { closes } }: Field, column: string): Omit<ClosingLink, 'lines'> | null {
  const linked = target as LimitedKind;
  if (typeof closes === 'string') {
    return closingLink(linked.fields[closes], `(SELECT ${closes}Id FROM "${linked.name}" WHERE id = ${column})`);
  }
  const how = closes ? 'one' : closes === undefined && linked.description.closes;
  // The plus keeps SQLite from taking the link's index in place of the one that the list needs.
  return how ? { column: `+${column}`, target: linked, closes: how } : null;
}

/** The conditions on the table `t` for the records that these links leave open to the member; none where he sees all. */
export function openByLinks(scope: ReadScope, links: ClosingLink[]): Sql[] {
  const named = ({ column }: ClosingLink): Sql => ({ text: `${column} IS NOT NULL`, values: [] });
  const among = (operator: string, { column, target }: ClosingLink): Sql | null => {
    const ids = target.openIds(scope);
    return ids && { text: `${column} ${operator} (${ids.text})`, values: ids.values };
  };
  const alone = links.flatMap((link) => {
    const { lines, column, closes } = link;
    if (typeof closes === 'function') return (!lines && closes(scope, column)) || [];
    const closed = closes === 'one' && among('NOT IN', link);
    return closed ? not(inRecord(lines, allOf([named(link), closed]))) : [];
  });

  const holders = links.filter(({ closes }) => closes === 'all');
  const open = new Map(holders.map((link) => [link, among('IN', link)]));
  if (![...open.values()].some((one) => one)) return alone;
  const any = (test: (link: ClosingLink) => Sql) =>
    anyOf([...groupBy(holders, ({ lines }) => lines)].map(([lines, some]) => inRecord(lines, anyOf(some.map(test)))));
  return [...alone, anyOf([any((link) => open.get(link) ?? named(link)), not(any(named))])];
}

const not = ({ text, values }: Sql): Sql => ({ text: `NOT (${text})`, values });

/** The condition on a link for the record `t`, or for one of its lines where the link stands there. */
const inRecord = (lines: string, { text, values }: Sql): Sql => ({
  text: lines ? `EXISTS (SELECT 1 FROM "${lines}" line WHERE line.ownerId = t.id AND ${text})` : text,
  values,
});
