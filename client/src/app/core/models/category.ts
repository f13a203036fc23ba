import { fill, withoutTree, type Json, MasterData } from './model';

export class Category extends MasterData {
  name = '';
  /** The parent's id; 0 for a root. */
  parentId = 0;
  /** The full path as the server sends it; may be empty. */
  path = '';
  /** The parent is set by whoever links the tree, as are the `children`. */
  parent: Category | null = null;
  children: Category[] = [];

  /** The mark of what was read, which travels back when it is written. */
  stateMark?: string;

  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  get fullPath(): string {
    return this.path || (this.parent ? `${this.parent.fullPath} : ${this.name}` : this.name);
  }

  get level(): number {
    return this.parent ? this.parent.level + 1 : 0;
  }

  toJSON() {
    return withoutTree(this);
  }
}
