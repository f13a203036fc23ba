import type { Bank } from './bank';
import { fill, type Json } from './model';

export interface BankConnection {
  bank: Bank;
  /** The seconds until the access runs out, which may have a fraction. */
  expiresIn: number;
}

export class BillInquiryResult {
  /** The amount in rials. */
  amount = 0;
  billId = '';
  payId = '';
  /** Facts about the bill, as captions with their values. */
  info: { item1: string; item2: string }[] = [];
  from: Date | null = null;
  to: Date | null = null;

  constructor(json?: Json) {
    fill(this, json, { dates: ['from', 'to'] });
  }
}
