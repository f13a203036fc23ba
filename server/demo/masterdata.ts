/*
 * Fills a demo's books with the contacts and money accounts that its other records refer to. The
 * contacts come first, each given a role and a category by its place in the list, then the banks,
 * cash desk, petty cash and projects. All but the shareholdings are gathered in demo.cast, where
 * the other demo steps look for customers, vendors and accounts. Names, towns and numbers come
 * from demo.random, so adding, dropping or moving a draw changes the values drawn after it.
 */
import { CategoryType } from '../../common/enums';
import { provinces } from '../../common/provinces';
import { shareHolder } from '../areas/masterdata/share-holder';
import { bank } from '../kinds/bank';
import { cash } from '../kinds/cash';
import { contact } from '../kinds/contact';
import { pettyCash } from '../kinds/petty-cash';
import { project } from '../kinds/project';
import type { Row } from '../records/fields';
import type { Cast, Demo } from './demo';
import { cities, firmNames, firms, firstNames, lastNames, streets, suppliers } from './words';

export function addMasterData(demo: Demo): void {
  const { currency } = demo.books.business;
  const groups = contactGroups(demo);
  // The place alone decides the role: 0 and 1 are shareholders, 2 and 3 employees, 4 to 11
  // vendors, and after those each multiple of 9, such as 18 or 27, is a vendor too. The rest are
  // customers.
  const people = Array.from({ length: demo.size.contacts }, (_, place) => {
    const isShareHolder = place < 2;
    const isVendor = place > 3 && (place < 12 || place % 9 === 0);
    const isEmployee = place === 2 || place === 3;
    const group = isShareHolder || isEmployee ? groups.staff : isVendor ? groups.vendors : groups.customers;
    return addContact(demo, place, group, {
      isShareHolder,
      isVendor,
      isEmployee,
      isCustomer: group === groups.customers,
    });
  });
  for (const { id } of people.slice(0, 2)) demo.add(shareHolder, { contact: { id } as never, sharePercent: 50 });
  Object.assign(demo.cast, {
    customers: people.filter(({ isCustomer }) => isCustomer),
    vendors: people.filter(({ isVendor }) => isVendor),
    shareHolders: people.slice(0, 2),
    bank: demo.add(bank, {
      code: '0001',
      name: 'ملت',
      branch: 'میدان صنعت',
      accountNumber: '4410',
      currency,
      active: true,
      isDefault: true,
    }),
    secondBank: demo.add(bank, {
      code: '0002',
      name: 'صادرات',
      branch: 'بازار',
      accountNumber: '0277',
      currency,
      active: true,
    }),
    cash: demo.add(cash, { code: '0001', name: 'صندوق فروشگاه', currency, active: true, isDefault: true }),
    pettyCash: demo.add(pettyCash, { code: '0001', name: 'تنخواه دفتر', currency, active: true, isDefault: true }),
    projects: ['برج نگین', 'شهرک گلستان', 'انبار کرج'].map((title) => demo.add(project, { title, active: true })),
  } satisfies Partial<Cast>);
}

function contactGroups(demo: Demo) {
  const root = demo.rootCategory(CategoryType.Contact);
  const group = (name: string) => demo.category(name, CategoryType.Contact, root);
  return { customers: group('مشتریان'), vendors: group('تأمین‌کنندگان'), staff: group('شرکا و کارکنان') };
}

function addContact(demo: Demo, place: number, group: { id: number }, roles: Partial<Row<typeof contact.fields>>) {
  const { random } = demo;
  // Vendors are firms and shareholders and employees are persons without a draw. Chance is asked
  // for customers alone, of whom about 65 in 100 become firms.
  const isFirm = roles.isVendor || (!roles.isShareHolder && !roles.isEmployee && random.chance(65));
  // Drawn as one entry, so that the city, its province and its area code belong together.
  const [city, state, areaCode] = random.one(cities);
  // A firm gets a person's name as well, but is displayed by its company name.
  const [firstName, lastName] = [random.one(firstNames), random.one(lastNames)];
  const company = isFirm ? `${random.one(roles.isVendor ? suppliers : firms)} ${random.one(firmNames)}` : '';
  const displayName = company || `${firstName} ${lastName}`;
  const id = demo.add(contact, {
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
