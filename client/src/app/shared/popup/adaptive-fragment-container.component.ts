import {
  type AfterViewInit,
  Component,
  ContentChild,
  EventEmitter,
  inject,
  Input,
  Output,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import { UiHelperService } from '@core/ui-helper.service';
import type { Length } from '@kit/layers/length';
import { PopupComponent } from '@kit/layers/popup.component';
import { FullPagePanelComponent } from './full-page-panel.component';
import { WaitingPartComponent } from './waiting-part.component';

/**
 * Shows a template as a popup on the desktop and as a full page on phones. The content has its own way back, as a rule
 * an app header; the host takes the container away on `close`.
 */
@Component({
  selector: 'app-adaptive-fragment-container',
  imports: [FullPagePanelComponent, PopupComponent, WaitingPartComponent],
  template: `
    @if (mobile) {
      <app-full-page-panel [template]="content" [data]="data" (close)="close.emit()">
        <app-waiting-part (close)="close.emit()" />
      </app-full-page-panel>
    } @else {
      <lg-popup
        [aria-label]="label"
        [width]="width"
        [height]="height"
        [maxWidth]="maxWidth"
        [maxHeight]="maxHeight"
        [template]="content"
        [data]="data"
        (shown)="shown.emit()"
        (close)="close.emit()"
      >
        <app-waiting-part (close)="close.emit()" />
      </lg-popup>
    }
  `,
})
export class AdaptiveFragmentContainerComponent implements AfterViewInit {
  @Input() width: Length = '90%';
  @Input() height: Length = '80%';
  @Input() maxWidth: Length = '';
  @Input() maxHeight: Length = '';
  /** The name of a popup whose content has no heading: a message key. */
  @Input() label: Message = '';
  /** The value that the template gets as its implicit one. */
  @Input() data: unknown;
  /** The content, for containers made in code; others hold it as `<ng-template #template>`. */
  @Input() template: TemplateRef<unknown> | null = null;
  @Output() shown = new EventEmitter<void>();
  @Output() close = new EventEmitter<void>();

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  @ContentChild('template') private readonly projected?: TemplateRef<unknown>;
  @ViewChild(PopupComponent) private readonly popup?: PopupComponent;

  protected get content(): TemplateRef<unknown> | null {
    return this.template ?? this.projected ?? null;
  }

  ngAfterViewInit(): void {
    // The event comes in the next turn: the host may change by it what it has just drawn.
    if (this.mobile) queueMicrotask(() => this.shown.emit());
  }

  /** Places the popup anew after its content has changed its size. */
  repaint(): void {
    this.popup?.repaint();
  }
}
