import { Component, EventEmitter, Input, Output } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';

/** A record's number in a grid: for those who may see the record, a link to its view. */
@Component({
  selector: 'app-record-link',
  imports: [LocalDigitsPipe],
  template: `
    @if (allowed && number) {
      <a href="" tabindex="-1" (click)="$event.preventDefault(); open.emit()">{{ number | localDigits }}</a>
    } @else {
      {{ number | localDigits }}
    }
  `,
  styles: 'a { color: var(--lg-accent); font-weight: 600; text-decoration: none; }',
})
export class RecordLinkComponent {
  @Input({ required: true }) number: number | string | null | undefined;
  @Input() allowed = true;
  @Output() readonly open = new EventEmitter<void>();
}
