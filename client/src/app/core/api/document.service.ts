/*
 * Adds to the inherited calls for numbered records what only accounting documents have, such as
 * sorting, locking and finding unbalanced ones.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toList, toPage } from './answers';
import { NumberedApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class DocumentService extends NumberedApi<Document> {
  protected readonly area = 'document/';
  protected readonly model = Document;

  /**
   * Makes the same call as the inherited `list`, but returns the request itself instead of a
   * promise.
   */
  listObservable(business: Business, year: FinancialYear, options: LoadOptions): HttpRequest<Page<Document>> {
    return this.send(business, year, 'list', options).pipe(toPage(Document));
  }

  readonly sortDocuments = this.call('document/sortDocuments');
  readonly changeTransactionsAccount = this.call('document/changeTransactionsAccount');
  readonly getUnbalancedDocuments = this.call.get('document/getUnbalancedDocuments', toList(Document));
  readonly changeLockStatus = this.call('document/changeLockStatus');
  /**
   * The id given as a member fills the place in the path: `{ id: 7 }` asks for
   * `document/getReferenceObject/7`.
   */
  readonly getReferenceObject = this.call.get('document/getReferenceObject/:id');
}
