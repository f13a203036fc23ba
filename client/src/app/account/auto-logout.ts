import { inject, Injectable, NgZone, signal } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { noteAskedPage } from '@core/asked-page';
import { isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { hasUnsavedWork } from '@core/typed-work';
import { UiHelperService } from '@core/ui-helper.service';
import { Layers } from '@kit/layers/layers';
import { first, of, throwError } from 'rxjs';

const second = 1000;

/**
 * Signs out who has touched nothing for the minutes that the profile names. What happens in one tab counts in all. Whatever
 * has ended the session, unsaved work waits until its user is back.
 */
@Injectable({ providedIn: 'root' })
export class AutoLogout {
  /** Whether the user is signed out, but has left unsaved work: it stays beneath a cover until he or she is back. */
  readonly workWaits = signal(false);
  private leaving = false;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly http = inject(HttpService);
  private readonly layers = inject(Layers);
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);
  private readonly zone = inject(NgZone);

  watch(): void {
    this.http.workWaits.subscribe(() => this.cover());
    this.sessionService.signedOutElsewhere.subscribe(() => {
      if (this.sessionService.getCurrentCloudUser().value && !this.leaving) this.close(hasUnsavedWork(true));
    });
    addEventListener('pageshow', ({ persisted }) => persisted && this.comeBack());
    this.sessionService.getCurrentCloudUser().subscribe(() => this.check());
    this.zone.runOutsideAngular(() => {
      for (const event of ['keydown', 'pointerdown', 'pointermove', 'wheel']) {
        // zone.js hands the options of the first listener on to all later ones, and those must be able to stop a key.
        document.addEventListener(event, () => this.touched(), { capture: true, passive: event === 'wheel' });
      }
      setInterval(() => this.check(), 5 * second);
    });
  }

  /**
   * The browser has kept the page that was left, and shows it again as it was: its user may be signed out since, and what
   * it asked for be paid. Only work that somebody still has to save stays.
   */
  private comeBack(): void {
    if (hasUnsavedWork(true) && !this.sessionService.isOver) return;
    document.body.hidden = true;
    location.reload();
  }

  /** The time may have run out while the device was asleep or the page closed: then a touch comes too late. */
  private touched(): void {
    if (!this.sessionService.getCurrentCloudUser().value) return;
    if (this.uiHelperService.getIdleTime() > second && !this.check()) this.uiHelperService.rememberActivity();
  }

  private check(): boolean {
    const minutes = this.sessionService.getCurrentCloudUser().value?.autoLogout;
    if (!minutes || this.uiHelperService.getIdleTime() < minutes * 60 * second) return false;
    if (!this.leaving) this.leave();
    return true;
  }

  /** The same user has signed in again. */
  goOn(): void {
    this.uncover();
    this.sessionService.isOver = false;
    // Signing in ends the privacy mode too.
    this.sessionService.getMessageBroadCast().next('Privacy-Pin-Ok');
  }

  private leave(): void {
    this.leaving = true;
    // Asked first, for it also hands on what is being typed, and that may call the server.
    const works = hasUnsavedWork(true);
    this.cloudUserService
      .logout()
      // Another tab may have ended the session. Without a connection the next check tries again.
      .handleError((failure) => (isUnanswered(failure) ? throwError(() => failure) : of(null)))
      .subscribe({
        next: () => this.close(works),
        error: () => (this.leaving = false),
      });
  }

  /** Takes the page from the screen, for its user is signed out. */
  private close(works: boolean): void {
    if (works) return this.zone.run(() => this.cover());
    window.onbeforeunload = null; // The page asks nothing when it is left, for nobody is there to answer.
    noteAskedPage();
    location.assign(PageUrl.Login);
  }

  /** Covers the work, for as long as it is there: a step back leaves it, and leads to the plain sign-in page. */
  cover(): void {
    // Several requests of one page may have been refused.
    if (this.workWaits()) return;
    this.leaving = true;
    this.layers.cover(true);
    this.workWaits.set(true);
    this.router.events.pipe(first((event) => event instanceof NavigationEnd)).subscribe(() => this.uncover());
  }

  private uncover(): void {
    this.workWaits.set(false);
    this.layers.cover(false);
    this.leaving = false;
  }
}
