/*
 * Leads the user through two steps in one window: sending a code, then trading it for a key that
 * is emitted to the parent. `showCode` chooses the step, and `askFor` sets it from the seconds
 * that a code still has, whether these come from the first query or from sending. An expired or
 * used-up code leads back to the first step. The window does not close itself: it emits `close` or
 * `changeKey`, and the parent acts on them.
 */
import { Component, EventEmitter, inject, type OnInit, Output } from '@angular/core';
import { whenUsedUp } from '@app/signin/used-up';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { CodeStepComponent } from './code-step.component';

/** Before a confirmed address may be changed, a code that is sent to it shows that it is still the user's. */
@Component({
  selector: 'app-change-address',
  imports: [AdaptiveFragmentContainerComponent, AppHeaderComponent, ButtonComponent, CodeStepComponent, TranslatePipe],
  template: `
    <app-adaptive-fragment-container [width]="450" height="auto" (close)="close.emit()">
      <ng-template #template>
        <app-app-header
          title="Change-Email-Phone-Title"
          [applyTitle]="false"
          [loading]="loading"
          (backClick)="close.emit()"
        />
        <div class="step">
          @if (showCode) {
            <app-code-step
              text="Enter-Verification-Code"
              [seconds]="sec"
              [loading]="loading"
              (verify)="getChangeKey($event)"
              (expired)="showCode = false"
            />
          } @else {
            <p>{{ 'Change-Email-Phone-Hint' | translate }}</p>
            <lg-button
              text="Send-Verification-Code"
              shortcut="F8"
              tone="success"
              look="filled"
              [disabled]="loading"
              (click)="sendVerificationCode()"
            />
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .step {
      padding: var(--lg-pad);
    }
    p {
      margin: 0 0 12px;
    }
  `,
})
export class ChangeAddressComponent implements OnInit {
  @Output() readonly close = new EventEmitter<void>();
  /** Tells the key with which the profile may be saved with another address. */
  @Output() readonly changeKey = new EventEmitter<string>();

  protected showCode = false;
  /**
   * Handed to the code step as the length of its countdown; it is not counted down here.
   */
  protected sec = 0;
  protected loading = false;
  private readonly busy = (on: boolean) => (this.loading = on);
  private readonly cloudUserService = inject(CloudUserService);

  /** Asks for a code that is still on its way, when the window was closed meanwhile. */
  ngOnInit(): void {
    // `loading` is on while this runs and disables the send button, so no second code is requested
    // before it is known whether one is running.
    runRequest(this.cloudUserService.getVerificationData(), this.busy, (data) => this.askFor(data.remainingChange));
  }

  protected sendVerificationCode(): void {
    const request = this.cloudUserService.sendChangeEmailOrPhoneVerificationCode();
    runRequest(request, this.busy, (seconds) => this.askFor(seconds));
  }

  /**
   * With 90 seconds the code step appears and counts from 90; with 0 no code is running, and the
   * hint with the send button is shown.
   */
  private askFor(seconds: number): void {
    this.sec = seconds;
    this.showCode = seconds > 0;
  }

  /**
   * Bound to the step's `verify` and not to its `complete`, so a code is sent when the user
   * submits it, not as soon as its last digit is typed.
   */
  protected getChangeKey(code: string): void {
    // Setting `showCode` to false removes the code step together with what was typed in it; the
    // next code starts with an empty box.
    const request = this.cloudUserService.getChangeKey({ code }).pipe(whenUsedUp(() => (this.showCode = false)));
    runRequest(request, this.busy, ({ key }) => this.changeKey.emit(key));
  }
}
