import { ActionType } from '../../../common/enums';
import { businessAction, openAction, openRead, type OpenContext } from '../../http/calls';
import { holds } from '../../http/context';
import { html, pageAnswer } from '../../http/html';
import { ownAddress } from '../../http/own-address';
import { invoiceSetting } from '../../kinds/settings';
import { textOf } from '../../records/faults';
import type { ReadScope } from '../../records/fields';
import { refuseStale } from '../../signin/users';
import { writeLog } from '../../store/action-log';
import { readBusiness } from '../../store/business';
import type { Database } from '../../store/database';
import { stillAllowed, tellOfEnd } from '../outside/attempt';

/** Nothing here sells credit for online invoices, so the stand-in fills it up to this whenever it is connected. */
const grantedCredit = 200;

/** What holds of the gateway in a business that isn't connected to it. */
const unconnected = { payPingAttached: false, payPingUserId: 0, onlineInvoiceCredit: 0 };

/** Parts a copied business from the gateway, or its customers would pay into the original's account. */
export function leaveGateway(scope: Pick<ReadScope, 'db' | 'business'>): void {
  invoiceSetting.set(scope, unconnected);
}

/**
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered connects the restored
 * one to the gateway as that was. Where nobody can tell, it is not connected: the backup may name an account that was
 * disconnected since.
 */
export function keepGateway(businessKey: string, former: Database | null) {
  const scopeOf = (db: Database) => ({ db, business: readBusiness(db, businessKey) });
  let held = unconnected;
  try {
    if (former) held = invoiceSetting.read(scopeOf(former));
  } catch (error) {
    console.error(`Whether business ${businessKey} is connected to the gateway can't be read`, error);
  }
  const { payPingAttached, payPingUserId, onlineInvoiceCredit } = held;
  return (restored: Database): void =>
    invoiceSetting.set(scopeOf(restored), { payPingAttached, payPingUserId, onlineInvoiceCredit });
}

// No program may lead the customers' money elsewhere.
businessAction(
  'payPing/getAttachUrl',
  'admin',
  (context, { returnUrl }) => {
    refuseStale(context);
    const { payments, business, user, language } = context;
    const attachment = { businessKey: business.key, userId: user.id, returnUrl: ownAddress(context, returnUrl) };
    return { url: payments.startAttaching(attachment, language) };
  },
  { inClosedYear: true, forPeopleOnly: true },
);

businessAction(
  'payPing/detach',
  'admin',
  (context) => {
    invoiceSetting.set(context, { payPingAttached: false });
    context.log(ActionType.FinancialSetting, 0, textOf(context.language, 'PayPing-Is-Detached'));
  },
  { inClosedYear: true, forPeopleOnly: true },
);

// The pages of the pretended gateway, on which its customer lets the business in.

/** The connection that a page asks for; null once it is over, or who began it may no longer change the settings. */
const findAttachment = (context: OpenContext) =>
  stillAllowed(context, context.payments.attaching(context.params['key']), (member) => holds(member, 'admin'));

openRead('payPing/attach/:key', null, (context) => {
  const { businesses, params, language } = context;
  const attachment = findAttachment(context);
  if (!attachment) return tellOfEnd(context, 'Test-Gateway');
  const { name } = readBusiness(businesses.open(attachment.businessKey)!, attachment.businessKey);
  const text = (key: MessageKey) => textOf(language, key, name);
  return pageAnswer(
    language,
    text('Test-Gateway'),
    html`<main>
      <p>${text('Test-Gateway-Question')}</p>
      <form method="post" action="${params['key']}/allow?language=${language}">
        <button class="main">${text('Test-Gateway-Allow')}</button>
      </form>
      <form method="post" action="${params['key']}/deny?language=${language}"><button>${text('Cancel')}</button></form>
    </main>`,
  );
});

for (const ending of ['allow', 'deny']) {
  openAction(`payPing/attach/:key/${ending}`, null, null, (context) => {
    const attachment = findAttachment(context);
    if (!attachment) return tellOfEnd(context, 'Test-Gateway');
    const { payments, accounts, businesses, params, language, reply } = context;
    const { businessKey, userId, returnUrl } = attachment;
    payments.endAttaching(params['key']);
    const back = new URL(returnUrl);
    if (ending === 'allow') {
      const db = businesses.open(businessKey)!;
      const scope = { db, business: readBusiness(db, businessKey) };
      const user = accounts.get<{ id: number; name: string }>('SELECT id, name FROM user WHERE id = ?', userId)!;
      const onlineInvoiceCredit = Math.max(invoiceSetting.read(scope).onlineInvoiceCredit, grantedCredit);
      db.transaction(() => {
        invoiceSetting.set(scope, { payPingAttached: true, payPingUserId: userId, onlineInvoiceCredit });
        writeLog(db, user, ActionType.FinancialSetting, 0, textOf(language, 'PayPing-Is-Attached'));
      });
      back.searchParams.set('success', '1');
    } else {
      back.searchParams.set('error', 'PayPing-Attach-Canceled');
    }
    reply.code(303).header('location', back.href);
    return null;
  });
}
