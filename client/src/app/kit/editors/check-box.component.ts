/*
 * Fits Material's checkbox into the common editor, so that forms and fields treat it like the
 * others. Ticks go to the inherited change, and the overrides below pass focus and clicks on the
 * label to the inner box.
 */
import { Component, ViewChild } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { TranslatePipe } from '@kit/localization/pipes';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { HeldDirective } from './held.directive';

/** A box for yes or no, with its name beside it. */
@Component({
  selector: 'lg-check-box',
  imports: [FieldComponent, MatCheckbox, HeldDirective, TranslatePipe],
  template: `
    <lg-field [labelId]="id + '-label'" [error]="ownError">
      <mat-checkbox
        [id]="id"
        [checked]="!!value"
        [disabled]="disabled"
        [lgHeld]="readOnly"
        [aria-label]="ariaLabel ?? ''"
        [aria-labelledby]="label ? null : labelledBy"
        (change)="change($event.checked)"
      >
        {{ label | translate }}
      </mat-checkbox>
    </lg-field>
  `,
  providers: [{ provide: Editor, useExisting: CheckBoxComponent }],
})
export class CheckBoxComponent extends Editor<boolean> {
  @ViewChild(MatCheckbox) private readonly box!: MatCheckbox;

  focus() {
    this.box.focus();
  }

  /**
   * Clicks the native input rather than setting the value, so that the tick takes the same way
   * through the change event as one made by hand.
   */
  override answerLabel() {
    this.box._inputElement.nativeElement.click();
  }

  /** A required box must be ticked: "no" is as good as no answer. */
  protected override validatedValue() {
    // False and undefined both become null here; the value itself stays as it is.
    return this.value || null;
  }
}
