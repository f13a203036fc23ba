/*
 * Creates a popover on demand and destroys it again, with `shown` as the record of whether one is
 * open. Host events lead to `open` directly or through `hover`, depending on `popoverOn`; the
 * popover itself only asks to be closed. Inputs are read at opening, so later changes don't reach
 * an open box.
 */
import {
  type ComponentRef,
  Directive,
  ElementRef,
  inject,
  Input,
  type OnDestroy,
  type TemplateRef,
  ViewContainerRef,
} from '@angular/core';
import type { Length } from './length';
import type { Side } from './place';
import { PopoverComponent } from './popover.component';

/** Opens a template in a popover beside its element: on click, or while pointer or focus rest on it. */
@Directive({
  selector: '[lgPopover]',
  host: {
    '(click)': 'popoverOn === "click" && open()',
    '(mouseenter)': 'hover(true)',
    '(mouseleave)': 'hover(false)',
    '(focusin)': 'hover(true)',
    '(focusout)': 'hover(false)',
    '(keydown.escape)': 'hover(false)',
  },
})
export class PopoverDirective implements OnDestroy {
  @Input({ required: true }) lgPopover!: TemplateRef<unknown>;
  @Input() popoverOn: 'click' | 'hover' = 'click';
  @Input() popoverSide: Side = 'below';
  @Input() popoverWidth: Length = 'auto';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly container = inject(ViewContainerRef);
  private shown: ComponentRef<PopoverComponent> | null = null;

  open() {
    // Pointer and focus can both arrive at the element, and must not make two boxes.
    if (this.shown) return;
    this.shown = this.container.createComponent(PopoverComponent);
    this.shown.setInput('target', this.element);
    this.shown.setInput('template', this.lgPopover);
    this.shown.setInput('side', this.popoverSide);
    this.shown.setInput('width', this.popoverWidth);
    this.shown.setInput('passive', this.popoverOn === 'hover');
    this.shown.instance.close.subscribe(() => this.close());
  }

  close() {
    this.shown?.destroy();
    this.shown = null;
  }

  ngOnDestroy() {
    this.close();
  }

  protected hover(on: boolean) {
    // The host listens in both modes: without this, a pointer that leaves would close a box opened
    // by click.
    if (this.popoverOn !== 'hover') return;
    if (on) this.open();
    else this.close();
  }
}
