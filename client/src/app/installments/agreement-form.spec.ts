/*
 * Checks how the form calculates and dates a schedule, and which states and commands an agreement
 * offers. Most tests start from `loan()`, which builds a new agreement at each call, so they can
 * change it freely. The last tests build bare models instead and look only at flags.
 */
import { CheckStatus, InstallmentAgreementStatus, InstallmentPaymentMethod } from '@common/enums';
import { Permission } from '@common/permission';
import { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import { Installment, InstallmentAgreement } from '@core/models/installment-agreement';
import { Invoice } from '@core/models/invoice';
import { expect, it } from 'vitest';
import { allowedCommands, findStatuses } from './agreement-commands';
import { agreementRights } from './agreement-config';
import { AgreementForm, AgreementKind } from './agreement-form';

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;
const business = new Business({ currency: 'IRR', calendar: 'Gregorian' });
/**
 * `getMonth` counts from 0, so 1 is February.
 */
const months = ({ items }: InstallmentAgreement) => items!.map(({ date }) => date!.getMonth());

/** A loan that is paid from 15 January on by three times 1300, of which 300 are interest. */
function loan(): AgreementForm {
  // 120 percent a year is 10 percent a month, or 300 on 3000. With a third of the loan, 1000, that
  // makes 1300.
  const terms = { loan: 3000, formula: 2, annualInterestRate: 120, installmentCount: 3, currency: 'IRR' };
  const agreement = Object.assign(new InstallmentAgreement(), terms, { date: new Date(2026, 0, 15) });
  return new AgreementForm(agreement, business, AgreementKind.Loan, true);
}

it('lends what the invoices of the first one’s contact still owe', () => {
  const form = Object.assign(loan(), { type: AgreementKind.Invoices });
  const sale = (id: number, totalAmount: number, paidAmount: number) =>
    new Invoice({ contact: { id }, currency: 'IRR', totalAmount, paidAmount });
  form.agreement.invoices = [sale(1, 5000, 1000), sale(2, 70, 0), sale(1, 3000, 0)];
  // The second invoice has another contact and is dropped, hence 1. The others come to 5000 + 3000
  // = 8000, of which 1000 is paid, so 7000 is lent.
  expect(form.invoicesChanged()).toBe(1);
  expect(form.agreement).toMatchObject({ invoiceAmount: 8000, prepayment: 1000, loan: 7000, contact: { id: 1 } });
  // Now 8000 - 1001 = 6999 is owed, which no longer equals the stored loan of 7000.
  form.agreement.invoices[1].paidAmount = 1;
  expect(form.isOutdated).toBe(true);
  form.moveFirstDate(new Date(2026, 6, 1));
  form.agreement.items![2].date = new Date(2026, 10, 1);
  // Neither the date nor the period has changed, so the new sums leave the days alone, even the
  // third, which was set by hand.
  form.invoicesChanged();
  expect([form.agreement.loan, months(form.agreement)]).toEqual([6999, [6, 7, 10]]);

  form.type = AgreementKind.Loan;
  // Only the kind with invoices writes the loan, so 6999 stays when the invoices go.
  form.invoicesChanged();
  expect(form.agreement).toMatchObject({ invoices: [], invoiceAmount: 0, prepayment: 0, loan: 6999 });
});

it('keeps what was typed in the rows until their number changes', () => {
  const form = loan();
  const { agreement } = form;
  agreement.items![0].note = 'kept';
  // Another period sets the days anew, two, four and six months after January. The rows stay the
  // same objects, so the note survives.
  agreement.installmentPeriod = 60;
  form.calc();
  expect([agreement.items![0].note, months(agreement)]).toEqual(['kept', [2, 4, 6]]);
  agreement.installmentCount = 2;
  form.calc();
  expect(agreement.items!.map(({ note, number }) => [note, number])).toEqual([
    ['', 1],
    ['', 2],
  ]);
  // The two rows now fall in June and August. A third is added two periods after the first, in
  // October, and not counted from the agreement's date.
  form.moveFirstDate(new Date(2026, 5, 1));
  agreement.installmentCount = 3;
  form.calc();
  expect(months(agreement)).toEqual([5, 7, 9]);
});

it('leaves an agreed schedule alone, and moves only unpaid instalments', () => {
  // The rows were laid out from January. The later date would move them if `calc` didn't stop at
  // `allowModify`.
  const agreement = Object.assign(loan().agreement, { id: 1, date: new Date(2026, 5, 1) });
  agreement.items![1].paid = true;
  const form = new AgreementForm(agreement, business, AgreementKind.Loan, false);
  form.calc();
  expect(months(agreement)).toEqual([1, 2, 3]);
  form.moveFirstDate(new Date(2026, 6, 1));
  // The paid second row stays in March, yet keeps its place in the count: the third lands two
  // months after July.
  expect(months(agreement)).toEqual([6, 2, 8]);
});

it('offers the states that follow, and settles without the interest that is not yet due', () => {
  const { agreement } = loan();
  expect(findStatuses(agreement)).toEqual([InProgress]);
  agreement.status = InProgress;
  expect(findStatuses(agreement)).toEqual([Draft, Canceled, Settled]);
  // `!place` is true only for the first row, and one paid instalment is enough to rule out going
  // back to a draft.
  agreement.items = agreement.items!.map(({ amount, date }, place) => new Installment({ amount, date, paid: !place }));
  expect(findStatuses(agreement)).toEqual([Canceled, Settled]);
  const settling = () => [14, 15].map((day) => agreement.calcSettleAmount(new Date(2026, 2, day)));
  // The second instalment is due on 15 March. The day before, only 2 × 1000 is owed; on the day
  // its interest of 300 is added.
  expect(settling()).toEqual([2000, 2300]);
  agreement.items![1].asked -= 100;
  expect(settling()).toEqual([1900, 2200]);
});

const owner = new BusinessUser({ owner: true });
/**
 * Receipt_Contact is missing, so the three receipt permissions have no effect.
 */
const withoutContacts = new BusinessUser({
  permissions: [
    Permission.Installment_Commands,
    Permission.Receipt_Save,
    Permission.Receipt_View,
    Permission.Receipt_Delete,
  ],
});
const byCheck = { paymentMethod: InstallmentPaymentMethod.Check };
const received = { paid: true, receipt: { id: 5 } };

// A row without a fifth value is in progress. In a cancelled agreement an instalment that asks 0
// offers nothing, while one that asks 600 can still be paid. Taking back a payment needs the right
// to delete receipts if it has one, and the right to commands otherwise.
it.each([
  [owner, true, {}, 'receive mark'],
  [owner, true, { ...byCheck, checkStatus: CheckStatus.Normal }, 'mark'],
  [owner, true, { ...byCheck, checkStatus: CheckStatus.Refunded }, 'receive mark'],
  [owner, true, received, 'takeBack view'],
  [owner, true, { asked: 0 }, 'receive mark'],
  [owner, true, { asked: 0 }, '', Canceled],
  [owner, true, { asked: 600 }, 'receive mark', Canceled],
  [owner, false, {}, 'receive'],
  [owner, false, { paid: true }, ''],
  [owner, false, received, 'view'],
  [withoutContacts, true, { paid: true }, 'takeBack'],
  [withoutContacts, true, received, ''],
])(
  'offers an instalment’s commands by right and state, case %#',
  (member, allowAction, item, offered, status = InProgress) => {
    const agreement = new InstallmentAgreement({ status });
    const allowed = allowedCommands(agreement, new Installment(item), agreementRights(member, allowAction));
    // The names come in the order in which `allowedCommands` returns them, so the expected texts
    // must keep to it.
    expect(
      Object.entries(allowed)
        .flatMap(([name, may]) => (may ? [name] : []))
        .join(' '),
    ).toBe(offered);
  },
);

it('says that other money pays a part of an instalment, until its agreement is settled', () => {
  const asks = (agreementStatus: InstallmentAgreementStatus) =>
    new Installment({ amount: 1300, asked: 1000, agreementStatus }).asksForLess;
  expect([InProgress, Canceled, Settled].map(asks)).toEqual([true, true, false]);
});
