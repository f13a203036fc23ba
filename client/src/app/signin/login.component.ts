/*
 * Signs a user in with a username, a password and a captcha, then asks for a code of five digits
 * where the answer carries an otpKey. Both login() and validateOtp() lead to enter(), which stores
 * the credential, and from there to goOn(), which runs `next` or opens the address that
 * afterSignIn() gives. The signal otpVisible decides which of the two forms is drawn, and loading
 * keeps either from being sent twice. After a reload, ngOnInit() can go straight to the code form
 * if awaitedCode still finds a code being waited for.
 */
import {
  afterNextRender,
  Component,
  inject,
  Injector,
  Input,
  type OnInit,
  QueryList,
  signal,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import type { SignInAnswer } from '@common/calls/account';
import { CloudUserService } from '@core/api/cloud-user.service';
import { afterSignIn } from '@core/asked-page';
import { environment } from '@core/environment';
import { openAddress } from '@core/navigation';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { code, email, key } from '@kit/icons/start-drawings';
import { clearLongWarnings, notifyError } from '@kit/layers/notify';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { CountdownTimerComponent } from '@shared/countdown-timer.component';
import { AwaitedCode } from './awaited-code';
import { CaptchaComponent } from './captcha.component';
import { GoogleButtonComponent } from './google-button.component';
import { GoogleTagManagerService } from './google-tag-manager.service';
import { leavesApp } from './leaves-app';
import { LiveTranslatePipe } from './live-translate.pipe';
import { LogoComponent } from './logo.component';
import { MessagesStayComponent } from './messages-stay.component';
import { allValid, StartFieldComponent } from './start-field.component';
import { whenUsedUp } from './used-up';

const otpLength = 5;
/**
 * A fresh code starts the countdown at 120 seconds; one found again after a reload starts it at
 * the seconds that find() gives.
 */
const otpSeconds = 120;

@Component({
  selector: 'app-login',
  imports: [
    CaptchaComponent,
    CenterPagePanelComponent,
    CountdownTimerComponent,
    GoogleButtonComponent,
    LiveTranslatePipe,
    LogoComponent,
    MessagesStayComponent,
    StartFieldComponent,
  ],
  template: `
    <app-center-page-panel>
      <app-logo />
      @if (!otpVisible()) {
        <form class="start-form" novalidate (submit)="login()">
          <h1>{{ 'Login-Title' | translate }}</h1>
          @if (!demo) {
            <app-start-field
              title="Email-Or-Phone"
              name="username"
              kind="email"
              autocomplete="username"
              [icon]="icons.email"
              [value]="username"
              (valueChange)="username = $event"
            />
            <app-start-field
              title="Password"
              name="password"
              kind="password"
              autocomplete="current-password"
              [icon]="icons.key"
              [value]="password"
              (valueChange)="password = $event"
            />
          }
          <app-captcha (valueChange)="captcha = $event" (keyChange)="captchaKey = $event" />
          <button type="submit" class="start-button main" [disabled]="loading()">{{ 'Login' | translate }}</button>
          @if (!demo) {
            <app-google-button />
            <a [href]="pageUrl.ForgotPassword" [attr.target]="linkTarget">{{ 'Forgotten-Password' | translate }}</a>
            <a [href]="pageUrl.Register" [attr.target]="linkTarget">{{ 'Login-Register-Now' | translate }}</a>
          }
        </form>
      } @else {
        <form class="start-form" novalidate (submit)="validateOtp()">
          <h1>{{ 'OTP' | translate }}</h1>
          <p>{{ 'Enter-Verification-Code' | translate }} <app-messages-stay /></p>
          <div class="start-code">
            <app-start-field
              title="OTP"
              name="otp"
              kind="digits"
              autocomplete="one-time-code"
              [icon]="icons.code"
              [maxLength]="otpLength"
              [value]="otp"
              (valueChange)="otp = $event"
            />
            <app-countdown-timer [totalSeconds]="otpSeconds" (finish)="expire()" />
          </div>
          <button type="submit" class="start-button main" [disabled]="loading() || otp.length !== otpLength">
            {{ 'OK' | translate }}
          </button>
          <button type="button" class="start-button" [disabled]="loading()" (click)="leaveCode()">
            {{ 'Back' | translate }}
          </button>
        </form>
      }
    </app-center-page-panel>
  `,
})
export class LoginComponent implements OnInit {
  /** What follows the sign-in in place of the next screen, where the form stands over a page that is still at work. */
  @Input() next: (() => Promise<unknown>) | null = null;
  /**
   * The demo build draws neither field, so what is set here is what login() sends there. Without a
   * demo account both start empty.
   */
  protected username = environment.demoAccount?.username ?? '';
  protected password = environment.demoAccount?.password ?? '';
  protected captcha = '';
  protected captchaKey = '';
  // The state is in signals, for the login page runs without zone.js.
  protected readonly loading = signal(false);
  protected readonly otpVisible = signal(false);
  protected otp = '';
  protected otpSeconds = 0;
  protected readonly otpLength = otpLength;
  protected readonly icons = { code, email, key };
  protected readonly pageUrl = PageUrl;
  protected readonly demo = inject(UiHelperService).isDemoVersion();
  /**
   * Undefined while the code form is shown, for the captcha stands in the other branch of the
   * template.
   */
  @ViewChild(CaptchaComponent) private readonly captchaComponent?: CaptchaComponent;
  /**
   * Holds the fields of the form now drawn: username and password, none of them in the demo build,
   * or the one for the code. The captcha's own field lies inside its component and is not found by
   * this query.
   */
  @ViewChildren(StartFieldComponent) private readonly fields!: QueryList<StartFieldComponent>;
  private readonly awaitedCode = new AwaitedCode('sign-in-code');
  /** Empty after a reload: then it lies in a cookie that no script can read. */
  private otpKey = '';
  /**
   * Whether the user is signed in, but the next screen could not be fetched: the button tries that again, for the codes
   * are used up.
   */
  private signedIn = false;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly injector = inject(Injector);
  private readonly events = inject(GoogleTagManagerService);
  private readonly uiHelperService = inject(UiHelperService);

  private readonly sessionService = inject(SessionService);

  ngOnInit(): void {
    // Whoever was at work has an account of his or her own.
    if (this.next) return void (this.username = this.password = '');
    // Reached only without `next`: a form that stands over a page at work must leave that page's
    // session as it is.
    this.sessionService.reset();
    this.sessionService.registerWindow(leavesApp);
    const awaited = this.awaitedCode.find();
    if (awaited) this.askForCode('', awaited.seconds);
  }

  /**
   * Returning false makes Angular prevent the event's default; otherwise the browser would send
   * the form itself and load the page anew.
   */
  protected login(): false {
    if (this.signedIn) return this.goOn();
    // The captcha's field is added by hand since the query doesn't reach it. In the demo build it
    // is the only one checked.
    if (this.loading() || !allValid([...this.fields, this.captchaComponent!.field])) return false;
    this.loading.set(true);
    const { username, password, captcha, captchaKey } = this;
    this.cloudUserService.login({ username, password, captcha, captchaKey }).subscribe({
      next: (answer) => {
        if (this.demo) this.events.demo_login();
        else this.events.login();
        // Without an otpKey the sign-in is complete, and loading stays set while enter() goes on
        // to the next screen.
        if (!answer?.otpKey) return this.enter(answer);
        // Remembered for the same 120 seconds as the countdown, so that ngOnInit() can show the
        // code form again after a reload.
        if (answer.otpKeyKept) this.awaitedCode.keep(otpSeconds);
        this.askForCode(answer.otpKey, otpSeconds);
      },
      error: () => {
        this.loading.set(false);
        // What was typed as username and password stays; only the captcha is renewed.
        this.captchaComponent?.refresh();
      },
    });
    return false;
  }

  protected validateOtp(): false {
    if (this.signedIn) return this.goOn();
    // Four digits, for example, send nothing: the length must be exactly five.
    if (this.loading() || this.otp.length !== otpLength) return false;
    this.loading.set(true);
    const { otpKey, otp } = this;
    const request = this.cloudUserService.validateOtp({ otpKey, otp }).pipe(whenUsedUp(() => this.askAgain()));
    // A failure frees the form for another try, while a success leaves it locked, as enter() moves
    // on.
    request.subscribe({ next: (answer) => this.enter(answer), error: () => this.loading.set(false) });
    return false;
  }

  /** A page that is still at work stays, and the links open another tab. */
  protected get linkTarget(): string | null {
    // Null removes the target attribute, so without `next` the links open in the same tab.
    return this.next && '_blank';
  }

  protected expire(): void {
    notifyError('Code-Expired');
    this.askAgain();
  }

  /** Asks for the password again, which a new code needs when the old one has run out. */
  protected askAgain(): void {
    this.leaveCode();
    // The username is kept, so only the password has to be typed again. The Back button calls
    // leaveCode() directly and keeps both.
    this.password = '';
  }

  protected leaveCode(): void {
    // Without this, a reload could bring the code form back after the user has left it.
    this.awaitedCode.drop();
    this.otpVisible.set(false);
  }

  /**
   * Fills the plain fields before otpVisible changes, so the code form is drawn with an empty box
   * and the right countdown.
   */
  private askForCode(otpKey: string, seconds: number): void {
    this.loading.set(false);
    this.otpKey = otpKey;
    this.otpSeconds = seconds;
    this.otp = '';
    this.otpVisible.set(true);
    // The code's field doesn't exist until the form has been drawn, so the focus must wait. The
    // injector is passed because this runs outside an injection context.
    afterNextRender(() => this.fields.first.focus(), { injector: this.injector });
  }

  /** Opens the next screen. The form stays out of use while that is on its way. */
  private enter(answer: SignInAnswer): void {
    this.uiHelperService.storeCredential(answer);
    this.awaitedCode.drop();
    clearLongWarnings();
    // Set before goOn(), so that if opening the next screen fails, the next submit skips the
    // checks and the request.
    this.signedIn = true;
    this.goOn();
  }

  private goOn(): false {
    this.loading.set(true);
    const next = this.next ?? (() => openAddress(afterSignIn()));
    // Only a failure unlocks the form, which lets the button try again.
    next().catch(() => this.loading.set(false));
    return false;
  }
}
