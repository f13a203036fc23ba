/*
 * Shows an account's name, with the path of its parents above it in smaller type. An account
 * without a parent path gets no upper line, and inside a table cell the lines are set closer to
 * fit the row.
 */
import { Component, Input } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** Shows an account under the names of those above it. */
@Component({
  selector: 'app-account-grid-cell',
  imports: [LocalDigitsPipe, WholeNumbersDirective],
  template: `
    @if (account?.parentPath; as path) {
      <div class="path lg-cut" [lgWholeNumbers]="path | localDigits"></div>
    }
    <div class="name lg-cut" [lgWholeNumbers]="account?.name | localDigits"></div>
  `,
  styles: `
    :host {
      display: block;
    }
    .path {
      color: var(--lg-ink-3);
      font-size: var(--lg-small);
    }
    .name {
      font-weight: 500;
    }
    :host-context(td) .path {
      padding-top: 2px;
      font-size: 12px;
      line-height: 15px;
    }
    :host-context(td) .name {
      line-height: 18px;
    }
  `,
})
export class AccountGridCellComponent {
  /**
   * The host must bind this, but may bind null for a line that has no account yet: the path is
   * then left out and the name stays blank.
   */
  @Input({ required: true }) account: Account | null = null;
}
