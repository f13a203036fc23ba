import { type PackedRows, packRows } from '../../common/reports/packed-rows';
import type { Database } from '../store/database';
import type { Sql } from './query';

/** The records to which a column links: read by the ids that it holds, or in packed rows already. */
export type LinkedRecords = (ids: number[]) => Iterable<object> | Buffer;

/** The JSON of `PackedRows`, of which the rows and the linked records may be written already. */
export function packedJson(
  { fields }: Pick<PackedRows, 'fields'>,
  records: Record<string, Buffer>,
  rows: Uint8Array,
): Buffer {
  const linked = Object.entries(records).flatMap(([field, json], place) => [
    Buffer.from(`${place ? ',' : ''}${JSON.stringify(field)}:`),
    json,
  ]);
  const [head, middle, end] = [`{"fields":${JSON.stringify(fields)},"records":{`, '},"rows":', '}'].map((text) =>
    Buffer.from(text),
  );
  return Buffer.concat([head, ...linked, middle, rows, end]);
}

/**
 * What a query finds, as packed rows: the database writes ten thousands of rows several times faster than it hands them
 * over. `columns` has the SQL of each field, `links` the records that some of them name by their ids; `flags` are yes or no.
 */
export function packedQuery(
  db: Database,
  columns: Record<string, string>,
  from: Sql,
  links: Record<string, LinkedRecords> = {},
  flags: string[] = [],
): Buffer {
  const fields = Object.keys(columns);
  const values = fields.map((field) =>
    flags.includes(field) ? `json(iif("${field}", 'true', 'false'))` : `"${field}"`,
  );
  const linked = Object.keys(links).map((field) => `json_group_array(DISTINCT "${field}") AS "${field}"`);
  const { rows, ...ids } = db.get<{ rows: Uint8Array } & Record<string, string>>(
    `SELECT ${[`CAST(json_group_array(json_array(${values.join(', ')})) AS BLOB) AS rows`, ...linked].join(', ')}
     FROM (SELECT ${fields.map((field) => `${columns[field]} AS "${field}"`).join(', ')} ${from.text})`,
    ...from.values,
  )!;
  const records = Object.entries(links).map(([field, read]) => {
    const found = read((JSON.parse(ids[field]) as (number | null)[]).filter((id) => id !== null));
    return [field, Buffer.isBuffer(found) ? found : Buffer.from(JSON.stringify(packRows([...found])))];
  });
  return packedJson({ fields }, Object.fromEntries(records), rows);
}
