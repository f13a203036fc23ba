import { inject, Injectable } from '@angular/core';
import type { SmsFilterType } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { SmsAccountStatus, SmsMessage } from '../models/sms';
import { marked } from '../random-id';
import { tap } from 'rxjs';
import { toModel, toPage } from './answers';
import { BusinessService } from './business.service';

/** Text messages. The filters by date take one or two days, and an operator that compares with them: "=" or "<". */
@Injectable({ providedIn: 'root' })
export class SmsService {
  private readonly http = inject(HttpService);
  /** Marks the messages that are sent next, until an answer says that they have gone: none goes twice. */
  private mark = marked({});

  status(business: Business): HttpRequest<SmsAccountStatus> {
    return this.http.get('sms/status', BusinessService.getHeader(business)).pipe(toModel(SmsAccountStatus));
  }

  lines(business: Business, year: FinancialYear): HttpRequest<string[]> {
    return this.http.get('sms/lines', BusinessService.getHeader(business, year));
  }

  recipientsCount(
    business: Business,
    year: FinancialYear,
    filterType: SmsFilterType,
    dateTime1: Date | null,
    dateTime2: Date | null,
    operator: string | null,
  ): HttpRequest<number> {
    return this.post(business, year, 'recipientsCount', { filterType, dateTime1, dateTime2, operator });
  }

  send(
    business: Business,
    year: FinancialYear,
    filterType: SmsFilterType,
    dateTime1: Date | null,
    dateTime2: Date | null,
    operator: string | null,
    template: string,
    line: string,
    contactIds: number[] | null,
    phoneNumbers: string[] | null,
    invoiceIds: number[] | null,
  ) {
    const filter = { filterType, dateTime1, dateTime2, operator };
    const order = { ...this.mark, ...filter, template, line, contactIds, phoneNumbers, invoiceIds };
    return this.post(business, year, 'send', order).pipe(tap(() => (this.mark = marked({}))));
  }

  getInvoiceSmsText(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<{ text: string }> {
    return this.http.get(`sms/getInvoiceSmsText/${invoiceId}`, BusinessService.getHeader(business, year));
  }

  /** Asks the carrier how far the messages have come. */
  updateStatus(business: Business, year: FinancialYear, ids: number[]) {
    return this.post(business, year, 'updateStatus', ids);
  }

  messageList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<SmsMessage>> {
    return this.post(business, year, 'messageList', options).pipe(toPage(SmsMessage)).toPromise();
  }

  delete(business: Business, year: FinancialYear, ids: number[]) {
    return this.post(business, year, 'delete', ids);
  }

  deleteAll(business: Business, year: FinancialYear): HttpRequest<unknown> {
    return this.http.delete('sms/deleteAll', BusinessService.getHeader(business, year));
  }

  private post(business: Business, year: FinancialYear, path: string, body: unknown): HttpRequest<any> {
    return this.http.post2(`sms/${path}`, body, BusinessService.getHeader(business, year));
  }
}
