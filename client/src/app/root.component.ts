import { Directionality } from '@angular/cdk/bidi';
import { ApplicationRef, Component, HostListener, inject, NgZone, ViewContainerRef } from '@angular/core';
import { NavigationEnd, NavigationError, NavigationStart, Router, RouterOutlet } from '@angular/router';
import { NotificationService } from '@core/api/notification.service';
import { isReachable } from '@core/closable-window';
import { DeviceEventsService } from '@core/device-events.service';
import { environment } from '@core/environment';
import type { Business } from '@core/models/business';
import type { Notification } from '@core/models/notification';
import { tellMissingPart } from '@core/missing-part';
import { navigateBy } from '@core/navigation';
import { PageUrl } from '@core/page-url';
import { afterSaves, isBusy, isSavingAll, lacksAnswer } from '@core/saving';
import { SessionService } from '@core/session.service';
import { takeTyped } from '@core/typed-work';
import { UiHelperService } from '@core/ui-helper.service';
import { WayBack } from '@core/way-back';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { Layers } from '@kit/layers/layers';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors } from '@kit/layers/notify';
import { StateComponent } from '@kit/layers/state.component';
import { NotificationComponent } from '@shared/notifications/notification.component';
import { AutoLogout } from './account/auto-logout';
import { SignInAgainComponent } from './account/sign-in-again.component';
import { IosGuideComponent } from './signin/ios-guide.component';

/** The commands that the function keys give to the headers on the screen. */
const commands: Record<string, string> = { F4: 'New', F8: 'Save', F2: 'Edit' };

