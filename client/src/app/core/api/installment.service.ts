import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { InstallmentAgreement, InstallmentReportRow } from '../models/installment-agreement';
import { toList } from './answers';
import { RecordApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class InstallmentService extends RecordApi<InstallmentAgreement> {
  protected readonly area = 'installment/';
  protected readonly model = InstallmentAgreement;

  override save(business: Business, year: FinancialYear, agreement: InstallmentAgreement) {
    return super.save(business, year, agreement.toIdObject());
  }

  /** Whether it was made in this year, and the year is open. */
  allowModify(business: Business, year: FinancialYear, id: number): HttpRequest<boolean> {
    return this.read(business, year, `allowModify/${id}`);
  }

  publicUrl(business: Business, year: FinancialYear, agreementId: number): HttpRequest<{ url: string; key: string }> {
    return this.send(business, year, 'getPublicUrl', { agreementId });
  }

  sendPublicLink(
    business: Business,
    year: FinancialYear,
    email: string,
    contact: string,
    subject: string,
    link: string,
  ) {
    return this.send(business, year, 'sendPublicUrlViaEmail', { email, contact, subject, link });
  }

  setInProgress(business: Business, year: FinancialYear, id: number) {
    return this.send(business, year, 'setInProgress', { id });
  }

  setDraft(business: Business, year: FinancialYear, id: number) {
    return this.send(business, year, 'setDraft', { id });
  }

  /** `receiptId` is 0 without a receipt. Taking a payment back deletes its receipt. */
  changeInstallmentStatus(
    business: Business,
    year: FinancialYear,
    agreementId: number,
    installmentId: number,
    receiptId: number,
    paid: boolean,
    payDate: Date,
  ) {
    const body = { agreementId, installmentId, receiptId, paid, payDate };
    return this.send(business, year, 'changeInstallmentStatus', body);
  }

  updateInstallmentNote(
    business: Business,
    year: FinancialYear,
    agreementId: number,
    installmentId: number,
    note: string,
  ) {
    return this.send(business, year, 'updateInstallmentNote', { agreementId, installmentId, note });
  }

  settle(business: Business, year: FinancialYear, agreementId: number, amount: number, date: Date) {
    return this.send(business, year, 'settle', { agreementId, amount, date });
  }

  cancel(business: Business, year: FinancialYear, agreementId: number, date: Date) {
    return this.send(business, year, 'cancel', { agreementId, date });
  }

  /** The instalments that are due in a period. */
  getInstallmentReport(business: Business, year: FinancialYear, start: Date, end: Date) {
    return this.send(business, year, 'getInstallmentReport', { start, end }).pipe(toList(InstallmentReportRow));
  }
}
