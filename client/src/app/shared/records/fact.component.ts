import { Component, Input } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';

/** A fact that a view tells of its record: a label over plain text. Without a value it takes no room. */
@Component({
  selector: 'app-fact',
  host: { '[hidden]': '!value' },
  imports: [LocalDigitsPipe, TranslatePipe],
  template: `
    <div class="label">{{ label | translate }}</div>
    <bdi class="lg-lines">{{ value | localDigits }}</bdi>
  `,
  styles: `
    .label {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 400;
    }
  `,
})
export class FactComponent {
  @Input({ required: true }) label: Message = '';
  @Input({ required: true }) value: string | number | null | undefined;
}
