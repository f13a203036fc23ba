import { Component, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { UiHelperService } from '@core/ui-helper.service';
import { MasterPageComponent } from './master-page.component';

/** The frame of the routed pages that need no business; a new language draws them afresh. */
@Component({
  selector: 'app-signed-out-pages',
  imports: [MasterPageComponent, RouterOutlet],
  template: `
    @for (language of [uiHelperService.getLanguage()]; track language) {
      <app-master-page><router-outlet /></app-master-page>
    }
  `,
})
export class SignedOutPagesComponent {
  protected readonly uiHelperService = inject(UiHelperService);
}
