/*
 * Shows a form for a new password and takes over the user that the server returns. The old
 * password is asked for only when the profile says so. After success the boxes are emptied, the
 * session gets the new user, and in one case the page moves on to confirming the account: when the
 * change has ended an address that was still waiting. That case is found by comparing the user
 * before the request with the one in the answer.
 */
import { Component, inject, Input, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import type { UserProfile } from '@common/calls/account';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

@Component({
  selector: 'app-change-password',
  imports: [ButtonComponent, TextBoxComponent, TranslatePipe, ValidationGroupDirective],
  template: `
    <form lgValidationGroup (submit)="changePassword()">
      @if (profile.needOldPassword) {
        <lg-text-box
          required
          showClearButton
          label="Old-Password"
          icon="key"
          mode="password"
          autocomplete="current-password"
          [(value)]="oldPassword"
        />
      }
      <lg-text-box
        required
        showClearButton
        label="New-Password"
        icon="key"
        mode="password"
        autocomplete="new-password"
        [rules]="passwordRules"
        [(value)]="newPassword"
      />
      <lg-text-box
        required
        showClearButton
        label="Confirm-Password"
        icon="key"
        mode="password"
        autocomplete="new-password"
        [rules]="confirmRules"
        [(value)]="confirmPassword"
      />
      <p>{{ 'Change-Password-Hint' | translate }}</p>
      @if (user.value?.waitingAddress; as address) {
        <p>{{ 'New-Password-Waiting-Address' | translate: address }}</p>
      }
      <lg-button submit text="Change-Password" shortcut="F8" tone="success" look="filled" [disabled]="loading" />
    </form>
  `,
  styles: `
    form {
      display: grid;
      gap: 12px;
      max-width: 320px;
      padding: var(--lg-pad);
    }
    p {
      margin: 0;
    }
    lg-button {
      justify-self: start;
    }
  `,
})
export class ChangePasswordComponent {
  /**
   * The parent's own object, which is also written to: `needOldPassword` is set on it after a
   * change.
   */
  @Input({ required: true }) profile!: UserProfile;

  /**
   * Stays empty when its box is not shown, and is sent like that.
   */
  protected oldPassword = '';
  protected newPassword = '';
  protected confirmPassword = '';
  protected loading = false;
  protected readonly passwordRules: ValidationRule[] = [{ type: 'password' }];
  /**
   * The target is a function, so each validation compares with the password typed by then and not
   * with the empty one at creation.
   */
  protected readonly confirmRules: ValidationRule[] = [{ type: 'compare', comparisonTarget: () => this.newPassword }];
  @ViewChild(ValidationGroupDirective, { static: true }) private readonly group!: ValidationGroupDirective;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  /**
   * Holds the session's current user as a stream with a `value`, so the template follows a change
   * made by `setCurrentCloudUser`.
   */
  protected readonly user = this.sessionService.getCurrentCloudUser();

  protected changePassword(): void {
    const { oldPassword, newPassword } = this;
    // Must be read before the request: the callback puts the new user into the session, and the
    // former address would be gone. A user has to be signed in here.
    const { waitingAddress } = this.user.value!;
    const request = this.cloudUserService.changePassword({ oldPassword, newPassword });
    runRequest(
      request,
      (on) => (this.loading = on),
      (user) => {
        this.oldPassword = this.newPassword = this.confirmPassword = '';
        // From now on there is a password, so the box for the old one appears even if this was the
        // first.
        this.profile.needOldPassword = true;
        // Follows the emptying of the fields: all the boxes are required, and the form should
        // start afresh with nothing in them.
        this.group.reset();
        this.sessionService.setCurrentCloudUser(user);
        notifySuccess('Password-Changed-Successfully');
        // Goes on only if an address was waiting before, none is waiting now and the user is not
        // confirmed. If the answer still has a waiting address, or the user is confirmed, the
        // success message is all.
        if (!waitingAddress || user.waitingAddress || user.confirmed) return;
        notifyWarning(madeText(translator().translate('New-Password-Ended-Address', waitingAddress)), 8000);
        void this.router.navigateByUrl(PageUrl.ConfirmAccount);
      },
    );
  }
}
