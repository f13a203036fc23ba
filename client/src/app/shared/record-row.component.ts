/*
 * Lays out one row from its inputs alone: it loads nothing and emits nothing. The picture keeps a
 * fixed size while the text block takes the width that is left and may shrink below its content,
 * so a long name doesn't push out the `lgEnd` part. Projected content without `lgEnd` lands among
 * the facts.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/**
 * A record as the row of a list: its picture and name, the facts that stand inside below the name, and what is marked
 * `lgEnd` at the row's end.
 */
@Component({
  selector: 'app-record-row',
  imports: [LocalDigitsPipe, TranslatePipe, WholeNumbersDirective],
  host: { '[class.compact]': 'compact' },
  template: `
    <img loading="lazy" [class.round]="round" [src]="picture" [alt]="name" />
    <div class="text">
      <div class="name">
        @if (code) {
          <span class="code">{{ code + ' - ' | localDigits }}</span>
        }
        <bdi class="lg-cut lg-name" [lgWholeNumbers]="name | localDigits"></bdi>
        @if (isDefault) {
          <span class="default">{{ 'Default' | translate }}</span>
        }
      </div>
      <div class="facts"><ng-content /></div>
    </div>
    <ng-content select="[lgEnd]" />
  `,
  styles: `
    :host {
      --size: 36px;
      display: flex;
      gap: 12px;
      align-items: center;
      padding-block: 8px;
    }
    :host(.compact) {
      --size: 28px;
      padding-block: 2px;
    }
    img {
      flex: none;
      width: var(--size);
      height: var(--size);
      border-radius: var(--lg-radius);
      object-fit: cover;
    }
    .round {
      border-radius: 50%;
    }
    .text {
      flex: 1;
      min-width: 0;
    }
    .name {
      display: flex;
      align-items: baseline;
      white-space: nowrap;
      font-weight: 500;
    }
    .code {
      white-space: pre;
    }
    .default {
      margin-inline-start: 8px;
      color: var(--lg-green);
      font-size: var(--lg-small);
      font-weight: 400;
    }
    :host-context(.app-mobile) .lg-name {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 4;
    }
    .facts {
      --lg-icon: 14px;
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      overflow-wrap: anywhere;
    }
    .facts ::ng-deep > span {
      display: flex;
      gap: 4px;
      align-items: center;
    }
  `,
})
export class RecordRowComponent {
  /** The address of the picture. */
  @Input({ required: true }) picture!: string;
  /**
   * Also the picture's alternative text, there without the change of digits that the visible name
   * gets.
   */
  @Input({ required: true }) name!: string;
  /**
   * Empty leaves out the dash too. "12" shows as "12 - " before the name; `white-space: pre` keeps
   * the last space, which would otherwise collapse.
   */
  @Input() code = '';
  /**
   * Has no `booleanAttribute`, unlike `round`: bind a real boolean, as a bare attribute passes an
   * empty string, which counts as false.
   */
  @Input() isDefault = false;
  /**
   * Lowers `--size`, which the picture follows, so a row's least height falls from 36 + 16 = 52 to
   * 28 + 4 = 32 pixels.
   */
  @Input() compact = false;
  /** Whether the picture is round, as those of people are. */
  @Input({ transform: booleanAttribute }) round = false;
}
