/*
 * Holds at most one set of open details and one list of incomplete items for the template. The
 * public show methods take an invoice and fill the details, the address at once and the other two
 * after a server answer. From there the user can go on to a single receipt or to the items still
 * incomplete, and both steps close the details first. The loading state belongs to the parent and
 * is only reported to it.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { WarehouseReceiptStatus } from '@common/enums';
import { provinceName } from '@common/provinces';
import { taxStatusTexts } from '@common/tax-invoice';
import { TaxCollectService } from '@core/api/tax-collect.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { LocalDatePipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import type { TaxInvoice } from '@core/models/tax-invoice';
import type { IncompleteReceiptItem, WarehouseReceipt } from '@core/models/warehouse-receipt';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { StatusMarkComponent } from '@shared/status-mark.component';

/** The details that are open. There is one popover at a time, at the "…" of its invoice. */
interface Details {
  /**
   * A CSS selector for the button that the popover points at. The cells must give their buttons
   * the matching ids: for invoice 7 these are more-btn-address-7, more-btn-w-7 and more-btn-7.
   */
  target: string;
  invoice: Invoice;
  /**
   * Each show method sets exactly one of these three optional fields and builds a new object, so
   * nothing of the previous details stays behind.
   */
  address?: [label: Message, value: string][];
  warehouseReceipts?: WarehouseReceipt[];
  taxInvoices?: TaxInvoice[];
}

/**
 * Shows the details behind the "…" in the cells of an invoice: the contact's address, the warehouse receipts, the tax
 * records.
 */
@Component({
  selector: 'app-row-details',
  imports: [
    ButtonComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    PopoverComponent,
    PopupComponent,
    StatusMarkComponent,
    TranslatePipe,
  ],
  templateUrl: './row-details.component.html',
  styles: `
    dl {
      display: grid;
      grid-template-columns: auto 1fr;
      gap: 2px 16px;
      max-width: 360px;
      margin: 0;
      padding: var(--lg-gap);
    }
    dl + dl {
      border-top: 1px solid var(--lg-line);
    }
    dt,
    th {
      color: var(--lg-ink-2);
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
    table {
      width: 100%;
      border-spacing: 0;
    }
    th,
    td {
      padding: 4px var(--lg-cell);
      border-bottom: 1px solid var(--lg-line);
    }
    th {
      font-size: var(--lg-small);
      font-weight: 600;
    }
    th:not(.lg-num) {
      text-align: start;
    }
    .difference {
      color: var(--lg-red);
      font-weight: 600;
    }
    table + lg-button {
      margin-top: var(--lg-gap);
    }
  `,
})
export class RowDetailsComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() loading = false;
  /**
   * Together with the input `loading` this allows a two-way binding. The component never changes
   * `loading` itself, so a parent that ignores the event sees no change.
   */
  @Output() readonly loadingChange = new EventEmitter<boolean>();

  protected details: Details | null = null;
  protected incompleteItems: IncompleteReceiptItem[] | null = null;
  protected readonly incomplete = WarehouseReceiptStatus.Incomplete;
  private readonly warehouseReceiptService = inject(WarehouseReceiptService);
  protected readonly taxStatusTexts = taxStatusTexts;
  private readonly taxCollectService = inject(TaxCollectService);
  private readonly views = inject(ItemsViewService);

  /**
   * Call this only for an invoice that has a contact: the `!` merely silences the compiler, and
   * addressOf reads the contact's fields straight away.
   */
  showAddress(invoice: Invoice): void {
    this.details = { target: `#more-btn-address-${invoice.id}`, invoice, address: addressOf(invoice.contact!) };
  }

  /**
   * The popover changes only when the answer arrives. After a failure the details stay as they
   * were, and the empty handler keeps the rejected promise from surfacing as an unhandled error.
   */
  showWarehouseReceipts(invoice: Invoice): void {
    this.warehouseReceiptService
      .list(this.business, this.financialYear, { filter: ['invoice.id', '=', invoice.id] })
      .then(
        ({ data }) => (this.details = { target: `#more-btn-w-${invoice.id}`, invoice, warehouseReceipts: data }),
        () => {}, // The user has been told of the failure.
      );
  }

  /**
   * Works like showWarehouseReceipts, but the service returns an observable here instead of a
   * promise.
   */
  showTaxCollect(invoice: Invoice): void {
    this.taxCollectService
      .getByInvoiceId(this.business, this.financialYear, invoice.id)
      .subscribe((taxInvoices) => (this.details = { target: `#more-btn-${invoice.id}`, invoice, taxInvoices }));
  }

  /**
   * Clears the details before the receipt's own view opens, so the popover does not stay behind
   * it.
   */
  protected showWarehouseReceipt({ id }: WarehouseReceipt): void {
    this.details = null;
    this.views.showWarehouseReceipt(id);
  }

  /**
   * The details stay open while the request runs, and the parent learns of its start and end
   * through loadingChange.
   */
  protected showIncompleteItems({ id }: Invoice): void {
    runRequest(
      this.warehouseReceiptService.getIncompleteItems(this.business, this.financialYear, { invoiceId: id }),
      (on) => this.loadingChange.emit(on),
      (items) => {
        // Both fields change in the same callback, so the popover gives way to the items in one
        // step.
        this.details = null;
        this.incompleteItems = items;
      },
    );
  }
}

/**
 * Pairs each label with its value in the order of display. The state is stored as something that
 * provinceName has to turn into text first.
 */
function addressOf(contact: Contact): [Message, string][] {
  const lines: [Message, string][] = [
    ['Country', contact.country],
    ['State', provinceName(contact.state)],
    ['City', contact.city],
    ['Address', contact.address],
    ['Postal-Code', contact.postalCode],
    ['Phone', contact.getPhones()],
    ['Fax', contact.fax],
    ['Mobile', contact.mobile],
  ];
  // Drops lines without a value, so a contact with only a city and a mobile number yields two
  // lines, and one with nothing filled in yields an empty list.
  return lines.filter(([, value]) => value);
}
