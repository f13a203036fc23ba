import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, Input, Output, type TemplateRef } from '@angular/core';
import { LayerDirective } from '@kit/layers/layer.directive';

/** Covers the whole window with its content, above the page and what was opened before. */
@Component({
  selector: 'app-full-page-panel',
  imports: [LayerDirective, NgTemplateOutlet],
  template: `
    <div lgLayer class="panel" [style.z-index]="ZIndex" (close)="close.emit()">
      <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: data }" />
      <ng-content />
    </div>
  `,
  styles: `
    .panel {
      position: fixed;
      inset: 0;
      display: flex;
      flex-direction: column;
      overflow: auto;
      background: var(--lg-surface);
    }
  `,
})
export class FullPagePanelComponent {
  /** The height in the stack of layers, only for what must stand above everything opened later, as the keypad does. */
  @Input() ZIndex: number | string = 'var(--lg-z-layer)';
  /** Content that is built after the panel: the back button then reaches its header first, as in a popup. */
  @Input() template: TemplateRef<unknown> | null = null;
  @Input() data: unknown;
  @Output() close = new EventEmitter<void>();
}
