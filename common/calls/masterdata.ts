import { answer, post } from './describe';
import { layout, linkMail, list } from './parts';
import { Type } from './schema';

const contactId = Type.Integer();
/** For so long a link opens its page. */
const days = Type.Integer({ minimum: 0, maximum: 3650 });
/** A ready address, or else the key that follows that of the page. */
const link = answer<{ url: string; key: string }>();

export const masterdata = {
  'contact/getContactCardKey': post({ contactId, days, showOtherAccounts: Type.Boolean() }, link),
  'contact/sendContactCardLinkViaEmail': post(linkMail),
  /** Project 0 is none. */
  'receipt/getOnlinePaymentKey': post(
    { contactId, amount: Type.Number({ minimum: 0 }), projectId: Type.Integer(), days },
    link,
  ),
  'receipt/sendPaymentLinkViaEmail': post(linkMail),
  'print/contacts': post({ ...list, ...layout }),
  'export/contacts': post({}),
};
