/*
 * Lays a layer over the page and, when the user's account requires a PIN, puts a four-digit box on
 * it. Each input event tidies the typed text, and the fourth digit sends it to the server. A right
 * PIN is announced to the rest of the app over the session's broadcast; the cover doesn't take
 * itself away. A wrong PIN marks the box for half a second and gives it the focus again.
 */
import { type AfterViewInit, Component, ElementRef, inject, ViewChild } from '@angular/core';
import { toLatinDigits } from '@common/localization/digits';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { CloudUser } from '@core/models/cloud-user';
import { SessionService } from '@core/session.service';
import { IconComponent } from '@kit/icons/icon.component';

/** Covers the page around it in the privacy mode. Whoever has a PIN types it here to go on. */
@Component({
  selector: 'app-privacy-cover',
  imports: [IconComponent, TranslatePipe],
  template: `
    <lg-icon [name]="user?.privacyPinRequired ? 'lock' : 'eye-off'" />
    @if (user?.privacyPinRequired) {
      <label for="pin">{{ 'Enter-PIN' | translate }}</label>
      <input
        #input
        id="pin"
        dir="ltr"
        inputmode="numeric"
        maxlength="4"
        autocomplete="off"
        [class.error]="wrong"
        [disabled]="loading"
        (keydown.delete)="clear()"
        (input)="typed()"
      />
      <p>{{ 'Forgotten-PIN-Hint' | translate }}</p>
    } @else {
      <p>{{ 'Privacy-Is-On' | translate }}</p>
    }
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 2;
      inset: 0;
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 16px;
      background: var(--lg-page);
    }
    lg-icon {
      --lg-icon: 40px;
      color: var(--lg-edge);
    }
    p {
      max-width: 360px;
      margin: 0;
      padding: 0 var(--lg-pad);
      color: var(--lg-ink-2);
      text-align: center;
    }
    input {
      width: 160px;
      height: 48px;
      padding: 0 0 0 12px;
      border: 1px solid var(--lg-edge);
      border-radius: var(--lg-radius);
      background: var(--lg-surface);
      color: var(--lg-ink);
      font: 600 24px var(--lg-font);
      letter-spacing: 12px;
      text-align: center;
      // Plain text, so that no password is offered or kept; the digits stay hidden all the same.
      -webkit-text-security: disc;
      &:focus-visible {
        outline: 2px solid var(--lg-accent);
      }
      &.error {
        border-color: var(--lg-red);
        outline: 2px solid var(--lg-red);
      }
    }
  `,
})
export class PrivacyCoverComponent implements AfterViewInit {
  protected loading = false;
  protected wrong = false;
  /**
   * Undefined while no PIN is required, because the box is drawn in only one branch of the
   * template.
   */
  @ViewChild('input') private readonly input?: ElementRef<HTMLInputElement>;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly sessionService = inject(SessionService);

  /** The PIN may be set in another tab while the page is covered. */
  protected get user(): CloudUser | null {
    return this.sessionService.getCurrentCloudUser().value;
  }

  ngAfterViewInit(): void {
    this.input?.nativeElement.focus();
  }

  protected typed(): void {
    const box = this.input!.nativeElement;
    // The digits are converted first: \D matches whatever is not 0 to 9, so digits of another
    // script would be dropped instead. Setting the value from code fires no input event, so this
    // doesn't call itself.
    box.value = toLatinDigits(box.value).replace(/\D/g, '');
    if (box.value.length === 4) this.check(box.value);
  }

  protected clear(): void {
    this.input!.nativeElement.value = '';
  }

  private check(pin: string): void {
    this.loading = true;
    // Runs on an answer and on a failure alike. A failed request thus empties and unlocks the box
    // without marking the PIN as wrong.
    const answered = () => {
      this.loading = false;
      this.clear();
    };
    this.cloudUserService.checkPrivacyPin({ pin }).subscribe({
      next: (right) => {
        answered();
        if (right) this.sessionService.getMessageBroadCast().next('Privacy-Pin-Ok');
        else this.refuse();
      },
      error: answered,
    });
  }

  private refuse(): void {
    this.wrong = true;
    // The box was disabled during the check, and a disabled input can't take the focus. By the
    // time this runs it has been enabled again, unless it is gone, hence the `?.`.
    setTimeout(() => {
      this.wrong = false;
      this.input?.nativeElement.focus();
    }, 500);
  }
}
