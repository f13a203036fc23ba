import { Component, Input, inject } from '@angular/core';
import { type ApiKeys, SettingService } from '@core/api/setting.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { SettingsStore } from './settings-store';

/** The two secrets with which other programs reach the business. They are fetched only when asked for. */
@Component({
  selector: 'app-api-tab',
  imports: [ButtonComponent, TextBoxComponent],
  template: `
    @if (shown) {
      <div class="row">
        <lg-text-box class="wide" label="API KEY" ltr readOnly [value]="keys.apiKey" />
        <lg-text-box class="wide" label="Login Token" ltr readOnly [value]="keys.loginToken" />
        <div class="wide buttons">
          <lg-button text="Show" tone="default" look="outlined" [disabled]="store.loading" (click)="showApiKey()" />
          @if (keys.apiKey) {
            <lg-button text="Reset" tone="danger" look="outlined" [disabled]="store.loading" (click)="resetApiKey()" />
          }
        </div>
      </div>
    }
  `,
  styleUrl: '../settings.scss',
  styles: `
    lg-button {
      min-width: 150px;
    }
  `,
})
export class ApiTabComponent {
  @Input() shown = false;

  protected readonly store = inject(SettingsStore);
  protected keys: ApiKeys = { apiKey: '', loginToken: '' };
  private readonly settingService = inject(SettingService);

  protected showApiKey(): void {
    this.store.run(this.settingService.getApiKey(this.store.business), (keys) => (this.keys = keys));
  }

  protected resetApiKey(): void {
    this.store.run(this.settingService.resetApiKey(this.store.business), (keys) => (this.keys = keys));
  }
}
