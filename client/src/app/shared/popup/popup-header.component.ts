import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';

/**
 * The bar of a popup that the app header itself opens: title, the way back, and the buttons inside it. All other popups
 * have an app header.
 */
@Component({
  selector: 'app-popup-header',
  imports: [ButtonComponent, TranslatePipe],
  template: `
    <div class="bar">
      <lg-button [icon]="rtl ? 'arrowright' : 'arrowleft'" hint="Back" (click)="backClick.emit()" />
      <div class="title">
        <h1 class="lg-cut" tabindex="-1">{{ title | translate }}</h1>
      </div>
      <ng-content />
    </div>
  `,
  styleUrl: './header-bar.scss',
  host: { '[attr.title]': 'null' },
})
export class PopupHeaderComponent {
  @Input({ required: true }) title: Message = '';
  @Output() readonly backClick = new EventEmitter<void>();

  protected readonly rtl = inject(UiHelperService).isRtl();
}
