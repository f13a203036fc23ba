/*
 * Fits the shared print popup to receipts and payments. The side and the type together decide
 * where the template and the paper size are kept, while the side alone decides which paper setting
 * and which call of the print service are used.
 */
import { Component, Input } from '@angular/core';
import { PrintOptionsComponent } from '@app/printing/options/print-options.component';
import { idsOf, type Numbered, numbersOf, type PrintOptions, PrintPopup } from '@app/printing/options/print-popup';
import { ReceiptKind, ReceiptType } from '@common/enums';
import { PrintFormType } from '@common/print/form-type';

/** Prints receipts or payments on their forms. Each type keeps its own choices. */
@Component({
  selector: 'app-receipt-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class ReceiptPrintSettingComponent extends PrintPopup {
  @Input() receipts: readonly Numbered[] = [];
  @Input() receiptType = ReceiptKind.Receipt;
  @Input() receiptType2 = ReceiptType.Receive;

  protected describe(): PrintOptions {
    // Both parts are needed: receipts and payments each have records of type Unknown, and with the
    // type alone the two would share one template and one paper size.
    const key = `${this.receiptType}-${this.receiptType2}`;
    return {
      template: { type: PrintFormType.Receipt, key: `Receipt-Template-${key}`, designersOnly: true },
      paper: {
        key: `Receipt-Paper-Size-${key}`,
        setting: this.receiptType === ReceiptKind.Payment ? 'paymentPaperSize' : 'receiptPaperSize',
      },
    };
  }

  protected request() {
    // The method is picked by name but still called on the service itself, so its own this stays
    // intact.
    return this.printService[this.receiptType === ReceiptKind.Payment ? 'payment2' : 'receipt2'](
      this.businessUser.business,
      this.financialYear,
      { idList: idsOf(this.receipts), paperSize: this.paperSize, templateId: this.template.reportFileId },
    );
  }

  protected fileName(): string {
    return numbersOf(this.receipts);
  }
}
