/*
 * Edits one text and passes every change to the parent, whether typed or added from a repeated
 * note. The repeated notes are loaded at the start and belong to the business, not to the invoice.
 * Adding or deleting one goes through a single method that saves the change and then takes over
 * the list from the answer.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import type { RepeatedNote } from '@common/calls/settings';
import { SettingService } from '@core/api/setting.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { FormPopupComponent } from './form-popup.component';

/**
 * Compares by content, not by object identity, since each answer from the server replaces the list
 * and a note from the old one must still be found.
 */
const isSame = (note: RepeatedNote) => (other: RepeatedNote) =>
  other.title === note.title && other.value === note.value;

/** The note of an invoice, with the business's repeated notes: a click adds one to it. */
@Component({
  selector: 'app-invoice-notes-fragment',
  imports: [ButtonComponent, FormPopupComponent, LocalDigitsPipe, TextAreaComponent, TextBoxComponent],
  template: `
    <lg-text-area
      live
      title="Note"
      [height]="height"
      [maxLength]="maxLength"
      [value]="value"
      (valueChange)="write($event)"
    />
    <div class="repeated">
      @for (note of items; track $index) {
        <span class="note">
          <lg-button [text]="note.title | localDigits" (click)="append(note)" />
          <lg-button class="remove" icon="close" hint="Delete" (click)="remove(note)" />
        </span>
      }
      <lg-button icon="plus" hint="Add" tone="success" (click)="titleVisible = true" />
    </div>
    @if (titleVisible) {
      <app-form-popup title="Note" (ok)="titleEntered()" (close)="titleVisible = false">
        <lg-text-box label="Title" required [maxLength]="30" [(value)]="title" />
        <lg-text-area label="Note" required [height]="100" [maxLength]="500" [(value)]="description" />
      </app-form-popup>
    }
  `,
  styles: `
    .repeated {
      display: flex;
      flex-wrap: wrap;
      gap: var(--lg-gap);
      margin-top: var(--lg-gap);
    }
    .note {
      display: inline-flex;
      border-radius: var(--lg-radius);
      background: var(--lg-sunken);
    }
    .note:has(.remove:is(:hover, :focus-within)) {
      background: var(--lg-red-tint);
    }
  `,
})
export class InvoiceNotesFragmentComponent implements OnInit {
  @Input() value = '';
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input() height = 250;
  @Input() maxLength = 2000;
  @Output() readonly valueChange = new EventEmitter<string>();

  protected items: RepeatedNote[] = [];
  protected titleVisible = false;
  protected title = '';
  protected description = '';
  private readonly settingService = inject(SettingService);

  ngOnInit(): void {
    this.settingService
      .getInvoiceRepeatedNoteList(this.businessUser.business)
      .subscribe((items) => (this.items = items));
  }

  /**
   * Sets the own value before emitting, so a second click on a note builds on the new text even if
   * the parent does not bind the value back.
   */
  protected write(text: string): void {
    this.valueChange.emit((this.value = text));
  }

  /**
   * Cuts the note to the room that is left: with 1990 of 2000 characters used, a note of 30 adds
   * its first 10. Without Math.max a text already 10 over the limit would give slice(0, -10),
   * which adds most of the note instead of nothing. No space or line break is put between the
   * texts.
   */
  protected append(note: RepeatedNote): void {
    this.write(this.value + note.value.slice(0, Math.max(0, this.maxLength - this.value.length)));
  }

  /**
   * The popup closes before the answer, but the typed fields are kept until the change has
   * succeeded. After a failure the user can open it again and find them.
   */
  protected titleEntered(): void {
    const note = { title: this.title.trim(), value: this.description.trim() };
    this.titleVisible = false;
    // After a lost answer it may be there already.
    this.change(
      (notes) => (notes.some(isSame(note)) ? notes : [...notes, note]),
      () => {
        // If the popup has been opened again in the meantime, the user may be typing in it, so the
        // fields are left alone.
        if (!this.titleVisible) this.title = this.description = '';
      },
    );
  }

  /**
   * Deletes a single entry even when several are equal: of A, B, A the first A goes and B, A
   * remain. If the note is no longer there, findIndex gives -1, which matches no index, and the
   * list stays as it is.
   */
  protected remove(note: RepeatedNote): void {
    this.change((notes) => {
      const place = notes.findIndex(isSame(note));
      return notes.filter((_, other) => other !== place);
    });
  }

  /**
   * Takes a function instead of a finished list, so the change applies to the notes that the
   * service passes in, which need not be the ones on screen. The items are replaced only by the
   * answer, and `done` runs after that.
   */
  private change(change: (notes: RepeatedNote[]) => RepeatedNote[], done = () => {}): void {
    this.settingService.changeInvoiceRepeatedNotes(this.businessUser.business, change).subscribe((items) => {
      this.items = items;
      done();
    });
  }
}
