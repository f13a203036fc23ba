import type { Bank } from './bank';
import { fill, type Json } from './model';

/** What the bank answers. Its refusal is an answer too, with the text to show. */
export interface OpenBankingResult<T> {
  success: boolean;
  data: T;
  errorMessage: string;
}

export interface BankConnection {
  bank: Bank;
  /** Seconds until the access runs out; it may have a fraction. */
  expiresIn: number;
}

export interface BankCustomer {
  name: string;
  customerNumber: string;
}

export interface DepositInfo {
  number: string;
  iBan: string;
  balance: number;
  availableBalance: number;
  currency: string;
}

export interface CardIbanInfo {
  iban: string;
  depositNumber: string;
  firstName: string;
  lastName: string;
}

/** A bill that was looked up before, by the numbers that were typed then. */
export interface BillHistoryItem {
  title: string;
  param1: string;
  param2: string;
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

/** Money has left: the record that was made of it, or without one the bank's reference. */
export type SentMoney = { type: 'transfer' | 'receipt'; id: number } | { type?: undefined; id?: string };

/** What all three kinds of transfer are told; an id that isn't chosen is 0. */
export interface TransferOrder {
  requestMark: string;
  bankCode: string;
  dstBankId: number;
  dstContactId: number;
  note: string;
  amount: number;
  projectId: number;
  saveDoc: boolean;
  invoiceId: number;
}
