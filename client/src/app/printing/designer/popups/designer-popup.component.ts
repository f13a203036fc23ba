/*
 * Puts projected content into a popup with a header and decides when OK counts. A click on OK runs
 * the validation group of this popup, and `ok` is emitted only if the result is valid. The back
 * button and the popup's own closing both emit `close` without validating.
 */
import { booleanAttribute, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { PopupComponent } from '@kit/layers/popup.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';

/** The frame of the designer's popups: OK is told only when what stands inside is valid. */
@Component({
  selector: 'app-designer-popup',
  imports: [AppHeaderComponent, PopupComponent],
  hostDirectives: [ValidationGroupDirective],
  host: { '[attr.title]': 'null' },
  template: `
    <lg-popup [width]="width" maxWidth="95%" (close)="close.emit()">
      <app-app-header
        [title]="title"
        [applyTitle]="false"
        [showOK]="showOK"
        [loading]="loading"
        (okClick)="confirm()"
        (backClick)="close.emit()"
      />
      <div class="content"><ng-content /></div>
    </lg-popup>
  `,
  styles: `
    .content {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 12px;
      padding: var(--lg-pad);
    }
  `,
})
export class DesignerPopupComponent {
  @Input() title: Message = 'Settings';
  @Input() width = 400;
  @Input({ transform: booleanAttribute }) showOK = true;
  @Input() loading = false;
  @Output() readonly ok = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();
  /**
   * `hostDirectives` puts the directive on this component's own element, so each popup gets a
   * group of its own.
   */
  private readonly group = inject(ValidationGroupDirective);

  confirm(): void {
    // An accepted OK doesn't close anything here: whoever listens to `ok` has to do that, and may
    // keep the popup open.
    if (this.group.validate().isValid) this.ok.emit();
  }
}
