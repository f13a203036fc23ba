import { Component, EventEmitter, inject, Output } from '@angular/core';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { LoadingComponent } from '../loading.component';

/** Stands in a window while its content is still fetched, for that brings the way back. It goes as soon as something stands before it. */
@Component({
  selector: 'app-waiting-part',
  imports: [ButtonComponent, LoadingComponent],
  template: `
    <lg-button [icon]="rtl ? 'arrowright' : 'arrowleft'" hint="Back" (click)="close.emit()" />
    <app-loading />
  `,
  styles: `
    :host {
      display: block;
      padding: 8px;
      /* What comes at once needs no sign before it. */
      animation: comes-late 0.3s step-end;
    }
    :host:not(:first-child) {
      display: none;
    }
    @keyframes comes-late {
      from {
        visibility: hidden;
      }
    }
  `,
})
export class WaitingPartComponent {
  @Output() readonly close = new EventEmitter<void>();
  protected readonly rtl = inject(UiHelperService).isRtl();
}
