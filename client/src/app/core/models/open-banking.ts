import type { Bank } from './bank';
import { fill, type Json } from './model';

export interface BankConnection {
  bank: Bank;
  /** Seconds until the access runs out; it may have a fraction. */
  expiresIn: number;
}

export class BillInquiryResult {
  /** In rials. */
  amount = 0;
  billId = '';
  payId = '';
  /** Captions and their values. */
  info: { item1: string; item2: string }[] = [];
  from: Date | null = null;
  to: Date | null = null;

  constructor(json?: Json) {
    fill(this, json, { dates: ['from', 'to'] });
  }
}
