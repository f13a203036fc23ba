/*
 * Has the server check a typed password and emits `shown` when the request succeeds. The form's
 * submit calls `send()`, which passes `password` on and keeps `loading` as the mark of a request
 * under way. The component never removes itself: it only emits `shown` or `close`, and whoever
 * placed it must take it out of the view, as `ProofComponent` does by clearing `wanted`.
 */
import { type AfterViewInit, Component, EventEmitter, inject, Output, ViewChild } from '@angular/core';
import { CloudUserService } from '@core/api/cloud-user.service';
import { TranslatePipe } from '@core/localization/pipes';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/** Asks for the password before a change that somebody who has only found the screen open must not make. */
@Component({
  selector: 'app-show-password',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <app-adaptive-fragment-container [width]="450" height="auto" (close)="close.emit()">
      <ng-template #template>
        <app-app-header title="Password" [applyTitle]="false" [loading]="loading" (backClick)="close.emit()" />
        <form lgValidationGroup (submit)="send()">
          <p>{{ 'Change-Needs-Password' | translate }}</p>
          <lg-text-box
            live
            required
            title="Password"
            placeholder="Password"
            icon="key"
            mode="password"
            autocomplete="current-password"
            [maxLength]="200"
            [(value)]="password"
          />
          <lg-button submit text="OK" shortcut="F8" tone="success" look="filled" [disabled]="loading" />
        </form>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    form {
      display: grid;
      gap: 12px;
      padding: var(--lg-pad);
    }
    p {
      margin: 0;
    }
    lg-button {
      justify-self: start;
    }
  `,
})
export class ShowPasswordComponent implements AfterViewInit {
  /**
   * Comes from the container as well as from the back click of the header; neither sends anything.
   */
  @Output() readonly close = new EventEmitter<void>();
  /** Tells that the password was right. */
  @Output() readonly shown = new EventEmitter<void>();

  protected password = '';
  protected loading = false;
  /**
   * The box lies inside an `ng-template`, which renders nothing by itself, so it may be undefined
   * until the container has shown the template.
   */
  @ViewChild(TextBoxComponent) private readonly box?: TextBoxComponent;
  private readonly cloudUserService = inject(CloudUserService);

  ngAfterViewInit(): void {
    // Waiting one turn lets the current round of change detection finish, so that the focus does
    // not change state which that round has already checked.
    setTimeout(() => this.box?.focus());
  }

  protected send(): void {
    // The form's submit leads here, not the button's click, so this check stops a second request
    // even where the disabled button is not what was used.
    if (this.loading) return;
    const request = this.cloudUserService.showPassword({ password: this.password });
    // A failure does not reach the last callback: `shown` stays silent, and the window remains
    // with the typed password for another try.
    runRequest(
      request,
      (on) => (this.loading = on),
      () => this.shown.emit(),
    );
  }
}
