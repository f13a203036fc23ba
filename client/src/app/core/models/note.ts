import { fill, type Json } from './model';

/** What somebody wrote on a record. */
export class Note {
  id = 0;
  text = '';
  /** Who wrote it, with the address of his or her picture. */
  user = '';
  imageKey = '';
  dateTime: Date | null = null;
  /** Only its author sees it. */
  isPrivate = false;
  allowModify = false;

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'] });
  }
}
