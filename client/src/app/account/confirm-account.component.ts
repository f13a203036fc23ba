import { Component, inject, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { GoogleTagManagerService } from '@app/signin/google-tag-manager.service';
import type { VerificationData } from '@common/calls/account';
import { CloudUserService } from '@core/api/cloud-user.service';
import type { HttpFailure, HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { CloudUser } from '@core/models/cloud-user';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { notifySuccess } from '@kit/layers/notify';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { combineLatest, EMPTY, filter, take } from 'rxjs';
import { CodeStepComponent } from './code-step.component';
import { ProofComponent } from './proof.component';

/** An e-mail address or phone number on its way to being confirmed. */
interface Channel {
  name: 'email' | 'phone';
  title: Message;
  texts: Record<'address' | 'send' | 'code' | 'verified', MessageKey>;
  rules: ValidationRule[];
  send(address: string): HttpRequest<number>;
  verify(code: string): HttpRequest<CloudUser>;
  remove(): HttpRequest<CloudUser>;

  address: string;
  readonly: boolean;
  state: 'address' | 'code' | 'verified';
  /** The seconds for which the code that was sent works. */
  seconds: number;
  /** Where that code went, and the time until which it works. */
  sent: { address: string; until: number };
  /** The code that was checked last. */
  check: Check | null;
}

/** The check of a code, which is sent once: each wrong one uses up a try. */
interface Check {
  code: string;
  /** Whether the user has pressed the button, and so wants to know why the code is not taken. */
  pressed: boolean;
  refusal: HttpFailure | null;
}

const sent = { address: '', until: 0 };
const start = { address: '', readonly: true, state: 'address', seconds: 0, sent, check: null } as const;

function askFor(channel: Channel, seconds: number): void {
  const { address } = channel;
  Object.assign(channel, { state: 'code', seconds, sent: { address, until: performance.now() + seconds * 1000 } });
}

/** Opens the right step for an address. A running code comes first, also for an address that is confirmed already. */
function open(channel: Channel, data: VerificationData): void {
  const [confirmed, seconds] =
    channel.name === 'email' ? [data.emailConfirmed, data.remainingEmail] : [data.phoneConfirmed, data.remainingPhone];
  Object.assign(channel, { address: data[channel.name], state: confirmed ? 'verified' : 'address' });
  if (seconds > 0) askFor(channel, seconds);
}

/** The user proves by codes that the account's e-mail address and phone number are his or hers. */
@Component({
  selector: 'app-confirm-account',
  imports: [
    ButtonComponent,
    CenterPagePanelComponent,
    CodeStepComponent,
    IconComponent,
    ProofComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './confirm-account.component.html',
  styleUrl: './account-panel.scss',
})
export class ConfirmAccountComponent {
  protected loading = false;
  protected user: CloudUser | null = null;
  /** The channels of which the account has an address. */
  protected shown: Channel[] = [];
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly events = inject(GoogleTagManagerService);
  private readonly http = inject(HttpService);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);

  private readonly channels: Channel[] = [
    {
      name: 'email',
      title: 'Email',
      texts: {
        address: 'Your-Email-Address',
        send: 'Send-Verification-Email',
        code: 'Enter-Email-Verification-Code',
        verified: 'Email-Address-Verified',
      },
      rules: [{ type: 'email' }],
      send: (address) => this.cloudUserService.SendVerificationEmail({ email: address }),
      verify: (code) => this.cloudUserService.verifyEmail({ code }),
      remove: () => this.cloudUserService.removeEmail(),
      ...start,
    },
    {
      name: 'phone',
      title: 'Mobile',
      texts: {
        address: 'Your-Phone-Number',
        send: 'Send-Verification-Code',
        code: 'Enter-Phone-Verification-Code',
        verified: 'Phone-Number-Verified',
      },
      rules: [],
      send: (address) => this.cloudUserService.sendVerificationSms({ phone: address }),
      verify: (code) => this.cloudUserService.verifyPhone({ code }),
      remove: () => this.cloudUserService.removePhone(),
      ...start,
    },
  ];

  constructor() {
    this.sessionService.setCurrentBusinessUser(null);
    const user = this.sessionService.getCurrentCloudUser().pipe(filter((user) => user !== null));
    combineLatest([user, this.cloudUserService.getVerificationData()])
      .pipe(take(1), takeUntilDestroyed())
      .subscribe(([user, data]) => {
        this.user = user;
        this.channels.forEach((channel) => open(channel, data));
        this.shown = this.channels.filter(({ address }) => address);
      });
  }

  protected sendCode(channel: Channel): void {
    const refused = (failure: HttpFailure) => {
      this.resume(channel);
      return this.http.defaultErrorHandler(failure);
    };
    const request = channel.send(channel.address).pipe(this.proof.whenRefused(() => this.sendCode(channel)));
    this.run(request.handleError(refused), (seconds) => {
      askFor(channel, seconds);
      channel.check = null;
    });
  }

  /** Ends the typing of an address. One that has stayed as it was goes back to its code, if that still works. */
  protected resume(channel: Channel): void {
    channel.readonly = true;
    const seconds = Math.floor((channel.sent.until - performance.now()) / 1000);
    if (channel.sent.address === channel.address && seconds > 0) askFor(channel, seconds);
  }

  /** A code that was typed to its end is checked by itself. Why it isn't taken is told once the button is pressed. */
  protected verify(channel: Channel, code: string, pressed: boolean): void {
    if (this.loading) return;
    if (channel.check?.code === code) {
      channel.check.pressed ||= pressed;
      if (channel.check.refusal) this.http.defaultErrorHandler(channel.check.refusal);
      return;
    }
    const check: Check = (channel.check = { code, pressed, refusal: null });
    const request = channel.verify(code).handleError((failure: HttpFailure) => {
      const isUsedUp = failure.error === 'Code-Expired';
      if (isUsedUp) Object.assign(channel, { state: 'address', sent });
      // A wrong code stays wrong; after any other failure the same one may be right.
      if (failure.error === 'Wrong-Code') check.refusal = failure;
      else channel.check = null;
      return check.pressed || isUsedUp ? this.http.defaultErrorHandler(failure) : EMPTY;
    });
    const busy = (on: boolean) => pressed && (this.loading = on);
    const former = this.user?.formerAddress;
    runRequest(request, busy, (user) => {
      this.take(user);
      channel.state = 'verified';
      if (channel.name === 'phone' && user.formerAddress !== former) notifySuccess('Mobile-Replaced');
      // Who has to wait until codes go to the address reads so first.
      if (user.confirmed && !user.waitingAddress) this.back();
    });
  }

  /** Takes the address away. One that it was to replace comes back. */
  protected remove(channel: Channel): void {
    this.run(channel.remove(), (user) => {
      this.take(user);
      this.run(this.cloudUserService.getVerificationData(), (data) => {
        open(channel, data);
        this.shown = this.shown.filter(({ address }) => address);
      });
    });
  }

  protected back(): void {
    this.events.user_verified();
    this.sessionService.loadBusinessList();
    void this.router.navigateByUrl(PageUrl.Authorized);
  }

  private take(user: CloudUser): void {
    this.user = user;
    this.sessionService.setCurrentCloudUser(user);
  }

  private run<T>(request: HttpRequest<T>, done: (answer: T) => void): void {
    if (this.loading) return;
    runRequest(request, (on) => (this.loading = on), done);
  }
}
