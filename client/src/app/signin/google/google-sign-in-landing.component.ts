/*
 * Finishes a Google sign-in: takes the ID token from the page's address, exchanges it at the
 * server for a credential, stores that and moves on. Everything happens in the constructor, and
 * the template shows a loading sign until the router leaves or an error is set. A missing token
 * and a refused one end in the same message, with links to register and to log in.
 */
import { Component, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { PageUrl } from '@core/page-url';
import { UiHelperService } from '@core/ui-helper.service';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { LoadingComponent } from '@shared/loading.component';
import { CampaignParams } from '../campaign-params';
import { LiveTranslatePipe } from '../live-translate.pipe';
import { GoogleSignInService } from './google-sign-in.service';

/** The page to which Google sends whoever has signed in there. */
@Component({
  selector: 'app-google-sign-in-landing',
  imports: [CenterPagePanelComponent, LiveTranslatePipe, LoadingComponent, RouterLink],
  template: `
    <app-center-page-panel>
      <div class="start-form">
        @if (error) {
          <h1 role="alert">{{ 'Can-Not-Sign-In-Google' | translate }}</h1>
          <a [routerLink]="pageUrl.Register">{{ 'Login-Register-Now' | translate }}</a>
          <a [routerLink]="pageUrl.Login">{{ 'Register-Already-Registered' | translate }}</a>
        } @else {
          <h1>{{ 'Google-Sign-In-Title' | translate }}</h1>
          <app-loading />
        }
      </div>
    </app-center-page-panel>
  `,
})
export class GoogleSignInLandingComponent {
  protected error = false;
  protected readonly pageUrl = PageUrl;

  constructor() {
    const uiHelperService = inject(UiHelperService);
    const router = inject(Router);
    // Works once, for taking the token also removes the stored state: a reload of this page finds
    // no match and shows the error.
    const idToken = inject(GoogleSignInService).takeIdToken();
    if (!idToken) {
      this.error = true;
      return;
    }
    // The query with which the visitor came goes along, or an empty text when none was kept within
    // the last day.
    inject(CloudUserService)
      .googleSignedInWithIdToken({ idToken, queryString: CampaignParams.getCampaignParams() })
      .subscribe({
        next: (answer) => {
          // Stored before the navigation, so that the credential is in place when the next page
          // opens.
          uiHelperService.storeCredential(answer);
          // The next page comes in place of this one, so that the token's address stays in no history.
          void router.navigateByUrl(PageUrl.Authorized, { replaceUrl: true });
        },
        error: () => (this.error = true),
      });
  }
}
