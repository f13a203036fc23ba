/*
 * Lets the user edit the automatic messages, with one tab for each kind of event. A constant table
 * describes the notices by the names of their settings, and the template walks through it, so the
 * same markup serves them all. The editors write straight into the config object of SmsStore.
 * save() is called from outside; it checks the mobile of the paid-check notice before it hands
 * over to the store.
 */
import { afterNextRender, Component, inject, Injector, ViewChild } from '@angular/core';
import { longestSms, mobileOf, type TimedNotice } from '@common/sms';
import { TranslatePipe } from '@core/localization/pipes';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { TabsComponent } from '@kit/layers/tabs.component';
import type { ValidationRule } from '@kit/types';
import { FieldChipsComponent, type FieldGroup } from '../field-chips.component';
import { SmsStore } from '../sms-store';
import { SendTimesComponent, type TimesKind } from './send-times.component';

/** One automatic message, by its fields in the settings. */
interface Notice {
  /**
   * A key of the store's config, which the template binds as config[notice.active]. The loop also
   * tracks sections by it, so it must differ within a tab.
   */
  active: `${TimedNotice}Active` | 'autoSendInvoice';
  template: `${TimedNotice | 'invoice'}Template`;
  /** The times at which the message goes out; none where it goes with its record. */
  times?: { format: `${TimedNotice}TimeFormat`; kind: TimesKind };
  groups: FieldGroup[];
  heading?: Message;
}

/**
 * Builds the setting names from one prefix: 'check' gives checkActive, checkTemplate and
 * checkTimeFormat.
 */
const timed = (name: TimedNotice, kind: TimesKind, groups: FieldGroup[], heading?: Message): Notice => ({
  active: `${name}Active`,
  template: `${name}Template`,
  times: { format: `${name}TimeFormat`, kind },
  groups,
  heading,
});

const ofInvoices: FieldGroup[] = ['Contact', 'Invoice', 'Business'];
/**
 * The invoice notice has no times, so the template shows its text even when its switch is off; the
 * timed ones show theirs only when switched on.
 */
const tabs: { text: Message; notices: Notice[] }[] = [
  { text: 'Invoice', notices: [{ active: 'autoSendInvoice', template: 'invoiceTemplate', groups: ofInvoices }] },
  { text: 'SMS-DueDate', notices: [timed('invoiceDueDate', 'days', ofInvoices)] },
  { text: 'Received-Check', notices: [timed('check', 'days', ['Contact', 'Bank-Check', 'Business'])] },
  { text: 'Paid-Check', notices: [timed('paidCheck', 'days', ['Bank-Check', 'Business'])] },
  { text: 'Debtors', notices: [timed('debtors', 'weekdays', ['Contact', 'Business'])] },
  { text: 'Installment', notices: [timed('installment', 'days', ['Contact', 'Installment', 'Business'])] },
  {
    text: 'Other',
    notices: [
      timed('birthDate', 'once', ['Contact'], 'BirthDate'),
      timed('weddingDate', 'once', ['Contact'], 'WeddingDate'),
      timed('membershipDate', 'once', ['Contact'], 'MembershipDate'),
    ],
  },
];

/** The settings for the messages that the server sends by itself: whether, when and in which words. */
@Component({
  selector: 'app-sms-auto-send-tab',
  imports: [
    FieldChipsComponent,
    SendTimesComponent,
    SwitchComponent,
    TabsComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <lg-tabs [items]="tabs" [(selectedIndex)]="tab" />
    @for (notice of tabs[tab].notices; track notice.active) {
      @let open = !notice.times || config[notice.active];
      <section [attr.aria-label]="notice.heading ?? tabs[tab].text | translate">
        <div class="stack">
          @if (notice.heading) {
            <h2>{{ notice.heading | translate }}</h2>
          }
          <lg-switch [label]="notice.times ? 'Active' : 'Auto-Send'" [(value)]="config[notice.active]" />
          @if (open && notice.active === 'paidCheckActive') {
            <lg-text-box
              ltr
              numeric
              required
              mode="tel"
              label="Mobile"
              [maxLength]="15"
              [rules]="dialed"
              [(value)]="config.paidCheckMobile"
            />
          }
          @if (open && notice.times; as times) {
            <app-sms-send-times [kind]="times.kind" [(format)]="config[times.format]" />
          }
        </div>
        @if (open) {
          <div class="halves">
            <lg-text-area
              #area
              label="Template"
              [height]="200"
              [maxLength]="longest"
              [(value)]="config[notice.template]"
            />
            <app-sms-field-chips [groups]="notice.groups" (addField)="area.insert($event)" />
          </div>
        }
      </section>
    }
  `,
  styleUrl: '../sms.scss',
  styles: `
    section {
      padding: var(--lg-pad);
    }
    section + section {
      border-top: 1px solid var(--lg-line);
    }
    .halves {
      padding: 10px 0 0;
    }
    h2 {
      margin: 0;
      font-size: inherit;
      font-weight: 600;
    }
    lg-text-box {
      width: 200px;
    }
  `,
})
export class AutoSendTabComponent {
  /**
   * Undefined unless the Paid-Check tab is open and its notice is switched on, for only then does
   * the template create the box.
   */
  @ViewChild(TextBoxComponent) private readonly mobileBox?: TextBoxComponent;
  private readonly injector = inject(Injector);
  private readonly store = inject(SmsStore);
  /**
   * Taken once, when the tab is created. Edits land in this object directly, so store.save() needs
   * no argument.
   */
  protected readonly config = this.store.config;
  protected readonly tabs = tabs;
  protected readonly longest = longestSms;
  /**
   * The same test as in save(), so a number that stops the saving also shows as a fault in its
   * box.
   */
  protected readonly dialed: ValidationRule[] = [
    { type: 'custom', validationCallback: ({ value }) => !!mobileOf(value as string) },
  ];
  protected tab = 0;

  /**
   * Saves unless the paid-check notice is on and mobileOf finds no mobile in its number. With the
   * notice off the number isn't checked, as its box is hidden too. Otherwise nothing is saved and
   * the user is led to the box.
   */
  save(): void {
    if (!this.config.paidCheckActive || mobileOf(this.config.paidCheckMobile)) return this.store.save();
    // Found by its text, so the tabs may be reordered. If the text changed in the table alone, the
    // index would be -1 and the template would fail on tabs[-1].
    this.tab = tabs.findIndex(({ text }) => text === 'Paid-Check');
    const showFault = () => {
      this.mobileBox?.focus();
      this.mobileBox?.validator.validate();
    };
    // Coming from another tab, the box doesn't exist until the new tab is rendered. The injector
    // is passed because save() may run outside an injection context.
    afterNextRender(showFault, { injector: this.injector });
  }
}
