import { Injectable, inject } from '@angular/core';
import { map, tap } from 'rxjs';
import type { InvoiceType } from '@common/enums';
import type { Language } from '@common/localization/texts';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { Business } from '../models/business';
import { Contact } from '../models/contact';
import { ContactCard } from '../models/contact-card';
import { InstallmentAgreement } from '../models/installment-agreement';
import { Invoice } from '../models/invoice';
import { LedgerTransaction } from '../models/ledger-transaction';
import { Receipt } from '../models/receipt';
import { toList } from './answers';
import { type FileRequest, type Grid, toFile } from './file-api';

/** What heads a page for outsiders. */
export interface PublicData {
  business: Business;
  language: Language;
}

export interface PublicInvoiceData extends PublicData {
  invoice: Invoice;
  receipts: Receipt[];
  enablePayment: boolean;
  invoiceType: InvoiceType;
  /** Empty where the invoice's type is its title. */
  invoiceTitle: string;
}

export interface PublicPaymentData extends PublicData {
  contact: Contact;
  /** 0 leaves it to the payer. */
  amount: number;
  enablePayment: boolean;
  /** The instalment that the link is for has been paid. */
  paid: boolean;
  description: string;
}

export interface PublicYear {
  /** Opens the statement of this year. */
  key: string;
  name: string;
  closed: boolean;
}

export interface PublicContactData extends PublicData {
  contact: Contact;
  card: ContactCard;
  years: PublicYear[];
  /** Empty where the business takes no online payments. */
  paymentLink: string;
}

export interface PublicInstallmentAgreementData extends PublicData {
  agreement: InstallmentAgreement;
  enablePayment: boolean;
}

export interface PublicPriceListProduct {
  name: string;
  code: string;
  productCode: string;
  /** Its path. */
  category: string;
  available: boolean;
  quantity: number;
  unit: string;
  price: number;
  /** Empty for the business's own. */
  currency: string;
  description: string;
  imageKey: string;
}

export interface PublicPriceListPage extends Record<
  `show${'Image' | 'Code' | 'ProductCode' | 'Category' | 'Description' | 'Price' | 'Available' | 'Quantity'}`,
  boolean
> {
  title: string;
  note: string;
  products: PublicPriceListProduct[];
  categories: object[] | null;
}

export interface PublicPriceListData {
  business: Pick<Business, 'key' | 'currency'>;
  page: PublicPriceListPage;
}

/** What outsiders reach by the key of a link. No call names a business. */
@Injectable({ providedIn: 'root' })
export class PublicService {
  private readonly http = inject(HttpService);

  invoice(key: string): HttpRequest<PublicInvoiceData> {
    return this.page('invoice', key, ({ invoice, receipts }) => ({
      invoice: new Invoice(invoice),
      receipts: receipts.map((json: object) => new Receipt(json)),
    }));
  }

  payment(key: string): HttpRequest<PublicPaymentData> {
    return this.page('payment', key, ({ contact }) => ({ contact: new Contact(contact) }));
  }

  /** The payer's picture, for an image tag. */
  paymentPicture(key: string): string {
    return HttpService.apiUrl + path('paymentPicture', key);
  }

  contact(key: string): HttpRequest<PublicContactData> {
    return this.page('contact', key, ({ contact, card }) => ({
      contact: new Contact(contact),
      card: new ContactCard(card),
    }));
  }

  contactTransactions(yearKey: string, accountId: number): HttpRequest<LedgerTransaction[]> {
    return this.http.get(path('contactTransactions', yearKey, accountId)).pipe(
      toList(LedgerTransaction),
      tap((lines) => LedgerTransaction.calcBalance(lines)),
    );
  }

  /** `type` is one of the first three tabs, or 3 and more for the other accounts in their order. */
  contactPrint(key: string, type: number, tableSetting: object | null, loadOptions: Grid, filterByCurrency: string) {
    return this.file('contactPrint', { key, type, tableSetting, loadOptions, filterByCurrency });
  }

  contactCheckPrint(key: string, tableSetting: object | null, loadOptions: Grid) {
    return this.file('contactCheckPrint', { key, tableSetting, loadOptions });
  }

  contactExcel(key: string) {
    return this.file('contactExcel', { key });
  }

  installmentAgreement(key: string): HttpRequest<PublicInstallmentAgreementData> {
    return this.page('installmentAgreement', key, ({ agreement }) => ({
      agreement: new InstallmentAgreement(agreement),
    }));
  }

  getInstallmentPaymentKey(key: string, installmentId: number): HttpRequest<{ key?: string }> {
    return this.http.get(path('getInstallmentPaymentKey', key, installmentId));
  }

  priceList(key: string): HttpRequest<PublicPriceListData> {
    return this.http.get(path('priceList', key));
  }

  startInvoicePayment(key: string, callbackUrl: string): HttpRequest<{ url?: string }> {
    return this.http.post('public/startInvoicePayment', { key, callbackUrl });
  }

  startOnlinePayment(key: string, amount: number, callbackUrl: string): HttpRequest<{ url?: string }> {
    return this.http.post('public/startOnlinePayment', { key, amount, callbackUrl });
  }

  private file(name: string, body: object): FileRequest {
    return this.http.downloadPost(path(name), body).pipe(toFile);
  }

  private page(name: string, key: string, models: (json: any) => object): HttpRequest<any> {
    return this.http
      .get(path(name, key))
      .pipe(map((json) => ({ ...json, business: new Business(json.business), ...models(json) })));
  }
}

/** A key comes from the address bar: as one segment it can't lead to another call. */
const path = (name: string, ...keys: (string | number)[]) =>
  ['public', name, ...keys.map(encodeURIComponent)].join('/');
