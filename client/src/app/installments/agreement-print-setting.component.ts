/*
 * Lets the user choose template, paper size and flags for printing agreements, and turns the
 * choice into a print request. The base class holds the choices and the template hands this object
 * to the shared options component, so the methods here only supply the parts peculiar to
 * agreements.
 */
import { Component, Input } from '@angular/core';
import { PrintOptionsComponent } from '@app/printing/options/print-options.component';
import { idsOf, type Numbered, numbersOf, type PrintOptions, PrintPopup } from '@app/printing/options/print-popup';
import { PrintFormType } from '@common/print/form-type';

@Component({
  selector: 'app-installment-agreement-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class InstallmentAgreementPrintSettingComponent extends PrintPopup<'showDateTime'> {
  @Input() agreements: readonly Numbered[] = [];
  @Input() type = 1;

  /**
   * The flag's name must match the type argument of the base class, since request() reads it back
   * from the flags under that name.
   */
  protected describe(): PrintOptions {
    return {
      template: { type: PrintFormType.InstallmentAgreement, key: 'Agreement-Template', designersOnly: true },
      paper: { key: 'Agreement-Paper-Size' },
      flags: { showDateTime: { label: 'Show-Date-Time', key: 'Agreement-Show-Date-Time' } },
    };
  }

  protected request() {
    return this.printService.installmentAgreement(this.businessUser.business, this.financialYear, {
      idList: idsOf(this.agreements),
      paperSize: this.paperSize,
      showDateTime: this.flags.showDateTime,
      templateId: this.template.reportFileId,
      agreementType: this.type,
    });
  }

  protected fileName(): string {
    return numbersOf(this.agreements);
  }
}
