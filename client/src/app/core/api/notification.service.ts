import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Notification } from '../models/notification';
import { toList } from './answers';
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
}
