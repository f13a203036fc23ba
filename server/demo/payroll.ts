/*
 * Adds the demo's payroll, an instalment sale, a staff loan and a batch of tax invoices on top of
 * books that already hold contacts and invoices. Each salary is saved first and then paid from the
 * bank, together with the insurance and tax it gives rise to. Both agreements go through one
 * helper that works out the instalments, saves them and puts the agreement in progress; after
 * that, those already due are received or their cheques cleared. The tax part takes the latest
 * approved sales and stops at a different stage for older and newer ones.
 */
import {
  AccountType,
  InstallmentPaymentMethod,
  InvoiceStatus,
  InvoiceType,
  ReceiptKind,
  ReceiptTransactionType,
  ReceiptType,
} from '../../common/enums';
import { joinFilters } from '../../common/filter';
import { dueDate, InstallmentCalculator } from '../../common/installments';
import { calendars } from '../../common/localization/calendar';
import data from '../../common/localization/locale-data.json';
import { payroll } from '../../common/texts/payroll';
import { fromWireDate, toDay } from '../../common/wire-date';
import { saveAgreement } from '../areas/installments/agreement-save';
import { putInProgress, receiveInstallment } from '../areas/installments/agreement-steps';
import { invoice } from '../areas/invoices/invoice';
import { netPay, saveSalary } from '../areas/payroll/salary';
import { changeFields, handOver, inquire, send, taxInvoicesOf } from '../areas/tax-office/tax-invoice';
import { check } from '../areas/treasury/check';
import { receivedSteps, takeStep } from '../areas/treasury/check-steps';
import type { WholeBooks } from '../areas/treasury/money-lines';
import { storeReceipt } from '../areas/treasury/receipt-save';
import { accountOf } from '../kinds/account';
import { contact } from '../kinds/contact';
import { taxCollectSetting } from '../kinds/settings';
import { addDays } from '../ledger/periods';
import { type Demo, million, thousand } from './demo';

const calendar = calendars.Persian;

/** The staff's salaries, two agreements, and the latest sales on their way to the tax office. */
export function addPayroll(demo: Demo): void {
  const scope = demo.books;
  // The order of this list matters: a person's place in it sets the salary, and the first one is
  // also the borrower.
  const staff = contact.all(scope, ['isEmployee', '=', true]);
  paySalaries(demo, scope, staff);
  sellByInstallments(demo, scope);
  lend(demo, scope, staff[0]);
  declareSales(scope);
}

const byBank = ({ cast }: Demo, amount: number) => [
  { type: ReceiptTransactionType.Bank, bank: { id: cast.bank }, amount },
];

function pay(demo: Demo, scope: WholeBooks, head: object, items: { amount: number }[]): void {
  // One bank line carries the sum of the items, so both sides of the payment agree.
  const total = items.reduce((all, { amount }) => all + amount, 0);
  storeReceipt(scope, ReceiptKind.Payment, { ...head, items, transactions: byBank(demo, total) });
}

