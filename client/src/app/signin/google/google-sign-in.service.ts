import { inject, Injectable } from '@angular/core';
import { registerTexts } from '@common/localization/texts';
import { frame } from '@common/texts/frame';
import { CloudUserService } from '@core/api/cloud-user.service';
import { environment } from '@core/environment';
import { openAddress } from '@core/navigation';
import { PageUrl } from '@core/page-url';
import { newRandomId } from '@core/random-id';
import { shell } from '@core/shell-bridge';
import { UiHelperService } from '@core/ui-helper.service';
import { notifyError } from '@kit/layers/notify';

registerTexts(frame);

const stateKey = 'google-sign-in-state';

/** Signs in with a Google account: in a browser by Google's own page, in the phone's app by the shell. */
@Injectable({ providedIn: 'root' })
export class GoogleSignInService {
  private readonly cloudUserService = inject(CloudUserService);
  private readonly uiHelperService = inject(UiHelperService);

  /** Signs in by the way that this device has, if any. */
  start(done: () => void): void {
    if (environment.android) void this.signInWithGooglePlus(done);
    else if (environment.ios) done();
    else this.signIn(done);
  }

  /** Leaves for Google's page, which sends the browser to the landing page; `done` when the user has to stay. */
  signIn(done: () => void): void {
    if (!environment.googleClientId) {
      notifyError('Can-Not-Sign-In-Google');
      return done();
    }
    const state = newRandomId();
    sessionStorage.setItem(stateKey, state);
    const query = new URLSearchParams({
      client_id: environment.googleClientId,
      redirect_uri: location.origin + PageUrl.GoogleSignIn,
      response_type: 'id_token',
      scope: 'openid email profile',
      state,
      nonce: state,
    });
    location.assign(`https://accounts.google.com/o/oauth2/v2/auth?${query}`);
  }

  /**
   * The token that Google has put into the landing page's address. Null without one, and for one that this browser did
   * not ask for: a link could otherwise sign somebody in to another person's account.
   */
  takeIdToken(): string | null {
    const answer = new URLSearchParams(location.hash.slice(1));
    const state = sessionStorage.getItem(stateKey);
    sessionStorage.removeItem(stateKey);
    return state && answer.get('state') === state ? answer.get('id_token') : null;
  }

  async signInWithGooglePlus(done: () => void): Promise<void> {
    const accessToken = await shell()
      .googleAccessToken?.()
      .catch(() => null);
    if (!accessToken) {
      notifyError('Unable-To-Connect-To-Google-Plus');
      return done();
    }
    this.cloudUserService.googleSignedInWithAccessToken({ accessToken, queryString: '' }).subscribe({
      next: (answer) => {
        done();
        this.uiHelperService.storeCredential(answer);
        openAddress(PageUrl.Authorized).catch(() => {});
      },
      error: done,
    });
  }
}
