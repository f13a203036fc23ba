import { CategoryType, ProductType } from '../../common/enums';
import { provinces } from '../../common/provinces';
import { bank } from '../areas/masterdata/bank';
import { cash } from '../areas/masterdata/cash';
import { category } from '../areas/masterdata/category';
import { contact } from '../areas/masterdata/contact';
import { pettyCash } from '../areas/masterdata/petty-cash';
import { product } from '../areas/products/product';
import { project } from '../areas/masterdata/project';
import type { Books } from '../ledger/posting';
import { bookInBulk } from '../ledger/sums';
import type { Fields, Row } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { type BusinessInfo, nextId } from '../store/book';
import { type Cast, bookYear } from './journal';
import { Random } from './random';
import { cities, firmNames, firms, firstNames, lastNames, products, streets, suppliers } from './words';

export interface DemoSize {
  contacts: number;
  /** Sales and purchases in a month. */
  sales: number;
  purchases: number;
}

const small: DemoSize = { contacts: 64, sales: 70, purchases: 11 };

/** Fills a new business with a trading company that has been at work since the year began. */
export function foundCompany(
  books: Books & { business: BusinessInfo },
  today: string,
  size: DemoSize = small,
  seed = 1404,
): void {
  bookInBulk(books.db, () => {
    const random = new Random(seed);
    bookYear(books, new Founder(books, random).cast(size.contacts), random, size, today);
  });
}

class Founder {
  constructor(
    private readonly books: Books & { business: BusinessInfo },
    private readonly random: Random,
  ) {}

  cast(contacts: number): Cast {
    const { currency } = this.books.business;
    const groups = this.contactGroups();
    const people = Array.from({ length: contacts }, (_, place) => {
      const isShareHolder = place < 2;
      const isVendor = place > 3 && (place < 12 || place % 9 === 0);
      const isEmployee = place === 2 || place === 3;
      const group = isShareHolder || isEmployee ? groups.staff : isVendor ? groups.vendors : groups.customers;
      return this.contact(place, group, {
        isShareHolder,
        isVendor,
        isEmployee,
        isCustomer: group === groups.customers,
      });
    });
    return {
      customers: people.filter(({ isCustomer }) => isCustomer),
      vendors: people.filter(({ isVendor }) => isVendor),
      shareHolders: people.slice(0, 2),
      products: this.products(),
      bank: this.add(bank, {
        code: '0001',
        name: 'ملت',
        branch: 'میدان صنعت',
        accountNumber: '4410',
        currency,
        active: true,
        isDefault: true,
      }),
      secondBank: this.add(bank, {
        code: '0002',
        name: 'صادرات',
        branch: 'بازار',
        accountNumber: '0277',
        currency,
        active: true,
      }),
      cash: this.add(cash, { code: '0001', name: 'صندوق فروشگاه', currency, active: true, isDefault: true }),
      pettyCash: this.add(pettyCash, { code: '0001', name: 'تنخواه دفتر', currency, active: true, isDefault: true }),
      projects: ['برج نگین', 'شهرک گلستان', 'انبار کرج'].map((title) => this.add(project, { title, active: true })),
    };
  }

  /** Writes a record; what isn't told takes the value of a new one. */
  private add<F extends Fields>(kind: RecordKind<F>, row: Partial<Row<F>>): number {
    const initial = Object.fromEntries(Object.entries(kind.fields).map(([name, field]) => [name, field.initial]));
    const id = nextId(this.books.db);
    kind.write(this.books.db, { ...initial, ...row, id } as Row<F>);
    return id;
  }

  private contactGroups() {
    const root = this.rootCategory(CategoryType.Contact);
    const group = (name: string) => this.category(name, CategoryType.Contact, root);
    return { customers: group('مشتریان'), vendors: group('تأمین‌کنندگان'), staff: group('شرکا و کارکنان') };
  }

  private rootCategory(type: CategoryType) {
    const { db } = this.books;
    return db.get<{ id: number; path: string }>('SELECT id, path FROM category WHERE type = ? LIMIT 1', type)!;
  }

  private category(name: string, type: CategoryType, parent: { id: number; path: string }): { id: number } {
    return { id: this.add(category, { name, type, parentId: parent.id, path: `${parent.path} : ${name}` }) };
  }

  private contact(place: number, group: { id: number }, roles: Partial<Row<typeof contact.fields>>) {
    const { random } = this;
    const isFirm = roles.isVendor || (!roles.isShareHolder && !roles.isEmployee && random.chance(65));
    const [city, state, areaCode] = random.one(cities);
    const [firstName, lastName] = [random.one(firstNames), random.one(lastNames)];
    const company = isFirm ? `${random.one(roles.isVendor ? suppliers : firms)} ${random.one(firmNames)}` : '';
    const displayName = company || `${firstName} ${lastName}`;
    const id = this.add(contact, {
      ...roles,
      code: String(place + 1).padStart(6, '0'),
      displayName,
      company,
      firstName,
      lastName,
      category: group as never,
      country: 'ایران',
      // Kept as the province's number.
      state: String(provinces.find(({ name }) => name === state)!.id),
      city,
      address: `خیابان ${random.one(streets)}، کوچهٔ ${random.one(streets)}، پلاک ${random.whole(1, 240)}`,
      // Numbers that no exchange gives out.
      phone: isFirm ? `${areaCode}0${random.digits(7)}` : '',
      mobile: `0970${random.digits(7)}`,
      contactCredit: random.chance(20) ? random.whole(2, 20) * 100_000_000 : 0,
      active: true,
    });
    return { id, displayName, isCustomer: roles.isCustomer, isVendor: roles.isVendor };
  }

  private products(): Cast['products'] {
    const root = this.rootCategory(CategoryType.Product);
    const groups = ['ابزار برقی', 'ابزار دستی', 'مصرفی و یراق'].map((name) =>
      this.category(name, CategoryType.Product, root),
    );
    return products.map(([name, mainUnit, thousands], place) => {
      const cost = thousands * 1000;
      const price = Math.round((cost * 1.32) / 10_000) * 10_000;
      const id = this.add(product, {
        code: String(place + 1).padStart(6, '0'),
        name,
        productType: ProductType.Product,
        category: groups[place < 12 ? 0 : place < 24 ? 1 : 2] as never,
        mainUnit,
        purchaseCost: cost,
        salesPrice: price,
        barcode: `6260000${String(place + 1).padStart(5, '0')}`,
        active: true,
      });
      return { id, name, cost, price };
    });
  }
}
