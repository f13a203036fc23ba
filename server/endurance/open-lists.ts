import type { ReadScope } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { kindsByTable } from '../records/references';

/** Long tables go by a list of what is open to a member. Answers the records for which looking them up says otherwise. */
export const wronglyListed = (reader: ReadScope): string[] =>
  ([...kindsByTable.values()] as RecordKind[]).flatMap((kind) => {
    const { text, values } = kind.isOpen(reader, 't.id', false) ?? { text: '1', values: [] };
    const rows = reader.db.all<{ id: number; listed: number }>(
      `SELECT t.id, ${text} AS listed FROM "${kind.name}" t`,
      ...values,
    );
    const ids = rows.map(({ id }) => id);
    const seen = kind.seen(reader, ids);
    return rows.filter(({ id, listed }) => !!listed !== seen.has(id)).map(({ id }) => `${kind.name} ${id}`);
  });
