/*
 * Draws a list of texts with a delete button for each, and one to delete all once there are more
 * than three. It changes nothing itself: a click is emitted, the parent alters its own list, and
 * the new texts come back through the input.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';

/** Shows the chosen recipients, each with a button that takes it away. */
@Component({
  selector: 'app-sms-tags',
  imports: [ButtonComponent, LocalDigitsPipe, TranslatePipe],
  template: `
    @if (texts.length > 3) {
      <lg-button icon="trash" text="Delete-All" tone="danger" (click)="clear.emit()" />
    }
    @if (texts.length) {
      <ul>
        @for (text of texts; track $index) {
          <li>
            <bdi>{{ text | localDigits }}</bdi>
            <lg-button
              icon="close"
              [hint]="('Delete' | translate) + ' ' + text | localDigits"
              (click)="remove.emit($index)"
            />
          </li>
        }
      </ul>
    }
  `,
  styles: `
    :host:empty {
      display: none;
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 4px;
      max-height: 150px;
      margin: 0;
      padding: 0;
      overflow: auto;
    }
    li {
      --lg-icon: 16px;
      display: flex;
      align-items: center;
      padding-inline-start: 10px;
      border-radius: var(--lg-radius);
      background: var(--lg-brand-tint);
    }
  `,
})
export class TagsComponent {
  /**
   * Tracked by position, so equal texts may stand side by side. The parent must keep them in the
   * order of its own list, since remove reports nothing but the index.
   */
  @Input({ required: true }) texts: string[] = [];
  /** Tells the place of the recipient to take away. */
  @Output() readonly remove = new EventEmitter<number>();
  @Output() readonly clear = new EventEmitter<void>();
}
