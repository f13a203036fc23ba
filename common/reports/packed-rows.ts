/** Rows without the names of their fields; each record that many of them link to travels once. */
export interface PackedRows {
  fields: string[];
  /** By the field that links to them. */
  records: Record<string, unknown[]>;
  /** In the place of a linked record stands its place in `records`, or -1 for none. */
  rows: unknown[][];
}

/** For answers of ten thousands of rows: they become several times smaller. All rows have the same fields. */
export function packRows<R extends object>(rows: R[], ...links: (keyof R & string)[]): PackedRows {
  const fields = Object.keys(rows[0] ?? {}) as (keyof R & string)[];
  const places = new Map(links.map((link) => [link, new Map<unknown, number>()]));
  const packed = rows.map((row) =>
    fields.map((field) => {
      const known = places.get(field);
      if (!known) return row[field];
      if (row[field] === null) return -1;
      if (!known.has(row[field])) known.set(row[field], known.size);
      return known.get(row[field]);
    }),
  );
  return {
    fields,
    rows: packed,
    records: Object.fromEntries([...places].map(([link, known]) => [link, [...known.keys()]])),
  };
}

/** Rows that linked to one record share it again. */
export function unpackRows<R extends object>({ fields, records, rows }: PackedRows): R[] {
  const recordsOf = fields.map((field) => records[field]);
  return rows.map(
    (row) =>
      Object.fromEntries(
        row.map((value, place) => {
          const known = recordsOf[place];
          return [fields[place], known ? (known[value as number] ?? null) : value];
        }),
      ) as R,
  );
}
