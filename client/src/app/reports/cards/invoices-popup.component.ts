/*
 * Lists the invoices of the lines it is given in a popup. For members each name is a button that
 * opens the invoice through `views`; for outsiders it is plain text, so nothing leads further. The
 * popup keeps no state of its own and leaves its closing to the host.
 */
import { booleanAttribute, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { InvoiceType } from '@common/enums';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { ItemsViewService } from '@shared/records/items-view.service';

/**
 * The types allow null, but the template reads both fields without a check, so the host must pass
 * lines that have an invoice and its type.
 */
export interface LineOfInvoice {
  invoice: Invoice | null;
  invoiceType: InvoiceType | null;
}

/** The invoices behind a row of sums. Each opens its view, but not to outsiders. */
@Component({
  selector: 'app-invoices-popup',
  imports: [ButtonComponent, LocalDigitsPipe, PopupComponent],
  template: `
    <lg-popup
      title="Invoices"
      closeOnOutsideClick
      maxHeight="90%"
      [width]="mobile ? '90%' : 400"
      (close)="close.emit()"
    >
      <div class="invoices">
        @for (line of lines; track $index) {
          @let name = line.invoice!.displayName(line.invoiceType!);
          @if (isPublic) {
            <b class="public-contact-card">{{ name | localDigits }}</b>
          } @else {
            <lg-button
              tone="blue"
              [text]="name | localDigits"
              (click)="views.showInvoice(line.invoice!.id, line.invoiceType!)"
            />
          }
        }
      </div>
    </lg-popup>
  `,
  styles: `
    .invoices {
      --lg-button-text: start;
      display: flex;
      flex-direction: column;
    }
    b {
      padding-block: 4px;
      font-weight: 600;
    }
  `,
})
export class InvoicesPopupComponent {
  @Input({ required: true }) lines: LineOfInvoice[] = [];
  /**
   * With the transform, the bare attribute `isPublic` in a template counts as true.
   */
  @Input({ transform: booleanAttribute }) isPublic = false;
  /**
   * The host has to remove the component when this fires.
   */
  @Output() readonly close = new EventEmitter<void>();

  protected readonly views = inject(ItemsViewService);
  /**
   * Read once at creation, so the width doesn't follow a later change.
   */
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
}
