import { InstallmentAgreementStatus, InstallmentPaymentMethod, InstallmentStatus } from './enums';
import type { Calendar } from './localization/calendar';
import { currencyPrecision } from './localization/currency-precision';
import { round, spread, sum } from './money';

/** The terms from which a schedule of instalments follows. */
export interface Terms {
  /** 1: an annuity; any other: flat interest on the whole loan. */
  formula: number;
  loan: number;
  /** Percent in a year of 360 days. */
  annualInterestRate: number;
  installmentCount: number;
  /** The days between two instalments. */
  installmentPeriod: number;
  currency: string;
}

export interface Schedule {
  installmentAmount: number;
  /**
   * The amount of each instalment. They are all the same, except that an interest-free loan ends with what is left of
   * it.
   */
  amounts: number[];
  interest: number;
  total: number;
  /** The interest within each instalment, the first one first. */
  interestArray: number[];
}

/** The powers of ten to which an instalment may be raised; -1 leaves it. */
export const roundings = [-1, 0, 1, 2, 3, 4, 5];

/** The rounding that is proposed. Hundreds are small change only in currencies that have no smaller parts. */
export const usualRounding = (currency: string) => (currencyPrecision(currency) === 0 ? 2 : -1);

/** The terms of a stored agreement, with its instalment and its interest. */
type Agreed = Terms & Pick<Schedule, 'installmentAmount' | 'interest'>;

export class InstallmentCalculator {
  static calculate(terms: Terms, rounding: number): Schedule {
    const { formula, loan, installmentCount: count } = terms;
    const precision = currencyPrecision(terms.currency);
    const rate = rateOf(terms);
    const annuity = (loan * rate) / (1 - (1 + rate) ** -count);
    const exact = rate === 0 ? loan / count : formula === 1 ? annuity : (loan * rate * count + loan) / count;
    let amount = round(exact, precision);
    if (rounding >= 0) amount = Math.ceil(amount / 10 ** rounding) * 10 ** rounding;
    // The instalments together must not be less than the loan.
    if (round(amount * count, precision) < loan) amount = round(amount + 10 ** -precision, precision);
    if (rate === 0) return withoutInterest(terms, amount);
    const total = round(amount * count, precision);
    const interest = sum([total, -loan], precision);
    const interestArray = sharesOf(terms, amount, interest);
    return { installmentAmount: amount, amounts: Array<number>(count).fill(amount), interest, total, interestArray };
  }

  /** The rounding with which a stored agreement was made. */
  static findRounding(agreement: Terms & Pick<Schedule, 'installmentAmount'>): number {
    const fits = (rounding: number) =>
      this.calculate(agreement, rounding).installmentAmount === agreement.installmentAmount;
    return roundings.find(fits) ?? -1;
  }

  /** The schedule of an agreement that was worked out before. */
  static recalculate(agreement: Terms & Pick<Schedule, 'installmentAmount'>): Schedule {
    return this.calculate(agreement, this.findRounding(agreement));
  }
}

/** The last instalment is smaller by what the others were rounded up. */
function withoutInterest({ loan, installmentCount: count, currency }: Terms, amount: number): Schedule {
  const precision = currencyPrecision(currency);
  const equal = Array<number>(count).fill(amount);
  const last = sum([loan, -amount * (count - 1)], precision);
  const amounts = last > 0 ? [...equal.slice(1), last] : spread(loan, equal, precision);
  return { installmentAmount: amounts[0], amounts, interest: 0, total: loan, interestArray: equal.fill(0) };
}

/** The interest within each instalment of a stored agreement. */
export const interestShares = (agreement: Agreed) =>
  sharesOf(agreement, agreement.installmentAmount, agreement.interest);

const rateOf = ({ annualInterestRate, installmentPeriod }: Terms) =>
  (annualInterestRate / 100 / 360) * installmentPeriod;

function sharesOf(terms: Terms, amount: number, interest: number): number[] {
  const { formula, loan, installmentCount: count } = terms;
  const precision = currencyPrecision(terms.currency);
  const rate = rateOf(terms);
  const plain = Array.from({ length: count }, (_, place) =>
    round(formula === 1 && rate ? amount + (1 + rate) ** place * (loan * rate - amount) : loan * rate, precision),
  );
  const gap = (interest - sum(plain, precision)) / count;
  const shares = plain.map((share) => round(share + gap, precision));
  shares[count - 1] = sum([interest, -sum(shares.slice(0, -1), precision)], precision);
  for (let place = count - 1; place > 0; place--) {
    if (shares[place] >= 0) continue;
    shares[place - 1] = sum([shares[place - 1], shares[place]], precision);
    shares[place] = 0;
  }
  // At very high rates the powers outgrow what a number can hold.
  const addsUp = shares[0] >= 0 && sum(shares, precision) === interest;
  return addsUp ? shares : spread(interest, Array<number>(count).fill(1), precision);
}

/**
 * The day that lies so many periods after another. Periods of whole months keep the day of the month, or take the last
 * day of a shorter one.
 */
export function dueDate(calendar: Calendar, from: Date, periods: number, periodDays: number): Date {
  const { year, month, day } = calendar.read(from);
  if (periodDays % 30 !== 0) return calendar.date(year, month, day + periods * periodDays);
  const target = month + (periods * periodDays) / 30;
  return calendar.date(year, target, Math.min(day, calendar.read(calendar.date(year, target + 1, 0)).day));
}

