import { billTitles, type BillType } from '../../common/open-banking';
import { toWireDate } from '../../common/wire-date';
import { malformed } from './declined';
import { numberLike, withBillDigit } from './numbers';

/** The two ids by which a bill is paid. The amount, in rials, is part of the second. */
export interface Bill {
  billId: string;
  payId: string;
  amount: number;
}

/**
 * The number by which each kind of bill is looked up, and the digit that marks the kind in a bill's id; no digit where
 * that id itself is asked for.
 */
const kinds: Record<BillType, [pattern: RegExp, digit?: number]> = {
  abfa: [/^\d{6,13}$/],
  tavanir: [/^\d{6,13}$/],
  gas: [/^\d{6,12}$/, 3],
  phone: [/^0[1-8]\d{9}$/, 4],
  mobile: [/^09\d{9}$/, 5],
  rahvar: [/^\d{6,12}$/, 9],
};

/**
 * The payment id: the thousands of the amount, three digits for the period, and two that check it and the bill's id.
 */
const payIdOf = (billId: string, head: string) => withBillDigit(billId + withBillDigit(head)).slice(billId.length);

/** Stands in for the utilities: every subscriber has one bill a month, whose amount follows from the number. */
export function billOfMonth(type: BillType, typed: string, today: Date) {
  const [pattern, digit] = kinds[type];
  const subscriber = numberLike(pattern, typed, billTitles[type].label);
  const billId = digit ? withBillDigit(`${Number(subscriber.slice(-11))}${digit}`) : subscriber;
  const [year, month] = [today.getFullYear(), today.getMonth()];
  const thousands = 200 + ((Number(billId) + month * 137) % 2800);
  const payId = payIdOf(billId, `${thousands}${year % 10}${String(month + 1).padStart(2, '0')}`);
  const period = { from: toWireDate(new Date(year, month - 1, 1)), to: toWireDate(new Date(year, month, 0)) };
  // Fines cover no period.
  return { subscriber, billId, payId, amount: thousands * 1000, ...(type === 'rahvar' ? {} : period) };
}

/** Declines two ids that don't belong together. */
export function readBill(typedBillId: string, typedPayId: string): Bill {
  const billId = numberLike(/^\d{6,13}$/, typedBillId, 'Bill-Id');
  const payId = numberLike(/^0*[1-9]\d{5,12}$/, typedPayId, 'Pay-Id').replace(/^0+/, '');
  if (payIdOf(billId, payId.slice(0, -2)) !== payId) throw malformed('Pay-Id');
  return { billId, payId, amount: Number(payId.slice(0, -5)) * 1000 };
}
