import { isFixedPair } from './money';

/** What the business has settled for payments by its customers. */
interface OnlineSetting {
  enableOnlineInvoice: boolean;
  payPingAttached: boolean;
  onlineInvoiceCredit: number;
  onlineInvoiceBank: { currency: string } | null;
}

/** The currency in which the gateway counts. */
export const toman = 'IRT';

/** What a payer may choose to pay at once. */
export const payable = { min: 1000, max: 1e14 };

/** Whether the gateway can take money in a currency. */
export const isInRials = (currency: string): boolean => isFixedPair(currency, toman);

const isConnected = (setting: OnlineSetting) => setting.enableOnlineInvoice && setting.payPingAttached;

/** Whether customers can't pay online only because the gateway takes no more payments. */
export const isCreditUsedUp = (setting: OnlineSetting): boolean =>
  isConnected(setting) && setting.onlineInvoiceCredit <= 0;

/** Whether money in a currency can be paid online: it must also be the currency of the account that gets it. */
export const isPaidOnline = (setting: OnlineSetting, currency: string): boolean =>
  isConnected(setting) &&
  !isCreditUsedUp(setting) &&
  isInRials(currency) &&
  setting.onlineInvoiceBank?.currency === currency;
