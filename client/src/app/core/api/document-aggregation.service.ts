/*
 * Adds to the inherited record calls those that build, sort and clear document aggregations.
 * `getAccounts` answers with nodes, not with aggregations, and `create` refuses an answer without
 * an id, just as the inherited `save` does.
 */
import { Injectable } from '@angular/core';
import { AggregationAccountNode, DocumentAggregation } from '../models/document-aggregation';
import { toList, toSaved } from './answers';
import { RecordApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class DocumentAggregationService extends RecordApi<DocumentAggregation> {
  protected readonly area = 'documentAggregation/';
  protected readonly model = DocumentAggregation;

  readonly getAccounts = this.call.get('documentAggregation/getAccounts', toList(AggregationAccountNode));
  readonly create = this.call('documentAggregation/create', toSaved(DocumentAggregation));
  readonly sortDocuments = this.call('documentAggregation/sortDocuments');
  readonly deleteAll = this.call('documentAggregation/deleteAll');
}
