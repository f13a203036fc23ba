import { inject, Injectable } from '@angular/core';
import type { Asked } from '@common/calls/described';
import { SmsFilterType } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import { tap } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { SmsAccountStatus, SmsMessage } from '../models/sms';
import { toModel, toPage } from './answers';
import { marked } from '../random-id';
import { BusinessService } from './business.service';
import { caller } from './caller';

/** The audience of a message to numbers that are typed or listed. */
export const toNumbers = {
  filterType: SmsFilterType.Numbers,
  dateTime1: null,
  dateTime2: null,
  operator: null,
  contactIds: null,
};

/** Sends text messages and lists them. */
@Injectable({ providedIn: 'root' })
export class SmsService {
  private readonly http = inject(HttpService);
  private readonly call = caller();

  /** Is asked for by each page and popup that opens to send messages: what is sent there is meant anew. */
  status(business: Business): HttpRequest<SmsAccountStatus> {
    this.last.text = '';
    return this.http.get('sms/status', BusinessService.getHeader(business)).pipe(toModel(SmsAccountStatus));
  }

  lines(business: Business, year: FinancialYear): HttpRequest<string[]> {
    return this.http.get('sms/lines', BusinessService.getHeader(business, year));
  }

  readonly recipientsCount = this.call('sms/recipientsCount');

  private readonly sendMarked = this.call('sms/send');
  private last = { text: '', mark: marked({}) };

  /** Marks each message, so that the next one names it if its answer was lost, also after a reload. */
  send(business: Business, year: FinancialYear, asked: Asked<'sms/send'>): HttpRequest<unknown> {
    const text = JSON.stringify(asked);
    if (text !== this.last.text) this.last = { text, mark: marked({}) };
    const done = () => (this.last.text = '');
    return this.sendMarked(business, year, { ...asked, ...this.last.mark }).pipe(tap(done));
  }

  getInvoiceSmsText(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<{ text: string }> {
    return this.http.get(`sms/getInvoiceSmsText/${invoiceId}`, BusinessService.getHeader(business, year));
  }

  readonly updateStatus = this.call('sms/updateStatus');
  readonly delete = this.call('sms/delete');

  /** Lists what was sent. Whoever has seen that and sends the same means it anew. */
  messageList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<SmsMessage>> {
    this.last.text = '';
    const header = BusinessService.getHeader(business, year);
    return this.http.post('sms/messageList', options, header).pipe(toPage(SmsMessage)).toPromise();
  }

  deleteAll(business: Business, year: FinancialYear): HttpRequest<unknown> {
    return this.http.delete('sms/deleteAll', BusinessService.getHeader(business, year));
  }
}
