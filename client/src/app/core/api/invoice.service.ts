import { inject, Injectable } from '@angular/core';
import type { Answer, Asked, Path } from '@common/calls/described';
import type { ChargedLine } from '@common/calls/invoices';
import { InvoiceStatus, type InvoiceType } from '@common/enums';
import type { LoadOptions } from '@common/filter';
import { invoiceKinds } from '@common/invoice-kinds';
import { notifyWarning } from '@kit/layers/notify';
import { tap } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { DayBalance } from '../models/day-balance';
import type { FinancialYear } from '../models/financial-year';
import { Invoice, InvoiceStats, InvoiceStatusStats } from '../models/invoice';
import { toList, toModel, toSaved } from './answers';
import { businessCaller, businessHeader, caller } from './caller';
import { NumberedApi } from './entity-api';

type Period = Asked<'sales/getStats'>;
type TradedCall = Path extends infer P ? (P extends `bill/${infer Name}` ? Name : never) : never;

/** The invoices of one type. */
export class InvoiceApi extends NumberedApi<Invoice, string> {
  protected readonly model = Invoice;

  constructor(protected readonly area: string) {
    super();
  }

  /** Saves the invoice as a draft or approved, as its status says. */
  override save(business: Business, year: FinancialYear, invoice: Invoice): HttpRequest<Invoice> {
    const path = invoice.status === InvoiceStatus.Draft ? 'saveDraft' : 'saveApproved';
    return this.send(business, year, path, invoice).pipe(toSaved(Invoice));
  }

  /** Deletes invoices. Without a return, the tax office has to be told that more is left of its sale. */
  override delete(business: Business, year: FinancialYear, ids: number[]): HttpRequest<unknown> {
    const warn = (answer: { waitingCorrections?: number } | null) =>
      answer?.waitingCorrections && notifyWarning('Tax-Correction-Waits', 10_000);
    return this.send(business, year, 'delete', ids).pipe(tap(warn));
  }
}

/** Each type of invoice has an area of its own at the server; the calls name the type. */
@Injectable({ providedIn: 'root' })
export class InvoiceService {
  private readonly http = inject(HttpService);
  private readonly call = caller();
  private readonly callInBusiness = businessCaller();
  private readonly apis = new Map(
    Object.values(invoiceKinds).map(({ type, area }) => [type, new InvoiceApi(`${area}/`)]),
  );

  /** The calls of one type, for lists, editors and views that take any `RecordApi`. */
  of(type: InvoiceType): InvoiceApi {
    return this.apis.get(type)!;
  }

  get(business: Business, year: FinancialYear, type: InvoiceType, id: number) {
    return this.of(type).get(business, year, id);
  }

  findByNumber(business: Business, year: FinancialYear, type: InvoiceType, number: string) {
    return this.of(type).findByNumber(business, year, number);
  }

  list(business: Business, year: FinancialYear, type: InvoiceType, options: LoadOptions) {
    return this.of(type).list(business, year, options);
  }

  delete(business: Business, year: FinancialYear, type: InvoiceType, ids: number[]) {
    return this.of(type).delete(business, year, ids);
  }

  history(business: Business, year: FinancialYear, type: InvoiceType, id: number) {
    return this.of(type).history(business, year, id);
  }

  saveDraft(business: Business, year: FinancialYear, type: InvoiceType, invoice: Invoice): HttpRequest<Invoice> {
    return this.send(business, year, traded(type), 'saveDraft', invoice).pipe(toSaved(Invoice));
  }

  saveApproved(business: Business, year: FinancialYear, type: InvoiceType, invoice: Invoice): HttpRequest<Invoice> {
    return this.send(business, year, type, 'saveApproved', invoice).pipe(toSaved(Invoice));
  }

  readonly changePaidStatus = this.ofTraded('changePaidStatus');
  readonly changeSentStatus = this.ofTraded('changeSentStatus');
  readonly changeReturnStatus = this.ofTraded('changeReturnStatus');
  readonly getPermanentLinkKey = this.ofTraded('getPermanentLinkKey');
  readonly checkDuplicateReferenceNumber = this.ofTraded('checkDuplicateReferenceNumber');

  /** How the contact was charged for goods that a return of the type brings back. */
  getChargedLines(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    asked: Asked<'salesReturn/getChargedLines'>,
  ): HttpRequest<ChargedLine[]> {
    return this.send(business, year, returning(type), 'getChargedLines', asked);
  }

  sendInvoiceViaEmail(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    mail: Asked<'sales/sendInvoiceViaEmail'>,
  ) {
    return this.send(business, year, type, 'sendInvoiceViaEmail', mail);
  }

  getStats(business: Business, year: FinancialYear, type: InvoiceType, period: Period) {
    return this.send(business, year, type, 'getStats', period).pipe(toModel(InvoiceStats));
  }

  getStatusStats(business: Business, year: FinancialYear, type: InvoiceType): HttpRequest<InvoiceStatusStats> {
    return this.call.get(`${invoiceKinds[type].area}/getStatusStats`, toModel(InvoiceStatusStats))(business, year);
  }

  getBalanceByDay(business: Business, year: FinancialYear, type: InvoiceType, period: Period) {
    return this.send(business, year, type, 'getBalanceByDay', period).pipe(toList(DayBalance));
  }

  readonly checkSalesPrices = this.call('sales/checkSalesPrices');
  readonly getLastSalesPriceToContact = this.callInBusiness('sales/GetLastSalesPriceToContact');

  private ofTraded<Name extends TradedCall>(name: Name) {
    return (
      business: Business,
      year: FinancialYear,
      type: InvoiceType,
      asked: Asked<`sales/${Name}`>,
    ): HttpRequest<Answer<`sales/${Name}`>> => this.send(business, year, traded(type), name, asked);
  }

  private send(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    path: string,
    body: unknown,
  ): HttpRequest<any> {
    return this.http.post2(`${invoiceKinds[type].area}/${path}`, body, businessHeader(business, year));
  }
}

/**
 * Refuses wastage, for calls that it doesn't have. It has no other party: it is never a draft, and never paid, sent or
 * returned.
 */
function traded(type: InvoiceType): InvoiceType {
  if (!invoiceKinds[type].isTraded) throw new Error('Invalid operation');
  return type;
}

/** Refuses invoices that bring nothing back, for what is asked of returns alone. */
function returning(type: InvoiceType): InvoiceType {
  if (invoiceKinds[type].returnOf === null) throw new Error('Invalid operation');
  return type;
}
