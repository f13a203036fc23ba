import { Contact } from './contact';
import { fill, reduce, type Json } from './model';

/** A contact who owns a part of the business. */
export class ShareHolder {
  contact: Contact | null = null;
  sharePercent = 1;

  constructor(json?: Json) {
    fill(this, json, { links: { contact: Contact } });
  }

  toIdObject() {
    return reduce(this, { ids: ['contact'] });
  }
}
