import { Component, inject, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import type { UserProfile } from '@common/calls/account';
import { translator } from '@common/localization/translator';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { PictureBoxComponent } from '@shared/pictures/picture-box.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { map, of, switchMap, tap } from 'rxjs';
import { AgentPanelComponent } from './agent/agent-panel.component';
import { ChangePasswordComponent } from './change-password.component';
import { ProofComponent } from './proof.component';

/** Stands for the PIN that the user has and keeps: the page never learns it. */
const keptPin = '****';

/** The person's own data, password and ways to sign in. */
@Component({
  selector: 'app-profile',
  imports: [
    AgentPanelComponent,
    AppHeaderComponent,
    ButtonComponent,
    ChangePasswordComponent,
    FirstLoadComponent,
    PictureBoxComponent,
    ProofComponent,
    SelectBoxComponent,
    SwitchComponent,
    TabDirective,
    TabPanelComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './profile.component.html',
  styleUrl: './profile.component.scss',
})
export class ProfileComponent extends UnsavedChangesTracker {
  protected profile: UserProfile | null = null;
  protected profileImage = '';
  protected imageChanged = false;
  protected privacyPin = '';
  protected changeKey = '';
  protected formerAddress = '';
  protected waitingAddress = '';
  protected loading = true;
  protected tab = 0;
  protected readonly keptPin = keptPin;
  protected readonly userAgentCodeVisible: boolean;
  protected agentTabVisible = false;
  protected readonly autoLogoutItems = [0, 5, 10, 15, 20, 30].map((key) => ({
    key,
    text: translator().translate(key ? 'After-X-Minutes' : 'Disable', key),
  }));
  protected readonly rules: Record<string, ValidationRule[]> = {
    name: [{ type: 'stringLength', min: 3, max: 30 }],
    email: [{ type: 'email' }],
    privacyPin: [{ type: 'pattern', pattern: /^([0-9]{4}|\*{4})$/, message: 'Enter-PIN' }],
  };
  /** The addresses as they are stored. */
  protected addresses: string[] = [];
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  @ViewChild('general') private readonly general?: ValidationGroupDirective;
  /** The profile as it was read, without what is typed. */
  private stored!: UserProfile;
  private usedOtp = false;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);

  private readonly typed = { toJSON: () => [this.profile, this.profileImage, this.privacyPin] };

  constructor() {
    super();
    this.userAgentCodeVisible = this.uiHelperService.isIran();
    if (this.uiHelperService.isInPrivacyMode()) this.back();
    else this.open();
  }

  protected open(): void {
    this.sessionService.setCurrentBusinessUser(null);
    runRequest(
      this.cloudUserService.getProfile(),
      (on) => (this.loading = on),
      (profile) => this.show(profile),
    );
  }

  private show(profile: UserProfile): void {
    const user = this.sessionService.getCurrentCloudUser().value;
    this.privacyPin = user?.privacyPinRequired ? keptPin : '';
    this.formerAddress = user?.formerAddress ?? '';
    this.waitingAddress = user?.waitingAddress ?? '';
    this.profile = profile;
    this.stored = { ...profile };
    this.addresses = [profile.email, profile.phone];
    this.usedOtp = profile.useOtp;
    this.profileImage = profile.profileImage;
    this.agentTabVisible = this.userAgentCodeVisible && !this.uiHelperService.isDemoVersion() && profile.phoneConfirmed;
    this.resetSnapshot(this.typed);
    this.loading = false;
  }

  /** Shows what was stored by another way than this page's own save, here or elsewhere. What is typed stays. */
  private takeOver(stored: UserProfile): void {
    const { profile, stored: before, privacyPin, profileImage } = this;
    const names = Object.keys(before) as (keyof UserProfile)[];
    const typed = names.filter((name) => ![before[name], stored[name]].includes(profile![name]));
    // The save asks before it writes over what somebody else has changed.
    const stateMark = typed.some((name) => stored[name] !== before[name]) ? before.stateMark : stored.stateMark;
    this.show({ ...stored, stateMark });
    for (const name of typed) Object.assign(this.profile!, { [name]: profile![name] });
    this.privacyPin = privacyPin;
    if (this.imageChanged) this.profileImage = profileImage;
  }

  protected readAgain(): void {
    const busy = (on: boolean) => (this.loading = on);
    runRequest(this.cloudUserService.getProfile(), busy, (stored) => this.takeOver(stored));
  }

  protected back(): void {
    // A page opened by its address alone has nothing behind it.
    const first = (history.state?.navigationId ?? 1) === 1;
    if (first || this.uiHelperService.isPhoneShell()) void this.router.navigateByUrl(PageUrl.Home);
    else history.back();
  }

  protected imagePicked(image: string): void {
    this.imageChanged = true;
    this.profileImage = image || this.profile!.emptyProfileImage;
  }

  /** The key of a code opens the boxes of the addresses. */
  protected askForCode(): void {
    this.proof.ask('Change-Email-Phone-Hint', (key) => (this.changeKey = key));
  }

  /** Takes a lost or stolen phone off the account. One that it was to be replaced by goes first. */
  protected removePhone(): void {
    const goOn = (key: string) => {
      this.changeKey = key;
      this.removePhone();
    };
    const removed = this.cloudUserService.removePhone().pipe(this.proof.whenRefused(goOn)).asObservable();
    const stored = removed.pipe(
      tap((user) => this.sessionService.setCurrentCloudUser(user)),
      switchMap(() => this.cloudUserService.getProfile()),
    );
    const busy = (on: boolean) => (this.loading = on);
    runRequest(this.follow(stored), busy, (stored) => {
      this.profile!.phone = stored.phone;
      this.takeOver(stored);
      notifySuccess('Mobile-Removed');
    });
  }

  protected saveProfile(): void {
    const { profile } = this;
    if (!profile || this.loading || !this.general?.validate().isValid) return;
    const { name, firstName, lastName, email, phone, autoLogout, agentCode, useOtp } = profile;
    const { stateMark } = profile;
    const { imageChanged, changeKey, privacyPin, addresses, usedOtp } = this;
    const image = imageChanged && this.profileImage !== profile.emptyProfileImage ? this.profileImage : '';
    const saving = this.cloudUserService.saveProfile({
      name,
      firstName,
      lastName,
      email,
      phone,
      autoLogout,
      agentCode,
      useOtp,
      image,
      imageChanged,
      changeKey,
      privacyPin,
      stateMark,
    });
    // Who had to ask for another code looks at the addresses once more; the password alone saves at once.
    const goOn = (key: string) => (key ? (this.changeKey = key) : this.saveProfile());
    const saved = saving
      .pipe(this.proof.whenRefused(goOn))
      .asObservable()
      .pipe(
        tap((user) => this.sessionService.setCurrentCloudUser(user)),
        // Not all is stored as it was typed: a mail address that was emptied may give way to the one it was to replace.
        switchMap((user) => {
          const typed = { ...profile, stateMark: user.stateMark };
          const stored = this.cloudUserService.getProfile().handleError(() => of(typed));
          return stored.asObservable().pipe(map((stored) => ({ user, stored })));
        }),
      );
    const busy = (on: boolean) => (this.loading = on);
    runRequest(this.follow(saved), busy, ({ user, stored }) => {
      this.show(stored);
      notifySuccess('Save-Successful');
      const isNew = (address: string) => !!address && !addresses.includes(address);
      // The codes at sign-in need a second address, for the first may be lost.
      const needsAddress = (useOtp && !usedOtp) || isNew(stored.email) || isNew(stored.phone);
      if (needsAddress && !user.confirmed) void this.router.navigateByUrl(PageUrl.ConfirmAccount);
      // On a phone, what the page says of it may lie below the edge of the screen.
      else if (useOtp && !usedOtp && !(stored.emailConfirmed && stored.phoneConfirmed))
        notifyWarning('Use-OTP-Two-Addresses');
    });
  }
}
