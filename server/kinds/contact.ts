import { bankIdOf } from '../../common/banks';
import { CategoryType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { refuse } from '../http/refusal';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { code, day, flag, link, list, number, picture, text } from '../records/fields';
import { balances } from './balances';
import { category, ownCategories } from './category';

const searched = [
  'mobile',
  'phone',
  'email',
  'company',
  'city',
  'isCustomer',
  'isVendor',
  'isEmployee',
  'isShareHolder',
  'active',
  'category',
] as const;

/** Customers, vendors, employees, share holders: everybody with whom the business deals. */
export const contact = defineRecord('contact', {
  rights: { view: null, save: Permission.Contact_Save, delete: Permission.Contact_Save },
  notFound: 'Contact-Not-Found',
  fields: {
    code: code(6),
    displayName: text(100, { required: true }),
    company: text(100),
    title: text(50),
    firstName: text(50, { label: 'FirstName' }),
    lastName: text(50, { label: 'LastName' }),
    isCustomer: flag(),
    isVendor: flag(),
    isEmployee: flag(),
    isShareHolder: flag(),
    active: flag(true),
    category: link(category, { required: true }),
    mobile: text(50),
    phone: text(50),
    phoneList: text(200),
    fax: text(50),
    email: text(100),
    website: text(200),
    nationalCode: text(50),
    economicCode: text(50),
    registrationNumber: text(50),
    branchCode: text(50),
    country: text(100),
    state: text(100),
    city: text(100),
    address: text(1000),
    postalCode: text(50),
    note: text(4000),
    contactCredit: number(0, { range: [0, 1e15], label: 'Financial-Credit' }),
    taxType: number(5, { range: [5, 8] }),
    priceList: text(100),
    birthDate: day({ label: 'BirthDate' }),
    weddingDate: day({ label: 'WeddingDate' }),
    membershipDate: day({ label: 'MembershipDate' }),
    bankAccounts: list(
      {
        bank: text(100),
        accountNumber: text(50),
        cardNumber: text(50),
        iban: text(50, { label: 'IBAN' }),
        bankId: text(50, { own: true }),
      },
      3,
    ),
    imageKey: picture(),
    ...balances,
  },
  derive: ({ bankAccounts }) => bankAccounts.forEach((one) => (one.bankId = bankIdOf(one.bank, one.iban))),
  // In both usual orders, with all that the list is searched and narrowed by: no other part of the table is read.
  indexes: [
    ['code', 'displayName', ...searched],
    ['displayName', 'code', ...searched],
  ],
  limit: (member) => ownCategories(member, 'category.path'),
  check: ({ category }) => ((category!.type as number) === CategoryType.Contact ? null : 'Category-Not-Found'),
  deleting: ({ id }, { db }) =>
    refuse(!!db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id) && 'Can-Not-Delete-Shareholders'),
  calls: { lists: 'paged' },
});
attachable(contact, { type: 'Contact', noteKey: 'contact-', by: 'code' });
