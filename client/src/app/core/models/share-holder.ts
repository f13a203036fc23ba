import { Contact } from './contact';
import { fill, reduce, type Json } from './model';

/** A contact who owns a part of the business. */
export class ShareHolder {
  contact: Contact | null = null;
  sharePercent = 1;

  /** The mark of the whole list as it was read. */
  stateMark?: string;

  constructor(json?: Json) {
    fill(this, json, { links: { contact: Contact } });
  }

  /** Whether this is a new row in which nobody has written anything. */
  get isUntouched(): boolean {
    return !this.contact && this.sharePercent === 1;
  }

  toIdObject() {
    return reduce(this, { ids: ['contact'] });
  }
}
