import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { ShareHolder } from '../models/share-holder';
import { toList } from './answers';
import { BusinessService } from './business.service';

/** The owners of the business. They are read and saved all at once, for their shares are one whole. */
@Injectable({ providedIn: 'root' })
export class ShareholderService {
  private readonly http = inject(HttpService);

  list(business: Business, year: FinancialYear): HttpRequest<ShareHolder[]> {
    return this.http.get('shareHolder/list', BusinessService.getHeader(business, year)).pipe(toList(ShareHolder));
  }

  /** The list is sent bare, so each of its rows bears the mark of what was read; it is empty where there was nothing. */
  save(
    business: Business,
    year: FinancialYear,
    shareHolders: ShareHolder[],
    stateMark = '',
  ): HttpRequest<{ stateMark?: string } | null> {
    const body = shareHolders.map((shareHolder) => ({ ...shareHolder.toIdObject(), stateMark }));
    return this.http.post('shareHolder/save', body, BusinessService.getHeader(business, year));
  }
}
