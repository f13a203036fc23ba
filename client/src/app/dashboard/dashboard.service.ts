import { inject, Injectable } from '@angular/core';
import type { DashboardItem } from '@common/dashboard';
import { toModel } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import { WizardData } from './wizard/wizard-data';

/** The layout and the setup are those of the whole business, whatever year is open. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly http = inject(HttpService);

  get(business: Business): HttpRequest<DashboardItem[] | null> {
    return this.http.get('dashboard/get', BusinessService.getHeader(business));
  }

  save(business: Business, layout: DashboardItem[]): HttpRequest<unknown> {
    return this.http.post('dashboard/save', layout, BusinessService.getHeader(business));
  }

  wizardData(business: Business): HttpRequest<WizardData> {
    return this.http.get('dashboard/wizardData', BusinessService.getHeader(business)).pipe(toModel(WizardData));
  }
}