function paySalaries(demo: Demo, scope: WholeBooks, staff: { id: number }[]): void {
  const named = (key: keyof typeof payroll) => ({ id: demo.account(payroll[key][0]) });
  // The order of these four must match the order of the amounts in earned, which are paired with
  // them by position.
  const items = (['Wages', 'Overtime', 'HouseholdAllowance', 'ChildrenAllowance'] as const).map(named);
  const setting = {
    items,
    employerPortionOfInsuranceAccount: named('EmployerPortionOfInsurance'),
    insurancePayableAccount: named('InsurancePayable'),
    payrollTaxesPayableAccount: named('PayrollTaxesPayable'),
    employeesLoanAccount: named('EmployeesLoan'),
    oppositeSideAccountDebit: { id: accountOf(scope.db, AccountType.AccountsReceivable) },
    oppositeSideAccountCredit: { id: accountOf(scope.db, AccountType.AccountsPayable) },
  };
  const first = calendar.read(fromWireDate(scope.year.startDate)!);
  // Months count from 0, as the index into the month names shows. A year that begins in month 9
  // runs on to 20, so the name is taken modulo 12 and calendar.date has to carry the surplus into
  // the next year.
  for (let month = first.month; month < first.month + 12; month++) {
    // Day 0 of the following month is the last day of this one.
    const last = calendar.date(first.year, month + 1, 0);
    const dateTime = toDay(last);
    // The months go forward in time, so once one ends after today no later one can be due.
    if (dateTime > demo.today) return;
    const description = `حقوق ${data.fa.Persian.months.wide[month % 12]} ${calendar.read(last).year}`;
    const rows = staff.map((contact, place) => {
      // The first employee earns a basic 185 million and 10 million for children; the second earns
      // 160 million and nothing for children.
      const earned = [
        (185 - 25 * place) * million,
        demo.random.whole(4, 18) * million,
        22 * million,
        place ? 0 : 10 * million,
      ];
      // The rates apply to all four earnings together. With 10 million of overtime the first
      // employee earns 227 million, which makes 52.21 million for the employer's insurance, 15.89
      // for the employee's and 4.54 for tax.
      const percent = (rate: number) => Math.round((earned.reduce((a, b) => a + b) * rate) / 100 / thousand) * thousand;
      return {
        contact,
        amounts: Object.fromEntries(items.map(({ id }, column) => [id, earned[column]])),
        employerPortionOfInsurance: percent(23),
        employeePortionOfInsurance: percent(7),
        tax: percent(2),
      };
    });
    const saved = saveSalary(scope, { dateTime, description, setting, rows });
    const total = (amount: (row: (typeof rows)[0]) => number) => rows.reduce((all, row) => all + amount(row), 0);
    // The net pay goes against the same payable account that the salary names as its credit side.
    pay(
      demo,
      scope,
      { dateTime, description: `پرداخت ${description}`, receiptType2: ReceiptType.Pay },
      saved.rows.map((row) => ({
        contact: row.contact,
        account: setting.oppositeSideAccountCredit,
        amount: netPay(saved, row, scope.business.currency),
      })),
    );
    // Both portions of the insurance are owed through one account and paid as one item; tax is the
    // other.
    const dues = [
      {
        account: setting.insurancePayableAccount,
        amount: total((row) => row.employerPortionOfInsurance + row.employeePortionOfInsurance),
      },
      { account: setting.payrollTaxesPayableAccount, amount: total((row) => row.tax) },
    ];
    pay(
      demo,
      scope,
      { dateTime, description: `بیمه و مالیات ${description}`, receiptType2: ReceiptType.Unknown },
      dues,
    );
  }
}

/** Monthly instalments, in progress from their day on. */
function agree(scope: WholeBooks, date: string, loan: number, rate: number, more: object, item = (_: number) => ({})) {
  const terms = { loan, formula: 1, annualInterestRate: rate, installmentCount: 10, installmentPeriod: 30 };
  const { installmentAmount } = InstallmentCalculator.calculate({ ...terms, currency: scope.business.currency }, 4);
  // Counting from place + 1 puts the first instalment one period after the agreement's date, not
  // on it.
  const items = Array.from({ length: terms.installmentCount }, (_, place) => ({
    date: toDay(dueDate(calendar, fromWireDate(date)!, place + 1, terms.installmentPeriod)),
    ...item(place),
  }));
  // What the caller passes in more is spread last, so it wins over a field of the same name.
  const row = saveAgreement(scope, { date, ...terms, installmentAmount, items, ...more });
  putInProgress(scope, row);
  return row;
}

const sales = (...more: Parameters<typeof joinFilters>) =>
  joinFilters(['invoiceType', '=', InvoiceType.Sales], ['status', '=', InvoiceStatus.Approved], ...more);

