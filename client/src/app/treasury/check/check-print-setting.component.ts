/*
 * Supplies the parts of the print popup that are particular to one cheque: which templates to
 * offer, what to request and how to name the file. The options component in the template receives
 * this very instance and works on it.
 */
import { Component, Input } from '@angular/core';
import { PrintOptionsComponent } from '@app/printing/options/print-options.component';
import { PrintPopup } from '@app/printing/options/print-popup';
import { PrintFormType } from '@common/print/form-type';
import type { Check } from '@core/models/check';

/** Prints a stored cheque by a designed template, for the forms of banks differ. */
@Component({
  selector: 'app-check-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class CheckPrintSettingComponent extends PrintPopup {
  @Input({ required: true }) check!: Check;

  protected describe() {
    return { template: { type: PrintFormType.Check, key: 'Check-Template', designersOnly: true } };
  }

  /**
   * Reads template.reportFileId, so a template has to be set before this is called. The service
   * takes a list of ids, here always of one.
   */
  protected request() {
    const { businessUser, financialYear, template, check } = this;
    const asked = { templateId: template.reportFileId, idList: [check.id], labels: false };
    return this.printService.template(businessUser.business, financialYear, asked);
  }

  /**
   * Cheque number 1042 gives "check-1042".
   */
  protected fileName(): string {
    return `check-${this.check.number}`;
  }
}
