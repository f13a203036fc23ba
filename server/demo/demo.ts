import type { CategoryType } from '../../common/enums';
import { category } from '../areas/masterdata/category';
import type { Books } from '../ledger/posting';
import type { Fields, Row } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { type BusinessInfo, nextId } from '../store/book';
import type { Random } from './random';

export interface DemoSize {
  contacts: number;
  /** Sales and purchases in a month. */
  sales: number;
  purchases: number;
}

/** Whom and what the year's records name. */
export interface Cast {
  customers: Party[];
  vendors: Party[];
  shareHolders: Party[];
  products: Product[];
  bank: number;
  secondBank: number;
  cash: number;
  pettyCash: number;
  projects: number[];
}
export interface Product {
  id: number;
  name: string;
  cost: number;
  price: number;
}
export interface Party {
  id: number;
  displayName: string;
}

type Category = { id: number; path: string };

/** A company in the making: each area adds its records, and leaves in `cast` those that later ones name. */
export class Demo {
  readonly cast = {} as Cast;

  constructor(
    readonly books: Books & { business: BusinessInfo },
    readonly today: string,
    readonly size: DemoSize,
    readonly random: Random,
  ) {}

  /** Writes a record; what isn't told takes the value of a new one. */
  add<F extends Fields>(kind: RecordKind<F>, row: Partial<Row<F>>): number {
    const initial = Object.fromEntries(Object.entries(kind.fields).map(([name, field]) => [name, field.initial]));
    const id = nextId(this.books.db);
    kind.write(this.books.db, { ...initial, ...row, id } as Row<F>);
    return id;
  }

  rootCategory(type: CategoryType) {
    const { db } = this.books;
    return db.get<Category>('SELECT id, path FROM category WHERE type = ? LIMIT 1', type)!;
  }

  category(name: string, type: CategoryType, parent: Category): { id: number } {
    return { id: this.add(category, { name, type, parentId: parent.id, path: `${parent.path} : ${name}` }) };
  }
}
