import { noteBank } from '../../common/banks';
import { CategoryType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { contactRecord } from '../../common/records/contact';
import { refuse } from '../http/refusal';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { link, type ReadScope } from '../records/fields';
import { addReference, moveReferences } from '../records/references';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';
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
  remaining: remainingContact,
  check: ({ id, category, isShareHolder }, { db }, old) => {
    if ((category!.type as number) !== CategoryType.Contact) return 'Category-Not-Found';
    // Without the mark, the equity accounts would no longer offer somebody who owns a part of the business.
    const leaves = old?.isShareHolder && !isShareHolder;
    return leaves && db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id) ? 'Share-Holder-Has-Share' : null;
  },
  deleting: ({ id }, { db }) =>
    refuse(!!db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id) && 'Can-Not-Delete-Shareholders'),
  calls: { lists: 'paged' },
});
attachable(contact, { type: 'Contact', noteKey: 'contact-', by: 'code' });

// Who took over a merged contact, for what still names the old one from outside: a payment on its way, say.
bookTables(`CREATE TABLE IF NOT EXISTS mergedContact (
  id INTEGER PRIMARY KEY, remainingId INTEGER NOT NULL
) STRICT;
CREATE INDEX IF NOT EXISTS mergedContactByRemaining ON mergedContact (remainingId)`);
addReference({ targets: ['contact'], table: 'mergedContact', column: 'remainingId', along: true });

/** Leads all that refers to some contacts to the one that remains of them. */
export function moveToContact(scope: ReadScope, from: number[], id: number): void {
  moveReferences(scope, 'contact', from, id);
  for (const old of from) scope.db.run('INSERT INTO mergedContact VALUES (?, ?)', old, id);
}

/** The contact that an id stands for today, whatever has been merged since. */
export function remainingContact(db: Database, id: number): number {
  const merged = db.get<{ remainingId: number }>('SELECT remainingId FROM mergedContact WHERE id = ?', id);
  return merged?.remainingId ?? id;
}
