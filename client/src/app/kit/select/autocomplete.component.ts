import {
  AfterViewChecked,
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  inject,
  Input,
  ViewChild,
} from '@angular/core';
import {
  MatAutocomplete,
  MatAutocompleteOrigin,
  MatAutocompleteTrigger,
  MatOption,
} from '@angular/material/autocomplete';
import { translator } from '@common/localization/translator';
import { BoxComponent } from '@kit/editors/box.component';
import { Editor } from '@kit/editors/editor';
import { FieldComponent } from '@kit/editors/field.component';
import { type ItemExpression, readItem } from '@kit/editors/items';
import { TypedDirective } from '@kit/editors/typed.directive';
import { TypedEditor } from '@kit/editors/typed-editor';
import { LocalDigitsPipe } from '@kit/localization/pipes';
import type { DataSource } from '@kit/types';
import { timer } from 'rxjs';
import { Choices, type Search } from './choices';

/** A line of text with suggestions. Any other text is as good. */
@Component({
  selector: 'lg-autocomplete',
  imports: [
    BoxComponent,
    FieldComponent,
    LocalDigitsPipe,
    MatAutocomplete,
    MatAutocompleteOrigin,
    MatAutocompleteTrigger,
    MatOption,
    TypedDirective,
  ],
  template: `
    <lg-field
      matAutocompleteOrigin
      #origin="matAutocompleteOrigin"
      [label]="label"
      [labelId]="id + '-label'"
      [for]="id"
      [required]="required"
      [error]="ownError"
    >
      <lg-box
        [icon]="icon"
        [buttons]="buttons"
        [clearable]="showClearButton && !!value"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change(''); focus()"
      >
        <input
          autocomplete="off"
          [lgTyped]="value"
          [matAutocomplete]="list"
          [matAutocompleteConnectedTo]="origin"
          [attr.dir]="ltr ? 'ltr' : null"
          [lgLive]="true"
          (typed)="onTyped($event)"
          (committed)="trigger.activeOption || change($event)"
          (keydown)="onKey($event)"
        />
      </lg-box>
    </lg-field>
    <mat-autocomplete #list="matAutocomplete" [displayWith]="local" (optionSelected)="take($event.option.value)">
      @for (text of unfiltered ? all : found; track text) {
        <mat-option [value]="text" (mousedown)="$event.preventDefault()">{{ text | localDigits }}</mat-option>
      }
    </mat-autocomplete>
  `,
  providers: [{ provide: Editor, useExisting: AutocompleteComponent }],
})
export class AutocompleteComponent<T = any> extends TypedEditor<string> implements Search<T>, AfterViewChecked {
  @Input() set items(items: readonly T[] | DataSource<T> | null | undefined) {
    this.choices = new Choices(items ?? []);
  }
  /** The expression for the text of an item. */
  @Input() displayExpr: ItemExpression<T>;
  readonly searchExpr = null;
  @Input() searchMode: 'contains' | 'startswith' = 'contains';
  /** Whether all items are suggested as soon as the box is entered, whatever it holds. */
  @Input({ transform: booleanAttribute }) unfiltered = false;

  @ViewChild(MatAutocompleteTrigger) protected readonly trigger!: MatAutocompleteTrigger;
  protected found: string[] = [];
  private readonly changeDetector = inject(ChangeDetectorRef);
  private choices = new Choices<T>([]);
  private timer: ReturnType<typeof setTimeout> | undefined;

  protected readonly local = (text: string | null) => translator().convertDigits(text ?? '');

  /** Keeps the suggestions below the sentence on what is wrong, which comes and goes while they are open. */
  ngAfterViewChecked() {
    if (this.trigger.panelOpen) this.trigger.updatePosition();
  }

  searchTexts(item: T): string[] {
    return [String(readItem(item, this.displayExpr) ?? '')];
  }

  protected get all(): string[] {
    return this.choices.rows.flatMap((item) => this.searchTexts(item));
  }

  protected onTyped(text: string) {
    if (this.unfiltered) return;
    clearTimeout(this.timer);
    if (!text.trim()) this.found = [];
    else this.timer = setTimeout(() => this.find(text), 10);
  }

  /** Ends the typing at a command of the page, such as F8: no suggestions are left hanging over the form. */
  protected onKey({ key }: KeyboardEvent) {
    if (!/^F\d/.test(key)) return;
    clearTimeout(this.timer);
    this.found = [];
    this.trigger.closePanel();
  }

  protected take(text: string) {
    this.typedText.text = text;
    this.change(text);
  }

  private async find(text: string) {
    await this.choices.search(text, this);
    if (text !== this.text) return;
    const chosen = this.trigger.activeOption?.value;
    this.found = this.all;
    // Who types fast has chosen before these items came: the item with the same text is meant, or the one that stands
    // at its place now.
    if (chosen !== undefined) {
      const place = Math.max(this.found.indexOf(chosen), 0);
      // The marked suggestion is set by a timer, for the library takes the mark away by one of this kind when the new
      // options are drawn.
      this.changeDetector.detectChanges();
      timer(0).subscribe(() => this.trigger.autocomplete._keyManager.setActiveItem(place));
    }
  }
}
