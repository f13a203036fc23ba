import { Component, OnChanges } from '@angular/core';
import { BoxComponent } from '@kit/editors/box.component';
import { Editor } from '@kit/editors/editor';
import { FieldComponent } from '@kit/editors/field.component';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { ChoiceComponent } from './choice.component';
import { ListEditor } from './list-editor';

/** A select for one of many items: a field that shows the chosen one and a list that opens below it. */
@Component({
  selector: 'lg-select-box',
  imports: [BoxComponent, ButtonComponent, ChoiceComponent, FieldComponent, TranslatePipe],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [buttons]="buttons"
        [clearable]="showClearButton && held !== null"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="pick(null); focus()"
      >
        @if (readOnly || disabled) {
          <input
            readonly
            [id]="id"
            [value]="held === null ? '' : display(held)"
            [placeholder]="placeholder | translate"
            [disabled]="disabled"
            [attr.aria-label]="ariaLabel"
            [attr.aria-labelledby]="labelledBy"
          />
        } @else {
          <lg-choice
            [editor]="this"
            [choices]="choices"
            [chosen]="held"
            [clearable]="showClearButton"
            (picked)="pick($event)"
          />
        }
        @if (!readOnly && !disabled) {
          <lg-button
            lgEnd
            skipTab
            icon="chevrondown"
            hint="Select"
            (mousedown)="arrowPressed($event)"
            (click)="arrowClicked()"
          />
        }
      </lg-box>
    </lg-field>
  `,
  providers: [{ provide: Editor, useExisting: SelectBoxComponent }],
})
export class SelectBoxComponent<T = any> extends ListEditor<T> implements OnChanges {
  /** The chosen item; with a `valueExpr` it is found by its value. */
  protected held: T | null = null;
  private searched = 0;

  ngOnChanges(changes: Record<string, unknown>) {
    if (changes['value'] || changes['items'] || changes['valueExpr']) void this.hold();
  }

  /** A value may be there before its item has joined the list. */
  override ngDoCheck() {
    super.ngDoCheck();
    if (this.held === null && this.value !== null && this.choices.count !== this.searched) void this.hold();
  }

  protected pick(item: T | null) {
    this.held = item;
    this.change(item === null ? null : this.itemValue(item));
  }

  private async hold() {
    const { value } = this;
    this.searched = this.choices.count;
    // An item that is its own value shows in the box's first picture.
    const found = this.valueExpr ? await this.find(value) : (value ?? null);
    if (value === this.value) this.held = found;
  }
}
