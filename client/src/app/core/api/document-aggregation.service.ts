import { Injectable } from '@angular/core';
import type { AggregationPeriod } from '@common/aggregation-period';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { AggregationAccountNode, DocumentAggregation } from '../models/document-aggregation';
import type { DocumentRange } from '../models/document-range';
import type { FinancialYear } from '../models/financial-year';
import { toList, toSaved } from './answers';
import { RecordApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class DocumentAggregationService extends RecordApi<DocumentAggregation> {
  protected readonly area = 'documentAggregation/';
  protected readonly model = DocumentAggregation;

  getAccounts(business: Business, year: FinancialYear): HttpRequest<AggregationAccountNode[]> {
    return this.read(business, year, 'getAccounts').pipe(toList(AggregationAccountNode));
  }

  /** Makes one for each period, and answers the first. The project 0 stands for all. */
  create(
    business: Business,
    year: FinancialYear,
    aggregationPeriod: AggregationPeriod,
    accountIds: number[],
    documentRange: DocumentRange,
    startDate: Date,
    endDate: Date,
    projectId: number,
  ): HttpRequest<DocumentAggregation> {
    const body = { aggregationPeriod, accountIds, documentRange, startDate, endDate, projectId };
    return this.send(business, year, 'create', body).pipe(toSaved(DocumentAggregation));
  }

  /** Numbers them anew, by their dates. */
  sortDocuments(business: Business, year: FinancialYear) {
    return this.send(business, year, 'sortDocuments', {});
  }

  deleteAll(business: Business, year: FinancialYear) {
    return this.send(business, year, 'deleteAll', {});
  }
}
