import { fill, type Json, MasterData } from './model';

/** A label that follows records of all kinds, so that results can be told apart. */
export class Project extends MasterData {
  title = '';
  active = true;
  isDefault = false;

  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  get displayName(): string {
    return this.title;
  }
}
