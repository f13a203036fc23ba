/*
 * Gives `RecordApi` the path and model of installment agreements and adds the calls that only they
 * have. The added calls are fields made by the inherited `call`, which is there in time because
 * the fields of a base class are set before those of its subclass.
 */
import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { InstallmentAgreement, InstallmentReportRow } from '../models/installment-agreement';
import { toList } from './answers';
import { RecordApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class InstallmentService extends RecordApi<InstallmentAgreement> {
  /**
   * For the same reason `area` and `model` aren't set yet while the base constructor runs, so it
   * can't read them.
   */
  protected readonly area = 'installment/';
  protected readonly model = InstallmentAgreement;

  /**
   * Sends the reduced form that `toIdObject` makes in place of the model; the rest is left to the
   * inherited `save`.
   */
  override save(business: Business, year: FinancialYear, agreement: InstallmentAgreement) {
    return super.save(business, year, agreement.toIdObject());
  }

  /** Whether the agreement was made in this year, and the year is open. */
  allowModify(business: Business, year: FinancialYear, id: number): HttpRequest<boolean> {
    return this.read(business, year, `allowModify/${id}`);
  }

  readonly setDraft = this.call('installment/setDraft');
  readonly setInProgress = this.call('installment/setInProgress');
  readonly cancel = this.call('installment/cancel');
  readonly settle = this.call('installment/settle');
  readonly changeInstallmentStatus = this.call('installment/changeInstallmentStatus');
  readonly updateInstallmentNote = this.call('installment/updateInstallmentNote');
  readonly publicUrl = this.call('installment/getPublicUrl');
  readonly sendPublicLink = this.call('installment/sendPublicUrlViaEmail');
  /**
   * Unlike the calls above, this one gives rows of a report, each made into a model of its own.
   */
  readonly getInstallmentReport = this.call('installment/getInstallmentReport', toList(InstallmentReportRow));
}
