/*
 * Defines the contact record and the calls on it that go beyond listing, saving and deleting. The
 * definition holds the fields, the limits on them and the conditions for saving and deletion, and
 * the calls below work through it, so they share its checks. Merging is the exception: it writes
 * to the business's database directly within one transaction, and then corrects what the accounts
 * database knows of the contacts that are gone.
 */
import { bankIdOf } from '../../../common/banks';
import { idList, loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { AccessLimitationType, ActionType, CategoryType } from '../../../common/enums';
import type { LoadOptions } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { businessAction, businessQuery } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { attachable } from '../../records/attachable';
import { balances } from '../../records/balances';
import { bulkCalls } from '../../records/bulk-calls';
import { defineRecord, inClosedYear } from '../../records/define-record';
import { code, day, flag, link, list, number, picture, text } from '../../records/fields';
import { oneOf } from '../../records/limits';
import { moveReferences } from '../../records/references';
import { renameInLimitations } from '../../signin/member-rights';
import { moveLinks } from '../../store/public-links';
import { category, ownCategories } from './category';

/**
 * These columns follow the two sort columns in both indexes, so a name added here widens both.
 */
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
  // The id of the bank is worked out from the name and the IBAN, and replaces whatever stood in
  // the row.
  derive: ({ bankAccounts }) => bankAccounts.forEach((one) => (one.bankId = bankIdOf(one.bank, one.iban))),
  // In both usual orders, with all that the list is searched and narrowed by: no other part of the table is read.
  indexes: [
    ['code', 'displayName', ...searched],
    ['displayName', 'code', ...searched],
  ],
  // A member limited to certain categories is held to contacts whose category path is among them.
  limit: (member) => ownCategories(member, 'category.path'),
  // The category is required, hence the assertion. One of another type, such as a category of
  // products, gets the same answer as one that doesn't exist.
  check: ({ category }) => ((category!.type as number) === CategoryType.Contact ? null : 'Category-Not-Found'),
  // A contact with a row in shareHolder can't go, whatever else would allow it. `refuse` is handed
  // false when there is none, and then lets the deletion pass.
  deleting: ({ id }, { db }) =>
    refuse(!!db.get('SELECT 1 FROM shareHolder WHERE contactId = ?', id) && 'Can-Not-Delete-Shareholders'),
  calls: { lists: 'paged' },
});
attachable(contact, { type: 'Contact', noteKey: 'contact-', by: 'code' });
bulkCalls(contact, { unused: 'withoutTransactions' });

/** The contacts without transactions, say, narrowed by what the list's search asks. */
businessQuery(
  'contact/selectiveList',
  null,
  Type.Object({ loadOptions, idList: Type.Array(Type.Integer(), { maxItems: 2000 }) }),
  (context, { loadOptions, idList }) =>
    contact.page(context, loadOptions as LoadOptions, oneOf(idList.map((id) => ['id', '=', id]))),
);

// The rows are open to anything here because `contact.save` holds them to the field list above,
// with its three accounts at most. Fields that aren't sent keep their values.
businessAction(
  'contact/updateBankAccounts',
  Permission.Contact_Save,
  Type.Object({ id: Type.Integer({ minimum: 1 }), bankAccounts: Type.Array(Type.Any()) }),
  (context, { id, bankAccounts }) => contact.save(context, { id, bankAccounts }),
  inClosedYear,
);

/** One contact takes over all that is booked on the others, which then go. */
businessAction(
  'contact/merge',
  Permission.Contact_Save,
  Type.Object({ mainContactId: Type.Integer(), contactsId: idList }),
  (context, { mainContactId, contactsId }) => {
    const { db, accounts, business } = context;
    const main = contact.get(context, mainContactId);
    // Repeated ids and the main contact itself drop out, or it would be erased with the others:
    // with 5 as main, [5, 7, 7] leaves [7].
    const ids = [...new Set(contactsId)].filter((id) => id !== main.id);
    // Every contact is fetched before anything is written, so an id that is unknown, or closed to
    // the member, ends the call with nothing changed.
    const others = ids.map((id) => contact.get(context, id));
    if (others.length === 0) return;
    db.transaction(() => {
      const all = [main, ...others];
      // The main contact gains each of these roles that any of the others had and loses none.
      contact.update(db, main.id, {
        isCustomer: all.some(({ isCustomer }) => isCustomer),
        isVendor: all.some(({ isVendor }) => isVendor),
        isEmployee: all.some(({ isEmployee }) => isEmployee),
      });
      // References move first, while the others still exist. Erasing before this would leave
      // bookings that point to nobody.
      moveReferences(db, 'contact', ids, main.id);
      others.forEach((other) => {
        contact.erase(db, other);
        // The entry stands under the main contact and keeps the code and name of the other in its
        // text, as that record can't be looked up afterwards.
        context.log(ActionType.ContactMerge, main.id, `${other.code} - ${other.displayName}`);
      });
    });

    // What names a contact from outside the business's file.
    moveLinks(accounts, business.key, ids, main.id);
    // A default contact is kept as JSON text within the limitation. Where its id is one of those
    // merged, the whole text is replaced, so that code and name fit the new id; an empty one stays
    // as it is.
    const preset = JSON.stringify({ id: main.id, code: main.code, displayName: main.displayName });
    renameInLimitations(accounts, business.key, [AccessLimitationType.DefaultContact], (code) =>
      code && ids.includes((JSON.parse(code) as { id: number }).id) ? preset : code,
    );
  },
  inClosedYear,
);
