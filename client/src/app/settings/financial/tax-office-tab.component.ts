/*
 * Edits the tax memory id and produces a certificate request from four typed details. The id is
 * bound to the store's taxCollectSetting and is saved by the store, while the details of the
 * request belong to this component and go out only with generateCsr(). The answer is kept as text
 * in csrResult, which decides whether the template shows the form or the result with its copy
 * button.
 */
import { Component, Input, inject } from '@angular/core';
import { TaxCollectService } from '@core/api/tax-collect.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyError, notifySuccess } from '@kit/layers/notify';
import { TranslatePipe } from '@kit/localization/pipes';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { SettingsStore } from './settings-store';

/** The business's tax memory, and the request for the certificate with which its invoices are signed. */
@Component({
  selector: 'app-tax-office-tab',
  imports: [ButtonComponent, TextBoxComponent, TranslatePipe, ValidationGroupDirective],
  template: `
    @if (shown) {
      <div class="row">
        <lg-text-box code label="Tax-Memory-Id" ltr [maxLength]="20" [(value)]="store.taxCollectSetting.memoryId" />
      </div>
      <div class="row">
        <div class="wide">
          <h2>{{ 'Certificate-Request' | translate }}</h2>
          <p class="hint">{{ 'Certificate-Request-Info' | translate }}</p>
        </div>
        @if (csrResult) {
          <pre class="wide" dir="ltr" tabindex="0">{{ csrResult }}</pre>
          <div class="wide buttons">
            <lg-button icon="copy" text="Copy" tone="default" look="outlined" (click)="copy()" />
            <lg-button text="New-Certificate-Request" (click)="csrResult = ''" />
          </div>
        } @else {
          <form class="wide row" lgValidationGroup (submit)="generateCsr()">
            <lg-text-box label="Legal-Name" required [maxLength]="64" [(value)]="name" />
            <lg-text-box label="English-Name" required ltr [maxLength]="50" [(value)]="englishName" />
            <lg-text-box
              label="National-Code"
              required
              ltr
              numeric
              mode="tel"
              [maxLength]="14"
              [(value)]="nationalCode"
            />
            <lg-text-box
              label="Email"
              required
              ltr
              mode="email"
              [maxLength]="100"
              [rules]="[{ type: 'email' }]"
              [(value)]="email"
            />
            <div class="wide">
              <lg-button
                submit
                text="Generate-Certificate-Request"
                tone="default"
                look="outlined"
                [disabled]="store.loading"
              />
            </div>
          </form>
        }
      </div>
    }
  `,
  styleUrl: '../settings.scss',
  styles: `
    pre {
      overflow-x: auto;
      margin: 0;
      padding: 12px;
      border-radius: var(--lg-radius);
      background: var(--lg-sunken);
      user-select: all;
    }
  `,
})
export class TaxOfficeTabComponent {
  /**
   * Hiding the tab removes its content from the page, but the typed details and the result remain
   * in the fields below.
   */
  @Input() shown = false;

  protected readonly store = inject(SettingsStore);
  /**
   * This, the national code and the email start as copies from the business, so the store must be
   * injected above them. Changing them here doesn't change the business.
   */
  protected name = this.store.business.legalName;
  protected englishName = '';
  protected nationalCode = this.store.business.nationalCode;
  protected email = this.store.business.email;
  /**
   * Empty means that the form is shown. The button for a new request sets it back to empty, and
   * the form returns with the details typed before.
   */
  protected csrResult = '';
  private readonly taxCollectService = inject(TaxCollectService);

  protected generateCsr(): void {
    const { business, year, loading } = this.store;
    // The button is disabled while loading, but a submit may come without it; this keeps a second
    // request from starting.
    if (loading) return;
    const { name, englishName, nationalCode, email } = this;
    const request = this.taxCollectService.generateCsr(business, year, { name, englishName, nationalCode, email });
    this.store.run(request, (answer) => (this.csrResult = answer));
  }

  /**
   * A missing clipboard is turned into a rejected promise, so it ends in the same message as a
   * writeText() that the browser refuses.
   */
  protected async copy(): Promise<void> {
    // Browsers have no clipboard for addresses without https.
    const copied =
      (navigator.clipboard as Clipboard | undefined)?.writeText(this.csrResult) ?? Promise.reject(new Error());
    // Both outcomes are handled in one then(), so a failed copy shows a message and doesn't
    // surface as an unhandled rejection from the click.
    await copied.then(
      () => notifySuccess('Copy-Successful', 2000),
      () => notifyError('Copy-Failed'),
    );
  }
}
