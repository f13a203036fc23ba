import { Component, Input } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';

/** A record's number that opens its view: `<app-record-link [number]="…" (click)="…" />`. */
@Component({
  selector: 'app-record-link',
  imports: [LocalDigitsPipe],
  template: `<button type="button" tabindex="-1" aria-haspopup="dialog">{{ number | localDigits }}</button>`,
  styles: `
    button {
      min-width: 24px;
      padding: 0;
      border: 0;
      background: none;
      color: var(--lg-accent);
      font: inherit;
      font-weight: 600;
      text-align: inherit;
      cursor: pointer;
    }
    button:hover {
      text-decoration: underline;
    }
  `,
})
export class RecordLinkComponent {
  @Input({ required: true }) number: string | number | null | undefined;
}
