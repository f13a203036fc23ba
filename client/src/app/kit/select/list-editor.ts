import {
  booleanAttribute,
  Directive,
  ElementRef,
  inject,
  Input,
  numberAttribute,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import type { EditorButton } from '@kit/editors/box.component';
import { Editor } from '@kit/editors/editor';
import { type ItemExpression, readItem } from '@kit/editors/items';
import type { DataSource } from '@kit/types';
import { ChoiceComponent, type ChoiceEditor } from './choice.component';
import { Choices } from './choices';

/** The base of editors that choose from a list. */
@Directive({ host: { '(click)': 'clicked($event)' } })
export abstract class ListEditor<T> extends Editor<any> implements ChoiceEditor<T> {
  /** The items, as a plain list or as a data source that searches and pages itself. */
  @Input() set items(items: readonly T[] | DataSource<T> | null | undefined) {
    this.choices = new Choices(items);
  }
  /** The field of an item that is the value; without it the whole item is. */
  @Input() valueExpr: ItemExpression<T>;
  @Input() displayExpr: ItemExpression<T>;
  @Input({ transform: booleanAttribute }) searchEnabled = false;
  /** The fields in which the typed text is looked for; without them a plain list is searched in its shown texts. */
  @Input() searchExpr: string | string[] | null = null;
  @Input() searchMode: 'contains' | 'startswith' = 'contains';
  /** The milliseconds from the last key to the search; by default none on the device and 500 for a server. */
  @Input() searchTimeout: number | null = null;
  /** Whether Enter and Tab may take the first item that was found for a text; otherwise one has to be picked. */
  @Input() isMeant: (item: T, text: string) => boolean = () => true;
  /** The template that draws an item of the list: `<ng-template let-item>`. */
  @Input() itemTemplate: TemplateRef<unknown> | null = null;
  /** The least width of the list in pixels. */
  @Input({ transform: numberAttribute }) dropDownWidth = 0;
  @Input() placeholder: Message = '';
  @Input() emptyText: Message = 'Nothing-Found';
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input() buttons: readonly EditorButton[] = [];

  @ViewChild(ChoiceComponent) protected choice?: ChoiceComponent<T>;
  protected choices = new Choices<T>([]);
  private wasOpen = false;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private attributes: Record<string, string> = {};

  /** The text that is typed in the box to search for, with Latin digits. */
  get searchText(): string {
    return this.choice?.text ?? '';
  }

  get isOpen(): boolean {
    return !!this.choice?.isOpen;
  }

  focus() {
    this.choice?.focus();
  }

  /** Opens the list, as a press on the box does: on a phone nothing else would show that the name was pressed. */
  override answerLabel(): void {
    this.choice?.open();
  }

  protected clicked({ target }: Event): void {
    if ((target as Element).id === `${this.id}-label`) this.answerLabel();
  }

  readonly display = (item: T): string => {
    const text = String(readItem(item, this.displayExpr) ?? '');
    return this.translateItems ? translator().translate(text) : translator().convertDigits(text);
  };

  readonly searchTexts = (item: T): string[] =>
    this.searchExpr
      ? [this.searchExpr].flat().map((field) => String(readItem(item, field) ?? ''))
      : [this.display(item)];

  readonly keyOf = (item: any): unknown => (this.valueExpr ? this.itemValue(item) : (item?.id ?? item));

  /**
   * The attributes are the same object as long as nothing in them changes, or the list would write them anew each time.
   */
  get inputAttributes(): Record<string, string> {
    const now: Record<string, string> = {
      'aria-required': String(this.isNeeded),
      'aria-invalid': String(!!this.validator.error),
      'aria-describedby': `${this.id}-value`, // The chosen item stands beside the input, not in it.
    };
    if (this.labelledBy) now['aria-labelledby'] = this.labelledBy;
    if (JSON.stringify(now) !== JSON.stringify(this.attributes)) this.attributes = now;
    return this.attributes;
  }

  /** Tells the page of the choice, as a field does in which somebody has typed. */
  protected override change(value: any) {
    super.change(value);
    this.host.dispatchEvent(new Event('change'));
  }

  protected itemValue(item: T) {
    return readItem(item, this.valueExpr);
  }

  /** The item that has this value; null while there is none in the list. */
  protected async find(value: unknown): Promise<T | null> {
    if (!this.valueExpr || value === null || value === undefined) return (value as T) ?? null;
    return (await this.choices.find(value, (item) => this.itemValue(item))) ?? null;
  }

  /** A press on the arrow has closed an open list before its click arrives. */
  protected arrowPressed(event: Event) {
    event.preventDefault(); // The focus stays in the field.
    this.wasOpen = this.isOpen;
  }

  closeList() {
    this.choice?.close();
  }

  protected arrowClicked() {
    if (!this.wasOpen) this.choice?.open();
  }
}
