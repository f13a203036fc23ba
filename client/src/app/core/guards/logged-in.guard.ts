/*
 * Asks the server for the user each time a guarded page is to open. An answer puts the user into
 * the session, drops the noted address and sends out the message for the notices. After a failure
 * the address is noted, and unlessLost chooses between the login page and stopping with the
 * failure.
 */
import { inject, Injectable } from '@angular/core';
import { Router, type CanActivate, type RouterStateSnapshot, type UrlTree } from '@angular/router';
import { build } from '@common/version';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { map, type Observable } from 'rxjs';
import { CloudUserService } from '../api/cloud-user.service';
import { forgetAskedPage, noteAskedPage } from '../asked-page';
import { newVersion } from '../missing-part';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';
import { unlessLost } from './unless-lost';

/** Opens a page for whoever the server knows. */
@Injectable({ providedIn: 'root' })
export class LoggedInGuard implements CanActivate {
  private readonly router = inject(Router);
  private readonly cloudUserService = inject(CloudUserService);
  private readonly sessionService = inject(SessionService);
  private readonly messageBox = inject(MessageBoxService);

  canActivate(_: unknown, { url }: RouterStateSnapshot): Observable<boolean | UrlTree> {
    return this.cloudUserService
      .getCurrentUser()
      .pipe(
        map((user) => {
          forgetAskedPage();
          // An older build gets a message, but the page opens all the same.
          if (build < user.version) this.messageBox.show({ text: newVersion });
          this.sessionService.setCurrentCloudUser(user);
          // The notices are shown after a sign-in, and whenever somebody who stayed signed in opens the app.
          this.sessionService.getMessageBroadCast().next('Show-User-Notifications');
          return true;
        }),
      )
      .handleError((failure) => {
        // Runs for a refusal and for a broken line alike, before the two are told apart.
        noteAskedPage(url);
        return unlessLost(failure, this.router.parseUrl(PageUrl.Login));
      });
  }
}
