import { Component, HostListener, inject } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { CloudUserService, tellNewPassword } from '@core/api/cloud-user.service';
import { tellMissingPart } from '@core/missing-part';
import { navigateBy, openAddress } from '@core/navigation';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { afterPaint } from '@kit/after-paint';
import { EMPTY } from 'rxjs';
import { IosGuideComponent } from './ios-guide.component';
import { LoginComponent } from './login.component';
import { MasterPageComponent } from './master-page.component';

/**
 * The login page as an app of its own: it stands before the rest of the client has arrived. That includes zone.js, so
 * whatever changes here after an answer or a timer must be a signal, or nothing is redrawn.
 */
@Component({
  selector: 'app-login-page',
  imports: [IosGuideComponent, LoginComponent, MasterPageComponent],
  template: `<app-master-page><app-login /></app-master-page><app-ios-guide />`,
  styles: `
    /* Room to scroll to what the guide covers, such as the choice of language. */
    app-ios-guide:not(:empty) {
      display: block;
      height: 112px;
      background: var(--lg-page);
    }
  `,
})
export class LoginPageComponent {
  private readonly uiHelperService = inject(UiHelperService);
  private readonly sessionService = inject(SessionService);

  constructor() {
    document.body.classList.toggle('app-mobile', this.uiHelperService.isMobileVersion());
    this.uiHelperService.showMainLoading(false);
    // Whoever is signed in already has no business here. Few are, so the form is drawn before the server is asked.
    const user = inject(CloudUserService)
      .getCurrentUser()
      .handleError((failure) => {
        tellNewPassword(failure);
        return EMPTY;
      });
    afterPaint(() => user.subscribe(() => void openAddress(PageUrl.Home).catch(() => {})));
  }

  @HostListener('document:backbutton')
  protected back(): void {
    this.sessionService.sendCloseMessage();
  }
}

/** Shows the login page; the first address that it opens starts the app in its place. */
export async function startLogin(loadApp: () => Promise<typeof import('../app')>): Promise<void> {
  const host = document.createElement('app-login-page');
  document.body.prepend(host);
  const login = await bootstrapApplication(LoginPageComponent);
  const fetchApp = async () => {
    const app = await loadApp();
    await app.fetchNextScreen();
    return app;
  };
  // Parts that can't be fetched here are fetched again when they are needed.
  host.addEventListener('input', () => void fetchApp().catch(() => {}), { once: true });
  navigateBy(async (address) => {
    if (address === PageUrl.Login) return;
    const app = await fetchApp().catch((failure) => {
      void tellMissingPart();
      throw failure;
    });
    history.pushState(null, '', address);
    await app.startApp();
    login.destroy();
  });
}
