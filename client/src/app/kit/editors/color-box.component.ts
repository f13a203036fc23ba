/*
 * Joins a text input and a palette in a popover over one string value. Typed text arrives when it
 * is committed, palette colours while the popover stays open, and both go through the inherited
 * change. The swatch and the palette then show whatever the value is.
 */
import { booleanAttribute, Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import type { ValidationRule } from '@kit/types';
import { BoxComponent } from './box.component';
import { ColorPaletteComponent } from './color-palette.component';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { latinDigits, TypedDirective } from './typed.directive';
import { TypedEditor } from './typed-editor';

/** A colour as CSS writes it, typed or found in the palette. */
@Component({
  selector: 'lg-color-box',
  imports: [BoxComponent, ButtonComponent, ColorPaletteComponent, FieldComponent, PopoverComponent, TypedDirective],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [buttons]="buttons"
        [clearable]="showClearButton && !!value"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change('')"
      >
        <span class="swatch" [style.background]="value"></span>
        <input
          dir="ltr"
          autocomplete="off"
          [lgTyped]="value"
          [lgScript]="latinDigits"
          (keydown.arrowdown)="open()"
          (committed)="change($event)"
        />
        @if (!readOnly && !disabled) {
          <lg-button lgEnd skipTab icon="chevrondown" hint="Select" popup="dialog" (click)="open()" />
        }
      </lg-box>
    </lg-field>
    @if (opened) {
      <lg-popover [target]="host" (close)="close()">
        <lg-color-palette [alpha]="alpha" [value]="value" (picked)="change($event)" />
      </lg-popover>
    }
  `,
  styles: `
    .swatch {
      flex: none;
      width: var(--lg-icon);
      height: var(--lg-icon);
      margin-inline-end: 6px;
      border: 1px solid var(--lg-edge);
      border-radius: 4px;
      forced-color-adjust: none;
    }
  `,
  providers: [{ provide: Editor, useExisting: ColorBoxComponent }],
})
export class ColorBoxComponent extends TypedEditor<string> {
  /** Whether transparent colours are offered too. */
  @Input({ transform: booleanAttribute }) alpha = false;
  /**
   * Together with openedChange this allows two-way binding. The component also sets it by itself,
   * so each change made here is emitted too.
   */
  @Input() opened = false;
  @Output() readonly openedChange = new EventEmitter<boolean>();

  protected readonly latinDigits = latinDigits;
  protected readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * The arrow key reaches this even where the button is not rendered, so the check for a locked
   * box has to stand here.
   */
  open() {
    if (this.readOnly || this.disabled) return;
    this.opened = true;
    this.openedChange.emit(true);
  }

  /**
   * Taking the palette out of the template destroys it, and it then hands over a colour still
   * waiting for its 150 ms. A quick close therefore loses no choice.
   */
  close() {
    this.opened = false;
    this.openedChange.emit(false);
  }

  /**
   * The browser itself decides what a colour is: "red" and "#f00" pass, "#ff" does not.
   */
  protected override ownRules(): ValidationRule[] {
    return [{ type: 'custom', validationCallback: ({ value }) => CSS.supports('color', value) }];
  }
}
