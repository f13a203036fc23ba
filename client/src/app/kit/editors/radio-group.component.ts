/*
 * Draws one radio button per item inside a field and hands the value of the chosen one to the base
 * editor through change(). The same reading function serves twice: with valueExpr it gives what a
 * button stands for, with displayExpr the words beside it. The group marks the button whose value
 * matches the editor's current one.
 */
import { Component, ElementRef, inject, Input } from '@angular/core';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { translator } from '@common/localization/translator';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { HeldDirective } from './held.directive';
import { type ItemExpression, readItem } from './items';

/** A choice of one among a few, which are all in sight. */
@Component({
  selector: 'lg-radio-group',
  imports: [FieldComponent, MatRadioGroup, MatRadioButton, HeldDirective],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [required]="required" [error]="ownError">
      <mat-radio-group
        [class]="layout"
        [value]="value"
        [disabled]="disabled"
        [lgHeld]="readOnly"
        [attr.aria-label]="ariaLabel"
        [attr.aria-labelledby]="labelledBy"
        (change)="change($event.value)"
      >
        @for (item of items; track item) {
          <mat-radio-button [value]="read(item, valueExpr)">{{ display(item) }}</mat-radio-button>
        }
      </mat-radio-group>
    </lg-field>
  `,
  styles: `
    mat-radio-group {
      display: flex;
      flex-wrap: wrap;
      column-gap: 16px;
      min-height: var(--lg-control);
      align-items: center;
    }
    .vertical {
      flex-direction: column;
      align-items: start;
    }
  `,
  providers: [{ provide: Editor, useExisting: RadioGroupComponent }],
})
export class RadioGroupComponent<T = any> extends Editor<any> {
  /**
   * Buttons are tracked by the item itself: an item that stays the same object keeps its button
   * when the array is replaced.
   */
  @Input() items: readonly T[] = [];
  @Input() valueExpr: ItemExpression<T>;
  @Input() displayExpr: ItemExpression<T>;
  @Input() layout: 'horizontal' | 'vertical' = 'horizontal';

  /**
   * A template reaches only members of its class, so the imported function is held here.
   */
  protected readonly read = readItem;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  focus() {
    this.host.querySelector<HTMLElement>('input:checked, input')?.focus();
  }

  protected display(item: T): string {
    // An item without a text gives an empty label instead of the word "null" or "undefined".
    const text = String(readItem(item, this.displayExpr) ?? '');
    return this.translateItems ? translator().translate(text) : text;
  }
}
