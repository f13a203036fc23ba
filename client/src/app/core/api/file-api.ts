import { inject } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import type { ExportOptions } from '@common/list-export';
import type { ExcelFormat } from '@common/print/excel-file';
import type { TableSettingRecord } from '@common/print/table-setting';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

/** A file that the server makes; null when there is nothing to print. `deliver` hands it to the user. */
export type FileRequest = HttpRequest<Blob | null>;

export type Year = FinancialYear | null;
/** The filters and order of a report's grid, as `getGridLoadOptions` tells them. */
export type Grid = Partial<ExportOptions> | null;
/** What a select of the page holds; the page and its table on the server agree on the values. */
export type Choice = number | string | null;
export type Table = TableSettingRecord | null;
/** A `DocumentRange`. */
export type Range = object | null;

/** What the operations take, by the names under which it is sent. An id of 0 means all. */
interface Sent {
  accountId: number;
  afterClosingTemporaryAccounts: boolean;
  aggregation: number;
  agreementType: Choice;
  barcodes: string[];
  columns: number;
  contactId: number;
  contactType: Choice;
  currency: string;
  detail: object;
  detailId: number;
  documentRange: Range;
  documentTemplate: boolean;
  end: Date | null;
  expanded: number[];
  formats: ExcelFormat[] | null;
  gridOptions: Grid;
  id: number;
  idList: number[] | null;
  includeClosingDocument: boolean;
  includeOpeningDocument: boolean;
  invoiceType: Choice;
  items: object[];
  kind: number;
  labels: boolean;
  level: number;
  /** What the list was last loaded with. */
  loadOptions: LoadOptions | Grid;
  paperSize: string;
  priceList: string;
  productId: number;
  productIds: number[];
  projectId: number;
  quantities: number[];
  report: number;
  rowCount: number;
  rows: unknown[][];
  salary: { id: number };
  salesmanId: number;
  setting: object;
  showDateTime: boolean;
  showInventory: boolean;
  showNote: boolean;
  showSubUnit: boolean;
  start: Date | null;
  status: Choice;
  tab: number;
  tableSetting: Table;
  taxType: Choice;
  templateId: number;
  /** A message key, such as that of the list's tab. */
  title: string;
  titles: string[];
  type: Choice;
  userId: string;
  viewType: Choice;
  warehouseId: number;
}
type Values<Names extends (keyof Sent)[]> = { [Place in keyof Names]: Sent[Names[Place]] };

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

  /** An operation that sends what it is given, in this order, under these names. */
  protected operation<Names extends (keyof Sent)[]>(path: string, ...names: Names) {
    return (business: Business, year: Year, ...values: Values<Names>) =>
      this.send(business, year, path, Object.fromEntries(names.map((name, place) => [name, values[place]])));
  }

  protected send(business: Business, year: Year, path: string, body: unknown = {}): FileRequest {
    return this.http.downloadPost(this.area + path, body, BusinessService.getHeader(business, year)).pipe(toFile);
  }
}
