import { booleanAttribute, Component, Input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { CheckStatus } from '@common/enums';
import { TranslatePipe } from '@core/localization/pipes';
import type { Check } from '@core/models/check';
import type { IconName } from '@kit/icons/icons';

const marks: Partial<Record<CheckStatus, { icon: IconName; tone: string }>> = {
  [CheckStatus.Deposited]: { icon: 'bank', tone: 'orange' },
  [CheckStatus.Cleared]: { icon: 'success', tone: 'green' },
  [CheckStatus.Spent]: { icon: 'send', tone: 'green' },
  [CheckStatus.Refunded]: { icon: 'reply', tone: 'red' },
};

/** What has become of a cheque, as a sign and a word; nothing while it is open. */
@Component({
  selector: 'app-check-status',
  imports: [MatIcon, TranslatePipe],
  template: `
    @if (marks[check.status]; as mark) {
      <span [style.color]="'var(--lg-' + mark.tone + ')'">
        <mat-icon [svgIcon]="mark.icon" />
        @if (!iconOnly) {
          {{ check.statusTitle | translate }}
        }
      </span>
    }
  `,
  styles: `
    span {
      --lg-icon: 16px;
      display: inline-flex;
      gap: 4px;
      align-items: center;
      font-weight: 600;
      vertical-align: middle;
      white-space: nowrap;
    }
  `,
})
export class CheckStatusComponent {
  @Input({ required: true }) check!: Check;
  @Input({ transform: booleanAttribute }) iconOnly = false;

  protected readonly marks = marks;
}