/**
 * The state of an instalment. The days are all dates or all texts. Only what is expected can be overdue; it is settled
 * where returned goods, or money beyond another one, leave nothing to ask for.
 */
export function installmentStatus<Day extends Date | string>(
  {
    paid,
    asked,
    expected,
    agreementStatus,
    date,
    payDate,
  }: {
    paid: boolean;
    asked: number;
    expected: boolean;
    agreementStatus: InstallmentAgreementStatus;
    date: Day | null;
    payDate: Day | null;
  },
  today: Day,
): InstallmentStatus {
  if (paid) return payDate && date && payDate > date ? InstallmentStatus.DelayedPaid : InstallmentStatus.Paid;
  if (agreementStatus === InstallmentAgreementStatus.Settled) return InstallmentStatus.Settled;
  if (expected && asked <= 0) return InstallmentStatus.Settled;
  return expected && date && today > date ? InstallmentStatus.Overdue : InstallmentStatus.Unpaid;
}

/** An instalment with the interest that the end of its agreement has waived, and what has come for it. */
interface Owed {
  amount: number;
  waived: number;
  received: number;
  /** What was marked as received by hand, where `received` doesn't hold it already. */
  marked?: number;
}

/** What is still to be received for an instalment; below zero for money that came beyond it. */
export const restOf = ({ amount, waived, received, marked = 0 }: Owed): number =>
  sum([amount, -waived, -received, -marked], 4);

/**
 * The interest within each instalment that nobody owes when an agreement ends on a day: that of the unpaid ones which
 * are due later.
 */
export const unearnedInterest = <Day extends Date | string>(
  agreement: Agreed,
  items: readonly { paid: boolean; date: Day | null }[],
  day: Day,
): number[] =>
  interestShares(agreement).map((share, place) => {
    const item = items.at(place);
    return item && !item.paid && item.date! > day ? share : 0;
  });

/** Whether an agreement was settled by the command, and not by its last payment. */
export const isSettledEarly = ({ status, endedIn }: { status: InstallmentAgreementStatus; endedIn: number }): boolean =>
  status === InstallmentAgreementStatus.Settled && endedIn > 0;

/** An agreement with what its instalments of a period say of the contact's punctuality. */
export interface AgreementLine<Agreement> {
  agreement: Agreement;
  overdueCount: number;
  overdueAmount: number;
  delayedCount: number;
  delayedAmount: number;
}

/** One line for each agreement, where its first instalment stands. */
export function agreementLines<Agreement extends { id: number; currency: string }>(
  rows: readonly { agreement: Agreement; installment: { status: InstallmentStatus; asked: number } }[],
): AgreementLine<Agreement>[] {
  const lines = new Map<number, AgreementLine<Agreement>>();
  for (const { agreement, installment } of rows) {
    const nothing = { overdueCount: 0, overdueAmount: 0, delayedCount: 0, delayedAmount: 0 };
    const line = lines.get(agreement.id) ?? { agreement, ...nothing };
    lines.set(agreement.id, line);
    const { status, asked } = installment;
    if (status !== InstallmentStatus.Overdue && status !== InstallmentStatus.DelayedPaid) continue;
    const kind = status === InstallmentStatus.Overdue ? 'overdue' : 'delayed';
    line[`${kind}Count`]++;
    line[`${kind}Amount`] = sum([line[`${kind}Amount`], asked], currencyPrecision(agreement.currency));
  }
  return [...lines.values()];
}

/**
 * What an agreement over an invoice doesn't ask for: what was paid, and what its contact has to get back for returned
 * goods, which is the difference between `remaining` and `toPay`.
 */
export const prepaidOf = (invoice: { paidAmount: number; remaining: number; toPay: number }): number =>
  sum([invoice.paidAmount, invoice.remaining, -invoice.toPay], 4);

/** The project of an agreement's invoices, to which the money of its instalments belongs; null where they have several. */
export function projectOf<Project extends { id: number }>(
  invoices: readonly { project: Project | null }[],
): Project | null {
  const [first, ...others] = invoices.map(({ project }) => project);
  return others.every((one) => one?.id === first?.id) ? (first ?? null) : null;
}

export const agreementStatusTexts: Record<InstallmentAgreementStatus, MessageKey> = {
  [InstallmentAgreementStatus.Draft]: 'Draft',
  [InstallmentAgreementStatus.InProgress]: 'In-Progress',
  [InstallmentAgreementStatus.Canceled]: 'Canceled',
  [InstallmentAgreementStatus.Settled]: 'Settled',
};

export const installmentStatusTexts: Record<InstallmentStatus, MessageKey> = {
  [InstallmentStatus.Unpaid]: 'Unpaid',
  [InstallmentStatus.Paid]: 'Paid',
  [InstallmentStatus.DelayedPaid]: 'DelayedPaid',
  [InstallmentStatus.Overdue]: 'Overdue',
  [InstallmentStatus.Settled]: 'Settled',
};

export const paymentMethodTexts: Record<InstallmentPaymentMethod, MessageKey> = {
  [InstallmentPaymentMethod.Check]: 'Bank-Check',
  [InstallmentPaymentMethod.Online]: 'Online-Payment',
  [InstallmentPaymentMethod.Other]: 'Other',
};

export const agreementTitle = ({ invoiceAmount }: { invoiceAmount: number }) =>
  invoiceAmount === 0 ? 'Loan-Agreement' : 'Installment-Agreement';
export const formulaText = (formula: number) => (formula === 1 ? 'Formula-1' : 'Formula-2');
