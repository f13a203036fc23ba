import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

/** The outcome of one row of a spreadsheet. */
export interface ImportedRow {
  /** The row's place in the sheet, from 0. */
  index: number;
  success: boolean;
  /** The reason for which the row was refused. */
  message?: string;
  /** Whether the row was left out because its record is there already, so that nothing has to be put right. */
  isThere?: boolean;
}

/** Sends whole spreadsheets, of which the server makes records. */
@Injectable({ providedIn: 'root' })
export class ImportService {
  private readonly http = inject(HttpService);

  contacts(business: Business, year: FinancialYear, file: Blob): HttpRequest<ImportedRow[]> {
    return this.send(business, year, 'contacts', file);
  }

  products(business: Business, year: FinancialYear, file: Blob): HttpRequest<ImportedRow[]> {
    return this.send(business, year, 'products', file);
  }

  private send(business: Business, year: FinancialYear, path: string, file: Blob) {
    const form = new FormData();
    form.append('file', file);
    return this.http.post(`import/${path}`, form, BusinessService.getHeader(business, year), false);
  }
}
