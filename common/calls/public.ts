import { payable } from '../online-payment';
import { answer, get, post } from './describe';
import { gridOptions, layout, line, optional } from './parts';
import { Type } from './schema';

// What outsiders reach by the key of a link. No call names a business.

const key = line(200);
const started = answer<{ url?: string }>();
/** With what the page has told of earlier payments, so that nobody pays twice who had it open before them. */
const payment = { key, callbackUrl: line(1000), owesLess: optional(Type.Boolean()) };
const filterByCurrency = optional(Type.String({ pattern: '^([A-Z]{3})?$' }));
const printed = { key, tableSetting: layout.tableSetting, loadOptions: gridOptions };

export const forOutsiders = {
  'public/invoice/:key': get(),
  /** With the amount that the page shows, to which the payer agrees. */
  'public/startInvoicePayment': post({ ...payment, amount: optional(Type.Number()) }, started),
  'public/payment/:key': get(),
  'public/startOnlinePayment': post(
    {
      ...payment,
      amount: Type.Union([Type.Number({ maximum: payable.max }), Type.Null()]),
      paidBefore: optional(Type.Number()),
    },
    started,
  ),
  'public/contact/:key': get(),
  'public/contactTransactions/:key/:accountId': get(),
  'public/contactPrint': post({
    ...printed,
    /** One of the first three tabs, or 3 and more for the other accounts in their order. */
    type: Type.Integer({ minimum: 0 }),
    filterByCurrency,
  }),
  'public/contactCheckPrint': post(printed),
  'public/contactExcel': post({ key, loadOptions: gridOptions, filterByCurrency }),
  'public/installmentAgreement/:key': get(),
  'public/getInstallmentPaymentKey/:key/:installmentId': get(answer<{ key?: string }>()),
  'public/priceList/:key': get(),
};
