/*
 * Takes a six-character code beside a countdown and reports it to the parent, which does the
 * checking. Submitting the form emits `verify`; a full box emits `complete` by itself. `check`
 * decides on the latter and runs both on typing and on each change of an input, with
 * `lastComplete` keeping it from repeating a code. The parent removes the step when `expired`
 * fires.
 */
import {
  type AfterViewInit,
  booleanAttribute,
  Component,
  EventEmitter,
  Input,
  type OnChanges,
  Output,
  ViewChild,
} from '@angular/core';
import { MessagesStayComponent } from '@app/signin/messages-stay.component';
import { TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyError } from '@kit/layers/notify';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CountdownTimerComponent } from '@shared/countdown-timer.component';

/**
 * Used both as the box's `maxLength` and in `check`, so a full box and a complete code are the
 * same thing.
 */
const codeLength = 6;

/** Asks for a code that was sent, as long as it works. */
@Component({
  selector: 'app-code-step',
  imports: [
    ButtonComponent,
    CountdownTimerComponent,
    MessagesStayComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <form lgValidationGroup (submit)="verify.emit(code)">
      <p>{{ text | translate }} <app-messages-stay /></p>
      <div class="code">
        <lg-text-box
          title="Code"
          placeholder="Code"
          icon="code"
          mode="tel"
          autocomplete="one-time-code"
          required
          numeric
          live
          ltr
          [maxLength]="codeLength"
          [value]="code"
          (valueChange)="code = $event; check()"
        />
        <app-countdown-timer class="timers" [totalSeconds]="seconds" (finish)="expire()" />
      </div>
      <lg-button submit class="wide" text="Verify" tone="success" look="filled" [id]="buttonId" [disabled]="loading" />
    </form>
  `,
  styles: `
    p {
      margin: 0 0 8px;
    }
    .wide {
      display: flex;
      margin-top: 12px;
    }
    .code {
      display: flex;
      gap: 12px;
      line-height: var(--lg-control);
      lg-text-box {
        flex: 1;
      }
    }
  `,
})
export class CodeStepComponent implements AfterViewInit, OnChanges {
  @Input({ required: true }) text: Message = '';
  /** The seconds for which the code works. */
  @Input({ required: true }) seconds = 0;
  /**
   * While it is on, the button is disabled and `check` emits nothing.
   */
  @Input({ transform: booleanAttribute }) loading = false;
  @Input() buttonId = '';
  /** Tells that the user sends the code. */
  @Output() readonly verify = new EventEmitter<string>();
  /** Tells that a whole code stands in the box, once for each. */
  @Output() readonly complete = new EventEmitter<string>();
  @Output() readonly expired = new EventEmitter<void>();

  protected code = '';
  protected readonly codeLength = codeLength;
  /**
   * Only the latest code is remembered: after 123456 and then 123457, typing 123456 again emits it
   * once more.
   */
  private lastComplete = '';
  @ViewChild(TextBoxComponent, { static: true }) private readonly box!: TextBoxComponent;

  /** The code is looked at again after loading has ended: it may have been typed meanwhile. */
  ngOnChanges(): void {
    // Also runs before the first rendering, when `code` is still empty and `check` returns at its
    // length test.
    this.check();
  }

  ngAfterViewInit(): void {
    // Put off until the current change detection is over, since focusing changes state that has
    // just been rendered.
    setTimeout(() => this.box.focus());
  }

  /**
   * Only reports the end; the typed code stays until the parent takes the step away.
   */
  protected expire(): void {
    notifyError('Code-Expired');
    this.expired.emit();
  }

  protected check(): void {
    // A code typed during loading is not noted in `lastComplete`, so it is still emitted when
    // loading ends. Deleting the last digit of 123456 and typing it again emits nothing new.
    if (this.loading || this.code.length !== codeLength || this.code === this.lastComplete) return;
    // Noted before emitting, so a check that follows from the parent's reaction already finds the
    // code reported.
    this.lastComplete = this.code;
    this.complete.emit(this.code);
  }
}