/** The customer pays a little late now and then, and is behind with the latest. */
function sellByInstallments(demo: Demo, scope: WholeBooks): void {
  const since = addDays(demo.today, -200);
  const owed = sales(
    ['paid', '=', false],
    ['returned', '=', false],
    ['dateTime', '>=', since],
    ['totalAmount', '>', 50 * million],
  );
  // Oldest first and only one taken, so the agreement has had the most time for instalments to
  // come due.
  const [sold] = invoice.page(scope, { filter: owed, sort: [{ selector: 'dateTime' }], take: 1 }).data;
  // A demo without such an unpaid sale simply gets no instalment sale.
  if (!sold) return;
  const row = agree(scope, sold.dateTime!, sold.remaining, 24, { invoices: [sold], note: 'فروش اقساطی' });
  // Instalments due before today, less the last of them: with four past due, three are received
  // and the fourth stays overdue.
  for (const { number, date, amount } of row.items.filter((item) => item.date! < demo.today).slice(0, -1)) {
    // Numbers 3, 6 and 9 are paid four days late. This stays in the past, since the instalment
    // left out above falls due later still.
    const dateTime = addDays(date!.slice(0, 10), number % 3 === 0 ? 4 : 0);
    receiveInstallment(scope, row.id, number, { dateTime, transactions: byBank(demo, amount) });
  }
}

/** A loan against cheques, which are cleared when they are due. */
function lend(demo: Demo, scope: WholeBooks, borrower: { id: number }): void {
  // The later of the two dates, as ISO dates sort in order of time. Early in the year the loan
  // therefore starts on the first day instead of before it.
  const date = [addDays(demo.today, -88), scope.year.startDate].sort()[1];
  const loan = 300 * million;
  const lent = {
    contact: borrower,
    account: { id: accountOf(scope.db, AccountType.AccountsReceivable) },
    amount: loan,
  };
  pay(demo, scope, { dateTime: date, description: 'پرداخت وام', receiptType2: ReceiptType.Pay }, [lent]);
  const more = {
    contact: borrower,
    paymentMethod: InstallmentPaymentMethod.Check,
    guarantors: demo.cast.shareHolders[0].displayName,
  };
  // The cheques are numbered in sequence from 514201, one for each instalment.
  const row = agree(scope, date, loan, 12, more, (place) => ({
    checkNumber: String(514_201 + place),
    checkSayyad: demo.random.digits(16),
    checkBank: 'ملت',
    checkBranch: 'مرکزی',
  }));
  // The cheques are found again by their agreement, because clearing one needs its id.
  for (const { id, date: due } of check.all(scope, ['agreementId', '=', row.id])) {
    if (due! < demo.today)
      takeStep(scope, receivedSteps.clear, { checkId: id, dateTime: due, bank: { id: demo.cast.bank } });
  }
}

/** Most are accepted; of the latest some wait, some are on their way, and one was turned down. */
function declareSales(scope: WholeBooks): void {
  taxCollectSetting.set(scope, { memoryId: 'A2K7HM' });
  // The sixteen highest numbers, turned round below so that place 0 is the oldest of them.
  const latest = invoice.page(scope, { filter: sales(), sort: [{ selector: 'number', desc: true }], take: 16 }).data;
  latest.reverse().forEach((sold, place) => {
    // Looked up anew at each call, so that every step gets the record as it then stands in the
    // books.
    const record = () => taxInvoicesOf(scope, sold.id)[0];
    handOver(scope, sold.id);
    changeFields(scope, record(), { settlementMethod: sold.paid ? 1 : 2, pattern: place === 11 ? 4 : 1 });
    // Places 0 to 7 are sent and inquired about, 8 to 11 only sent, and 12 to 15 only handed over.
    // With fewer than sixteen sales it is the later stages that go without.
    if (place < 12) send(scope, record(), sold.dateTime!);
    if (place < 8) inquire(scope, record());
  });
}
