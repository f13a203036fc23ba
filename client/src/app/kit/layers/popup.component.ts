import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterViewInit,
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  Output,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { enterField, typedFields } from '@kit/editors/type-on';
import { TranslatePipe } from '@kit/localization/pipes';
import { isPhone } from '../phone';
import { LayerDirective } from './layer.directive';
import { css, type Length } from './length';

let count = 0;

/**
 * A window above the page. It is open as long as it exists, so its host shows it with `@if` and ends that on `close`,
 * which the user asks for by the close button, Escape or a click outside.
 */
@Component({
  selector: 'lg-popup',
  host: { '[attr.title]': 'null' },
  imports: [ButtonComponent, LayerDirective, NgTemplateOutlet, TranslatePipe],
  template: `
    <div lgLayer class="backdrop" [class.urgent]="urgent" (close)="close.emit()" (mousedown)="outside($event)">
      <div
        #box
        class="box"
        role="dialog"
        aria-modal="true"
        tabindex="-1"
        [attr.aria-label]="ariaLabel ? (ariaLabel | translate) : null"
        [style.width]="css(width)"
        [style.height]="css(height)"
        [style.--max-width]="css(maxWidth)"
        [style.--max-height]="css(maxHeight)"
        (keydown.f8)="submit($event)"
      >
        @if (title) {
          <header (pointerdown)="drag($event)">
            <h2>{{ title | translate }}</h2>
            @if (showCloseButton) {
              <lg-button icon="close" hint="Close" (click)="close.emit()" />
            }
          </header>
        }
        <div class="body" [class.padded]="title">
          <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: data }" />
          <ng-content />
        </div>
      </div>
    </div>
  `,
  styleUrl: './popup.component.scss',
})
export class PopupComponent implements AfterViewInit {
  /** A message key or text. Without one there is no title bar: the content has its own way back. */
  @Input() title: Message | null = '';
  @Input({ transform: booleanAttribute }) showCloseButton = true;
  @Input({ transform: booleanAttribute }) closeOnOutsideClick = false;
  /**
   * The size in pixels, or as any CSS length; a percentage is one of the window. Without height the popup is as high as
   * its content.
   */
  @Input() width: Length = 'auto';
  @Input() height: Length = 'auto';
  @Input() maxWidth: Length = '';
  @Input() maxHeight: Length = '';
  /** Whether the popup stands above every other layer, as questions do. */
  @Input({ transform: booleanAttribute }) urgent = false;
  /** The name of the window for screen readers, where neither the title nor a heading in the content names it. */
  @Input('aria-label') ariaLabel: Message | null = '';
  /** A template for content that stands elsewhere, and the data that it is given. */
  @Input() template: TemplateRef<unknown> | null = null;
  @Input() data: unknown;
  @Output() shown = new EventEmitter<void>();
  @Output() close = new EventEmitter<void>();

  @ViewChild('box', { static: true }) private readonly boxRef!: ElementRef<HTMLElement>;
  protected readonly css = css;

  private get box() {
    return this.boxRef.nativeElement;
  }

  ngAfterViewInit() {
    const heading = this.box.querySelector('h1, h2, h3, [role=heading]');
    if (heading && !this.ariaLabel) {
      heading.id ||= `lg-popup-${++count}`;
      this.box.setAttribute('aria-labelledby', heading.id);
    }
    const place = this.box.contains(document.activeElement) ? null : this.firstPlace();
    if (place) enterField(place, { preventScroll: true });
    queueMicrotask(() => {
      // A field has its text only by now, and what is typed next must replace it.
      if (place && place === document.activeElement) enterField(place);
      // The event comes in the next turn: the host may change by it what it has just drawn.
      this.shown.emit();
    });
  }

  /**
   * The element that has the focus first. On phones it is no box for typing, which would call up the keyboard over what
   * is to be read.
   */
  private firstPlace() {
    const inputs = isPhone() ? '' : `, ${typedFields}`;
    return this.box.querySelector<HTMLElement>(`[lgFirst][tabindex]${inputs}`) ?? this.box;
  }

  /** Brings a window that was moved back into sight, after its content has changed its size. */
  repaint() {
    this.moveTo(0, 0);
  }

  /** F8 in a form does what its button does; without it the key is meant for the page. */
  protected submit(event: Event) {
    const button = (event.target as Element).closest('form')?.querySelector<HTMLElement>('[type=submit]');
    if (!button || event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    if (!(event as KeyboardEvent).repeat) button.click();
  }

  protected outside(event: MouseEvent) {
    if (event.target !== event.currentTarget) return;
    event.preventDefault(); // The focus stays in the window.
    if (this.closeOnOutsideClick) this.close.emit();
  }

  protected drag(start: PointerEvent) {
    if ((start.target as Element).closest('button')) return;
    const header = start.currentTarget as HTMLElement;
    const [x, y] = [this.x - start.clientX, this.y - start.clientY];
    const move = (event: PointerEvent) => this.moveTo(x + event.clientX, y + event.clientY);
    header.setPointerCapture(start.pointerId);
    header.addEventListener('pointermove', move);
    header.addEventListener('lostpointercapture', () => header.removeEventListener('pointermove', move), {
      once: true,
    });
  }

  private x = 0;
  private y = 0;

  /**
   * Moves the window. The way is measured from the middle of the page; the title bar always stays where a hand can
   * reach it.
   */
  private moveTo(x: number, y: number) {
    const { offsetLeft, offsetTop, offsetWidth } = this.box;
    const reach = 80;
    this.x = Math.max(reach - offsetLeft - offsetWidth, Math.min(x, innerWidth - offsetLeft - reach));
    this.y = Math.max(-offsetTop, Math.min(y, innerHeight - offsetTop - reach));
    this.box.style.translate = `${this.x}px ${this.y}px`;
  }
}
