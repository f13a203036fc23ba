import { Injectable } from '@angular/core';
import { AppNotifications, AppNotificationsSetting, Notification } from '../models/notification';
import { toList, toModel } from './answers';
import { businessCaller, caller, openCaller } from './caller';

/** Notices of the server, and what is due soon. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly call = caller();

  readonly getUserNotifications = openCaller().get('notification/getUserNotifications', toList(Notification));
  readonly getBusinessNotifications = businessCaller().get(
    'notification/getBusinessNotifications',
    toList(Notification),
  );
  readonly getAppNotifications = this.call.get('notification/getAppNotifications', toModel(AppNotifications));
  readonly getAppNotificationsSetting = this.call.get(
    'notification/getAppNotificationsSetting',
    toModel(AppNotificationsSetting),
  );
  readonly updateAppNotificationsSetting = this.call('notification/updateAppNotificationsSetting');
}
