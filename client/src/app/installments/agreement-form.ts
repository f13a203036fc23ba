import { dueDate, InstallmentCalculator, interestShares, prepaidOf, usualRounding } from '@common/installments';
import { calendars } from '@common/localization/calendar';
import { sum } from '@common/money';
import type { Business } from '@core/models/business';
import { Installment, type InstallmentAgreement } from '@core/models/installment-agreement';

export enum AgreementKind {
  Invoices = 1,
  Loan,
}

/** An agreement while it is written: its sums and its schedule follow what is typed. */
export class AgreementForm {
  /** The rounding of the instalments. It isn't stored, but found again from their amount. */
  rounding: number;
  interestArray: number[] = [];
  /** By what the days were set last: another interest or way of payment leaves those that somebody has chosen. */
  private datedBy = '';

  constructor(
    readonly agreement: InstallmentAgreement,
    private readonly business: Business,
    public type: AgreementKind,
    /** Whether the terms may be changed. */
    readonly allowModify: boolean,
  ) {
    this.rounding = agreement.id ? InstallmentCalculator.findRounding(agreement) : usualRounding(business.currency);
    if (agreement.id) {
      this.interestArray = interestShares(agreement);
      this.datedBy = this.dating;
    } else this.calc();
  }

  /**
   * Follows a change of the invoices or the kind. Answers how many invoices were dropped for another contact or
   * currency.
   */
  invoicesChanged(): number {
    const { agreement, business } = this;
    const chosen = this.type === AgreementKind.Invoices ? (agreement.invoices ?? []) : [];
    const first = chosen.at(0);
    const invoices = chosen.filter((one) => one.currency === first!.currency && one.contact?.id === first!.contact?.id);
    agreement.invoices = invoices;
    agreement.currency = first?.currency ?? business.currency;
    const total = (amounts: number[]) => sum(amounts, business.getCurrencyPrecision(agreement.currency));
    agreement.invoiceAmount = total(invoices.map(({ totalAmount }) => totalAmount));
    agreement.prepayment = total(invoices.map(prepaidOf));
    if (this.type === AgreementKind.Invoices) {
      agreement.contact = first?.contact ?? null;
      agreement.loan = total([agreement.invoiceAmount, -agreement.prepayment]);
    }
    this.calc();
    return chosen.length - invoices.length;
  }

  /** Whether more was paid or brought back on a draft's invoices since it was saved, or they were changed. */
  get isOutdated(): boolean {
    const { invoices, currency, loan } = this.agreement;
    const owed = (invoices ?? []).flatMap((invoice) => [invoice.totalAmount, -prepaidOf(invoice)]);
    return this.allowModify && owed.length > 0 && sum(owed, this.business.getCurrencyPrecision(currency)) !== loan;
  }

  /** Follows a change of any term or the date. What was agreed stays as it is. */
  calc(): void {
    const { agreement } = this;
    if (!this.allowModify || !agreement.installmentCount) return;
    const schedule = InstallmentCalculator.calculate(agreement, this.rounding);
    const { installmentAmount, interest, total: totalAmount } = schedule;
    Object.assign(agreement, { installmentAmount, interest, totalAmount });
    this.interestArray = schedule.interestArray;
    const before = agreement.items ?? [];
    if (before.length !== agreement.installmentCount) {
      const first = before.at(0)?.date;
      const dayOf = (place: number) => before.at(place)?.date ?? (first && this.findDate(place, first));
      agreement.items = Array.from(
        { length: agreement.installmentCount },
        (_, place) => new Installment({ date: dayOf(place) }),
      );
    }
    const { date, paymentMethod } = agreement;
    agreement.items!.forEach((item, place) => {
      if (date && this.datedBy !== this.dating) item.date = this.findDate(place + 1, date);
      Object.assign(item, { number: place + 1, amount: schedule.amounts[place], paymentMethod });
    });
    this.datedBy = this.dating;
  }

  private get dating(): string {
    const { date, installmentPeriod } = this.agreement;
    return [date, installmentPeriod].join();
  }

  /** Moves the first day; the unpaid instalments follow it. */
  moveFirstDate(date: Date): void {
    this.agreement.items!.forEach((item, place) => item.paid || (item.date = this.findDate(place, date)));
  }

  copyToAll(field: 'checkBank' | 'checkBranch', value: string): void {
    if (value) for (const item of this.agreement.items!) if (!item.paid) item[field] = value;
  }

  private findDate(periods: number, base: Date): Date {
    return dueDate(calendars[this.business.calendar], base, periods, this.agreement.installmentPeriod);
  }
}
