import { billTypes } from '../open-banking';
import { answer, get, post } from './describe';
import { asDay, line } from './parts';
import { Type } from './schema';

// `bankCode` is the code that the connected account has in the books. The paid inquiries stand in `open-banking.ts`.

/** What the bank answers. Its refusal is an answer too, with the text to show. */
export interface OpenBankingResult<T> {
  success: boolean;
  data: T;
  errorMessage: string;
}
const told = <T>() => answer<OpenBankingResult<T>>();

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

/** Money has left: the record that was made of it, or without one the bank's reference. */
export type SentMoney = { type: 'transfer' | 'receipt'; id: number } | { type?: undefined; id?: string };

const text = line(100);
const bankCode = text;
const type = Type.Union(billTypes.map((one) => Type.Literal(one)));
/** One that isn't chosen is 0. */
const id = Type.Integer({ minimum: 0 });
const transfer = {
  bankCode,
  dstBankId: id,
  dstContactId: id,
  note: text,
  amount: Type.Number(),
  projectId: id,
  saveDoc: Type.Boolean(),
  invoiceId: id,
};

export const banking = {
  'faraboom/getConnectionList': get(told<any[]>()),
  /** Answers the address of the bank's login page. */
  'faraboom/startLogin': post({ bankCode }, told<string>()),
  'faraboom/refreshToken': post({ bankCode }, told<any[]>()),
  'faraboom/disconnect': post({ bankCode }, told<unknown>()),

  'faraboom/account': post({ bankCode }, told<BankCustomer>()),
  'faraboom/depositInfo': post({ bankCode }, told<DepositInfo>()),
  /** Fewer lines than `length` are the period's last. */
  'faraboom/depositStatement': post(
    {
      bankCode,
      offset: Type.Integer({ minimum: 0, maximum: 1e9 }),
      length: Type.Integer({ minimum: 1, maximum: 100 }),
      asc: Type.Boolean(),
      from: asDay(text),
      to: asDay(text),
    },
    told<object[]>(),
  ),
  'faraboom/depositToIBan': post({ bankCode, depositNumber: text }, told<string>()),
  'faraboom/cardToIBan': post({ cardNumber: text, nationalCode: text, bankCode }, told<CardIbanInfo>()),

  'faraboom/billInquiry': post({ type, param1: text, param2: text }, told<object>()),
  'faraboom/billPay': post(
    {
      /** A bill in hand is paid without one. */
      type: Type.Union([type, Type.Literal('')]),
      bankCode,
      billId: text,
      payId: text,
      /** 0 leaves the payment out of the books. */
      accountId: id,
      note: line(400),
      projectId: id,
    },
    told<SentMoney>(),
  ),
  'faraboom/getBillHistory': post({ type }, answer<BillHistoryItem[]>()),
  'faraboom/editBillHistory': post({ type, title: text, param1: text, param2: text }),
  'faraboom/deleteBillHistory': post({ type, param1: text }),
  /** The account on which bills of the type were last booked. */
  'faraboom/getBillAccount': post({ type }),

  /** Within the bank. */
  'faraboom/transfer': post({ ...transfer, accountNumber: text }, told<SentMoney>()),
  'faraboom/paya': post({ ...transfer, iban: text, name: text }, told<SentMoney>()),
  'faraboom/satna': post({ ...transfer, iban: text, firstName: text, lastName: text, phone: text }, told<SentMoney>()),
};
