import { Injectable, inject } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

/** Dealings with the tax office. */
@Injectable({ providedIn: 'root' })
export class TaxCollectService {
  private readonly http = inject(HttpService);

  /** A certificate signing request in PEM form. Its private key stays on the server. */
  generateCsr(
    business: Business,
    year: FinancialYear,
    name: string,
    englishName: string,
    nationalCode: string,
    email: string,
  ): HttpRequest<string> {
    const body = { name, englishName, nationalCode, email };
    return this.http.post2('taxCollect/generateCsr', body, BusinessService.getHeader(business, year));
  }
}
