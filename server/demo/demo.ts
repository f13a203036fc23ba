import type { CategoryType, InvoiceType } from '../../common/enums';
import type { WholeBooks } from '../areas/treasury/money-lines';
import { category } from '../kinds/category';
import { addDays } from '../ledger/periods';
import type { Fields, Row } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { nextId } from '../store/book';
import type { Random } from './random';

export const thousand = 1000;
export const million = 1000 * thousand;

export interface DemoSize {
  contacts: number;
  /** Beside those that are traded. */
  moreProducts?: number;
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
  /** The default one first. */
  warehouses: { id: number; name: string }[];
  /** What the year began with. */
  opening: { cash: number; debtors: Debt[]; creditors: Debt[] };
  /** The approved invoices that somebody owes, by date. */
  invoices: Traded[];
}
export interface Debt {
  party: Party;
  amount: number;
}
export interface Traded {
  id: number;
  type: InvoiceType;
  date: string;
  contact: Party;
  total: number;
  tax: number;
  projectId?: number;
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

/** A record or a line with the values of a new one. */
export const blank = <F extends Fields>(fields: F) =>
  Object.fromEntries(Object.entries(fields).map(([name, field]) => [name, field.initial])) as Omit<Row<F>, 'id'>;

/** The sales in a month at which the amounts are those of one shop. */
const ofOneShop = 70;

/** A company in the making: each area adds its records, and leaves in `cast` those that later ones name. */
export class Demo {
  readonly cast = {} as Cast;

  constructor(
    readonly books: WholeBooks,
    readonly today: string,
    readonly size: DemoSize,
    readonly random: Random,
  ) {}

  get shops(): number {
    return Math.max(1, this.size.sales / ofOneShop);
  }

  /** The days up to today on which the shop is open, each with its place in the year. */
  *workingDays() {
    for (let place = 0, date = this.books.year.startDate; date <= this.today; place++, date = addDays(date, 1)) {
      const isFriday = new Date(`${date}T00:00:00Z`).getUTCDay() === 5;
      const isNewYear = date.slice(5) >= '03-21' && date.slice(5) <= '03-24';
      if (!isFriday && !isNewYear) yield { date, place };
    }
  }

  /** An account that plays no role, by its name in the Persian chart. */
  account(name: string): number {
    return this.books.db.get<{ id: number }>('SELECT id FROM account WHERE name = ? AND entryType > 0', name)!.id;
  }

  /** Writes a record; what isn't told takes the value of a new one. */
  add<F extends Fields>(kind: RecordKind<F>, row: Partial<Row<F>>): number {
    const id = nextId(this.books.db);
    kind.write(this.books.db, { ...blank(kind.fields), ...row, id } as Row<F>);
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
