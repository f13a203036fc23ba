/*
 * Composes a text message and sends it to an audience. The recipients form changes the shared
 * Audience, while the text area, the field chips and the saved templates change the text. Sending
 * runs in steps: validate, learn the number of recipients from the audience or the server, ask for
 * confirmation, then hand the message over. The requests go through the store, whose loading flag
 * the page around this tab also uses. The store's account must be loaded before this component is
 * created.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { mayTellDebts } from '@common/rights';
import { countSms, longestSms } from '@common/sms';
import { SmsService } from '@core/api/sms.service';
import { LocalCurrencyPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { FieldChipsComponent, type FieldGroup } from '../field-chips.component';
import { SmsStore } from '../sms-store';
import { Audience, toOptions } from './audience';
import { RecipientsComponent } from './recipients.component';
import { TemplatesComponent } from './templates.component';

/** Writes a message and sends it. Text and recipients stay afterwards. */
@Component({
  selector: 'app-sms-send-tab',
  imports: [
    FieldChipsComponent,
    LocalCurrencyPipe,
    LocalizeSelectBoxDirective,
    LocalNumberPipe,
    RecipientsComponent,
    SelectBoxComponent,
    TemplatesComponent,
    TextAreaComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <div class="halves" lgValidationGroup>
      <div class="stack">
        <div class="ends">
          <lg-select-box label="From" [items]="lines" [(value)]="selectedLine" />
          <lg-select-box
            label="To"
            appLocalizeSelectBox
            displayExpr="text"
            [items]="toOptions"
            [(value)]="audience.option"
          />
        </div>
        <app-sms-recipients [audience]="audience" />
        <lg-text-area #area live label="SMS-Template" [height]="180" [maxLength]="longest" [(value)]="template" />
        <div class="line counter">
          <b>{{ counter.smsCount | localNumber }} {{ 'SMS' | translate }}</b>
          <span>{{ counter.charCount | localNumber }} {{ 'Characters' | translate: counter.charCount }}</span>
          <span
            >{{ 'Remaining' | translate }} {{ counter.remainedChars | localNumber }}
            {{ 'Characters' | translate: counter.remainedChars }}</span
          >
        </div>
        <div class="line foot">
          <app-sms-templates [mobile]="mobile" [(text)]="template" />
          <span>
            {{ 'SMS-Credit' | translate }}: <b>{{ store.account.credit | localCurrency: { currency: 'IRR' } }}</b>
            {{ 'Rials' | translate }}
          </span>
        </div>
      </div>
      <app-sms-field-chips [groups]="groups" (addField)="area.insert($event)" />
    </div>
  `,
  styleUrl: '../sms.scss',
  styles: `
    .ends {
      display: grid;
      grid-template-columns: 130px minmax(0, 1fr);
      gap: 12px;
    }
    .counter {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .foot {
      justify-content: space-between;
      padding-top: var(--lg-gap);
      border-top: 1px solid var(--lg-line);
    }
  `,
})
export class SendTabComponent {
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  private readonly smsService = inject(SmsService);
  private readonly messageBox = inject(MessageBoxService);
  protected readonly store = inject(SmsStore);
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /**
   * An option has to pass both tests: those that ask for 'list' are dropped on phones, and those
   * marked ofBalance need the right to tell debts. Field initializers run in order, so this has to
   * stay below store and mobile.
   */
  protected readonly toOptions = toOptions.filter(
    ({ asks, ofBalance }) => (!this.mobile || asks !== 'list') && (!ofBalance || mayTellDebts(this.store.businessUser)),
  );
  protected readonly groups: FieldGroup[] = ['Contact', 'Invoice', 'Bank-Check', 'Installment-Agreement', 'Business'];
  protected readonly longest = longestSms;
  /**
   * Taken once, when the component is created. A later refreshAccount replaces the store's
   * account, but this list stays the one first read.
   */
  protected readonly lines = this.store.account.lines;
  protected readonly audience = new Audience();
  /**
   * The first line is chosen beforehand; with an empty list this is undefined.
   */
  protected selectedLine = this.lines[0];
  /**
   * Not protected, because the panel reads it to disable its send button while there is no text.
   */
  template = '';
  private readonly tracker = new UnsavedChangesTracker();

  constructor() {
    // toJSON reads the text at the moment it is called, so the tracker can compare the current
    // text with the snapshot. Only the text is covered: a changed line or audience doesn't count
    // as an unsaved change here.
    this.tracker.resetSnapshot({ toJSON: () => this.template });
  }

  /**
   * Counted anew on every read, so the figures follow the text without a handler for its changes.
   */
  protected get counter() {
    return countSms(this.template);
  }

  /**
   * Called by the panel's send button. Nothing is requested or asked while a field of the group is
   * invalid.
   */
  send(): void {
    if (!this.group.validate().isValid) return;
    const { business, year } = this.store;
    const { count, filter } = this.audience;
    // A null count means that the audience can't tell it and the server has to. The test is
    // against null because 0 is a known count: it goes to ask(), which warns, without a needless
    // request.
    if (count !== null) this.ask(count);
    else {
      const asked = { ...filter, template: this.template };
      this.store.run(this.smsService.recipientsCount(business, year, asked), (found) => this.ask(found));
    }
  }

  /**
   * Both ways of counting end here, so zero recipients stop the sending whether the audience or
   * the server found them. Otherwise the count is put into the question.
   */
  private ask(count: number): void {
    if (!count) return notifyWarning('Sms-No-One-Selected');
    const onYes = () => this.handOver();
    this.messageBox.show({ title: 'Send-Sms', text: 'Send-Sms-Are-You-Sure', textParams: [count], type: 2, onYes });
  }

  /**
   * Reads the audience and the text again when the user says yes. The count that was confirmed is
   * not part of the request. Contacts go as ids, entered numbers as they are.
   */
  private handOver(): void {
    const { store, template, selectedLine } = this;
    const { filter, contacts, numbers } = this.audience;
    const asked = {
      ...filter,
      template,
      line: selectedLine,
      contactIds: contacts.map(({ id }) => id),
      phoneNumbers: numbers,
      invoiceIds: [],
    };
    store.run(this.smsService.send(store.business, store.year, asked), () => {
      // The text stays in the box after sending, so the snapshot is taken anew; otherwise the
      // message just sent would still count as unsaved.
      this.tracker.resetSnapshot({ toJSON: () => this.template });
      notifySuccess('Sms-Sent', 3000);
      // Reads the account again so that the credit beneath the text is up to date.
      store.refreshAccount();
    });
  }
}
