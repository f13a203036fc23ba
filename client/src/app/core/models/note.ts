import { fill, type Json } from './model';

/** A note that somebody wrote on a record. */
export class Note {
  id = 0;
  text = '';
  /** The name of the author; the address of his or her picture follows. */
  user = '';
  imageKey = '';
  dateTime: Date | null = null;
  /** Whether only the author sees the note. */
  isPrivate = false;
  allowModify = false;
  /** Whether the note may be deleted: also by the owner, once its author has left. */
  allowDelete = false;

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'] });
  }
}
