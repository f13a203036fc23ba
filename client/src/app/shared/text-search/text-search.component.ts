import { booleanAttribute, Component, DestroyRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { FieldComponent } from '@kit/editors/field.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ListComponent } from '@kit/list/list.component';
import { apartFromForm } from '@kit/validation/validation-group';

/**
 * The search box above a list: it tells the text when the user pauses. Enter ends a search, so what is typed or scanned
 * next takes the place of its text, whatever that has found.
 */
@Component({
  selector: 'app-text-search',
  imports: [TextBoxComponent],
  // The list may belong to a field, whose name and errors are not those of the search.
  providers: [apartFromForm, { provide: FieldComponent, useValue: null }],
  template: `
    <lg-text-box
      #box
      live
      seeks
      icon="search"
      title="Search"
      placeholder="Search"
      showClearButton
      [disabled]="disabled"
      [value]="text"
      (valueChange)="typed($event)"
      (keydown.enter)="box.focus()"
      (keydown.arrowdown)="enterList($event)"
    />
  `,
})
export class TextSearchComponent {
  /** The length of that pause in milliseconds; 0 where the whole list is on the device. */
  @Input() debounceTime = 800;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The list in which the arrow down goes on from here. */
  @Input() list?: Pick<ListComponent, 'focus'>;
  @Output() readonly valueChange = new EventEmitter<string>();
  protected text = '';
  /** The text that the owner knows. What it has been told comes back late, when more may have been typed. */
  private known = '';
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  @Input() set value(text: string) {
    if (text !== this.known) this.text = this.known = text;
  }

  protected typed(text: string): void {
    this.text = text;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.tell(), this.debounceTime);
  }

  protected enterList(event: Event): void {
    if (!this.list) return;
    event.preventDefault();
    // A list that has the keyboard keeps it through a search.
    this.list.focus();
    this.tell();
  }

  /** Tells the text now, if it still waits for the pause: for a key that acts on what is found. */
  tell(): void {
    if (!this.timer) return;
    clearTimeout(this.timer);
    this.timer = undefined;
    this.known = this.text;
    this.valueChange.emit(this.text);
  }
}
