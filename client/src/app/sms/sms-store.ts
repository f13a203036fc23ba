import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { parseTimeFormat, timedNotices } from '@common/sms';
import { SettingService } from '@core/api/setting.service';
import { SmsService } from '@core/api/sms.service';
import { SmsAccountStatus } from '@core/models/sms';
import { SmsSetting, type SmsTemplate } from '@core/models/sms-setting';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { forkJoin, type Observable } from 'rxjs';

/** Holds the state that the tabs of the SMS panel share: the account, the settings, and whether a call is running. */
@Injectable()
export class SmsStore extends UnsavedChangesTracker {
  private readonly session = inject(SessionService);
  private readonly settingService = inject(SettingService);
  private readonly smsService = inject(SmsService);
  private readonly router = inject(Router);
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly business = this.businessUser.business;
  readonly year = this.session.getCurrentFinancialYear().value!;
  /** Whether the member may change the automatic messages and the templates, which are settings of the business. */
  readonly mayConfigure = this.businessUser.isAdmin();

  initializing = true;
  failed = false;
  loading = false;
  account = new SmsAccountStatus();
  config = new SmsSetting();
  /** The templates as they are now. The settings keep those that were read, and leave the stored ones as they are. */
  templates: SmsTemplate[] = [];
  readonly busy = (on: boolean) => (this.loading = on);
  /** The settings without the templates, which are saved as they are changed. */
  private readonly notices = { toJSON: () => ({ ...this.config, templates: null, stateMark: null }) };

  load(): void {
    this.failed = false;
    forkJoin([
      this.settingService.getSmsSetting2(this.business).asObservable(),
      this.smsService.status(this.business).asObservable(),
    ]).subscribe({ next: ([config, account]) => this.open(config, account), error: () => (this.failed = true) });
  }

  run<T>(request: Observable<T>, done: (answer: T) => void = () => {}): void {
    runRequest(this.follow(request), this.busy, done);
  }

  refreshAccount(): void {
    this.run(this.smsService.status(this.business), (account) => (this.account = account));
  }

  save(): void {
    this.run(this.settingService.updateSmsSetting2(this.business, this.config), () => {
      this.resetSnapshot(this.notices);
      notifySuccess('Save-Successful', 3000);
    });
  }

  changeTemplates(change: (templates: SmsTemplate[]) => SmsTemplate[], done = () => {}): void {
    this.run(this.settingService.changeSmsTemplates(this.business, change), (templates) => {
      this.templates = templates;
      done();
    });
  }

  private open(config: SmsSetting, account: SmsAccountStatus): void {
    if (!account.active) {
      notifyWarning('Sms-Panel-Inactive');
      void this.router.navigateByUrl(PageUrl.getAppUrl(this.year, PageUrl.Dashboard));
      return;
    }
    for (const notice of timedNotices) {
      const times = `${notice}TimeFormat` as const;
      // A message without a time goes out at ten on the day itself; for debtors, on Sunday.
      if (!parseTimeFormat(config[times]).length) config[times] = '0-10';
    }
    this.config = config;
    this.templates = config.templates;
    this.account = account;
    this.resetSnapshot(this.notices);
    this.initializing = false;
  }
}
