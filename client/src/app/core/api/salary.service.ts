/*
 * Lists, saves and deletes the payrolls of a business and year. Each method sends its body through
 * the inherited `send` under a short method name, and listing and saving turn the answer into
 * SalaryDocument models.
 */
import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { SalaryDocument } from '../models/salary-document';
import { toList, toSaved } from './answers';
import { YearApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class SalaryService extends YearApi<SalaryDocument> {
  protected readonly area = 'salary/';
  protected readonly model = SalaryDocument;

  /** All payrolls of the year, without their rows. */
  list(business: Business, year: FinancialYear): HttpRequest<SalaryDocument[]> {
    return this.send(business, year, 'list', {}).pipe(toList(SalaryDocument));
  }

  save(business: Business, year: FinancialYear, salary: object): HttpRequest<SalaryDocument> {
    return this.send(business, year, 'save', salary).pipe(toSaved(SalaryDocument));
  }

  delete(business: Business, year: FinancialYear, ids: number[]): HttpRequest<unknown> {
    // The ids go as a bare array, not wrapped in an object, and the answer is passed on as it
    // comes.
    return this.send(business, year, 'delete', ids);
  }
}
