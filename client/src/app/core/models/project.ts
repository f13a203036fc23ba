import { fill, type Json } from './model';

/** A label that follows records of all kinds, so that results can be told apart. */
export class Project {
  id = 0;
  title = '';
  active = true;
  isDefault = false;

  constructor(json?: Json) {
    fill(this, json);
  }

  toIdObject() {
    return { id: this.id };
  }

  get displayName(): string {
    return this.title;
  }
}
