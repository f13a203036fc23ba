/*
 * Leads through the reset of a password by one state number that chooses the form on show. Both
 * submit handlers pass through begin, which checks the input and locks the page, and on an error
 * through failed, which unlocks it and renews the captcha. A sent code is also noted in the tab's
 * session storage, so a page that is loaded anew opens at the second step with the time that is
 * left. Going back, running out of time and success all remove that note.
 */
import { afterNextRender, Component, inject, Injector, QueryList, ViewChild, ViewChildren } from '@angular/core';
import { Router } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { code, email, key } from '@kit/icons/start-drawings';
import { clearErrors, notifyError } from '@kit/layers/notify';
import type { ValidationRule } from '@kit/types';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { CountdownTimerComponent } from '@shared/countdown-timer.component';
import { AwaitedCode } from './awaited-code';
import { CaptchaComponent } from './captcha.component';
import { leavesApp } from './leaves-app';
import { LiveTranslatePipe } from './live-translate.pipe';
import { LogoComponent } from './logo.component';
import { MessagesStayComponent } from './messages-stay.component';
import { allValid, StartFieldComponent } from './start-field.component';

/**
 * Sets a new password in three steps: ask for a code, give it with the password, done. Each call has a captcha of its
 * own.
 */
@Component({
  selector: 'app-forgot-password',
  imports: [
    CaptchaComponent,
    CenterPagePanelComponent,
    CountdownTimerComponent,
    LiveTranslatePipe,
    LogoComponent,
    MessagesStayComponent,
    StartFieldComponent,
  ],
  template: `
    <app-center-page-panel>
      <app-logo />
      @switch (state) {
        @case (1) {
          <form class="start-form" novalidate autocomplete="off" (submit)="sendResetPasswordCode()">
            <h1>{{ 'Forgot-Password-Title' | translate }}</h1>
            <p>{{ 'Forgot-Password-Title-2' | translate }}</p>
            <app-start-field
              title="Email-Or-Phone"
              name="emailOrPhone"
              kind="email"
              [icon]="icons.email"
              [value]="emailOrPhone"
              (valueChange)="emailOrPhone = $event"
            />
            <app-captcha (valueChange)="captcha = $event" (keyChange)="captchaKey = $event" />
            <button type="submit" class="start-button main" [disabled]="loading">
              {{ 'Send-Reset-Password' | translate }}
            </button>
            <button type="button" class="start-button" [disabled]="loading" (click)="back()">
              {{ 'Back' | translate }}
            </button>
          </form>
        }
        @case (2) {
          <form class="start-form" novalidate (submit)="resetPassword()">
            <h1>{{ 'Forgot-Password-Title' | translate }}</h1>
            <p>{{ 'Forgot-Password-Code-Sent' | translate: emailOrPhone }} <app-messages-stay /></p>
            <div class="start-code">
              <app-start-field
                title="Code"
                name="code"
                kind="digits"
                autocomplete="one-time-code"
                [icon]="icons.code"
                [value]="code"
                (valueChange)="code = $event"
              />
              <app-countdown-timer [totalSeconds]="timerSeconds" (finish)="expire()" />
            </div>
            <app-start-field
              title="New-Password"
              name="password"
              kind="password"
              autocomplete="new-password"
              [icon]="icons.key"
              [rules]="passwordRules"
              [value]="password"
              (valueChange)="password = $event"
            />
            <app-start-field
              title="Confirm-Password"
              name="confirmPassword"
              kind="password"
              autocomplete="new-password"
              [icon]="icons.key"
              [rules]="confirmRules"
              [value]="confirmPassword"
              (valueChange)="confirmPassword = $event"
            />
            <app-captcha (valueChange)="captcha = $event" (keyChange)="captchaKey = $event" />
            <button type="submit" class="start-button main" [disabled]="loading">{{ 'OK' | translate }}</button>
            <button type="button" class="start-button" [disabled]="loading" (click)="back()">
              {{ 'Back' | translate }}
            </button>
          </form>
        }
        @case (3) {
          <div class="start-form">
            <h1 role="status">{{ 'Forgot-Password-Title-4' | translate }}</h1>
            <p>{{ 'Forgot-Password-Keys-Stay' | translate }}</p>
            <a class="start-button main" [href]="pageUrl.Login">{{ 'Login' | translate }}</a>
          </div>
        }
      }
    </app-center-page-panel>
  `,
})
export class ForgotPasswordComponent {
  protected state: 1 | 2 | 3 = 1;
  protected emailOrPhone = '';
  protected code = '';
  protected password = '';
  protected confirmPassword = '';
  protected captcha = '';
  protected captchaKey = '';
  /**
   * Seconds from which the countdown starts: the server's answer after a call, or what is left of
   * them after a reload.
   */
  protected timerSeconds = 0;
  protected loading = false;
  protected readonly icons = { code, email, key };
  protected readonly pageUrl = PageUrl;
  protected readonly passwordRules: ValidationRule[] = [{ type: 'required' }, { type: 'password' }];
  /**
   * The target is a function, so each check compares with the password as it is then, not with the
   * empty one from the start.
   */
  protected readonly confirmRules: ValidationRule[] = [
    { type: 'required' },
    { type: 'compare', comparisonTarget: () => this.password },
  ];
  /**
   * Each of the two forms creates its own captcha, so this points to the one on show; the last
   * step has none. A new captcha empties captcha and captchaKey as it starts, which clears what
   * the step before has left there.
   */
  @ViewChild(CaptchaComponent) private readonly captchaComponent?: CaptchaComponent;
  /**
   * Holds the fields of the current form alone; the captcha's field lies in another template and
   * is added in begin.
   */
  @ViewChildren(StartFieldComponent) private readonly fields!: QueryList<StartFieldComponent>;
  private readonly awaitedCode = new AwaitedCode('reset-code');
  private readonly cloudUserService = inject(CloudUserService);
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);

  constructor() {
    inject(SessionService).registerWindow(leavesApp);
    const awaited = this.awaitedCode.find();
    // Runs after the field initializers and so overrides step 1. With a code kept for 120 seconds
    // and a reload after 30.5, find gives 89 and the countdown goes on from there. Once the time
    // is over it gives null, and the page starts at step 1.
    if (awaited) Object.assign(this, { state: 2, emailOrPhone: awaited.address, timerSeconds: awaited.seconds });
  }

  /**
   * Returns false on every path: Angular then prevents the browser's own submit, which would load
   * the page anew.
   */
  protected sendResetPasswordCode(): false {
    if (!this.begin()) return false;
    // Taken before the call, so the address kept with the code is the one it was sent to, even if
    // the field is edited while the answer is awaited.
    const { emailOrPhone, captcha, captchaKey } = this;
    this.cloudUserService.sendResetPasswordCode({ emailOrPhone, captcha, captchaKey }).subscribe({
      next: (seconds) => {
        this.loading = false;
        // Digits typed for an earlier code must not stand beside a new one.
        this.code = '';
        this.timerSeconds = seconds;
        this.state = 2;
        this.awaitedCode.keep(seconds, emailOrPhone);
        // The second form exists only after the next render, and its first field is the code. The
        // injector is passed because this callback runs outside an injection context.
        afterNextRender(() => this.fields.first.focus(), { injector: this.injector });
      },
      error: () => this.failed(),
    });
    return false;
  }

  protected resetPassword(): false {
    if (!this.begin()) return false;
    const { emailOrPhone, code, password, captcha, captchaKey } = this;
    this.cloudUserService.resetPassword({ emailOrPhone, code, password, captcha, captchaKey }).subscribe({
      next: () => {
        this.loading = false;
        this.state = 3;
        // With the note still there, a reload would return to step 2 and ask for a code that has
        // been used.
        this.awaitedCode.drop();
      },
      error: () => this.failed(),
    });
    return false;
  }

  protected back(): void {
    if (this.state === 1) void this.router.navigateByUrl(PageUrl.Login);
    else this.askAgain();
  }

  /** Asks for another code. The new password stays, for it need not be typed again. */
  protected expire(): void {
    notifyError('Code-Expired');
    this.askAgain();
  }

  /**
   * Dropping the note keeps a reload from returning to step 2. The address stays filled in, so
   * another code needs only a new captcha.
   */
  private askAgain(): void {
    this.awaitedCode.drop();
    this.state = 1;
  }

  /**
   * Gate for both calls: true means that the input is valid and loading is set, and the caller
   * must then clear it on success and on error. A submit during a running call ends here before
   * anything is checked. The assertion on the captcha holds because only steps 1 and 2 have a
   * form, and each contains one.
   */
  private begin(): boolean {
    if (this.loading || !allValid([...this.fields, this.captchaComponent!.field])) return false;
    clearErrors();
    return (this.loading = true);
  }

  /** Asks for a new captcha after a failure: each is good for one call. */
  private failed(): void {
    // Comes with the refresh but leaves step, address, code and passwords alone, so only the
    // captcha has to be typed again.
    this.loading = false;
    this.captchaComponent?.refresh();
  }
}
