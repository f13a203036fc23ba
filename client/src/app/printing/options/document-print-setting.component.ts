/*
 * Supplies what the shared print popup needs for journal documents: its options, its request and
 * its file name. The base class calls `describe` when inputs change and restores the remembered
 * choices, and on printing it stores them before it calls `request`.
 */
import { Component, Input } from '@angular/core';
import { PrintFormType } from '@common/print/form-type';
import { PrintOptionsComponent } from './print-options.component';
import { idsOf, type Numbered, numbersOf, type PrintOptions, PrintPopup } from './print-popup';

/** Asks how to print journal documents and aggregated ones, which share their choices. */
@Component({
  selector: 'app-document-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class DocumentPrintSettingComponent extends PrintPopup<'showDateTime'> {
  /**
   * Only picks the method of the print service. Both methods get the same body, and the choices
   * are remembered under the same keys.
   */
  @Input() aggregate = false;
  @Input() documents: readonly Numbered[] = [];

  protected describe(): PrintOptions {
    return {
      template: { type: PrintFormType.Document, key: 'Document-Template' },
      paper: { key: 'Document-Paper-Size', setting: 'documentPaperSize' },
      flags: { showDateTime: { label: 'Show-Date-Time', key: 'Document-Show-Date-Time' } },
    };
  }

  protected request() {
    return this.printService[this.aggregate ? 'documentAggregation' : 'document'](
      this.businessUser.business,
      this.financialYear,
      {
        idList: idsOf(this.documents),
        paperSize: this.paperSize,
        showDateTime: this.flags.showDateTime,
        templateId: this.template.reportFileId,
      },
    );
  }

  /**
   * The numbers are joined, so documents 12 and 15 give "12, 15"; a null number leaves its place
   * empty.
   */
  protected fileName(): string {
    return numbersOf(this.documents);
  }
}
