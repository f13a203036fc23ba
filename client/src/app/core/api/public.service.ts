import { Injectable, inject } from '@angular/core';
import { map, tap } from 'rxjs';
import type { Asked, PathOf } from '@common/calls/described';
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
import { as, toList } from './answers';
import { openCaller, pathWith } from './caller';
import { type FileRequest, toFile } from './file-api';

/** The head of a page for outsiders. */
export interface PublicData {
  business: Business;
  language: Language;
  /** Whether the payment from which the visitor comes back has arrived; a server that doesn't say so is believed. */
  paymentArrived?: boolean;
  /** Whether the business has deleted that payment since. */
  paymentDeleted?: boolean;
  /** Whether more than the contact owed has been paid with it, as some was settled meanwhile. */
  paidTooMuch?: boolean;
}

export interface PublicInvoiceData extends PublicData {
  invoice: Invoice;
  receipts: Receipt[];
  /** Whether a cheque of the contact's has come back, with which the invoice still counts as paid. */
  owesCheck?: boolean;
  enablePayment: boolean;
  /** Whether the contact owes less in all than is asked for here: some of it may have been paid before. */
  owesLess?: boolean;
  /** Whether its year is closed, so that what is open of it stands on the contact's account. */
  isOnAccount?: boolean;
  /** Whether the payment from which the visitor comes back stands on his or her account, and not among the invoice's. */
  paidOnAccount?: boolean;
  invoiceType: InvoiceType;
  /** The invoice's own title; empty where the title is that of its type. */
  invoiceTitle: string;
}

export interface PublicPaymentData extends PublicData {
  contact: Contact;
  /** The amount to pay; 0 leaves it to the payer. */
  amount: number;
  enablePayment: boolean;
  /** Whether the contact owes less in all than when the link was made: some of it may have been paid since. */
  owesLess?: boolean;
  /** What was paid by the link before, without the payment from which the visitor comes back. */
  paidBefore?: number;
  /** Whether the instalment that the link is for has been paid. */
  paid: boolean;
  /** Whether the payment from which the visitor comes back stands on his or her account, and not among the instalment's. */
  isOnAccount?: boolean;
  description: string;
}

export interface PublicYear {
  /** The key that opens the statement of this year. */
  key: string;
  name: string;
  closed: boolean;
}

export interface PublicContactData extends PublicData {
  contact: Contact;
  card: ContactCard;
  years: PublicYear[];
  /** The address for paying online; empty where the business takes no online payments. */
  paymentLink: string;
}

export interface PublicInstallmentAgreementData extends PublicData {
  agreement: InstallmentAgreement;
  enablePayment: boolean;
  /** Whether the next instalment was paid in part by money on the contact's account. */
  owesLess?: boolean;
  /** Whether the agreement was settled early, and the contact still owes something. */
  owesSettlement?: boolean;
}

export interface PublicPriceListProduct {
  name: string;
  code: string;
  productCode: string;
  /** The path of the product's category. */
  category: string;
  available: boolean;
  quantity: number;
  unit: string;
  price: number;
  /** The currency of the price; empty for the business's own. */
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

/** The calls that outsiders make by the key of a link. None of them names a business. */
@Injectable({ providedIn: 'root' })
export class PublicService {
  private readonly http = inject(HttpService);
  private readonly call = openCaller();

  readonly invoice = this.page<PublicInvoiceData>('public/invoice/:key', ({ invoice, receipts }) => ({
    invoice: new Invoice(invoice),
    receipts: receipts.map((json: object) => new Receipt(json)),
  }));
  readonly payment = this.page<PublicPaymentData>('public/payment/:key', ({ contact }) => ({
    contact: new Contact(contact),
  }));

  /** The address of the payer's picture, for an image tag. */
  paymentPicture(key: string): string {
    return HttpService.apiUrl + pathWith('public/paymentPicture/:key', { key });
  }

  readonly contact = this.page<PublicContactData>('public/contact/:key', ({ contact, card }) => ({
    contact: new Contact(contact),
    card: new ContactCard(card),
  }));
  readonly contactTransactions = this.call.get(
    'public/contactTransactions/:key/:accountId',
    toList(LedgerTransaction),
    tap((lines) => LedgerTransaction.calcBalance(lines)),
  );
  readonly contactPrint = this.file('public/contactPrint');
  readonly contactCheckPrint = this.file('public/contactCheckPrint');
  readonly contactExcel = this.file('public/contactExcel');
  readonly installmentAgreement = this.page<PublicInstallmentAgreementData>(
    'public/installmentAgreement/:key',
    ({ agreement }) => ({ agreement: new InstallmentAgreement(agreement) }),
  );
  readonly getInstallmentPaymentKey = this.call.get('public/getInstallmentPaymentKey/:key/:installmentId');
  readonly priceList = this.call.get('public/priceList/:key', as<PublicPriceListData>());
  readonly startInvoicePayment = this.call('public/startInvoicePayment');
  readonly startOnlinePayment = this.call('public/startOnlinePayment');

  private file<P extends PathOf<'POST'>>(path: P) {
    return (asked: Asked<P>): FileRequest => this.http.downloadPost(path, asked).pipe(toFile);
  }

  private page<Data extends PublicData>(
    path: `public/${'invoice' | 'payment' | 'contact' | 'installmentAgreement'}/:key`,
    models: (json: any) => Partial<Data>,
  ) {
    const model = (json: any): Data => ({ ...json, business: new Business(json.business), ...models(json) });
    /** The reference is that of the payment from which the visitor comes back. */
    return (key: string, reference = ''): HttpRequest<Data> => {
      const query = reference && `?${new URLSearchParams({ reference })}`;
      return this.http.get(pathWith(path, { key }) + query).pipe(map(model));
    };
  }
}
