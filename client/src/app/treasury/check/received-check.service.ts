import { Injectable } from '@angular/core';
import type { Bank } from '@core/models/bank';
import type { Business } from '@core/models/business';
import type { Cash } from '@core/models/cash';
import type { FinancialYear } from '@core/models/financial-year';
import type { PettyCash } from '@core/models/petty-cash';
import { CheckApi } from './check-api';

/** The fields in which lists of received cheques look for a text. */
export const receivedCheckSearch = [
  'number',
  'amount',
  'payer.displayName',
  'depositBank.name',
  'payer.code',
  'depositBank.code',
];

@Injectable({ providedIn: 'root' })
export class ReceivedCheckService extends CheckApi {
  protected readonly area = 'receivedCheck/';

  /** Cashes a cheque in hand into a bank account, a cash desk or a petty cash. */
  clear(
    business: Business,
    year: FinancialYear,
    checkId: number,
    dateTime: Date,
    bank: Bank | null,
    cash: Cash | null,
    pettyCash: PettyCash | null,
    currencyRate: number,
    bankFee: number,
    reference: string,
  ) {
    const body = { checkId, bank, cash, pettyCash, dateTime, currencyRate, bankFee, reference };
    return this.step(business, year, 'clear', body);
  }

  deposit(
    business: Business,
    year: FinancialYear,
    checkId: number,
    dateTime: Date,
    bank: Bank,
    reference: string,
    currencyRate: number,
  ) {
    return this.step(business, year, 'deposit', { checkId, bank, reference, dateTime, currencyRate });
  }

  /** The bank at which the cheque was deposited has collected it. */
  clearDeposit(
    business: Business,
    year: FinancialYear,
    checkId: number,
    dateTime: Date,
    currencyRate: number,
    bankFee: number,
    reference: string,
  ) {
    return this.step(business, year, 'clearDeposit', { checkId, dateTime, currencyRate, bankFee, reference });
  }

  /**
   * Gives a cheque back to its payer. A spent cheque comes back from the contact who has it; for others `contactId` is
   * 0.
   */
  refund(
    business: Business,
    year: FinancialYear,
    checkId: number,
    dateTime: Date,
    description: string,
    currencyRate: number,
    contactId: number,
  ) {
    return this.step(business, year, 'refund', { checkId, dateTime, description, currencyRate, contactId });
  }
}
