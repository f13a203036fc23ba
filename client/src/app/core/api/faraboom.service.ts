import { Injectable, inject } from '@angular/core';
import type { BillType } from '@common/open-banking';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { Account } from '../models/account';
import { Bank } from '../models/bank';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import {
  type BankConnection,
  type BankCustomer,
  type BillHistoryItem,
  BillInquiryResult,
  type CardIbanInfo,
  type DepositInfo,
  type OpenBankingResult,
  type SentMoney,
  type TransferOrder,
} from '../models/open-banking';
import { StatementEntry } from '../models/statement-entry';
import { BusinessService } from './business.service';

export type BankRequest<T> = HttpRequest<OpenBankingResult<T>>;

/** Builds the data of a success; a refusal has none. */
const toResult = <T>(build: (data: any) => T) =>
  map((answer: any): OpenBankingResult<T> => (answer.success ? { ...answer, data: build(answer.data) } : answer));

const toConnections = toResult((list: BankConnection[]) => list.map((one) => ({ ...one, bank: new Bank(one.bank) })));

/** The bank's services. `bankCode` is the code that the connected account has in the books. */
@Injectable({ providedIn: 'root' })
export class FaraboomService {
  private readonly http = inject(HttpService);

  /** Answers the address of the bank's login page. */
  startLogin(business: Business, year: FinancialYear, bankCode: string): BankRequest<string> {
    return this.post(business, year, 'startLogin', { bankCode });
  }

  refreshToken(business: Business, year: FinancialYear, bankCode: string): BankRequest<BankConnection[]> {
    return this.post(business, year, 'refreshToken', { bankCode }).pipe(toConnections);
  }

  getConnectionList(business: Business, year: FinancialYear): BankRequest<BankConnection[]> {
    return this.http.get('faraboom/getConnectionList', BusinessService.getHeader(business, year)).pipe(toConnections);
  }

  disconnect(business: Business, year: FinancialYear, bankCode: string): BankRequest<unknown> {
    return this.post(business, year, 'disconnect', { bankCode });
  }

  account(business: Business, year: FinancialYear, bankCode: string): BankRequest<BankCustomer> {
    return this.post(business, year, 'account', { bankCode });
  }

  depositInfo(business: Business, year: FinancialYear, bankCode: string): BankRequest<DepositInfo> {
    return this.post(business, year, 'depositInfo', { bankCode });
  }

  /** Fewer lines than `length` are the period's last. */
  depositStatement(
    business: Business,
    year: FinancialYear,
    bankCode: string,
    page: { offset: number; length: number; asc: boolean; from: Date; to: Date },
  ): BankRequest<StatementEntry[]> {
    return this.post(business, year, 'depositStatement', { bankCode, ...page }).pipe(
      toResult((lines: object[]) => lines.map((line) => new StatementEntry(line))),
    );
  }

  depositToIBan(business: Business, year: FinancialYear, bankCode: string, depositNumber: string): BankRequest<string> {
    return this.post(business, year, 'depositToIBan', { bankCode, depositNumber });
  }

  cardToIBan(
    business: Business,
    year: FinancialYear,
    bankCode: string,
    cardNumber: string,
    nationalCode: string,
  ): BankRequest<CardIbanInfo> {
    return this.post(business, year, 'cardToIBan', { cardNumber, nationalCode, bankCode });
  }

  billInquiry(business: Business, year: FinancialYear, type: BillType, param1: string, param2: string) {
    return this.post(business, year, 'billInquiry', { type, param1, param2 }).pipe(
      toResult((bill) => new BillInquiryResult(bill)),
    );
  }

  /** The account 0 leaves the payment out of the books. */
  billPay(
    business: Business,
    year: FinancialYear,
    bankCode: string,
    type: BillType | '',
    bill: { requestMark: string; billId: string; payId: string; accountId: number; note: string; projectId: number },
  ): BankRequest<SentMoney> {
    return this.post(business, year, 'billPay', { type, bankCode, ...bill });
  }

  getBillHistory(business: Business, year: FinancialYear, type: BillType): HttpRequest<BillHistoryItem[]> {
    return this.post(business, year, 'getBillHistory', { type });
  }

  editBillHistory(business: Business, year: FinancialYear, type: BillType, { title, param1, param2 }: BillHistoryItem) {
    return this.post(business, year, 'editBillHistory', { type, title, param1, param2 });
  }

  deleteBillHistory(business: Business, year: FinancialYear, type: BillType, param1: string) {
    return this.post(business, year, 'deleteBillHistory', { type, param1 });
  }

  /** The account on which bills of the type were last booked. */
  getBillAccount(business: Business, year: FinancialYear, type: BillType): HttpRequest<Account | null> {
    return this.post(business, year, 'getBillAccount', { type }).pipe(
      map((json) => (json?.id ? new Account(json) : null)),
    );
  }

  /** Within the bank. */
  transfer(business: Business, year: FinancialYear, order: TransferOrder, to: { accountNumber: string }) {
    return this.send(business, year, 'transfer', order, to);
  }

  paya(business: Business, year: FinancialYear, order: TransferOrder, to: { iban: string; name: string }) {
    return this.send(business, year, 'paya', order, to);
  }

  satna(
    business: Business,
    year: FinancialYear,
    order: TransferOrder,
    to: { iban: string; firstName: string; lastName: string; phone: string },
  ) {
    return this.send(business, year, 'satna', order, to);
  }

  private send(
    business: Business,
    year: FinancialYear,
    path: string,
    { bankCode, dstBankId, dstContactId, ...rest }: TransferOrder,
    to: object,
  ): BankRequest<SentMoney> {
    return this.post(business, year, path, { bankCode, dstBankId, dstContactId, ...to, ...rest });
  }

  private post(business: Business, year: FinancialYear, path: string, body: object): HttpRequest<any> {
    return this.http.post(`faraboom/${path}`, body, BusinessService.getHeader(business, year));
  }
}
