import { AccessLimitationType, ActionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { businessAction, businessQuery } from '../../http/calls';
import { contact, moveToContact } from '../../kinds/contact';
import { bulkCalls } from '../../records/bulk-calls';
import { inClosedYear } from '../../records/define-record';
import { oneOf } from '../../records/limits';
import { renameInLimitations } from '../../signin/member-rights';

bulkCalls(contact, { unused: 'contact/withoutTransactions' });

/** The contacts without transactions, say, narrowed by what the list's search asks. */
businessQuery('contact/selectiveList', null, (context, { loadOptions, idList }) =>
  contact.page(context, loadOptions, oneOf(idList.map((id) => ['id', '=', id]))),
);

businessAction(
  'contact/updateBankAccounts',
  Permission.Contact_Save,
  (context, { id, bankAccounts }) => contact.save(context, { id, bankAccounts }),
  inClosedYear,
);

/** One contact takes over all that is booked on the others, which then go. */
businessAction(
  'contact/merge',
  Permission.Contact_Save,
  (context, { mainContactId, contactsId }) => {
    const { db, accounts, business } = context;
    const main = contact.get(context, mainContactId);
    const ids = [...new Set(contactsId)].filter((id) => id !== main.id);
    const others = ids.map((id) => contact.get(context, id));
    if (others.length === 0) return;
    db.transaction(() => {
      const all = [main, ...others];
      contact.update(db, main.id, {
        isCustomer: all.some(({ isCustomer }) => isCustomer),
        isVendor: all.some(({ isVendor }) => isVendor),
        isEmployee: all.some(({ isEmployee }) => isEmployee),
      });
      moveToContact(context, ids, main.id);
      others.forEach((other) => {
        contact.erase(db, other);
        context.log(ActionType.ContactMerge, main.id, `${other.code} - ${other.displayName}`);
      });
    });

    // What names a contact from outside the business's file.
    const preset = JSON.stringify({ id: main.id, code: main.code, displayName: main.displayName });
    renameInLimitations(accounts, business.key, [AccessLimitationType.DefaultContact], (code) =>
      code && ids.includes((JSON.parse(code) as { id: number }).id) ? preset : code,
    );
  },
  inClosedYear,
);
