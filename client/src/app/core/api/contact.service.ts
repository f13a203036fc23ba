import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { BankAccountInfo } from '../models/bank-account-info';
import type { Business } from '../models/business';
import { Contact } from '../models/contact';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { caller } from './caller';
import { PagedListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class ContactService extends PagedListApi<Contact> {
  protected readonly area = 'contact/';
  protected readonly model = Contact;
  private readonly call = caller();

  /** Those of the given contacts that pass the options. */
  selectiveList(
    business: Business,
    year: FinancialYear,
    loadOptions: LoadOptions,
    idList: number[],
  ): Promise<Page<Contact>> {
    return this.page(business, year, 'selectiveList', { loadOptions, idList }, Contact);
  }

  /** Fails with status 404 when no contact has the value. */
  find(business: Business, year: FinancialYear, field: string, value: unknown): HttpRequest<Contact> {
    return this.send(business, year, 'find', { field, value }).pipe(toModel(Contact));
  }

  updateBankAccounts(business: Business, year: FinancialYear, id: number, bankAccounts: BankAccountInfo[]) {
    return this.send(business, year, 'updateBankAccounts', { id, bankAccounts }).pipe(toModel(Contact));
  }

  changeCategory(business: Business, year: FinancialYear, idList: number[], categoryId: number) {
    return this.send(business, year, 'changeCategory', { idList, categoryId });
  }

  activate(business: Business, year: FinancialYear, idList: number[], active: boolean) {
    return this.send(business, year, 'activate', { idList, active });
  }

  readonly getContactCardKey = this.call('contact/getContactCardKey');
  readonly sendContactCardLinkViaEmail = this.call('contact/sendContactCardLinkViaEmail');

  readonly createBalanceDocument = this.call('contact/createBalanceDocument', toModel(Document));

  merge(business: Business, year: FinancialYear, mainContactId: number, contactsId: number[]) {
    return this.send(business, year, 'merge', { mainContactId, contactsId });
  }

  /** Their ids. */
  withoutTransactions(business: Business, year: FinancialYear): HttpRequest<number[]> {
    return this.read(business, year, 'withoutTransactions');
  }

  getDuplicateCodes(business: Business, year: FinancialYear): HttpRequest<string[]> {
    return this.read(business, year, 'getDuplicateCodes');
  }
}
