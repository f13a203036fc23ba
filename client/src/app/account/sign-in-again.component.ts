/*
 * Lays a full-screen sign-in over the page and emits `done` once the signed-in user is the one who
 * was there before. There are two ways to that: `goOn`, handed to the login form as its next step,
 * and `look()`, which runs when the window regains focus. Both ask the server who is signed in and
 * leave the decision to `isOwner()`. They differ for another user: `goOn` signs that user out and
 * offers a new form, while `look()` does nothing.
 */
import { Component, EventEmitter, HostListener, inject, Output } from '@angular/core';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { LoginComponent } from '@app/signin/login.component';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { CloudUser } from '@core/models/cloud-user';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { hasCredential } from '@core/ui-helper.service';
import { LayerDirective } from '@kit/layers/layer.directive';
import { notifyError } from '@kit/layers/notify';
import { EMPTY, firstValueFrom } from 'rxjs';

/** Covers the work of somebody who was signed out. Only the same user gets it back, by signing in here or in another tab. */
@Component({
  selector: 'app-sign-in-again',
  imports: [LayerDirective, LoginComponent, TranslatePipe],
  template: `
    <div lgLayer passive role="dialog" aria-modal="true" aria-labelledby="work-waits" class="cover">
      <p id="work-waits">{{ 'Signed-Out-Work-Waits' | translate: user.name }}</p>
      @for (attempt of [attempt]; track attempt) {
        <app-login [next]="goOn" />
      }
      <a [href]="login">{{ 'Leave-Work' | translate }}</a>
    </div>
  `,
  styles: `
    .cover {
      position: fixed;
      z-index: var(--lg-z-message);
      inset: 0;
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: safe center;
      overflow: auto;
      background: var(--lg-page);
    }
    p {
      max-width: 360px;
      margin: 0;
      padding: var(--lg-pad);
      text-align: center;
    }
  `,
})
export class SignInAgainComponent {
  @Output() readonly done = new EventEmitter<void>();
  protected attempt = 0;
  protected readonly login = PageUrl.Login;
  private readonly cloudUserService = inject(CloudUserService);
  /**
   * Read once, when the cover is built: a user set in the session later does not replace the one
   * to compare with.
   */
  protected readonly user = inject(SessionService).getCurrentCloudUser().value!;

  /**
   * An arrow function keeps `this` when the login form calls it as a plain input value.
   */
  protected readonly goOn = async () => {
    const user = await firstValueFrom(this.cloudUserService.getCurrentUser());
    if (this.isOwner(user)) return this.done.emit();
    // The sign-out is awaited before the new form appears, so that it cannot end the session of
    // the next attempt.
    await firstValueFrom(this.cloudUserService.logout());
    notifyError(madeText(translator().translate('Signed-In-As-Other', this.user.name)));
    this.attempt++;
  };

  /** Whoever comes back to this tab may have signed in elsewhere. */
  @HostListener('window:focus')
  protected look(): void {
    // Without a credential nobody can have signed in elsewhere, which spares a request at each
    // focus.
    if (!hasCredential()) return;
    // Nobody asked for this check, so its failure is dropped without a word and the cover stays.
    this.cloudUserService
      .getCurrentUser()
      .handleError(() => EMPTY)
      .subscribe((user) => this.isOwner(user) && this.done.emit());
  }

  /** People change their names; only a server that tells no ids leaves nothing else to go by. */
  private isOwner({ id, name }: CloudUser): boolean {
    // With a stored id of 7, a user with id 7 and a new name is still the owner, and one with id 8
    // and the same name is not.
    return this.user.id ? id === this.user.id : name === this.user.name;
  }
}
