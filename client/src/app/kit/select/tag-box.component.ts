/*
 * Shows the items behind a list value as tags: a plain list when read-only or disabled, otherwise
 * an `lg-choice` that can change them. A value from outside is turned into items by `hold`, which
 * fills `held` for the template. A choice, or a clear with an empty list, goes the other way
 * through `pick`, which sets `held` and passes on the items' values.
 */
import { Component, OnChanges, ViewEncapsulation } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BoxComponent } from '@kit/editors/box.component';
import { Editor } from '@kit/editors/editor';
import { FieldComponent } from '@kit/editors/field.component';
import { LocalDigitsPipe } from '@kit/localization/pipes';
import { ChoiceComponent } from './choice.component';
import { ListEditor } from './list-editor';

/** A select for several of many items, in the order in which they were chosen. The value is a list. */
@Component({
  selector: 'lg-tag-box',
  imports: [BoxComponent, ButtonComponent, ChoiceComponent, FieldComponent, LocalDigitsPipe],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        class="tags"
        [buttons]="buttons"
        [clearable]="showClearButton && !!held.length"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="pick([]); focus()"
      >
        @if (readOnly || disabled) {
          <span
            class="lg-tags"
            role="list"
            [attr.tabindex]="disabled ? null : 0"
            [attr.aria-label]="ariaLabel"
            [attr.aria-labelledby]="labelledBy"
          >
            @for (item of held; track item) {
              <span class="ng-value" role="listitem">{{ display(item) | localDigits }}</span>
            }
          </span>
        } @else {
          <lg-choice multiple [editor]="this" [choices]="choices" [chosen]="held" (picked)="pick($event)" />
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
  styleUrl: './tag-box.component.scss',
  encapsulation: ViewEncapsulation.None, // The styles must reach the chosen items in the select.
  providers: [{ provide: Editor, useExisting: TagBoxComponent }],
})
export class TagBoxComponent<T = any> extends ListEditor<T> implements OnChanges {
  protected held: T[] = [];

  ngOnChanges(changes: Record<string, unknown>) {
    // New items or another `valueExpr` can make the same value stand for other records, so they
    // lead to a fresh lookup too.
    if (changes['value'] || changes['items'] || changes['valueExpr']) void this.hold();
  }

  protected pick(items: T[]) {
    // The items are already at hand here, so the tags needn't wait for a lookup.
    this.held = items;
    this.change(items.map((item) => this.itemValue(item)));
  }

  private async hold() {
    const { value } = this;
    // `Promise.all` keeps the order of the value, whichever lookup ends first. A null value gives
    // no tags.
    const found = await Promise.all((value ?? []).map((one: unknown) => this.find(one)));
    // If the value was replaced during the wait, this result is dropped, so a slow lookup can't
    // overwrite newer tags. Entries for which `find` gives null get no tag.
    if (value === this.value) this.held = found.filter((item) => item !== null);
  }
}
