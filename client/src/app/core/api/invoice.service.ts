import { inject, Injectable } from '@angular/core';
import type { Asked } from '@common/calls/described';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import type { LoadOptions } from '@common/filter';
import { invoiceKinds } from '@common/invoice-kinds';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { DayBalance } from '../models/day-balance';
import type { FinancialYear } from '../models/financial-year';
import { Invoice, InvoiceStats, InvoiceStatusStats } from '../models/invoice';
import { toList, toModel, toSaved } from './answers';
import { BusinessService } from './business.service';
import { NumberedApi } from './entity-api';

type Period = Asked<'report/getInventory'>;

/** The invoices of one type. */
export class InvoiceApi extends NumberedApi<Invoice, string> {
  protected readonly model = Invoice;

  constructor(protected readonly area: string) {
    super();
  }

  /** As a draft or approved, as its status says. */
  override save(business: Business, year: FinancialYear, invoice: Invoice): HttpRequest<Invoice> {
    const path = invoice.status === InvoiceStatus.Draft ? 'saveDraft' : 'saveApproved';
    return this.send(business, year, path, invoice).pipe(toSaved(Invoice));
  }
}

/** Each type of invoice has an area of its own at the server; the calls name the type. */
@Injectable({ providedIn: 'root' })
export class InvoiceService {
  private readonly http = inject(HttpService);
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

  changePaidStatus(business: Business, year: FinancialYear, type: InvoiceType, idList: number[], paid: boolean) {
    return this.send(business, year, traded(type), 'changePaidStatus', { idList, paid });
  }

  changeSentStatus(business: Business, year: FinancialYear, type: InvoiceType, idList: number[], sent: boolean) {
    return this.send(business, year, traded(type), 'changeSentStatus', { idList, sent });
  }

  changeReturnStatus(business: Business, year: FinancialYear, type: InvoiceType, idList: number[], returned: boolean) {
    return this.send(business, year, traded(type), 'changeReturnStatus', { idList, returned });
  }

  /** A ready address, or else the key that follows that of the public invoice page. */
  getPermanentLinkKey(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    id: number,
    enablePayment: boolean,
  ): HttpRequest<{ url: string; link: string }> {
    return this.send(business, year, traded(type), 'getPermanentLinkKey', { id, enablePayment });
  }

  sendInvoiceViaEmail(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    id: number,
    email: string,
    contact: string,
    subject: string,
    link: string,
  ) {
    return this.send(business, year, type, 'sendInvoiceViaEmail', { email, contact, subject, link, id });
  }

  /** A project id of 0 stands for all projects. */
  getStats(business: Business, year: FinancialYear, type: InvoiceType, period: Period) {
    return this.send(business, year, type, 'getStats', period).pipe(toModel(InvoiceStats));
  }

  getStatusStats(business: Business, year: FinancialYear, type: InvoiceType): HttpRequest<InvoiceStatusStats> {
    const header = BusinessService.getHeader(business, year);
    return this.http.get(`${invoiceKinds[type].area}/getStatusStats`, header).pipe(toModel(InvoiceStatusStats));
  }

  getBalanceByDay(business: Business, year: FinancialYear, type: InvoiceType, period: Period) {
    return this.send(business, year, type, 'getBalanceByDay', period).pipe(toList(DayBalance));
  }

  /** Whether another invoice of the contact has the reference. */
  checkDuplicateReferenceNumber(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    referenceNumber: string,
    currentInvoiceId: number,
    contactId: number,
  ): HttpRequest<boolean> {
    const body = { referenceNumber, currentInvoiceId, contactId };
    return this.send(business, year, type, 'checkDuplicateReferenceNumber', body);
  }

  /** A text for each line that is priced too low. */
  checkSalesPrices(business: Business, year: FinancialYear, invoice: Invoice): HttpRequest<string[]> {
    return this.send(business, year, InvoiceType.Sales, 'checkSalesPrices', invoice);
  }

  /** The price of one main unit, in whichever year it was sold; nothing when the contact never bought it. */
  getLastSalesPriceToContact(
    business: Business,
    productId: number,
    contactId: number,
  ): HttpRequest<{ unitPrice: number; currency: string } | null> {
    const header = BusinessService.getHeader(business);
    return this.http.post2('sales/GetLastSalesPriceToContact', { productId, contactId }, header);
  }

  private send(
    business: Business,
    year: FinancialYear,
    type: InvoiceType,
    path: string,
    body: unknown,
  ): HttpRequest<any> {
    return this.http.post2(`${invoiceKinds[type].area}/${path}`, body, BusinessService.getHeader(business, year));
  }
}

/** Wastage has no other party: it is never a draft, and never paid, sent or returned. */
function traded(type: InvoiceType): InvoiceType {
  if (!invoiceKinds[type].isTraded) throw new Error('Invalid operation');
  return type;
}
