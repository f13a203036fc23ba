/*
 * Saves, reads and deletes notes and changes their privacy; answers of `save` and `get` become
 * `Note` models, while the other two name no operator.
 */
import { Injectable } from '@angular/core';
import { Note } from '../models/note';
import { toList, toSaved } from './answers';
import { businessCaller } from './caller';

/** Notes on records. */
@Injectable({ providedIn: 'root' })
export class NoteService {
  private readonly call = businessCaller();

  readonly save = this.call('note/save', toSaved(Note));
  readonly get = this.call.get('note/get/:key', toList(Note));
  readonly delete = this.call('note/delete');
  readonly changePrivacy = this.call('note/changePrivacy');
}
