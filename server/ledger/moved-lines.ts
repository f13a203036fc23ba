import { detailTypeOf } from '../kinds/account';
import { addReference } from '../records/references';
import { bookOnce, bookTables } from '../store/book';
import type { Database } from '../store/database';

/**
 * What people have moved to another account in the documents of records. A record that is saved again books by the
 * accounts of old; each row leads from one of these to where its lines stand by now. An account to which others were moved
 * leads to itself while the record books there, too. Detail 0 stands for every sub-account in `fromDetailId`, and for
 * the line's own in `toDetailId`.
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
type Kept = Move & { id: number | null };

interface Line {
  accountId: number;
  detailId?: number;
  checkId?: number;
  moveId?: number;
  isChosen?: boolean;
}

/** What was moved in a document; that of one sub-account goes before that of all. */
const movesIn = (db: Database, documentId: number) =>
  db.all<Kept>('SELECT * FROM movedLine WHERE documentId = ? ORDER BY fromDetailId = 0, id', documentId);

function keep(db: Database, documentId: number, { id, fromId, fromDetailId, toId, toDetailId }: Kept): void {
  const values = [id, documentId, fromId, fromDetailId, toId, toDetailId];
  db.run('INSERT OR REPLACE INTO movedLine VALUES (?, ?, ?, ?, ?, ?)', ...values);
}

const staying = (accountId: number): Kept => ({
  id: null,
  fromId: accountId,
  fromDetailId: 0,
  toId: accountId,
  toDetailId: 0,
});

const isAlike = (db: Database, { fromId, toId }: Move) => detailTypeOf(db, fromId) === detailTypeOf(db, toId);

/** Keeps what is about to be moved in a document. What had been moved there before goes on from where it began. */
export function keepMove(db: Database, documentId: number, move: Move): void {
  const { fromId, fromDetailId, toId } = move;
  const moves = movesIn(db, documentId);
  const movedTo = (accountId: number) => moves.filter((one) => one.toId === accountId);
  const stands = 'SELECT 1 FROM journalLine WHERE documentId = ? AND accountId = ?';
  if (movedTo(toId).length === 0 && db.get(stands, documentId, toId)) keep(db, documentId, staying(toId));

  const before = movedTo(fromId);
  for (const one of before.length > 0 ? before : [staying(fromId)]) {
    const standing = one.toDetailId || one.fromDetailId;
    if (fromDetailId && standing && standing !== fromDetailId) continue;
    const isPart = fromDetailId > 0 && !standing;
    keep(db, documentId, {
      id: isPart ? null : one.id,
      fromId: one.fromId,
      fromDetailId: isPart ? fromDetailId : one.fromDetailId,
      toId,
      toDetailId: isAlike(db, move) ? one.toDetailId : move.toDetailId,
    });
  }
}

// Older files hold one row for each move, and those of one line lead from account to account.
bookOnce('lead moved lines straight to their account', (db) => {
  const moves = db.all<Kept & { documentId: number }>('SELECT * FROM movedLine ORDER BY id');
  if (moves.length > 0) db.run('DELETE FROM movedLine');
  for (const move of moves) keepMove(db, move.documentId, move);
});

/** Lets a new document keep the moves of the one whose record it takes back. */
export function copyMoves(db: Database, fromId: number, documentId: number): void {
  for (const move of movesIn(db, fromId)) keep(db, documentId, { ...move, id: null });
}

/** The lines of a record that is booked again, on the accounts to which they were moved. */
export function moveAgain<L extends Line>(db: Database, documentId: number, lines: L[]): L[] {
  const moves = movesIn(db, documentId);
  if (moves.length === 0) return lines;
  return lines.map((line) => {
    // A record moves the accounts that it names itself; cheques and stock decide on theirs.
    if (line.isChosen || line.checkId || line.moveId) return line;
    const { accountId, detailId = 0 } = line;
    const move = moves.find((one) => one.fromId === accountId && [0, detailId].includes(one.fromDetailId));
    if (move) return { ...line, accountId: move.toId, detailId: move.toDetailId || (isAlike(db, move) ? detailId : 0) };
    if (moves.some(({ toId }) => toId === accountId)) {
      moves.push(staying(accountId));
      keep(db, documentId, staying(accountId));
    }
    return line;
  });
}
