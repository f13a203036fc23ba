/*
 * Shows a boolean as a slide toggle inside a field and hands each new state on through change(). A
 * value that is not set yet counts as off. The label is drawn within the toggle, so the field gets
 * none.
 */
import { Component, Input, ViewChild } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@kit/localization/pipes';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { HeldDirective } from './held.directive';

/** A switch for a setting that acts at once. Its name stands beside it, or the words for its two states. */
@Component({
  selector: 'lg-switch',
  imports: [FieldComponent, MatSlideToggle, HeldDirective, TranslatePipe],
  template: `
    <lg-field [labelId]="id + '-label'" [error]="ownError">
      <mat-slide-toggle
        hideIcon
        [id]="id"
        [checked]="!!value"
        [disabled]="disabled"
        [lgHeld]="readOnly"
        [aria-label]="ariaLabel"
        [aria-labelledby]="label ? null : labelledBy"
        (change)="change($event.checked)"
      >
        {{ label | translate }}
        @if (onText) {
          <span class="state">{{ (value ? onText : offText) | translate }}</span>
        }
      </mat-slide-toggle>
    </lg-field>
  `,
  styles: `
    // As far from the switch as a check box's name is from its box.
    mat-slide-toggle ::ng-deep .mat-internal-form-field > label.mdc-label {
      padding-inline: calc((var(--lg-check) - 18px) / 2 + 4px) 0;
    }
  `,
  providers: [{ provide: Editor, useExisting: SwitchComponent }],
})
export class SwitchComponent extends Editor<boolean> {
  /**
   * This one decides whether words for the state are shown at all: offText alone shows nothing.
   */
  @Input() onText: Message = '';
  @Input() offText: Message = '';
  /**
   * Filled in once the view has been drawn, so focus() and answerLabel() can't be called earlier.
   */
  @ViewChild(MatSlideToggle) private readonly toggle!: MatSlideToggle;

  focus() {
    this.toggle.focus();
  }

  override answerLabel() {
    // A click on the inner button takes the same way as the user's press, so the change event
    // fires; setting "checked" would not raise it.
    this.toggle._switchElement.nativeElement.click();
  }
}
