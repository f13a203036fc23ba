import { detailTypeOf } from '../kinds/account';
import { addReference } from '../records/references';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';

/**
 * What people have moved to another account in the documents of records, in the order in which they did. A record that
 * is saved again books by the accounts of old, and its lines are moved again. Detail 0 stands for every sub-account in
 * `fromDetailId`, and for the line's own in `toDetailId`.
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS movedLine (
    id INTEGER PRIMARY KEY, documentId INTEGER NOT NULL REFERENCES document (id) ON DELETE CASCADE,
    fromId INTEGER NOT NULL, fromDetailId INTEGER NOT NULL, toId INTEGER NOT NULL, toDetailId INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS movedLineDocument ON movedLine (documentId);
`);
for (const column of ['fromId', 'toId']) {
  addReference({ targets: ['account'], table: 'movedLine', column, along: true });
}
for (const column of ['fromDetailId', 'toDetailId']) {
  const targets = ['contact', 'bank', 'cash', 'pettyCash', 'product'];
  addReference({ targets, table: 'movedLine', column, along: true });
}

interface Move {
  fromId: number;
  fromDetailId: number;
  toId: number;
  toDetailId: number;
}

interface Line {
  accountId: number;
  detailId?: number;
  checkId?: number;
  moveId?: number;
  isChosen?: boolean;
}

export function keepMove(db: Database, documentId: number, { fromId, fromDetailId, toId, toDetailId }: Move): void {
  db.run(
    'INSERT INTO movedLine (documentId, fromId, fromDetailId, toId, toDetailId) VALUES (?, ?, ?, ?, ?)',
    documentId,
    fromId,
    fromDetailId,
    toId,
    toDetailId,
  );
}

/** The lines of a record that is booked again, on the accounts to which they were moved. */
export function moveAgain<L extends Line>(db: Database, documentId: number, lines: L[]): L[] {
  const moves = db.all<Move>('SELECT * FROM movedLine WHERE documentId = ? ORDER BY id', documentId);
  if (moves.length === 0) return lines;
  return lines.map((line) => {
    // A record moves the accounts that it names itself; cheques and stock decide on theirs.
    if (line.isChosen || line.checkId || line.moveId) return line;
    return moves.reduce((moved, { fromId, fromDetailId, toId, toDetailId }) => {
      if (moved.accountId !== fromId || ![0, moved.detailId].includes(fromDetailId)) return moved;
      const keepsDetail = detailTypeOf(db, fromId) === detailTypeOf(db, toId);
      return { ...moved, accountId: toId, detailId: keepsDetail ? moved.detailId : toDetailId };
    }, line);
  });
}
