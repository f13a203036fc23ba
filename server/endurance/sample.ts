/*
 * Walks a JSON schema and makes up a value for it, member by member, drawing its choices from the
 * work's own random numbers and ids from its database, so that a seed can repeat them.
 */
import type { RandomWork } from './random-work';

const tables = [
  'contact',
  'product',
  'bank',
  'account',
  'project',
  'warehouse',
  'document',
  'invoice',
  'receipt',
  'check',
];
const texts = ['2026-04-01T00:00:00', 'Name 1', '000001', '0001', 'Contact', 'x', ''];

/** What a call's description asks for, filled in at random. `known` has members that it doesn't describe closely. */
export function sample(
  work: RandomWork,
  schema: any,
  known: Record<string, (work: RandomWork) => unknown> = {},
): unknown {
  const { random } = work;
  const of = (one: unknown) => sample(work, one, known);
  if ('const' in schema) return schema.const;
  if (schema.enum) return random.one(schema.enum);
  if (schema.anyOf) return of(random.one(schema.anyOf));
  if (schema.allOf) return Object.assign({}, ...schema.allOf.map(of));
  switch (schema.type) {
    case 'object': {
      const members = Object.entries(schema.properties ?? {});
      // A maker in known that gives null or undefined is passed over, and the member is made from
      // its schema.
      return Object.fromEntries(members.map(([name, one]) => [name, known[name]?.(work) ?? of(one)]));
    }
    case 'array':
      return random.chance(40) ? [] : [of(schema.items)];
    case 'string':
      return random.one(texts);
    case 'integer':
    case 'number':
      // About half are small numbers; the others are ids of stored records, or 1 where the chosen
      // table is empty.
      return random.chance(50) ? random.whole(0, 5) : (work.some(random.one(tables))?.id ?? 1);
    case 'boolean':
      return random.chance(50);
    default:
      return null;
  }
}
