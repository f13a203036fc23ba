import { booleanAttribute, Component, DestroyRef, inject, Input, type OnInit } from '@angular/core';
import { Router } from '@angular/router';
import type { HttpRequest } from '@core/http-request';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { FieldComponent } from '@kit/editors/field.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { IconName } from '@kit/icons/icon.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';

/**
 * The frame of pages on which an owner acts on a business as a whole: what will happen, the fields of the action (its
 * content), the password, and after a success the list of businesses.
 */
@Component({
  selector: 'app-owner-action',
  imports: [
    AppHeaderComponent,
    BeginTypingDirective,
    ButtonComponent,
    FieldComponent,
    TextBoxComponent,
    LocalDigitsPipe,
    TranslatePipe,
  ],
  // The group lies on the host: on the form itself it would never hear of the fields that come as content.
  hostDirectives: [ValidationGroupDirective],
  template: `
    <app-app-header [title]="title" [loading]="loading" (backClick)="back()" />
    <form lgBeginTyping (submit)="submit()">
      <lg-field label="Business"
        ><b>{{ businessName | localDigits }}</b></lg-field
      >
      <p [class.danger]="tone === 'danger'" [innerHTML]="info | translate: infoArgument"></p>
      <div class="fields">
        <ng-content />
        @if (askPassword) {
          <lg-text-box
            live
            required
            label="Password"
            mode="password"
            icon="key"
            autocomplete="current-password"
            [maxLength]="200"
            [(value)]="password"
          />
        }
      </div>
      <lg-button submit look="filled" [text]="button" [icon]="icon" [tone]="tone" [disabled]="loading || disabled" />
    </form>
  `,
  // The element gets no title, or the browser would show its key as a hint.
  host: { '[attr.title]': 'null' },
  styles: `
    :host {
      display: block;
      flex: 1;
      background: var(--lg-surface);
    }
    form {
      display: flex;
      flex-direction: column;
      gap: 12px;
      max-width: 960px;
      padding: var(--lg-pad);
    }
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(260px, 100%), 1fr));
      gap: 12px;
      &:empty {
        display: none;
      }
    }
    b {
      font-weight: 600;
    }
    p {
      padding: var(--lg-gap) 12px;
      border-radius: var(--lg-radius);
      margin: 0;
      background: var(--lg-sunken);
      line-height: 24px;
      overflow-wrap: anywhere;
      &.danger {
        background: var(--lg-red-tint);
        color: var(--lg-red);
      }
    }
    :host-context(.app-mobile) lg-button {
      display: flex;
      align-self: stretch;
    }
    lg-button {
      align-self: start;
    }
  `,
})
export class OwnerActionComponent implements OnInit {
  @Input({ required: true }) title: Message = '';
  /** A text that may hold markup of ours; its argument must not. */
  @Input({ required: true }) info: Message = '';
  @Input() infoArgument = '';
  @Input({ required: true }) button: Message = '';
  @Input({ required: true }) icon: IconName = 'save';
  @Input() tone: ButtonTone = 'default';
  @Input({ transform: booleanAttribute }) askPassword = true;
  @Input({ transform: booleanAttribute }) disabled = false;
  @Input({ required: true }) action!: (password: string) => HttpRequest<unknown>;
  @Input({ required: true }) success: Message = '';
  /** Tells what is chosen in the fields, so that it isn't left without a question. */
  @Input() chosen: () => string = () => '';

  protected password = '';
  protected loading = false;
  private readonly life = inject(DestroyRef);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  private readonly fields = inject(ValidationGroupDirective);
  private readonly sessionService = inject(SessionService);
  protected readonly businessName = this.sessionService.getCurrentBusinessUser().value!.business.name;

  private readonly tracker = new UnsavedChangesTracker();

  ngOnInit(): void {
    this.startAnew();
  }

  private startAnew(): void {
    this.tracker.resetSnapshot({ toJSON: this.chosen });
  }

  protected submit(): void {
    if (this.loading || this.disabled || !this.fields.validate().isValid) return;
    this.loading = true;
    this.action(this.password).subscribe({
      next: () => {
        this.loading = false;
        this.startAnew();
        this.messageBox.show({ text: this.success, onClose: () => this.done() });
      },
      error: () => (this.loading = false),
    });
  }

  protected back(): void {
    void this.router.navigateByUrl(PageUrl.Home);
  }

  /**
   * Forgets the business, for nothing that the session knew of it holds any more. Whoever works elsewhere by now stays
   * there.
   */
  private done(): void {
    if (this.life.destroyed) return this.sessionService.loadBusinessList();
    this.sessionService.setCurrentBusinessUser(null);
    this.sessionService.setBusinessList(null);
    this.sessionService.setFinancialYearList(null);
    this.back();
  }
}
