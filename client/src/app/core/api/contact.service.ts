/*
 * Adds to the inherited paged calls what only contacts have, such as merging, changing the
 * category or finding duplicate codes. Operations without an operator hand on the answer as it
 * comes.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { Business } from '../models/business';
import { Contact } from '../models/contact';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { PagedListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class ContactService extends PagedListApi<Contact> {
  /**
   * Fields of the base class are set before this one, so the base may read `area` only inside
   * methods. The operations below write their paths in full and do not follow a change here.
   */
  protected readonly area = 'contact/';
  protected readonly model = Contact;

  /** The contacts among the given ones that pass the options. */
  selectiveList(
    business: Business,
    year: FinancialYear,
    loadOptions: LoadOptions,
    idList: number[],
  ): Promise<Page<Contact>> {
    // The options are nested beside the ids, whereas `list` sends them as the body itself.
    return this.page(business, year, 'selectiveList', { loadOptions, idList }, Contact);
  }

  readonly find = this.call('contact/find', toModel(Contact));
  readonly updateBankAccounts = this.call('contact/updateBankAccounts', toModel(Contact));
  readonly changeCategory = this.call('contact/changeCategory');
  readonly activate = this.call('contact/activate');
  readonly getContactCardKey = this.call('contact/getContactCardKey');
  readonly sendContactCardLinkViaEmail = this.call('contact/sendContactCardLinkViaEmail');
  readonly createBalanceDocument = this.call('contact/createBalanceDocument', toModel(Document));
  readonly merge = this.call('contact/merge');
  readonly withoutTransactions = this.call.get('contact/withoutTransactions');
  readonly getDuplicateCodes = this.call.get('contact/getDuplicateCodes');
}
