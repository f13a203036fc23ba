/*
 * Defines the contact record and what guards its saves and deletes. A save passes through the
 * check, which stops at the first fault: the category's type, then a share holder's mark, then the
 * price list. A delete is refused while the contact still has a share. A one-time booking job then
 * goes through the stored contacts and works out bank codes for their accounts.
 */
import { bankIdOf, isBankCode, noteBank } from '../../common/banks';
import { CategoryType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { contactRecord } from '../../common/records/contact';
import type { Row } from '../../common/records/fields';
import { refuse } from '../http/refusal';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { link } from '../records/fields';
import { keepMerged } from '../records/merged';
import { bookOnce } from '../store/book';
import { balances } from './balances';
import { category, ownCategories } from './category';
import { followPriceList } from './former-price-lists';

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

export const mergedContacts = keepMerged('contact');

/** Customers, vendors, employees, share holders: everybody with whom the business deals. */
export const contact = defineRecord('contact', {
  rights: { view: null, save: Permission.Contact_Save, delete: Permission.Contact_Save },
  notFound: 'Contact-Not-Found',
  fields: { ...contactRecord, category: link(category, contactRecord.category.options), ...balances },
  derive: ({ bankAccounts }) => bankAccounts.forEach((one) => noteBank(one, one.bank)),
  // The two usual orders of the list, with all fields by which it is searched and narrowed, so that the table itself
  // isn't read.
  indexes: [
    ['code', 'displayName', ...searched],
    ['displayName', 'code', ...searched],
  ],
  limit: (member) => ownCategories(member, 'category.path'),
  closes: 'one',
  remaining: mergedContacts.remaining,
  // The price list comes last because followPriceList also writes to the row: a list renamed from
  // A to B is saved as B, and a deleted one gives the fault.
  check: (row, scope, old) => {
    const { id, category, isShareHolder } = row;
    if ((category!.type as number) !== CategoryType.Contact) return 'Category-Not-Found';
    // Without the mark, the equity accounts would no longer offer somebody who owns a part of the business.
    const leaves = old?.isShareHolder && !isShareHolder;
    // A new contact has no old row, so the query runs only when a stored mark is being taken away.
    if (leaves && scope.db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id)) return 'Share-Holder-Has-Share';
    return followPriceList(row, scope);
  },
  deleting: ({ id }, { db }) =>
    refuse(!!db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id) && 'Can-Not-Delete-Shareholders'),
  calls: { lists: 'paged' },
});

// As with the business's own accounts.
bookOnce('know the banks of contacts', (db) => {
  // The pattern fits exactly three digits, so a bankId of '12' or an empty one selects the
  // contact. An account without the key yields NULL and doesn't select it.
  const unknown = db.all<{ id: number; stored: string }>(
    `SELECT id, bankAccounts AS stored FROM contact WHERE bankAccounts <> '[]' AND EXISTS (
      SELECT 1 FROM json_each(bankAccounts) WHERE value ->> 'bankId' NOT GLOB '[0-9][0-9][0-9]')`,
  );
  for (const { id, stored } of unknown) {
    const bankAccounts = JSON.parse(stored) as Row<typeof contactRecord>['bankAccounts'];
    const today = bankAccounts.map((one) => ({ ...one, bankId: bankIdOf(one.bank, one.iban) }));
    // The places match because map keeps the order. A contact is written only if at least one
    // account gains a code that it didn't have; otherwise its stored text stays untouched.
    const isKnown = today.some(({ bankId }, place) => isBankCode(bankId) && bankId !== bankAccounts[place].bankId);
    if (isKnown) contact.update(db, id, { bankAccounts: today });
  }
});

attachable(contact, { type: 'Contact', noteKey: 'contact-', by: 'code' });
