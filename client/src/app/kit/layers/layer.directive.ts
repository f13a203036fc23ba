import {
  booleanAttribute,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
} from '@angular/core';
import { Layers } from './layers';

/** Lifts its element above the page while it exists (see `Layers`). Whoever shows it takes it away on `close`. */
@Directive({ selector: '[lgLayer]', host: { class: 'lg-layer' } })
export class LayerDirective implements OnInit, OnDestroy {
  @Input({ transform: booleanAttribute }) modal = true;
  /** Whether the layer only shows something, so that nobody is meant to close it. */
  @Input({ transform: booleanAttribute }) passive = false;
  /** The user wants the layer gone: by Escape, or by what else closes windows. */
  @Output() close = new EventEmitter<void>();

  private readonly layers = inject(Layers);
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private leave = () => {};

  ngOnInit() {
    const { element, modal, passive } = this;
    const close = () => {
      const closes = !passive && !this.layers.isCovered(element);
      if (closes) this.close.emit();
      return closes;
    };
    this.leave = this.layers.add({ element, modal, passive, close });
  }

  ngOnDestroy() {
    this.leave();
  }
}
