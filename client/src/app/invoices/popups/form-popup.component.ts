import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';

/** A small window with a field or two and OK. Content marked `lgEnd` stands beside OK. */
@Component({
  selector: 'app-form-popup',
  imports: [ButtonComponent, PopupComponent, TypedPopupDirective],
  // The group lies on the host, where the fields inside find it.
  hostDirectives: [ValidationGroupDirective],
  host: { '[attr.title]': 'null' },
  template: `
    <lg-popup
      maxWidth="95%"
      [title]="title"
      [width]="width"
      [closeOnOutsideClick]="!mobile"
      [appTypedWork]="work"
      (leave)="close.emit()"
    >
      <form novalidate (submit)="submit($event)">
        <ng-content />
        <div class="answers">
          <ng-content select="[lgEnd]" />
          <lg-button submit look="filled" tone="success" text="OK" [disabled]="loading" />
        </div>
      </form>
    </lg-popup>
  `,
  styles: `
    form {
      display: flex;
      flex-direction: column;
      gap: var(--lg-gap);
    }
    .answers {
      display: flex;
      justify-content: space-around;
      margin-top: var(--lg-gap);
    }
    lg-button {
      width: 100px;
    }
  `,
})
export class FormPopupComponent {
  @Input({ required: true }) title!: Message;
  @Input() width = 300;
  @Input() loading = false;
  /** The object that the fields edit in place, where they have more than a word or two to lose. */
  @Input() work: unknown;
  /** Tells that OK was pressed and all fields are right. */
  @Output() readonly ok = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly group = inject(ValidationGroupDirective);

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    if (!this.loading && this.group.validate().isValid) this.ok.emit();
  }
}
