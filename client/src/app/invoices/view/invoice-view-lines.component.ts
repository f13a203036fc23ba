import { Component, inject, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { FactComponent } from '@shared/records/fact.component';
import { SerialNumberPopupFragmentComponent } from '../entry/serial-number-popup-fragment.component';
import { InvoiceItemListViewComponent } from '../lines/invoice-item-list-view.component';
import type { InvoiceItemRow } from '../lines/invoice-item-row';

/** The lines of an invoice that is read: a table, on phones a list whose rows open to all their figures. */
@Component({
  selector: 'app-invoice-view-lines',
  imports: [
    ButtonComponent,
    FactComponent,
    InvoiceItemListViewComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    PopupComponent,
    RouterLink,
    SerialNumberPopupFragmentComponent,
    TranslatePipe,
  ],
  templateUrl: './invoice-view-lines.component.html',
  styleUrl: './invoice-view-lines.component.scss',
})
export class InvoiceViewLinesComponent {
  @Input({ required: true }) items: InvoiceItemRow[] = [];
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) currency = '';
  /** Whether the invoice has discounts and taxes; wastage has neither. */
  @Input() traded = true;
  /** The address before a product's id; without one the names are no links. */
  @Input() productCard = '';

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly quantityFormat = '#,##0.####';
  /** The line whose figures are shown; the next member is the one whose serial numbers are. */
  protected opened: InvoiceItemRow | null = null;
  protected withSerials: InvoiceItemRow | null = null;

  /** Whether any line has what the column of descriptions shows; the names need its room. */
  protected get described(): boolean {
    return this.items.some(({ description, serialNumbers }) => description || serialNumbers.length);
  }
}
