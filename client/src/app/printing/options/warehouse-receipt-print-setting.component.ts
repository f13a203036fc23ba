/*
 * Supplies what is special to printing warehouse receipts: the options with their keys, the
 * request that is sent and the name of the file. The template hands the component itself to the
 * shared options view, and request() puts the chosen paper, flags and template together with the
 * ids of the receipts.
 */
import { Component, Input } from '@angular/core';
import { PrintFormType } from '@common/print/form-type';
import { PrintOptionsComponent } from './print-options.component';
import { idsOf, type Numbered, numbersOf, type PrintOptions, PrintPopup } from './print-popup';

@Component({
  selector: 'app-warehouse-receipt-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class WarehouseReceiptPrintSettingComponent extends PrintPopup<'showDateTime' | 'showInventory'> {
  @Input() isReceiving = true;
  @Input() receipts: readonly Numbered[] = [];

  protected describe(): PrintOptions {
    // Number() turns true into 1 and false into 0, so a receipt of incoming goods uses
    // Warehouse-Receipt-Paper-Size-1 and the other direction Warehouse-Receipt-Paper-Size-0. Both
    // directions therefore have their own template, paper and flags.
    const way = Number(this.isReceiving);
    return {
      template: { type: PrintFormType.WarehouseReceipt, key: `Warehouse-Receipt-Template-${way}` },
      paper: { key: `Warehouse-Receipt-Paper-Size-${way}` },
      flags: {
        showDateTime: { label: 'Show-Date-Time', key: `Warehouse-Receipt-Show-Date-Time-${way}` },
        showInventory: { label: 'Show-Available-Quantity', key: `Warehouse-Receipt-Show-Inventory-${way}` },
      },
    };
  }

  protected request() {
    return this.printService.warehouseReceipt(this.businessUser.business, this.financialYear, {
      idList: idsOf(this.receipts),
      paperSize: this.paperSize,
      showDateTime: this.flags.showDateTime,
      showInventory: this.flags.showInventory,
      templateId: this.template.reportFileId,
    });
  }

  protected fileName(): string {
    return numbersOf(this.receipts);
  }
}
