/*
 * Answers the calls that read and change a business's settings, and those for lists stored under a
 * key. A plain group of settings gets its pair of calls from settingCalls; a group is written out
 * where reading hides something or saving does more. Most changes are for administrators, while
 * the repeated notes and the keyed lists admit members by checks of their own. Checks that need
 * the whole setting run after the save but within its transaction, so a refusal leaves the old
 * values in place.
 */
import type { PathOf } from '../../../common/calls/described';
import { AccessLimitationType, DetailType, EntryType } from '../../../common/enums';
import { isRate } from '../../../common/money';
import { mergedTree } from '../../../common/product-folders';
import { mayChangeShared } from '../../../common/rights';
import { type SettingKey, settingOwners } from '../../../common/setting-keys';
import { mobileOf } from '../../../common/sms';
import { businessAction, businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { holds } from '../../http/context';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import {
  accountSetting,
  currencyTable,
  invoiceSetting,
  isGatewayLeft,
  printSetting,
  productSetting,
  repeatedNotes,
  smsSetting,
  taxCollectSetting,
  warehouseSetting,
} from '../../kinds/settings';
import { keepEnteredRates } from '../../ledger/entered-rates';
import { inClosedYear } from '../../records/define-record';
import type { Setting } from '../../records/define-setting';
import { textOf } from '../../records/faults';

/** Declares the calls for one group of settings: everybody reads them, administrators change them. */
function settingCalls(
  setting: Setting,
  read: PathOf<'GET'>,
  update: PathOf<'POST'>,
  check?: (context: BusinessContext) => void,
): void {
  businessRead(read, null, (context) => setting.answer(context));
  businessAction(
    update,
    'admin',
    (context, body) =>
      context.db.transaction(() => {
        // The order matters: a body may bring just some of the fields, so the check reads the
        // setting back as the update has left it, with new and old values together.
        const saved = setting.update(context, body);
        check?.(context);
        return saved;
      }),
    inClosedYear,
  );
}

businessRead('setting/getCurrencyTable', null, (context) => currencyTable.answer(context));
businessAction(
  'setting/setCurrencyTable',
  'admin',
  (context, body) => {
    // One bad rate refuses the whole table before anything is written.
    if (!body.items.every(({ rate }) => isRate(rate))) throw new Refusal('Invalid-Data');
    return context.db.transaction(() => {
      const saved = currencyTable.update(context, body);
      // Runs after the update and in the same transaction, so the table and the entered rates kept
      // from it can't part.
      keepEnteredRates(context.db);
      return saved;
    });
  },
  inClosedYear,
);

/** A contact with whom the member's invoices could begin: one that is closed to him or her is refused with each. */
const openContact = <C extends { id: number }>(context: BusinessContext, one: C | null | undefined) =>
  one && contact.seen(context, [one.id]).has(one.id) ? one : null;

/**
 * Shapes the setting for the member who asks: the gateway's user id is left out, a default contact
 * that is closed to the member becomes null, and the gateway counts as attached only while
 * isGatewayLeft doesn't deny it.
 */
function tellInvoiceSetting(context: BusinessContext) {
  const { payPingUserId: _, ...setting } = invoiceSetting.answer(context);
  return {
    ...setting,
    defaultContact: openContact(context, setting.defaultContact),
    payPingAttached: setting.payPingAttached && !isGatewayLeft(context),
  };
}

// Two defaults go out side by side, the business's and the member's own, and each is null if the
// contact is closed to the member.
businessRead('setting/getInvoiceSetting', null, (context) => ({
  ...tellInvoiceSetting(context),
  userDefaultContact: openContact(context, memberContact(context)),
}));
businessAction(
  'setting/updateInvoiceSetting',
  'admin',
  (context, body) => {
    // Read before the update, which would otherwise overwrite the contact that may have to be
    // kept.
    const { defaultContact } = invoiceSetting.read(context);
    // Who isn't told of the contact leaves it as it is.
    const isKept = !body['defaultContact'] && defaultContact && !openContact(context, defaultContact);
    // Such a member was told null and sends nothing back, which would erase the contact. Somebody
    // who can see it does clear it by sending none, and a contact that is sent replaces it in
    // either case.
    invoiceSetting.update(context, isKept ? { ...body, defaultContact } : body);
    return tellInvoiceSetting(context);
  },
  inClosedYear,
);

/** The contact that new invoices of this member begin with. */
function memberContact(context: BusinessContext) {
  // Only the first code counts. It is JSON text, so one that reads {"id": 5} gives 5. Without a
  // preset the id is 0, and without an id in the text it is NaN; neither is above 0, so the answer
  // is null, as it is for a contact that has no row.
  const preset = context.member.limitations.find(({ type }) => type === AccessLimitationType.DefaultContact)?.codes[0];
  const id = preset ? Number((JSON.parse(preset) as { id?: unknown }).id) : 0;
  return (id > 0 && contact.rows(context, [id]).get(id)) || null;
}

/** Stock takings and warehouse receipts read barcodes with the same settings as invoices. */
businessRead('setting/getStocktakingSetting', null, (context) => {
  // Only this field is handed on, not the rest of the invoice settings.
  const { hasSpecialCharactersInBarcodes } = invoiceSetting.read(context);
  return { hasSpecialCharactersInBarcodes };
});

settingCalls(warehouseSetting, 'setting/getWarehouseSetting', 'setting/updateWarehouseSetting');

businessRead('setting/getProductSetting', null, (context) => productSetting.answer(context));
businessAction(
  'setting/updateBarcodeTemplates',
  'admin',
  (context, barcodeTemplates) => productSetting.update(context, { barcodeTemplates }),
  inClosedYear,
);

businessRead('setting/getInvoiceRepeatedNoteList', null, (context) => repeatedNotes.read(context).notes);
// Whoever writes invoices may change the notes that repeat.
businessAction(
  'setting/setInvoiceRepeatedNoteList',
  null,
  (context, notes) => {
    // The call itself asks for no role, so this line alone decides who may write.
    if (!mayChangeShared(context.member)) throw notAllowed();
    repeatedNotes.update(context, { notes });
  },
  inClosedYear,
);

settingCalls(accountSetting, 'setting/getAccountSettings', 'setting/updateAccountSettings', (context) => {
  // An account that isn't chosen is null, and the type of null is 'object' too, so nulls pass this
  // filter and both checks below have to allow for them.
  const chosen = Object.values(accountSetting.read(context)).filter((value) => typeof value === 'object');
  refuse(chosen.some((one) => one?.entryType === EntryType.None) && 'Account-Takes-No-Entries');
  // An account that takes entries must also keep them by contact; any other kind of detail is
  // refused.
  refuse(chosen.some((one) => one && one.detailType !== DetailType.Contact) && 'Default-Account-Needs-Contact');
});
// Answers the values of a setting that nobody has changed, whatever this business has stored.
businessRead('setting/getDefaultAccountSettings', null, () => accountSetting.unset);

settingCalls(printSetting, 'setting/getPrintSetting', 'setting/updatePrintSetting');

settingCalls(taxCollectSetting, 'setting/getTaxCollectSetting', 'setting/updateTaxCollectSetting');

// The number is checked only while the message is switched on and a number is given. A wrong one
// can therefore be stored while it is off, and is refused when it is switched on.
settingCalls(smsSetting, 'setting/getSmsSetting2', 'setting/updateSmsSetting2', (context) => {
  const { paidCheckActive, paidCheckMobile: mobile } = smsSetting.read(context);
  refuse(paidCheckActive && mobile && !mobileOf(mobile) && textOf(context.language, 'Sms-Wrong-Number', mobile));
});
businessAction(
  'setting/saveSmsTemplates',
  'admin',
  (context, templates) => smsSetting.update(context, { templates }),
  inClosedYear,
);

// ---------------------------------------------------------------------------------------------- lists kept under a key

/** A member's own lists lie under his or her id, which the server adds: no request can name another's. */
const storedKey = ({ user }: BusinessContext, key: SettingKey) =>
  settingOwners[key] === 'member' ? `${key}-${user.id}` : key;

/**
 * For user 7 a member's own list is looked up under its key followed by -7. A list that was never
 * stored reads as an empty text, not as a fault.
 */
const storedList = (context: BusinessContext, key: SettingKey) => {
  const sql = 'SELECT value FROM keyedSetting WHERE key = ?';
  return context.db.get<{ value: string }>(sql, storedKey(context, key))?.value ?? '';
};

// Answers in the order of the keys asked for, with an entry even for those that hold nothing.
businessQuery('setting/getSettings', null, (context, { keys }) =>
  keys.map((key) => ({ key, value: storedList(context, key) })),
);
businessAction(
  'setting/setSettings',
  null,
  (context, { keys, values, treesBefore = [] }) => {
    const { db } = context;
    // Keys and values belong together by their place, so lists of different lengths can't be
    // paired.
    if (keys.length !== values.length) throw new Refusal('Invalid-Data');
    // The rights are checked for all keys before the first is written: one key that the member may
    // not change refuses the whole request. A member's own lists need no further right.
    const owners = keys.map((key) => settingOwners[key]);
    if (owners.includes('admins') && !holds(context.member, 'admin')) throw notAllowed();
    if (owners.includes('everybody') && !mayChangeShared(context.member)) throw notAllowed();
    db.transaction(() =>
      keys.forEach((key, place) => {
        // The tree as the client last read it. With two keys and one such tree, the first value is
        // merged and the second, whose place is undefined, is stored as sent.
        const before = treesBefore[place];
        // The merge also takes what is stored now, read within the transaction, so that changes
        // saved by others since the client read the tree can be taken into account.
        const value =
          before === undefined ? values[place] : mergedTree(before, storedList(context, key), values[place]);
        db.run('INSERT OR REPLACE INTO keyedSetting VALUES (?, ?)', storedKey(context, key), value);
      }),
    );
  },
  inClosedYear,
);
