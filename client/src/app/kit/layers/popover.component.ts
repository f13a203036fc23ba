import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterViewChecked,
  type AfterViewInit,
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  Output,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { LayerDirective } from './layer.directive';
import { Layers } from './layers';
import { css, type Length } from './length';
import { type Align, findTarget, nameOf, place, type Side } from './place';

/**
 * A box beside the element to which it belongs. As a popup it is open as long as it exists: show it with `@if` and end
 * that on `close`. `lgPopover` does so for a template, on click or hover.
 */
@Component({
  selector: 'lg-popover',
  imports: [LayerDirective, NgTemplateOutlet],
  template: `
    <div
      #box
      lgLayer
      class="box"
      [class.passive]="passive"
      tabindex="-1"
      [modal]="false"
      [passive]="passive"
      [attr.role]="passive ? null : 'dialog'"
      [attr.aria-label]="passive ? null : name"
      [style.width]="css(width)"
      (close)="close.emit()"
      (keydown.tab)="leave($event, 'last')"
      (keydown.shift.tab)="leave($event, 'first')"
    >
      <ng-container [ngTemplateOutlet]="template" />
      <ng-content />
    </div>
  `,
  styleUrl: './popover.component.scss',
})
export class PopoverComponent implements AfterViewInit, AfterViewChecked, OnDestroy {
  /** The element beside which the box stands, or a selector of it, such as "#more-5". */
  @Input({ required: true }) target!: Element | string;
  /** The side on which the box stands. Where there is too little room it takes the opposite one. */
  @Input() side: Side = 'below';
  /** Where a box below or above stands along its element. */
  @Input() align: Align = 'start';
  @Input() width: Length = 'auto';
  /**
   * Whether the box only shows something: then it leaves the focus where it is, clicks elsewhere don't close it, and those
   * on it reach what lies below. A button in it sets `pointer-events: auto`.
   */
  @Input({ transform: booleanAttribute }) passive = false;
  /**
   * Whether the box belongs to a field in which the user goes on typing: the focus stays there, and a click into it
   * closes nothing.
   */
  @Input({ transform: booleanAttribute }) typing = false;
  @Input() template: TemplateRef<unknown> | null = null;
  @Output() close = new EventEmitter<void>();

  @ViewChild('box', { static: true }) private readonly boxRef!: ElementRef<HTMLElement>;
  private readonly layers = inject(Layers);
  private readonly zone = inject(NgZone);
  protected readonly css = css;

  /** The name of the button as it was when the box opened: a badge on the button may change it meanwhile. */
  private openedBy: string | null = null;
  protected get name() {
    return (this.openedBy ??= nameOf(this.anchor));
  }

  private get anchor() {
    return findTarget(this.target);
  }

  private get box() {
    return this.boxRef.nativeElement;
  }

  ngAfterViewInit() {
    this.zone.runOutsideAngular(() => {
      addEventListener('resize', this.placeIt);
      document.addEventListener('scroll', this.placeIt, true);
      if (this.passive) return;
      document.addEventListener('pointerdown', this.outside, true);
      document.addEventListener('click', this.again, true);
      if (this.typing) return;
      const first = this.box.querySelector<HTMLElement>('[cdkFocusInitial] :is(input, textarea)') ?? this.box;
      first.focus({ preventScroll: true });
    });
  }

  /** The content may have changed its size, so the box is placed anew. */
  ngAfterViewChecked() {
    this.placeIt();
  }

  ngOnDestroy() {
    removeEventListener('resize', this.placeIt);
    document.removeEventListener('scroll', this.placeIt, true);
    document.removeEventListener('pointerdown', this.outside, true);
    document.removeEventListener('click', this.again, true);
  }

  private readonly placeIt = () => {
    if (this.anchor) place(this.box, this.anchor, this.side, 6, this.align, this.typing);
  };

  private readonly outside = ({ target }: Event) => {
    if (this.box.contains(target as Node) || this.anchor?.contains(target as Node)) return;
    if (this.layers.isAbove(target, this.box)) return;
    // What is being typed in the box is handed on before it goes. The focus on an entry tells what is chosen, and stays.
    this.box.querySelector<HTMLElement>('input:focus')?.blur();
    this.zone.run(() => this.close.emit());
  };

  /** Lets a second click on the button close the box, and not open it anew. */
  private readonly again = (event: Event) => {
    const target = event.target as Element;
    if (!this.anchor?.contains(target) || (this.typing && target.matches('input'))) return;
    event.stopPropagation();
    event.preventDefault();
    this.zone.run(() => this.close.emit());
  };

  /** Lets Tab lead out of the box, back to its button. */
  protected leave(event: Event, edge: 'first' | 'last') {
    const inner = [...this.box.querySelectorAll<HTMLElement>('a[href], button, input, select, textarea, [tabindex]')];
    const reached = inner.filter((element) => element.tabIndex >= 0 && !element.matches(':disabled'));
    const last = edge === 'first' ? reached[0] : reached.at(-1);
    if (last && document.activeElement !== last && !(edge === 'first' && document.activeElement === this.box)) return;
    event.preventDefault();
    this.close.emit();
  }
}
