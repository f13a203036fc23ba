/*
 * Collects a warehouse, a receipt type and its counterpart, which is a second warehouse for a
 * transfer and an invoice for the other types, and emits the receipt that follows from them. A
 * transfer is put together here and emitted at once, while a receipt for an invoice is asked of
 * the server. The choices depend on each other in one direction: a new type clears the invoice,
 * and a changed invoice clears the wish to delete its old receipts. An invoice handed in through
 * `asked` goes through the same steps as one chosen by hand.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { InvoiceSelectComponent } from '@app/invoices/invoice-select.component';
import { undelivered } from '@app/invoices/list/invoice-tabs';
import { InvoiceStatus, type InvoiceType, WarehouseReceiptType } from '@common/enums';
import { Permission } from '@common/permission';
import { warehouseReceiptNames } from '@common/warehouse-receipt-types';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import type { Warehouse } from '@core/models/warehouse';
import { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { runRequest } from '@core/run-request';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { notifyError, notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { StartPanelComponent } from '../start-panel.component';
import { defaultWarehouse } from '../warehouse/default-warehouse';
import { WarehouseSelectComponent } from '../warehouse/warehouse-select.component';

const { Sales, Purchase, SalesReturn, PurchaseReturn, Wastage, Transfer } = WarehouseReceiptType;
/**
 * The order is that of the radio buttons. A type that isn't listed, such as an opening balance,
 * can't be started here.
 */
const offered = [Sales, Purchase, SalesReturn, PurchaseReturn, Wastage, Transfer];
/**
 * Puts the type into a throwaway receipt, so that the relation of receipt types to invoice types
 * is kept only in `findInvoiceType`.
 */
const invoiceTypeOf = (receiptType: WarehouseReceiptType) => new WarehouseReceipt({ receiptType }).findInvoiceType();

