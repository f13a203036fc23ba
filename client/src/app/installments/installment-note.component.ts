import { Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Installment } from '@core/models/installment-agreement';
import { TextAreaComponent } from '@kit/editors/text-area.component';

/** Shows the beginning of an instalment's note, and after a click all of it, to be changed in place. */
@Component({
  selector: 'app-installment-note',
  imports: [LocalDigitsPipe, TextAreaComponent, TranslatePipe],
  template: `
    @if (before === null) {
      <button type="button" [attr.aria-label]="item.note ? null : ('Note' | translate)" (click)="open()">
        {{ item.shortMemo | localDigits }}
      </button>
    } @else {
      <lg-text-area
        live
        title="Note"
        [height]="100"
        [maxLength]="2000"
        [readOnly]="readOnly"
        [(value)]="item.note"
        (focusout)="close()"
      />
    }
  `,
  styles: `
    button {
      width: 100%;
      min-height: 28px;
      padding: 0;
      text-align: start;
    }
  `,
})
export class InstallmentNoteComponent {
  @Input({ required: true }) item!: Installment;
  @Input() readOnly = false;
  /** Tells that the box was left with another note than it opened with. */
  @Output() readonly changed = new EventEmitter<void>();

  /** The note as it was; null while the box is closed. */
  protected before: string | null = null;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected open(): void {
    this.before = this.item.note;
    setTimeout(() => this.element.querySelector('textarea')?.focus());
  }

  protected close(): void {
    if (this.before !== null && this.before !== this.item.note) this.changed.emit();
    this.before = null;
  }
}
