import { inject, Injectable } from '@angular/core';
import type { DashboardItem, TileChange } from '@common/dashboard';
import { toModel } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import { WizardData } from './wizard/wizard-data';

/** Reads and saves the layout and the setup, which are those of the whole business, whatever year is open. */
@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly http = inject(HttpService);

  get(business: Business): HttpRequest<DashboardItem[] | null> {
    return this.http.get('dashboard/get', BusinessService.getHeader(business));
  }

  /** Saves changes, and answers the layout with what others have changed in it, too. */
  save(business: Business, changes: TileChange[]): HttpRequest<DashboardItem[]> {
    return this.http.post('dashboard/save', changes, BusinessService.getHeader(business));
  }

  wizardData(business: Business): HttpRequest<WizardData> {
    return this.http.get('dashboard/wizardData', BusinessService.getHeader(business)).pipe(toModel(WizardData));
  }
}