/** Asks for the warehouse and for what a new receipt serves, and makes it. Nothing is stored yet. */
@Component({
  selector: 'app-new-receipt-panel',
  imports: [
    CheckBoxComponent,
    InvoiceSelectComponent,
    LocalizeSelectBoxDirective,
    RadioGroupComponent,
    StartPanelComponent,
    WarehouseSelectComponent,
  ],
  template: `
    <app-start-panel title="Select-Warehouse-Receipt-Type" [loading]="loading" (ok)="create()" (back)="back.emit()">
      <app-warehouse-select
        required
        showNewButton
        label="Warehouse"
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [(value)]="warehouse"
        (dataLoaded)="selectDefaultWarehouse($event)"
      />
      <lg-radio-group
        required
        appLocalizeSelectBox
        label="Warehouse-Receipt-Type"
        valueExpr="id"
        displayExpr="text"
        [items]="radioItems"
        [value]="receiptType"
        (valueChange)="chooseType($event)"
      />
      @if (receiptType === transfer) {
        <app-warehouse-select
          required
          showNewButton
          label="Destination-Warehouse"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [filter]="warehouse && ['id', '<>', warehouse.id]"
          [(value)]="destinationWarehouse"
        />
      } @else if (receiptType) {
        <app-invoice-select
          required
          applyWarehousePolicy
          [label]="typeNames[receiptType]"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [invoiceType]="invoiceType"
          [filter]="openInvoices"
          [value]="invoice"
          (valueChange)="chooseInvoice($event)"
        />
        @if (mayDelete) {
          <lg-check-box label="Delete-Old-Receipts" [(value)]="deleteOldReceipts" />
        }
      }
    </app-start-panel>
  `,
  styles: ':host { display: contents; }',
})
export class NewReceiptPanelComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The warehouse that is proposed. */
  @Input() warehouse: Warehouse | null = null;
  /**
   * Taken up only if the invoice is approved; otherwise the panel opens without a type.
   */
  @Input() asked: { invoice: Invoice; type: InvoiceType } | null = null;
  @Output() readonly created = new EventEmitter<WarehouseReceipt>();
  @Output() readonly back = new EventEmitter<void>();

  protected receiptType: WarehouseReceiptType | null = null;
  /**
   * Unset until a type with an invoice is chosen. A change to a transfer leaves the former value
   * standing, which does no harm as neither the template nor `create` reads it then.
   */
  protected invoiceType!: InvoiceType;
  protected invoice: Invoice | null = null;
  protected destinationWarehouse: Warehouse | null = null;
  protected deleteOldReceipts = false;
  protected loading = false;
  /**
   * A template reaches only members of its class, so the constants of the module are repeated
   * here.
   */
  protected readonly transfer = Transfer;
  protected readonly typeNames = warehouseReceiptNames;
  protected radioItems: { id: WarehouseReceiptType; text: MessageKey }[] = [];
  protected readonly openInvoices = undelivered;
  private readonly service = inject(WarehouseReceiptService);

  ngOnInit(): void {
    // A transfer needs a second warehouse to go to, so it is offered only to those who have two.
    const isOffered = (type: WarehouseReceiptType) => type !== Transfer || this.businessUser.hasTwoOf('warehouse');
    this.radioItems = offered.filter(isOffered).map((id) => ({ id, text: warehouseReceiptNames[id] }));
    const { asked } = this;
    // Also leaves when nothing was asked: the status is then undefined, which differs from
    // `Approved`.
    if (asked?.invoice.status !== InvoiceStatus.Approved) return;
    // Goes the way back from the invoice type to the receipt type. It must come before the invoice
    // is set, because `chooseType` clears the invoice.
    this.chooseType(offered.find((type) => invoiceTypeOf(type) === asked.type)!);
    this.invoice = asked.invoice;
  }

  /**
   * Without this right the check box isn't shown, and `deleteOldReceipts` stays false.
   */
  protected get mayDelete(): boolean {
    return this.businessUser.hasPermission(Permission.WarehouseReceipt_Delete);
  }

  protected chooseType(receiptType: WarehouseReceiptType): void {
    this.receiptType = receiptType;
    // The cast is needed because `findInvoiceType` can also answer -1, for a receipt that has no
    // invoice type.
    if (receiptType !== Transfer) this.invoiceType = invoiceTypeOf(receiptType) as InvoiceType;
    this.chooseInvoice(null);
  }

  /** The receipts that were to go are those of the former invoice, if there was one. */
  protected chooseInvoice(invoice: Invoice | null): void {
    // Only a change from one invoice to another resets the choice. Whoever ticks the box first and
    // then picks the first invoice keeps the tick.
    if (this.invoice) this.deleteOldReceipts = false;
    this.invoice = invoice;
  }

  protected selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    // A warehouse that was proposed by the host or chosen before the list arrived is kept; the
    // default only fills a gap.
    this.warehouse ??= defaultWarehouse(this.businessUser, warehouses);
  }

  protected create(): void {
    const { financialYear: year, warehouse, destinationWarehouse, receiptType } = this;
    // Only a warning: the receipt is made nevertheless.
    if (year.closed) notifyWarning('Financial-Year-Closed2');
    if (receiptType === Transfer) {
      // The list of destinations leaves out the first warehouse, but that one can still be changed
      // after the destination was picked. So the two are compared once more.
      if (warehouse!.id === destinationWarehouse!.id) {
        return notifyError('DestinationWarehouse-Must-Be-Different-From-Warehouse', 6000);
      }
      // Needs no request, since no invoice determines the lines; they are entered in the editor.
      return this.created.emit(Object.assign(new WarehouseReceipt(), { receiptType, warehouse, destinationWarehouse }));
    }
    const { invoiceType, deleteOldReceipts } = this;
    // The id names the invoice, so the number stays null. The server's answer is a receipt for
    // this invoice and warehouse, which is passed on as it is.
    const asked = { warehouseId: warehouse!.id, invoiceId: this.invoice!.id, invoiceNumber: null, invoiceType };
    runRequest(
      this.service.create(this.businessUser.business, year, { ...asked, deleteOldReceipts }),
      (on) => (this.loading = on),
      (receipt) => this.created.emit(receipt),
    );
  }
}
