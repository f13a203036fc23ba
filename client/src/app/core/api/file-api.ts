import { inject } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import type { ExportOptions } from '@common/list-export';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

/** A file that the server makes; null when there is nothing to print. `deliver` hands it to the user. */
export type FileRequest = HttpRequest<Blob | null>;

export type Year = FinancialYear | null;
/** What the list was last loaded with. */
export type Load = LoadOptions | null;
/** The filters and order of a report's grid, as `getGridLoadOptions` tells them. */
export type Grid = Partial<ExportOptions> | null;
/** What a select of the page holds; the page and its table on the server agree on the values. */
export type Choice = number | string | null;
/** A `DocumentRange`. */
export type Range = object | null;

/** Reports whose print and spreadsheet are asked for with the arguments of their own read. */
export type FurtherReport =
  | 'allInventory'
  | 'ledger2'
  | 'journalAggregation'
  | 'ledgerAggregation'
  | 'exploreAccounts'
  | 'salesByProduct'
  | 'purchaseByProduct'
  | 'salesByInvoice'
  | 'purchaseByInvoice'
  | 'invoiceProfit'
  | 'invoiceSummaryByContact'
  | 'bankTransactions'
  | 'cashTransactions'
  | 'pettyCashTransactions';

export const toFile = map((file: Blob | null) => (file?.size ? file : null));

/** An area of the server that answers with files. */
export abstract class FileApi {
  protected readonly http = inject(HttpService);
  protected abstract readonly area: string;

  protected read(business: Business, year: Year, path: string): FileRequest {
    return this.http.download(this.area + path, BusinessService.getHeader(business, year)).pipe(toFile);
  }

  protected send(business: Business, year: Year, path: string, body: unknown = {}): FileRequest {
    return this.http.downloadPost(this.area + path, body, BusinessService.getHeader(business, year)).pipe(toFile);
  }
}
