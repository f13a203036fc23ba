import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';
import { Router } from '@angular/router';
import { GoogleTagManagerService } from '@app/signin/google-tag-manager.service';
import { whenUsedUp } from '@app/signin/used-up';
import type { VerificationData } from '@common/calls/account';
import { CloudUserService } from '@core/api/cloud-user.service';
import type { HttpRequest } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import type { CloudUser } from '@core/models/cloud-user';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyError } from '@kit/layers/notify';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { combineLatest, EMPTY, filter, take } from 'rxjs';
import { ChangeAddressComponent, whenCodeNeeded } from './change-address.component';
import { CodeStepComponent } from './code-step.component';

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
}

const start = { address: '', readonly: true, state: 'address', seconds: 0 } as const;

/** Opens the right step for an address. A running code comes first, also for an address that is confirmed already. */
function open(channel: Channel, data: VerificationData): void {
  const [confirmed, seconds] =
    channel.name === 'email' ? [data.emailConfirmed, data.remainingEmail] : [data.phoneConfirmed, data.remainingPhone];
  const state = seconds > 0 ? 'code' : confirmed ? 'verified' : 'address';
  Object.assign(channel, { address: data[channel.name], state, seconds });
}

/** The user proves by codes that the account's e-mail address and phone number are his or hers. */
@Component({
  selector: 'app-confirm-account',
  imports: [
    ButtonComponent,
    CenterPagePanelComponent,
    ChangeAddressComponent,
    CodeStepComponent,
    MatIcon,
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
  /** The channel with another address, for which a code to a confirmed one is asked for first. */
  protected refused: Channel | null = null;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly events = inject(GoogleTagManagerService);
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
    const request = channel.send(channel.address).pipe(whenCodeNeeded(() => (this.refused = channel)));
    this.run(request, (seconds) => {
      channel.seconds = seconds;
      channel.state = 'code';
    });
  }

  /** A code checked by itself, because it was typed to its end, fails silently: the button tells why. */
  protected verify(channel: Channel, code: string, silently = false): void {
    const request = channel.verify(code).pipe(
      whenUsedUp(() => {
        channel.state = 'address';
        if (silently) notifyError('Code-Expired');
      }),
    );
    this.run(silently ? request.handleError(() => EMPTY) : request, (user) => {
      this.take(user);
      channel.state = 'verified';
      if (user.confirmed) this.back();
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
    // The user goes home, for the page after signing in would lead back here.
    void this.router.navigateByUrl(this.user?.confirmed ? PageUrl.Authorized : PageUrl.Home);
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
