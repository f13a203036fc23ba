import { answer, get, inAreas, post } from './describe';
import { idList, layout, line, linkMail, list, loadOptions } from './parts';
import { Type } from './schema';

const contactId = Type.Integer();
/** For so long a link opens its page. */
const days = Type.Integer({ minimum: 0, maximum: 3650 });
/** A ready address, or else the key that follows that of the page. */
const link = answer<{ url: string; key: string }>();

export const masterdata = {
  // Changes to many records, and searches for faults.
  ...inAreas(['contact', 'product'], {
    activate: post({ idList, active: Type.Boolean() }),
    changeCategory: post({ idList, categoryId: Type.Integer() }),
    getDuplicateCodes: get(answer<string[]>()),
    /** Fails with status 404 when no record has the value. */
    find: post({ field: line(50), value: line(1000) }),
  }),
  'contact/withoutTransactions': get(answer<number[]>()),
  'product/getWithoutTransactionProducts': get(answer<number[]>()),
  /** Those of the given contacts that pass the options. */
  'contact/selectiveList': post({ loadOptions, idList: Type.Array(Type.Integer(), { maxItems: 2000 }) }),
  'contact/updateBankAccounts': post({ id: Type.Integer({ minimum: 1 }), bankAccounts: Type.Array(Type.Any()) }),
  /** One contact takes over all that is booked on the others, which then go. */
  'contact/merge': post({ mainContactId: contactId, contactsId: idList }),
  /** For whoever may see a project's figures on the dashboard, but not open the project. */
  'project/get2/:id': get(),

  'contact/getContactCardKey': post({ contactId, days, showOtherAccounts: Type.Boolean() }, link),
  'contact/sendContactCardLinkViaEmail': post(linkMail),
  /** Project 0 is none. */
  'receipt/getOnlinePaymentKey': post(
    { contactId, amount: Type.Number({ minimum: 0 }), projectId: Type.Integer(), days },
    link,
  ),
  'receipt/sendPaymentLinkViaEmail': post(linkMail),
  // With `allOfTab`, the ids are all that a tab shows, and not rows that somebody has chosen.
  'print/contacts': post({ ...list, ...layout, allOfTab: Type.Optional(Type.Boolean()) }),
  'export/contacts': post({ loadOptions: list.loadOptions, idList: list.idList }),
};
