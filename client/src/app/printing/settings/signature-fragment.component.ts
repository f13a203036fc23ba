/*
 * Edits the captions in the very array that the parent passes in, then emits that same array. The
 * settings page binds only the input and not the event, so its record gets the edits through this
 * shared array. Working on a copy would lose them there.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TranslatePipe } from '@kit/localization/pipes';

/** The boxes for the captions of up to five signatures. */
@Component({
  selector: 'app-signature-fragment',
  imports: [TextAreaComponent, TranslatePipe],
  template: `
    @for (place of places; track place) {
      <lg-text-area
        [title]="'Signature-x' | translate: place + 1"
        [height]="60"
        [maxLength]="50"
        [disabled]="disabled"
        [value]="signatures[place]"
        (valueChange)="write(place, $event)"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(5, minmax(0, 1fr));
      gap: var(--lg-gap);
    }
    :host ::ng-deep textarea {
      text-align: center;
    }
    :host-context(.app-mobile) {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
  `,
})
export class SignatureFragmentComponent {
  @Input() signatures: string[] = [];
  @Input() disabled = false;
  @Output() readonly signaturesChange = new EventEmitter<string[]>();
  /**
   * Counted from 0 to match the array, while the label of a box shows place + 1.
   */
  protected readonly places = [0, 1, 2, 3, 4];

  /**
   * Fills the list to five before writing. With ['A'] and caption 'C' at place 2 it becomes 'A',
   * blank, 'C', blank, blank. Captions already there are kept, since ??= replaces only null and
   * undefined.
   */
  protected write(place: number, caption: string): void {
    // A shorter list would get gaps, which are sent as nulls.
    for (const other of this.places) this.signatures[other] ??= '';
    this.signatures[place] = caption;
    this.signaturesChange.emit(this.signatures);
  }
}
