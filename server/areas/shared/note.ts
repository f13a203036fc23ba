/*
 * Stores notes in the book of a business and registers the calls that list, add, delete and hide
 * them. Each call first has `notedRecord` turn the sent key into a record, and then works with
 * that record's id, so notes stay with a record whose code changes. Listing and saving both answer
 * through `notesOf`, which works out for the reader what is visible and allowed. Deleting and
 * changing privacy share `change`, which checks the right again whatever the list has said.
 */
import type { Body } from '../../../common/calls/described';
import { toWireDateTime } from '../../../common/wire-date';
import { businessAction, businessRead, type BusinessContext } from '../../http/calls';
import { findMember } from '../../http/context';
import { notFound } from '../../http/refusal';
import { notedRecord } from '../../records/attachable';
import { imageAddress } from '../../signin/users';
import { bookTables, nextId } from '../../store/book';
import { clock } from '../../store/clock';

/** The notes that people write on a record, for one another or for themselves. */
bookTables(`
  CREATE TABLE IF NOT EXISTS note (
    id INTEGER PRIMARY KEY,
    recordId INTEGER NOT NULL,
    userId INTEGER NOT NULL,
    user TEXT NOT NULL,
    text TEXT NOT NULL,
    dateTime TEXT NOT NULL,
    isPrivate INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS noteByRecord ON note (recordId);
`);

/**
 * A row as it is selected: `user` is the name copied when the note was saved, and `isPrivate` is 0
 * or 1 until `notesOf` makes it a boolean.
 */
interface Note {
  id: number;
  userId: number;
  user: string;
  text: string;
  dateTime: string;
  isPrivate: number;
}

type Author = Pick<Note, 'userId' | 'isPrivate'>;

const isOwn = ({ user }: BusinessContext, { userId }: Author) => userId === user.id;

/** A note goes by who wrote it, or by the owner once its author has left: nobody else could take it away. */
const mayDelete = (context: BusinessContext, note: Author) =>
  isOwn(context, note) ||
  (context.member.owner && !note.isPrivate && !findMember(context.accounts, note.userId, context.business.key));

/** The notes on a record, without those that others keep to themselves. */
function notesOf(context: BusinessContext, recordId: number) {
  const { db, user, accounts } = context;
  // Private notes of others are left out in the query itself, so the steps below never see them.
  const notes = db.all<Note>(
    `SELECT id, userId, user, text, dateTime, isPrivate FROM note
      WHERE recordId = ? AND (isPrivate = 0 OR userId = ?) ORDER BY id`,
    recordId,
    user.id,
  );
  // Pictures are read from the accounts database, apart from the book, so one query fetches them
  // for the whole list. The ids travel as one JSON array, which keeps the SQL the same for any
  // number of notes; repeated authors do no harm, and without notes the array is `[]` and matches
  // nobody.
  const pictures = accounts.all<{ id: number; image: Uint8Array | null }>(
    'SELECT id, image FROM user WHERE id IN (SELECT value FROM json_each(?))',
    JSON.stringify(notes.map(({ userId }) => userId)),
  );
  const pictureOf = new Map(pictures.map(({ id, image }) => [id, image]));
  // `userId` is taken out of what is sent; it serves here to find the picture and the rights. An
  // author without a picture or a user row gets the address for null.
  return notes.map(({ userId, isPrivate, ...note }) => ({
    ...note,
    imageKey: imageAddress(pictureOf.get(userId) ?? null),
    isPrivate: isPrivate === 1,
    allowModify: userId === user.id,
    allowDelete: mayDelete(context, { userId, isPrivate }),
  }));
}

businessRead('note/get/:key', null, (context) => notesOf(context, notedRecord(context, context.params['key']).id));

businessAction(
  'note/save',
  null,
  (context, { key, recordId, text }) => {
    const { db, user } = context;
    const record = notedRecord(context, key, recordId);
    // The id is drawn and used in one transaction. A note begins visible to others, by the 0 in
    // the SQL; hiding it takes a second call.
    const id = db.transaction(() => {
      const next = nextId(db);
      db.run(
        'INSERT INTO note (id, recordId, userId, user, text, dateTime, isPrivate) VALUES (?, ?, ?, ?, ?, ?, 0)',
        next,
        record.id,
        user.id,
        user.name,
        text,
        toWireDateTime(clock.now()),
      );
      return next;
    });
    // Reading the note back through the list gives the answer the same fields as `note/get`.
    return notesOf(context, record.id).find((note) => note.id === id);
  },
  { inClosedYear: true, adds: true },
);

/** Changes a note, for who may do so. */
function change(context: BusinessContext, sent: Body<'note/delete'>, may: typeof isOwn, sql: string, ...set: number[]) {
  const { db } = context;
  const { key, recordId, id } = sent;
  const record = notedRecord(context, key, recordId);
  // Asking for the record as well keeps an id from reaching a note of another record than the one
  // the key leads to.
  const note = db.get<Author>('SELECT userId, isPrivate FROM note WHERE id = ? AND recordId = ?', id, record.id);
  if (!note || !may(context, note)) throw notFound('Note-Not-Found');
  // `sql` comes without a condition, and its own values go before the id: hiding note 7 binds 1,
  // then 7.
  db.run(`${sql} WHERE id = ?`, ...set, id);
}

businessAction('note/delete', null, (context, body) => change(context, body, mayDelete, 'DELETE FROM note'), {
  inClosedYear: true,
});

// Takes `isOwn`, not `mayDelete`: an owner may remove the note of somebody who has left, but not
// hide it.
businessAction(
  'note/changePrivacy',
  null,
  (context, body) => change(context, body, isOwn, 'UPDATE note SET isPrivate = ?', Number(body.isPrivate)),
  { inClosedYear: true },
);
