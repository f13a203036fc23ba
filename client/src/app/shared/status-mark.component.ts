/*
 * Shows a status as an icon and its translated word, both in one colour. The status is the key to
 * everything: it picks the icon and the tone from one table, and is itself the message key of the
 * word.
 */
import { Component, Input } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent, type IconName } from '@kit/icons/icon.component';

/**
 * The tone completes the name of a CSS variable: `Paid` gives the `checks` icon in
 * `var(--lg-green)`. A new status needs an entry here, as the bindings index the table without a
 * check.
 */
const marks: Record<string, [icon: IconName, tone: string]> = {
  Draft: ['draft', 'orange'],
  'In-Progress': ['play', 'blue'],
  Canceled: ['close', 'red'],
  Settled: ['checks', 'green'],
  Unpaid: ['clock', 'ink-2'],
  Paid: ['checks', 'green'],
  DelayedPaid: ['checks', 'orange'],
  Overdue: ['alert', 'red'],
  'Not-Sent': ['draft', 'ink-2'],
  Sent: ['send', 'orange'],
  Error: ['alert', 'red'],
  Approved: ['success', 'green'],
};

/** The state of an agreement, an instalment or a tax record, by its message key: a sign and the word. */
@Component({
  selector: 'app-status-mark',
  host: { '[style.color]': '"var(--lg-" + marks[status][1] + ")"' },
  imports: [IconComponent, TranslatePipe],
  template: `<lg-icon [name]="marks[status][0]" /><span>{{ status | translate }}<ng-content /></span>`,
  styles: `
    :host {
      --lg-icon: 16px;
      display: inline-flex;
      gap: 4px;
      align-items: center;
      font-weight: 600;
      vertical-align: middle;
    }
  `,
})
export class StatusMarkComponent {
  @Input({ required: true }) status = 'Draft';

  protected readonly marks = marks;
}
