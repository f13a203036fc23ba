import { booleanAttribute, Component, Input } from '@angular/core';
import { CheckStatus } from '@common/enums';
import { TranslatePipe } from '@core/localization/pipes';
import type { Check } from '@core/models/check';
import { IconComponent, type IconName } from '@kit/icons/icon.component';

const marks: Record<CheckStatus, { icon?: IconName; tone: string }> = {
  [CheckStatus.Normal]: { tone: 'ink-2' },
  [CheckStatus.Deposited]: { icon: 'bank', tone: 'orange' },
  [CheckStatus.Cleared]: { icon: 'success', tone: 'green' },
  [CheckStatus.Spent]: { icon: 'send', tone: 'green' },
  [CheckStatus.Refunded]: { icon: 'reply', tone: 'red' },
};

/**
 * What has become of a cheque, as a sign and a word; nothing while it is open. One of a closed year is told as that year
 * has left it, and as it stands by now.
 */
@Component({
  selector: 'app-check-status',
  imports: [IconComponent, TranslatePipe],
  template: `
    @for (status of iconOnly ? check.states.slice(-1) : check.states; track status; let first = $first, last = $last) {
      @let mark = marks[status];
      <span [style.color]="'var(--lg-' + mark.tone + ')'">
        @if (!first) {
          ›
        }
        @if (last && mark.icon) {
          <lg-icon [name]="mark.icon" />
        }
        @if (!iconOnly) {
          {{ check.titleOf(status) | translate }}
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
    span + span {
      margin-inline-start: 4px;
    }
  `,
})
export class CheckStatusComponent {
  @Input({ required: true }) check!: Check;
  @Input({ transform: booleanAttribute }) iconOnly = false;

  protected readonly marks = marks;
}
