import { Component, EventEmitter, Input, Output } from '@angular/core';
import { LayerDirective } from '@kit/layers/layer.directive';

/** Covers the whole window with its content, above the page and what was opened before. */
@Component({
  selector: 'app-full-page-panel',
  imports: [LayerDirective],
  template: ` <div lgLayer class="panel" [style.z-index]="ZIndex" (close)="close.emit()"><ng-content /></div> `,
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
  /** Only for what must stand above everything opened later, as the keypad does. */
  @Input() ZIndex: number | string = 'var(--lg-z-layer)';
  @Output() close = new EventEmitter<void>();
}
