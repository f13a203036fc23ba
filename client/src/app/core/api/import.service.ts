import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { marked } from '../random-id';
import { BusinessService } from './business.service';

/** The outcome of one row of a spreadsheet. */
export interface ImportedRow {
  /** The row's place in the sheet, from 0. */
  index: number;
  success: boolean;
  /** The reason for which the row was refused. */
  message?: string;
}

/** Sends whole spreadsheets, of which the server makes records. */
@Injectable({ providedIn: 'root' })
export class ImportService {
  private readonly http = inject(HttpService);
  /** Marks the next file until it is answered: when it is sent again after a broken line, no record is made twice. */
  private mark = marked({});

  contacts(business: Business, year: FinancialYear, file: Blob): HttpRequest<ImportedRow[]> {
    return this.send(business, year, 'contacts', file);
  }

  products(business: Business, year: FinancialYear, file: Blob): HttpRequest<ImportedRow[]> {
    return this.send(business, year, 'products', file);
  }

  private send(business: Business, year: FinancialYear, path: string, file: Blob) {
    const form = new FormData();
    form.append('file', file);
    form.append('requestMark', this.mark.requestMark);
    const request = this.http.post(`import/${path}`, form, BusinessService.getHeader(business, year), false);
    return request.pipe(tap(() => (this.mark = marked({}))));
  }
}
