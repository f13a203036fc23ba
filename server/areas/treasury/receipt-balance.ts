import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { settledIn } from '../../../common/reports/contact-card';
import { maySeeDebts } from '../../kinds/balances';
import { balanceToSettle } from '../../ledger/balance-to-settle';
import { translatorOf } from '../../print/printing';
import { askFirst, textOf } from '../../records/faults';
import { bodyOf } from '../../records/read-fields';
import type { BookScope } from './money-lines';
import type { Receipt } from './receipt';

/**
 * Asks about a new record that was to settle the whole balance of a contact, if that is another one by now: a colleague may
 * have recorded the same money, or changed an exchange rate. What the form showed comes along as `openBalance`.
 */
export function askIfBalanceChanged(scope: BookScope, row: Receipt, request: Record<string, unknown>): void {
  if (!maySeeDebts(scope)) return;
  const { currency, currencyRate } = row;
  const sent = request['items'] as unknown[];
  row.items.forEach(({ contact, amount }, place) => {
    const shown = bodyOf(sent[place] ?? {})['openBalance'];
    // Another amount was typed since: it is no longer the balance that counts.
    if (!contact || typeof shown !== 'number' || Math.abs(shown) !== amount) return;
    askFirst(request, () => {
      const found = balanceToSettle(scope, contact.id, currency, row.dateTime!.slice(0, 10));
      const balance = round(settledIn(found, currencyRate), currencyPrecision(currency));
      if (balance === shown) return;
      const t = translatorOf(scope);
      const side = balance ? ` ${t.translate(balance > 0 ? 'Debit' : 'Credit')}` : '';
      const text = t.formatCurrency(Math.abs(balance), { currency }) + side;
      return textOf(scope.language, 'Contact-Balance-Has-Changed', contact.displayName, text);
    });
  });
}

/** How much more than before a record receives or pays by the lines of a contact; without one, by those of money. */
function moreBy(row: Receipt, old: Receipt | null, contactId?: number): number {
  const amounts = ({ transactions }: Receipt) =>
    transactions.filter(({ contact }) => contact?.id === contactId).map(({ amount }) => amount);
  const before = old?.currency === row.currency ? amounts(old) : [];
  return sum([...amounts(row), ...before.map((amount) => -amount)], currencyPrecision(row.currency));
}

/**
 * Asks before more money changes hands for an invoice than returned goods have left of it, and before these are set off
 * once more, from the contact's account. It asks, too, before the money of a return is handed out although it has settled
 * another invoice in that way: the return doesn't know of that.
 */
export function askOfReturns(
  scope: BookScope,
  row: Receipt,
  old: Receipt | null,
  request: Record<string, unknown>,
): void {
  const { invoice, currency, currencyRate, isPayment } = row;
  if (!invoice?.contact) return;
  const more = moreBy(row, old);
  const isReturn = invoiceKinds[invoice.invoiceType].returnOf !== null;
  const setOff = isReturn ? 0 : moreBy(row, old, invoice.contact.id);
  if (more <= 0 && setOff <= 0) return;
  askFirst(request, () => {
    const t = translatorOf(scope);
    if (!isReturn && invoice.toPay >= invoice.remaining) return 0;
    if (!isReturn && setOff <= 0) {
      const isLess = currency === invoice.currency && more > invoice.toPay;
      return isLess ? t.translate('Left-Of-Returned', t.formatCurrency(invoice.toPay, { currency })) : 0;
    }
    const { id, displayName } = invoice.contact!;
    const found = balanceToSettle({ ...scope, member: null }, id, currency, row.dateTime!.slice(0, 10));
    const open = round(settledIn(found, currencyRate), currencyPrecision(currency)) * (isPayment ? -1 : 1);
    if (isReturn) return more > open ? t.translate('Return-Credit-Is-Used', displayName) : 0;
    // Something would be owed still that the invoice doesn't ask for any more.
    return open - more > Math.max(invoice.toPay - more - setOff, 0) ? t.translate('Returned-Is-Taken-Off') : 0;
  });
}
