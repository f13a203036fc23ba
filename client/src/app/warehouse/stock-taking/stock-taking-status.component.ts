import { Component, Input } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';

/** Finished or in progress, as a sign and a word. */
@Component({
  selector: 'app-stock-taking-status',
  host: { '[style.color]': "finished ? 'var(--lg-green)' : 'var(--lg-orange)'" },
  imports: [IconComponent, TranslatePipe],
  template: `<lg-icon [name]="finished ? 'success' : 'draft'" />{{
      (finished ? 'Finished' : 'In-Progress') | translate
    }}`,
  styles: ':host { --lg-icon: 16px; display: flex; align-items: center; gap: 4px; font-weight: 600; }',
})
export class StockTakingStatusComponent {
  @Input({ required: true }) finished = false;
}
