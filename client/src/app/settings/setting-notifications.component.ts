/*
 * Loads the notification settings of the current business and year, lets the form change them in
 * place, and sends them back. Each context that the session emits starts a new load. The loaded
 * object serves both the form and the snapshot of UnsavedChangesTracker, against which unsaved
 * changes are told. After a save the snapshot is set anew and the reminders are asked for again.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { translator } from '@common/localization/translator';
import { NotificationService } from '@core/api/notification.service';
import type { AppNotificationsSetting } from '@core/models/notification';
import { PageUrl } from '@core/page-url';
import { remindAgain } from '@core/reminders';
import { runRequest } from '@core/run-request';
import { SessionService, type Context } from '@core/session.service';
import { FieldComponent } from '@kit/editors/field.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { notifySuccess } from '@kit/layers/notify';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';

/** The settings for what is counted as due, and how many days before: the dashboard reminds of it. */
@Component({
  selector: 'app-setting-notifications',
  imports: [
    AppHeaderComponent,
    FieldComponent,
    FirstLoadComponent,
    SelectBoxComponent,
    SwitchComponent,
    ValidationGroupDirective,
  ],
  template: `
    <app-app-header
      title="Notifications"
      showSave
      [backUrl]="pageUrl.Dashboard"
      [loading]="loading"
      [changed]="hasChanged()"
      [disableSave]="!setting"
      (saveClick)="save()"
    />
    @if (setting) {
      <form lgValidationGroup #group="lgValidationGroup" (submit)="save()">
        @for (item of items; track item.title) {
          <div class="row">
            <lg-field [label]="item.title">
              @if (item.show; as field) {
                <lg-switch [(value)]="setting[field]" />
              }
            </lg-field>
            @if (item.days; as field) {
              <lg-select-box
                label="Notification-Days"
                valueExpr="value"
                displayExpr="text"
                [items]="days"
                [disabled]="!!item.show && !setting[item.show]"
                [(value)]="setting[field]"
              />
            }
          </div>
        }
      </form>
    } @else {
      <app-first-load [failed]="!loading" (again)="load()" />
    }
  `,
  styles: `
    form {
      max-width: 960px;
      padding: 0 var(--lg-pad) var(--lg-pad);
    }
    .row {
      display: grid;
      grid-template-columns: repeat(3, minmax(0, 1fr));
      gap: 12px;
      padding-block: var(--lg-gap);
      & + & {
        border-top: 1px solid var(--lg-line);
      }
    }
    :host-context(.app-mobile) .row {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
  `,
})
export class SettingNotificationsComponent extends UnsavedChangesTracker {
  /**
   * Null until the first answer has come. Until then the template shows the first-load part in
   * place of the form, and saving is disabled.
   */
  protected setting: AppNotificationsSetting | null = null;
  /**
   * Also tells a failed first load from a running one: with no setting and no loading, the
   * template offers to try again.
   */
  protected loading = false;
  protected readonly pageUrl = PageUrl;
  /**
   * Each row names the properties of the setting that it edits. A null in show leaves out the
   * switch, a null in days the select box. Where both are named, the days are disabled while the
   * switch is off; Installments has no switch, so its days stay enabled. The const assertion keeps
   * the names as literal types, which lets the template index the setting with them.
   */
  protected readonly items = [
    { title: 'Sales-List', show: 'showSalesInvoices', days: 'salesInvoiceDays' },
    { title: 'Bill-List', show: 'showBillInvoices', days: 'billInvoiceDays' },
    { title: 'Received-Checks-List', show: 'showReceivedChecks', days: 'receivedCheckDays' },
    { title: 'Paid-Checks-List', show: 'showPaidChecks', days: 'paidCheckDays' },
    { title: 'Products', show: 'showProducts', days: null },
    // They are always told.
    { title: 'Installments', show: null, days: 'installmentDays' },
  ] as const;
  /**
   * Eleven choices, 0 to 10. Zero is falsy and so gets the same-day text, while 3 gets the
   * days-before text with 3 filled in. The texts are made once per component, in the language of
   * that moment.
   */
  protected readonly days = Array.from({ length: 11 }, (_, value) => ({
    value,
    text: translator().translate(value ? 'Notification-Days-Before' : 'Notification-Same-Day', value),
  }));
  /**
   * The group exists only while the form is shown. Without it the optional call in save gives
   * undefined, which counts as invalid.
   */
  @ViewChild('group') private readonly group?: ValidationGroupDirective;
  private readonly notificationService = inject(NotificationService);
  /**
   * Set by the subscription in the constructor before it calls load, since load and save both read
   * it.
   */
  private context!: Context;

  constructor() {
    super();
    // A context may arrive during the subscribe call itself. That works because the field
    // initializers, setLoading among them, have run as soon as super() returned.
    inject(SessionService)
      .context()
      .subscribe((context) => {
        this.context = context;
        this.load();
      });
  }

  protected load(): void {
    const { businessUser, financialYear } = this.context;
    const request = this.notificationService.getAppNotificationsSetting(businessUser.business, financialYear);
    // The inner assignment keeps the answer for the form and passes the same object on as the new
    // snapshot, so a fresh load doesn't count as a change.
    runRequest(request, this.setLoading, (setting) => this.resetSnapshot((this.setting = setting)));
  }

  protected save(): void {
    // Submitting the form calls this as well as the header's button, so the conditions are checked
    // here and not left to the button.
    if (this.loading || !this.setting || !this.group?.validate().isValid) return;
    // Read once, so that the request and its callback use the same setting even if another context
    // arrives in between.
    const { setting, context, notificationService } = this;
    const request = notificationService.updateAppNotificationsSetting(
      context.businessUser.business,
      context.financialYear,
      setting,
    );
    runRequest(this.follow(request), this.setLoading, () => {
      this.resetSnapshot(setting);
      remindAgain();
      notifySuccess('Save-Successful', 2000);
    });
  }

  /**
   * An arrow function in a field, because it is handed to runRequest on its own and must keep its
   * this.
   */
  private readonly setLoading = (on: boolean) => (this.loading = on);
}
