/*
 * Offers the server's open banking calls as functions that are built once, when the service is
 * made, from a path and sometimes an operator. `toResult` makes the operators for answers that
 * carry a success flag: it builds models from the data of a success and lets a refusal through as
 * it came. A refusal is therefore an ordinary value and not an error of the stream, so callers
 * have to look at `success` before they use `data`.
 */
import { Injectable } from '@angular/core';
import type { OpenBankingResult } from '@common/calls/banking';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { Account } from '../models/account';
import { Bank } from '../models/bank';
import { type BankConnection, BillInquiryResult } from '../models/open-banking';
import { StatementEntry } from '../models/statement-entry';
import { caller } from './caller';

export type BankRequest<T> = HttpRequest<OpenBankingResult<T>>;

/** Makes the result of an answer. Its data is built only for a success, for a refusal has none. */
const toResult = <T>(build: (data: any) => T) =>
  map((answer: any): OpenBankingResult<T> => (answer.success ? { ...answer, data: build(answer.data) } : answer));

/**
 * Both calls that answer with connections share this, so a refreshed list has the same shape as
 * one that was read. Each connection is copied, and only its `bank` becomes a model.
 */
const toConnections = toResult((list: BankConnection[]) => list.map((one) => ({ ...one, bank: new Bank(one.bank) })));

/** The bank's services. */
@Injectable({ providedIn: 'root' })
export class FaraboomService {
  /**
   * Has to stand above the fields below, for they call it while the service is being made.
   */
  private readonly call = caller();

  readonly startLogin = this.call('faraboom/startLogin');
  readonly refreshToken = this.call('faraboom/refreshToken', toConnections);
  readonly getConnectionList = this.call.get('faraboom/getConnectionList', toConnections);
  readonly disconnect = this.call('faraboom/disconnect');

  readonly account = this.call('faraboom/account');
  readonly depositInfo = this.call('faraboom/depositInfo');
  readonly depositStatement = this.call(
    'faraboom/depositStatement',
    toResult((lines: object[]) => lines.map((line) => new StatementEntry(line))),
  );
  readonly depositToIBan = this.call('faraboom/depositToIBan');
  readonly cardToIBan = this.call('faraboom/cardToIBan');

  readonly billInquiry = this.call(
    'faraboom/billInquiry',
    toResult((bill) => new BillInquiryResult(bill)),
  );
  readonly billPay = this.call('faraboom/billPay');
  readonly getBillHistory = this.call('faraboom/getBillHistory');
  readonly editBillHistory = this.call('faraboom/editBillHistory');
  readonly deleteBillHistory = this.call('faraboom/deleteBillHistory');
  /**
   * This answer is read as the account itself, with no success flag around it, so `toResult`
   * wouldn't fit. A missing answer, or one without an id, becomes null instead of an empty
   * `Account`.
   */
  readonly getBillAccount = this.call(
    'faraboom/getBillAccount',
    map((json) => (json?.id ? new Account(json) : null)),
  );

  readonly transfer = this.call('faraboom/transfer');
  readonly paya = this.call('faraboom/paya');
  readonly satna = this.call('faraboom/satna');
}
