import { Component, ElementRef, inject, Input, type OnDestroy } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Installment } from '@core/models/installment-agreement';
import { watchWork } from '@core/typed-work';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import type { Observable } from 'rxjs';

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
export class InstallmentNoteComponent implements OnDestroy {
  /** The agreement may be read anew while the box is open: what was typed goes on in the new one. */
  @Input({ required: true }) set item(item: Installment) {
    if (this.before !== null && item.id === this.shown.id) item.note = this.shown.note;
    this.shown = item;
  }
  get item(): Installment {
    return this.shown;
  }
  @Input() readOnly = false;
  /**
   * Stores the note in place of the one before, where the schedule isn't saved as a whole. The box stays open until that
   * is done.
   */
  @Input() save: ((item: Installment, before: string) => Observable<unknown>) | null = null;

  /** The stored note, or the one with which the box has opened; null while it is closed. */
  protected before: string | null = null;
  private shown!: Installment;
  private sending = false;
  /** Whether nobody knows what is stored, for the last save has failed. */
  private isLost = false;
  /** Ends the question to whoever leaves the page with a note that could not be stored. */
  private forget = () => {};
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnDestroy(): void {
    this.forget();
  }

  protected open(): void {
    this.before = this.item.note;
    setTimeout(() => this.element.querySelector('textarea')?.focus());
  }

  protected close(): void {
    const { before, item, save } = this;
    if (before === null || this.sending) return;
    if (save && (this.isLost || item.note !== before)) this.send(save(item, before), item.note);
    else this.before = null;
  }

  /** Sends without a lock: what was clicked to leave the box is to have its effect. */
  private send(request: Observable<unknown>, note: string): void {
    this.sending = true;
    this.forget();
    request.subscribe({
      error: () => {
        this.sending = false;
        this.isLost = true;
        this.forget = watchWork({ hasChangedDiscardTime: () => true });
      },
      complete: () => {
        this.sending = this.isLost = false;
        this.before = note;
        // Whoever has gone on typing meanwhile leaves the box once more.
        if (!this.element.contains(document.activeElement)) this.close();
      },
    });
  }
}
