import { businessAction, openAction, openRead } from '../../http/calls';
import { html, pageAnswer } from '../../http/html';
import { ownAddress } from '../../http/own-address';
import { invoiceSetting } from '../../kinds/settings';
import { readBusiness } from '../../store/business';
import { translators } from '../../texts';

/** Nothing here sells credit for online invoices, so the stand-in fills it up to this whenever it is connected. */
const grantedCredit = 200;

businessAction(
  'payPing/getAttachUrl',
  'admin',
  ({ payments, business, request, language }, { returnUrl }) => ({
    url: payments.startAttaching(business.key, ownAddress(request, returnUrl), language),
  }),
  { inClosedYear: true },
);

businessAction('payPing/detach', 'admin', (context) => invoiceSetting.set(context, { payPingAttached: false }), {
  inClosedYear: true,
});

// The pages of the pretended gateway, on which its customer lets the business in.

openRead('payPing/attach/:key', null, ({ payments, businesses, params, language }) => {
  const { businessKey } = payments.attaching(params['key']);
  const { name } = readBusiness(businesses.open(businessKey)!, businessKey);
  const text = (key: MessageKey) => translators[language].translate(key, name);
  return pageAnswer(
    language,
    text('Test-Gateway'),
    html`<main>
      <p>${text('Test-Gateway-Question')}</p>
      <form method="post" action="${params['key']}/allow">
        <button class="main">${text('Test-Gateway-Allow')}</button>
      </form>
      <form method="post" action="${params['key']}/deny"><button>${text('Cancel')}</button></form>
    </main>`,
  );
});

for (const ending of ['allow', 'deny']) {
  openAction(`payPing/attach/:key/${ending}`, null, null, ({ payments, businesses, params, reply }) => {
    const { businessKey, returnUrl } = payments.finishAttaching(params['key']);
    const back = new URL(returnUrl);
    if (ending === 'allow') {
      const db = businesses.open(businessKey)!;
      const scope = { db, business: readBusiness(db, businessKey), year: null };
      const onlineInvoiceCredit = Math.max(invoiceSetting.read(scope).onlineInvoiceCredit, grantedCredit);
      invoiceSetting.set(scope, { payPingAttached: true, onlineInvoiceCredit });
      back.searchParams.set('success', '1');
    } else {
      back.searchParams.set('error', 'PayPing-Attach-Canceled');
    }
    return reply.redirect(back.href, 303);
  });
}
