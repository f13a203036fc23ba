/** Rows without the names of their fields; each record that many of them link to travels once. */
export interface PackedRows {
  fields: string[];
  rows: unknown[][];
  /** By the field that links to them. In a row stands the record's id, or null for none. */
  records: Record<string, PackedRows>;
}

type Linked = { id: number };
const isLinked = (value: unknown): value is Linked =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * For answers of ten thousands of rows: they become several times smaller. All rows have the same fields. Not for products
 * before members who may not see their costs: these are taken out of answers by the fields' names.
 */
export function packRows(rows: readonly object[]): PackedRows {
  const named = rows as readonly Record<string, unknown>[];
  const fields = Object.keys(named[0] ?? {});
  const linked = fields.map((field) =>
    isLinked(named.find((row) => row[field] !== null)?.[field]) ? new Map<number, Linked>() : null,
  );
  const packed = named.map((row) => {
    const values: unknown[] = [];
    for (let at = 0; at < fields.length; at++) {
      const [value, records] = [row[fields[at]], linked[at]];
      const link = records && (value as Linked | null);
      if (link) records.set(link.id, link);
      values.push(records ? (link?.id ?? null) : value);
    }
    return values;
  });
  const records = fields.flatMap((field, at) => (linked[at] ? [[field, packRows([...linked[at].values()])]] : []));
  return { fields, rows: packed, records: Object.fromEntries(records) };
}

/**
 * Rows that linked to one record share it again: as the answer has it, or in the class that `links` names for the field.
 * A server that packs nothing sends the rows themselves.
 */
export function unpackRows<R extends object>(
  answer: PackedRows | R[],
  links: Record<string, new (record: any) => unknown> = {},
): R[] {
  if (Array.isArray(answer)) return answer;
  const { fields, rows, records } = answer;
  const linked = fields.map((field) => {
    if (!records[field]) return null;
    const [found, Link] = [unpackRows<Linked>(records[field]), links[field]];
    return new Map(found.map((record) => [record.id, Link ? new Link(record) : record]));
  });
  return rows.map((values) => {
    // Set one by one: lists of pairs would take several times as long.
    const row: Record<string, unknown> = {};
    for (let at = 0; at < fields.length; at++) {
      const [value, found] = [values[at], linked[at]];
      row[fields[at]] = found ? (found.get(value as number) ?? null) : value;
    }
    return row as R;
  });
}
