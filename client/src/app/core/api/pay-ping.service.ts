import { Injectable, inject } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';

/** The business's connection to the gateway through which customers pay online. */
@Injectable({ providedIn: 'root' })
export class PayPingService {
  private readonly http = inject(HttpService);

  /** The gateway's page that connects the business, and then leads to the return address. */
  getAttachUrl(business: Business, returnUrl: string): HttpRequest<{ url: string }> {
    return this.http.post2('payPing/getAttachUrl', { returnUrl }, BusinessService.getHeader(business));
  }

  detach(business: Business) {
    return this.http.post2('payPing/detach', {}, BusinessService.getHeader(business));
  }
}
