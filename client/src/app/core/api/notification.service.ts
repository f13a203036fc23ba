import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { AppNotifications, AppNotificationsSetting, Notification } from '../models/notification';
import { toList, toModel } from './answers';
import { BusinessService } from './business.service';

/** Notices of the server, and what is due soon. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly http = inject(HttpService);

  getUserNotifications(): HttpRequest<Notification[]> {
    return this.http.get('notification/getUserNotifications').pipe(toList(Notification));
  }

  getBusinessNotifications(business: Business): HttpRequest<Notification[]> {
    const header = BusinessService.getHeader(business);
    return this.http.get('notification/getBusinessNotifications', header).pipe(toList(Notification));
  }

  getAppNotifications(business: Business, year: FinancialYear): HttpRequest<AppNotifications> {
    const header = BusinessService.getHeader(business, year);
    return this.http.get('notification/getAppNotifications', header).pipe(toModel(AppNotifications));
  }

  getAppNotificationsSetting(business: Business, year: FinancialYear): HttpRequest<AppNotificationsSetting> {
    const header = BusinessService.getHeader(business, year);
    return this.http.get('notification/getAppNotificationsSetting', header).pipe(toModel(AppNotificationsSetting));
  }

  updateAppNotificationsSetting(business: Business, year: FinancialYear, setting: AppNotificationsSetting) {
    const header = BusinessService.getHeader(business, year);
    return this.http.replace('notification/updateAppNotificationsSetting', setting, header);
  }
}
