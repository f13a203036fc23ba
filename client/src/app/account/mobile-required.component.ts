/*
 * Sends a phone number to the server for a verification message and then goes to
 * `PageUrl.ConfirmAccount`. The text box fills `phone`, and `setPhoneNumber()` sends it through
 * `runRequest`, which is given the setter of `loading` that disables both buttons. When the server
 * first wants a proof, `ProofComponent` opens its window and the same method runs again once the
 * proof is given. `back()` goes home without a number, after clearing the mark on the session's
 * user.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { ProofComponent } from './proof.component';

/** Asks whoever has no phone number for one; it may wait until the next sign-in. */
@Component({
  selector: 'app-mobile-required',
  imports: [
    ButtonComponent,
    CenterPagePanelComponent,
    IconComponent,
    ProofComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    @if (user) {
      <app-center-page-panel>
        <h1>{{ 'Mobile-Required-Title' | translate }}</h1>
        <p [innerHTML]="'Mobile-Required-Description' | translate"></p>
        <form lgValidationGroup (submit)="setPhoneNumber()">
          <p class="asks"><lg-icon name="warning" />{{ 'Your-Phone-Number' | translate }}</p>
          <lg-text-box
            live
            ltr
            mobile
            required
            title="Mobile"
            placeholder="Mobile"
            icon="phone"
            mode="tel"
            autocomplete="tel-national"
            [(value)]="phone"
          />
          <div class="pair">
            <lg-button submit text="OK" tone="success" look="filled" [disabled]="loading" />
            <lg-button
              text="Mobile-Required-Later"
              tone="danger"
              look="outlined"
              [disabled]="loading"
              (click)="back()"
            />
          </div>
        </form>
      </app-center-page-panel>
    }
    <app-proof />
  `,
  styleUrl: './account-panel.scss',
})
export class MobileRequiredComponent {
  protected phone = '';
  protected loading = false;
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly router = inject(Router);
  /** The user is the session's own: what is put off here is put off everywhere. */
  protected readonly user = inject(SessionService).getCurrentCloudUser().value;

  protected setPhoneNumber(): void {
    // A repeat after a proof comes through here too, so it builds a new request from what `phone`
    // holds by then.
    const request = this.cloudUserService.sendVerificationSms({ phone: this.phone });
    const busy = (on: boolean) => (this.loading = on);
    // `whenRefused` ends the stream without a value for the two refusals that a proof can answer;
    // any other failure is thrown on to `runRequest`.
    runRequest(
      request.pipe(this.proof.whenRefused(() => this.setPhoneNumber())),
      busy,
      () => void this.router.navigateByUrl(PageUrl.ConfirmAccount),
    );
  }

  protected back(): void {
    // The button that calls this is rendered only while `user` is set, so the assertion holds.
    this.user!.mobileRequired = false;
    void this.router.navigateByUrl(PageUrl.Home);
  }
}
