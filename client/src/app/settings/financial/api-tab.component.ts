import { Component, Input, inject, ViewChild } from '@angular/core';
import { ProofComponent } from '@app/account/proof.component';
import type { ApiKeys } from '@common/calls/settings';
import { SettingService } from '@core/api/setting.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import { SettingsStore } from './settings-store';

const noKeys: ApiKeys = { apiKey: '', loginToken: '' };

/** Shows the two secrets with which other programs reach the business. They are fetched only when asked for. */
@Component({
  selector: 'app-api-tab',
  imports: [ButtonComponent, LocalDigitsPipe, ProofComponent, TextAreaComponent, TextBoxComponent, TranslatePipe],
  template: `
    @if (shown) {
      <div class="row">
        <lg-text-box class="wide" [label]="'API key' | localDigits" ltr readOnly [value]="keys.apiKey" />
        <lg-text-box class="wide" [label]="'Login token' | localDigits" ltr readOnly [value]="keys.loginToken" />
        @if (keys.apiKey) {
          <lg-text-area class="wide" label="API-Headers" ltr readOnly [height]="80" [value]="headers" />
          <p class="wide hint">{{ 'API-Headers-Hint' | translate }}</p>
        }
        <div class="wide buttons">
          <lg-button text="Show" tone="default" look="outlined" [disabled]="store.loading" (click)="showApiKey()" />
          @if (keys.apiKey) {
            <lg-button text="Reset" tone="danger" look="outlined" [disabled]="store.loading" (click)="resetApiKey()" />
          }
        </div>
      </div>
    }
    <app-proof />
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
  protected keys = noKeys;
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly messageBox = inject(MessageBoxService);
  private readonly settingService = inject(SettingService);

  protected showApiKey(): void {
    const shown = this.settingService.getApiKey(this.store.business);
    this.store.run(shown.pipe(this.proof.whenRefused(() => this.showApiKey())), (keys) => (this.keys = keys));
  }

  /** The headers that a program sends for the open year. */
  protected get headers(): string {
    const { apiKey, loginToken } = this.keys;
    return [
      `Authorization: basic ${loginToken}`,
      `LEDGORA-API-KEY: ${apiKey}`,
      `LEDGORA-BUSINESS-KEY: ${this.store.year.key}`,
    ].join('\n');
  }

  /** Makes a new key, after a question: one wrong click would cut off every program that uses the old one. */
  protected resetApiKey(): void {
    this.messageBox.show({
      title: 'Reset',
      text: 'API-Reset-Confirm',
      type: 2,
      onYes: () => this.sendReset(),
    });
  }

  private sendReset(): void {
    // Should the answer be lost, nobody copies a key that is dead by now.
    this.keys = noKeys;
    const reset = this.settingService.resetApiKey(this.store.business);
    this.store.run(reset.pipe(this.proof.whenRefused(() => this.sendReset())), (keys) => (this.keys = keys));
  }
}
