/*
 * Posts the search terms for one business and year and turns each raw hit of the reply into a
 * SearchResult, which knows its links and views.
 */
import { inject, Injectable } from '@angular/core';
import type { SearchHit } from '@common/dashboard';
import { BusinessService } from '@core/api/business.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { map } from 'rxjs';
import type { SearchAnswer } from './record-search';
import { SearchResult } from './search-result';

@Injectable({ providedIn: 'root' })
export class SearchService {
  private readonly http = inject(HttpService);

  search(business: Business, year: FinancialYear, terms: string): HttpRequest<SearchAnswer> {
    // The count passes through as the server gave it and is not taken from the list, which may
    // hold fewer hits than were found.
    return this.http
      .post('search/search', { terms }, BusinessService.getHeader(business, year))
      .pipe(map(({ list, count }) => ({ list: list.map((hit: SearchHit) => new SearchResult(hit)), count })));
  }
}
