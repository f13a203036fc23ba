import { AccessLimitationType, ActionType } from '../../../common/enums';
import { comparedIn } from '../../../common/phone';
import { Permission } from '../../../common/permission';
import { contactRecord } from '../../../common/records/contact';
import type { Row } from '../../../common/records/fields';
import { businessAction, businessQuery } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { contact, mergedContacts } from '../../kinds/contact';
import { keepBeforeMerger } from '../../ledger/keep-entered';
import { bulkCalls } from '../../records/bulk-calls';
import { inClosedYear } from '../../records/define-record';
import { stillThere } from '../../records/deleted';
import { textOf } from '../../records/faults';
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

type Details = Row<typeof contactRecord>;
type Detail = keyof typeof contactRecord;
/** The terms on which a contact trades. None is one, too: who has no price list pays the usual prices. */
const terms: Detail[] = ['active', 'contactCredit', 'priceList', 'taxType'];
const details: Detail[] = (Object.keys(contactRecord) as Detail[]).filter((field) => !terms.includes(field));
const addressParts: Detail[] = ['country', 'state', 'city', 'address', 'postalCode'];

/** What a contact lacks and another one has. Of two addresses no third is made. */
function missingDetails(main: Details, other: Details): Partial<Details> {
  const has = (one: Details, field: Detail) =>
    JSON.stringify(one[field]) !== JSON.stringify(contactRecord[field].initial);
  const given = details.filter((field) => has(other, field));
  const differs = (field: Detail) => has(main, field) && main[field] !== other[field];
  const kept = addressParts.some((field) => given.includes(field) && differs(field)) ? addressParts : [];
  const missing = given.filter((field) => !has(main, field) && !kept.includes(field));
  return Object.fromEntries(missing.map((field) => [field, other[field]]));
}

/** The further phone numbers of a contact with those of another one, and those for which there is no room. */
function phonesOfBoth(main: Details, other: Details) {
  const phones = main.phoneList.split(',');
  while (phones.length < 3) phones.push('');
  const left: string[] = [];
  const plain = (phone: string) => comparedIn('phone', phone).replace(/\D/g, '');
  for (const phone of [other.phone, ...other.phoneList.split(','), other.mobile]) {
    const isKnown = [main.phone, main.mobile, ...phones, ...left].some((one) => plain(one) === plain(phone));
    if (!plain(phone) || isKnown) continue;
    const place = phones.indexOf('');
    if (place >= 0) phones[place] = phone.replaceAll(',', ' ');
    else left.push(phone);
  }
  return { phoneList: phones.join(',').replace(/,+$/, ''), left };
}

/** The bank accounts of both, as far as there is room. One that says no more than another isn't repeated. */
function accountsOfBoth(main: Details, other: Details): Details['bankAccounts'] {
  const accounts = [...main.bankAccounts];
  for (const account of other.bankAccounts) {
    const isKnown = accounts.some((one) =>
      (Object.keys(account) as (keyof typeof account)[]).every(
        (field) => !account[field] || account[field] === one[field],
      ),
    );
    if (!isKnown && accounts.length < contactRecord.bankAccounts.max) accounts.push(account);
  }
  return accounts;
}

/** A note with what else is to be told, as far as there is room. */
const noteWith = (note: string, others: string[]): string =>
  others.reduce((all, more) => {
    const both = all && more ? `${all}\n${more}` : all || more;
    return all.includes(more) || both.length > contactRecord.note.max ? all : both;
  }, note);

/** A contact with what another one knows besides. Whoever is still dealt with stays in use. */
function completed(main: Details, other: Details): Details {
  const whole = { ...main, ...missingDetails(main, other) };
  const { phoneList, left } = phonesOfBoth(whole, other);
  return {
    ...whole,
    phoneList,
    bankAccounts: accountsOfBoth(whole, other),
    note: noteWith(whole.note, [...left, other.note]),
    active: main.active || other.active,
  };
}

/** One contact takes over all that is booked on the others, and the details that it lacks; then they go. */
businessAction(
  'contact/merge',
  Permission.Contact_Save,
  (context, { mainContactId, contactsId }) => {
    const { db, accounts, business } = context;
    stillThere(context, context.query, [mainContactId]);
    const main = contact.unmerged(context, mainContactId);
    const named = contactsId.filter((id) => id !== main.id);
    refuse(named.length === 0 && 'Contact-Merge-Into-Itself');
    // Somebody else may have merged some of them into it just now.
    const open = named.filter((id) => mergedContacts.remaining(db, id) !== main.id);
    const ids = [...stillThere(context, context.query, open.length > 0 ? open : named)];
    const others = ids.map((id) => contact.unmerged(context, id));
    db.transaction(() => {
      const whole = { ...main, ...others.reduce<Details>(completed, main) };
      contact.write(db, whole);
      // Afterwards nothing tells which of their debts each payment was for.
      keepBeforeMerger(db, [main.id, ...ids]);
      mergedContacts.moveTo(context, ids, main.id);
      others.forEach((other) => {
        contact.erase(db, { ...other, imageKey: other.imageKey === whole.imageKey ? '' : other.imageKey });
        const names = [other, main].map(({ code, displayName }) => `${code} - ${displayName}`);
        context.log(ActionType.ContactMerge, main.id, textOf(context.language, 'Merged-x-Into-y', ...names));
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