/** The frame around every page: keys, the phone's back button, notices of the server, the return from a payment. */
@Component({
  selector: 'app-root',
  imports: [
    BeginTypingDirective,
    ButtonComponent,
    IosGuideComponent,
    NotificationComponent,
    RouterOutlet,
    SignInAgainComponent,
    StateComponent,
  ],
  template: `
    <router-outlet />
    @if (unopened) {
      <lg-state error lgBeginTyping text="Connection-Error" role="alert">
        <lg-button look="outlined" icon="refresh" text="Try-Again" (click)="router.navigateByUrl(unopened)" />
      </lg-state>
    }
    <app-notification [notifications]="userNotifications" />
    @if (sessionService.getCurrentBusinessUser().value) {
      <app-notification [notifications]="notifications" />
    }
    <app-ios-guide />
    @if (autoLogout.workWaits()) {
      <app-sign-in-again (done)="autoLogout.goOn()" />
    }
  `,
  styles: `
    lg-state {
      justify-content: center;
      height: 100vh;
      box-sizing: border-box;
    }
  `,
})
export class RootComponent {
  /** The notices of the open business. */
  notifications: Notification[] = [];
  protected userNotifications: Notification[] = [];
  /** The address with which the app was opened, when the line has broken before its page was there. */
  protected unopened = '';
  protected readonly autoLogout = inject(AutoLogout);
  protected readonly router = inject(Router);
  protected readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);
  private readonly notificationService = inject(NotificationService);
  private readonly zone = inject(NgZone);
  private readonly app = inject(ApplicationRef);
  private readonly layers = inject(Layers);

  constructor() {
    navigateBy((address) => this.router.navigateByUrl(address));
    inject(MessageBoxService).setRootViewContainerRef(inject(ViewContainerRef));
    this.followLanguage(inject(Directionality));
    document.body.classList.toggle('app-mobile', this.uiHelperService.isMobileVersion());
    this.followPages();
    inject(DeviceEventsService);
    inject(WayBack);
    this.awaitPaymentReturn();
    this.autoLogout.watch();
    this.layers.closeTop = () => this.closeTop();
    this.layers.watch({
      opened: (layer) => this.sessionService.registerWindow(Object.assign(layer, { mayRemain: () => true })),
      closed: (layer) => this.sessionService.unRegisterWindow(layer),
    });
    this.sessionService.getMessageBroadCast().subscribe((message) => {
      if (message === 'Show-User-Notifications') this.showUserNotifications();
      if (message === 'Show-Business-Notifications') this.showBusinessNotifications();
    });
  }

  @HostListener('document:keydown', ['$event'])
  onKeydownHandler(event: KeyboardEvent): boolean {
    // A held Enter presses one button, not those that have the focus after it: the first command of a menu, say.
    if (event.key === 'Enter' && event.repeat && (event.target as Element).matches('a, button')) return false;
    const handled = event.key in commands || event.key === 'F10';
    // A key that is held down repeats itself; the command is meant once. Nor is there more to save while a save runs,
    // unless something else has been asked for since.
    if (handled && !event.repeat && !(event.key === 'F8' && isSavingAll())) {
      if (event.key === 'F10') this.closeTop();
      else afterSaves(() => this.command(event.key));
    }
    if (handled) stop(event);
    return !handled;
  }

  /** Takes what is being typed, waits for what the form fetches for it, and gives the command. */
  private command(key: string): void {
    takeTyped();
    if (isBusy() || lacksAnswer()) afterSaves(() => this.give(key), { following: true });
    else this.give(key);
  }

  private give(key: string): void {
    // The page is checked first, so that it judges anew what it allows.
    this.app.tick();
    // A window without Save or OK in its header has a button of its own, which names the key.
    const own = document.querySelectorAll<HTMLElement>('lg-button:not([data-command]) > [aria-keyshortcuts=F8]');
    const button = key === 'F8' && [...own].findLast(isReachable);
    if (button) return button.click();
    this.sessionService.getMessageBroadCast().next(commands[key]);
    // The broadcast replays its latest message, and a screen that opens later must not hear this command.
    this.sessionService.getMessageBroadCast().next(null);
  }

  /**
   * Answers the phone's back button. It leaves the app only where a window does so when it closes, as the login page
   * does.
   */
  @HostListener('document:backbutton', ['$event'])
  onBackButtonHandler(event: Event): false {
    this.zone.run(() => this.closeTop());
    stop(event);
    return false;
  }

  showUserNotifications(): void {
    this.notificationService
      .getUserNotifications()
      .subscribe((notifications) => (this.userNotifications = notifications));
  }

  showBusinessNotifications(): void {
    const business = this.sessionService.getCurrentBusinessUser().value?.business;
    this.notifications = [];
    if (!business) return;
    this.notificationService
      .getBusinessNotifications(business)
      .subscribe((notifications) => (this.notifications = this.refineNotifications(business, notifications)));
  }

  /** Chooses the notices to show. The discount for newcomers is offered from the third visit on. */
  refineNotifications(business: Pick<Business, 'key'>, notifications: Notification[] | null): Notification[] {
    if (!notifications) return [];
    const key = `count-of-login-to-business-${business.key}`;
    const count = (parseInt(localStorage.getItem(key) ?? '', 10) || 0) + 1;
    localStorage.setItem(key, String(count));
    return count < 3 ? notifications.filter(({ text }) => text.indexOf('p40off') <= 0) : notifications;
  }

  private closeTop(): void {
    const { top } = this.layers;
    afterSaves(() => {
      // A popup may have closed with its save by now: the page beneath it was not meant.
      if (top && top !== this.layers.top) return;
      takeTyped();
      // A page that has only just come knows its way back once it has been drawn.
      this.app.tick();
      this.sessionService.sendCloseMessage();
      // The window goes at once, so that the next key or click meets what lies beneath it.
      this.app.tick();
    });
  }

  /** The layers over the page read their direction once, so they are told of every change. */
  private followLanguage(directionality: Directionality): void {
    this.uiHelperService.languageChanged.subscribe(() => {
      const direction = this.uiHelperService.isRtl() ? 'rtl' : 'ltr';
      directionality.valueSignal.set(direction);
      directionality.change.emit(direction);
    });
  }

  /**
   * Hides the splash, which the page after a sign-in keeps while it loads the user. A page that can't be fetched leaves
   * the one before on the screen; the first one has none before it.
   */
  private followPages(): void {
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) this.unopened = '';
      if (event instanceof NavigationError) {
        if (this.router.navigated) return void tellMissingPart();
        this.unopened = event.url;
        clearErrors(); // What stands in the page's place says it, too.
      }
      const isHere = event instanceof NavigationEnd && !event.urlAfterRedirects.startsWith(PageUrl.Authorized);
      if (isHere || this.unopened) this.uiHelperService.showMainLoading(false);
    });
  }

  private awaitPaymentReturn(): void {
    environment.launchParams.subscribe((params) => {
      const result = /^\?res=(success|error)$/.exec(params)?.[1];
      if (result) setTimeout(() => void this.router.navigateByUrl(`${PageUrl.PaymentResult}/${result}`), 1000);
    });
  }
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
