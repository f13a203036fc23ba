/*
 * Reads notices for the user and for a business, and reads and stores the setting of the app's own
 * notices. The answers that are read become models. Three kinds of caller are used, as the calls
 * differ in what they are bound to.
 */
import { Injectable } from '@angular/core';
import { tap } from 'rxjs';
import type { Business } from '../models/business';
import { AppNotifications, AppNotificationsSetting, Notification } from '../models/notification';
import { toList, toModel } from './answers';
import { businessCaller, caller, openCaller, type Year } from './caller';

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

  /** Saves what was changed in the setting, which then is as it is stored. */
  updateAppNotificationsSetting(business: Business, year: Year, setting: AppNotificationsSetting) {
    // The caller's own object is updated in place, so views that hold it see the stored values.
    // Members that the answer lacks keep theirs, and after a failed request `tap` doesn't run, so
    // the user's changes stay as they were.
    const save = this.call('notification/updateAppNotificationsSetting')(business, year, setting);
    return save.pipe(tap((saved) => Object.assign(setting, saved)));
  }
}
