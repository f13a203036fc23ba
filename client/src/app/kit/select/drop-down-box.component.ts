import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  booleanAttribute,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  numberAttribute,
  Output,
  TemplateRef,
} from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BoxComponent } from '@kit/editors/box.component';
import { Editor } from '@kit/editors/editor';
import { FieldComponent } from '@kit/editors/field.component';
import { type ItemExpression, readItem } from '@kit/editors/items';
import { typedFields } from '@kit/editors/type-on';
import { TypedDirective } from '@kit/editors/typed.directive';
import { TypedEditor } from '@kit/editors/typed-editor';
import { Layers } from '@kit/layers/layers';
import { PopoverComponent } from '@kit/layers/popover.component';

/**
 * A field over content of any kind, such as a tree: `<lg-drop-down-box …><ng-template>…</ng-template></lg-drop-down-box>`.
 * Without a template nothing drops down, and `openedChange` tells the host to show its own full page.
 */
@Component({
  selector: 'lg-drop-down-box',
  imports: [BoxComponent, ButtonComponent, FieldComponent, NgTemplateOutlet, PopoverComponent, TypedDirective],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [icon]="icon"
        [buttons]="buttons"
        [clearable]="showClearButton && value !== null && value !== undefined"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change(null)"
      >
        <input
          role="combobox"
          aria-haspopup="dialog"
          autocomplete="off"
          [class.pressable]="!typing"
          [lgTyped]="shown"
          [attr.aria-expanded]="opened"
          [attr.aria-controls]="opened ? id + '-content' : null"
          (mousedown)="fixed || enter($event)"
          (click)="open()"
          (keydown)="onKey($event)"
          [lgLive]="typing"
          (typed)="typed.emit($event)"
          (committed)="committed.emit($event)"
        />
        @if (!readOnly && !disabled) {
          <lg-button lgEnd skipTab icon="chevrondown" hint="Select" (click)="open()" />
        }
      </lg-box>
    </lg-field>
    @if (opened && content && !fullPage) {
      <lg-popover [target]="box" [width]="width" [typing]="typing" (close)="close()">
        <div [id]="id + '-content'"><ng-container [ngTemplateOutlet]="content" /></div>
      </lg-popover>
    }
  `,
  providers: [{ provide: Editor, useExisting: DropDownBoxComponent }],
})
export class DropDownBoxComponent<T = any> extends TypedEditor<T | null> {
  @Input() displayExpr: ItemExpression<T>;
  /** Whether the box takes typed text; what it means is the host's to say, by `typed` and `committed`. */
  @Input({ transform: booleanAttribute }) typing = false;
  /** Whether nothing drops down, as without a template. */
  @Input({ transform: booleanAttribute }) fullPage = false;
  @Input() opened = false;
  @Output() readonly openedChange = new EventEmitter<boolean>();
  /** The least width of the content in pixels; it is as wide as the box otherwise. */
  @Input({ transform: numberAttribute }) dropDownWidth = 0;
  @Output() readonly typed = new EventEmitter<string>();
  @Output() readonly committed = new EventEmitter<string>();

  @ContentChild(TemplateRef) protected readonly content: TemplateRef<unknown> | null = null;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly layers = inject(Layers);

  protected get box(): Element {
    return this.host.querySelector('lg-box')!;
  }

  protected get width(): number {
    return Math.max(this.box.clientWidth + 2, this.dropDownWidth);
  }

  override get fixed(): boolean {
    return this.readOnly || !this.typing;
  }

  protected get shown(): string {
    return String(readItem(this.value, this.displayExpr) ?? '');
  }

  /** Does what the browser does for a box with a name of its own. */
  override answerLabel(): void {
    this.focus();
    this.typedText.element.click();
  }

  open() {
    if (this.opened || this.readOnly || this.disabled) return;
    this.setOpened(true);
    // Without typing, the content takes the focus.
    if (this.typing) this.typedText.element.focus();
  }

  close() {
    if (this.opened) this.setOpened(false);
  }

  /** Takes what was picked in the content, and closes it. */
  pick(value: T | null) {
    this.close();
    this.change(value);
    this.revert();
  }

  /** Shows the value again in place of what was typed. */
  revert() {
    this.typedText.text = this.shown;
  }

  /**
   * Opens by the arrow, and where nothing is typed by the keys of a button as well, and by a letter: with that the content
   * begins to seek.
   */
  protected onKey(event: KeyboardEvent) {
    const { key } = event;
    const isLetter = key.length === 1 && key !== ' ' && !event.ctrlKey && !event.altKey && !event.metaKey;
    const opens = key === 'ArrowDown' || (!this.typing && (isLetter || /^(Enter| )$/.test(key)));
    if (!opens || this.opened || this.readOnly || this.disabled) return; // An open one's host leads into its content.
    event.preventDefault();
    this.open();
    const begin = () => {
      this.beginSearch();
      if (isLetter) document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    };
    afterNextRender(begin, { injector: this.injector });
  }

  /** Begins the search on the host's full page. A finger opens it without a key, and would get a keyboard over it. */
  private beginSearch() {
    if (this.host.closest('[inert]')) this.layers.top?.element.querySelector<HTMLElement>(typedFields)?.focus();
  }

  private setOpened(opened: boolean) {
    this.opened = opened;
    this.openedChange.emit(opened);
  }
}
