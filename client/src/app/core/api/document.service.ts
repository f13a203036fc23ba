import { Injectable } from '@angular/core';
import type { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toList, toPage } from './answers';
import { NumberedApi } from './entity-api';

/** The record that a document was made from. */
export interface ReferenceObject {
  type: 'invoice' | 'receipt' | 'transfer' | 'installment' | 'salary' | 'stockTaking' | 'openingBalance';
  id: number;
  invoiceType?: InvoiceType;
  receiptType?: ReceiptKind;
  receiptType2?: ReceiptType;
}

@Injectable({ providedIn: 'root' })
export class DocumentService extends NumberedApi<Document> {
  protected readonly area = 'document/';
  protected readonly model = Document;

  listObservable(business: Business, year: FinancialYear, options: LoadOptions): HttpRequest<Page<Document>> {
    return this.send(business, year, 'list', options).pipe(toPage(Document));
  }

  /** Numbers all documents of the year anew, by their dates. */
  sortDocuments(business: Business, year: FinancialYear) {
    return this.send(business, year, 'sortDocuments', {});
  }

  /** Moves lines from one account, or one of its details, to another; 0 stands for no detail. */
  changeTransactionsAccount(
    business: Business,
    year: FinancialYear,
    srcAccountId: number,
    srcSubAccountId: number | null,
    dstAccountId: number,
    dstSubAccountId: number | null,
    documentNumbers: number[],
    documentReferences: number[],
  ) {
    return this.send(business, year, 'changeTransactionsAccount', {
      srcAccountId,
      srcSubAccountId: srcSubAccountId ?? 0,
      dstAccountId,
      dstSubAccountId: dstSubAccountId ?? 0,
      documentNumbers,
      documentReferences,
    });
  }

  getUnbalancedDocuments(business: Business, year: FinancialYear): HttpRequest<Document[]> {
    return this.read(business, year, 'getUnbalancedDocuments').pipe(toList(Document));
  }

  changeLockStatus(business: Business, year: FinancialYear, idList: number[], locked: boolean) {
    return this.send(business, year, 'changeLockStatus', { idList, locked });
  }

  getReferenceObject(business: Business, year: FinancialYear, id: number): HttpRequest<ReferenceObject | null> {
    return this.read(business, year, `getReferenceObject/${id}`);
  }
}
