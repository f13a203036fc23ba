/*
 * Draws a number in local digits as a button outside the Tab order; it declares no output, so a
 * press reaches the parent's `(click)` as the native event bubbling up to the host.
 */
import { Component, Input } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** A record's number that opens its view: `<app-record-link [number]="…" (click)="…" />`. */
@Component({
  selector: 'app-record-link',
  imports: [LocalDigitsPipe, WholeNumbersDirective],
  template: `
    <button type="button" tabindex="-1" aria-haspopup="dialog">
      <span [lgWholeNumbers]="number | localDigits"></span>
    </button>
  `,
  styles: `
    button {
      min-width: 24px;
      max-width: 100%;
      padding: 0;
      overflow: clip;
      color: var(--lg-accent);
      font-weight: 600;
      text-align: inherit;
      text-overflow: ellipsis;
      unicode-bidi: plaintext;
    }
    button:hover {
      text-decoration: underline;
    }
  `,
})
export class RecordLinkComponent {
  /**
   * The parent must bind it, yet the value may be null or undefined; the button is drawn even
   * then, at least 24px wide.
   */
  @Input({ required: true }) number: string | number | null | undefined;
}
