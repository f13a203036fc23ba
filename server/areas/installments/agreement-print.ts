/*
 * Builds the paper form, the exports, the template fields and the lists for instalment agreements,
 * and the report on instalments due in a period. A single agreement is found within the caller's
 * context and given its shown shape, and the form and the export then draw on the same fact and
 * column builders, so both state the same terms. The report and its on-screen query share one
 * selection of rows, which is laid out either per instalment or per agreement. Nothing is
 * exported: the definitions register themselves when the module loads.
 */
import { InstallmentPaymentMethod } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import {
  agreementLines,
  agreementStatusTexts,
  agreementTitle,
  formulaText,
  interestShares,
  installmentStatusTexts,
  paymentMethodTexts,
} from '../../../common/installments';
import { sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { readDay } from '../../../common/wire-date';
import { type YearContext, yearQuery } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { defineExport, defineTable, gridRows, listRows, periodOf } from '../../print/define-table';
import { defineTemplateSource, type GroupFields } from '../../print/designed/fields';
import { countryAbroad, facts, heading, inWords, panel, party, totals } from '../../print/form-blocks';
import { defineForm, formTable } from '../../print/forms';
import { beside, given } from '../../print/pieces';
import { translatorOf } from '../../print/printing';
import { type Columns, type Fact, table } from '../../print/table';
import { contactFields } from '../masterdata/contact-fields';
import { agreement, findAgreement, installmentRows, isAskedFor, type shownHead, shownAgreement } from './agreement';
import { hasPayments } from './agreement-save';

type Head = ReturnType<typeof shownHead>;
type Whole = ReturnType<typeof shownAgreement>;
type Item = Whole['items'][number];

/**
 * Printing has a right of its own, while an export asks for no more than the right to view. The
 * template source checks the printing right too, by its own call.
 */
const right = Permission.Installment_Print;
const exportRight = Permission.Installment_View;
/**
 * Goes through the caller's context and not an unlimited one, so form and export reach just the
 * agreements that this member may see.
 */
const whole = (context: YearContext, id: number) => shownAgreement(findAgreement(context, id));
const checkOf = ({ checkNumber, checkBank, checkBranch }: Item) =>
  given([checkNumber, checkBank, checkBranch]).join(' - ');

const termsOf = (context: YearContext, row: Whole): Fact[] => [
  ['Calculation-Method', { message: formulaText(row.formula) }],
  ['Annual-Interest-Rate', translatorOf(context).translate('x-Percent', row.annualInterestRate)],
  ['Payment-Method', { message: paymentMethodTexts[row.paymentMethod] }],
  ['Installment-Count', { number: row.installmentCount }],
  ['Period-In-Days', { number: row.installmentPeriod }],
];

/**
 * The invoice text decides whether the agreement stems from invoices. Without it the first three
 * entries are falsy and drop out, which leaves a plain loan with its loan amount and its
 * instalment amount.
 */
const debtOf = (row: Whole): Fact[] =>
  given([
    row.invoiceText && ['Invoices', row.invoiceText],
    row.invoiceText && ['Invoice-Amount', { amount: row.invoiceAmount }],
    row.invoiceText && ['Prepayment', { amount: row.prepayment }],
    ['Loan-Amount', { amount: row.loan }],
    ['Installment-Amount', { amount: row.installmentAmount }],
  ]);

/**
 * Compares with null and not for truthiness, so an agreement settled for 0 still shows its
 * settlement. The empty array lets callers spread the result without a check.
 */
const settlementOf = ({ settledFor }: Whole): Fact[] =>
  settledFor === null ? [] : [['Settlement-Amount', { amount: settledFor }]];

/**
 * The check column takes its room from the note: 36 for the check and 30 for the note make up the
 * 66 that the note has alone. Change these widths together, or the table's total width will differ
 * between payment methods.
 */
function itemColumns(context: YearContext, row: Whole): Columns<Item> {
  const t = translatorOf(context);
  const received = (item: Item) => t.formatCurrency(item.received, { currency: row.currency });
  // Worked out once for the whole agreement, then read by position in the Interest column. That
  // relies on instalments being numbered from 1 without gaps: number 1 reads index 0, number 12
  // reads index 11.
  const interest = interestShares(row);
  const byCheck = row.paymentMethod === InstallmentPaymentMethod.Check;
  return {
    Installment: { code: (item) => item.number, width: 12 },
    'Due-Date': { date: (item) => item.date, width: 20 },
    Amount: { amount: (item) => item.amount, sum: true, width: 26 },
    Interest: { amount: (item) => interest[item.number - 1], sum: true, width: 22, onlyWide: true },
    'Bank-Check': byCheck && { text: checkOf, below: (item) => item.checkSayyad, width: 36 },
    Status: {
      message: (item) => installmentStatusTexts[item.status],
      // Only an instalment paid in part gets this second line. With 200 received of 500 it names
      // the 200, since the Amount column still shows the full 500. A paid one, or one with nothing
      // received, leaves it empty.
      below: (item) => (!item.paid && item.received ? `${t.translate('Received-Amount')}: ${received(item)}` : ''),
      width: 24,
    },
    'Receipt-Date': { date: (item) => item.payDate, width: 20 },
    Note: { text: (item) => item.note, width: byCheck ? 30 : 66 },
  };
}

defineForm('print/installmentAgreement', right, (context, id) => {
  const row = whole(context, id);
  const contact = row.contact!;
  const words = facts([
    ['Amount-In-Words', inWords(row.totalAmount)],
    ['Guarantors', row.guarantors],
    ['Note', row.note],
  ]);
  // Added up from the instalments with a fixed precision of 4, whatever the agreement's currency
  // is. The total also decides whether the form has a row for waived interest at all.
  const waived = sum(
    row.items.map((item) => item.waived),
    4,
  );
  // Rows that would say nothing are left out. Goods taken off count here like payments: with
  // something returned and nothing received, the remaining amount is shown although the received
  // amount is not, because it then differs from the total.
  const sums = totals([
    ['Interest', { amount: row.interest }],
    ['Total-Amount', { amount: row.totalAmount }, true],
    hasPayments(row) && ['Received-Amount', { amount: row.paidAmount }],
    waived > 0 && ['Waived-Interest', { amount: waived }],
    row.returned > 0 && ['Taken-Off-Installments', { amount: row.returned }],
    (hasPayments(row) || row.returned > 0) && ['Remaining-Amount', { amount: row.remainingAmount }],
    ...settlementOf(row),
  ]);
  // The signatures follow the same test as the debt facts: with an invoice text seller and buyer
  // sign, otherwise lender and borrower. Guarantors get a place only where some are named, so a
  // loan with guarantors has three signatures.
  return {
    title: agreementTitle(row),
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.date }],
      ['Status', { message: agreementStatusTexts[row.status] }],
    ],
    body: [
      party('Contact', { ...contact, name: contact.displayName, country: countryAbroad(contact, context.business) }),
      panel(
        'Installments',
        beside(
          [
            ['1*', facts(debtOf(row))],
            ['1*', facts(termsOf(context, row))],
          ],
          4,
        ),
      ),
      heading('Installments-List', row.currency),
      formTable({ rows: row.items, columns: itemColumns(context, row) }),
    ],
    closing: [
      beside(
        [
          ['3*', words],
          ['2*', sums],
        ],
        6,
      ),
    ],
    signatures: given([
      ...(row.invoiceText
        ? (['Agreement-Seller', 'Buyer'] as const)
        : (['Agreement-Lender', 'Agreement-Borrower'] as const)),
      row.guarantors && 'Guarantors',
    ]),
  };
});

defineExport('export/installmentAgreement', exportRight, (context, { id }) => {
  const row = whole(context, id);
  return table({
    title: agreementTitle(row),
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.date }],
      ['Contact', row.contact!.displayName],
      ['Status', { message: agreementStatusTexts[row.status] }],
      ...settlementOf(row),
      ...debtOf(row),
      ...termsOf(context, row),
    ],
    rows: row.items,
    columns: itemColumns(context, row),
  });
});

// The right is demanded before anything is read, so a member without it learns nothing, not even
// whether the agreement exists. Both shapes of the agreement are kept: the fields come from the
// shown one, while the contact's fields also need the stored one.
defineTemplateSource(PrintFormType.InstallmentAgreement, agreement.name, (context, id, need) => {
  need(right);
  const stored = findAgreement(context, id);
  const row = shownAgreement(stored);
  const fields: GroupFields<'agreement'> = {
    IA_Number: { code: row.number },
    IA_Date: { date: row.date },
    IA_Note: row.note,
    IA_Guarantors: row.guarantors,
    IA_InvoiceText: row.invoiceText,
    IA_InvoiceCount: { number: row.invoices.length },
    IA_InvoiceAmount: { amount: row.invoiceAmount },
    IA_Prepayment: { amount: row.prepayment },
    IA_Loan: { amount: row.loan },
    IA_AnnualInterestRate: { number: row.annualInterestRate },
    IA_InstallmentCount: { number: row.installmentCount },
    IA_InstallmentPeriod: { number: row.installmentPeriod },
    IA_InstallmentAmount: { amount: row.installmentAmount },
    IA_Interest: { amount: row.interest },
    IA_TotalAmount: { amount: row.totalAmount },
    IA_PaidCount: { number: row.paidCount },
    IA_PaidAmount: { amount: row.paidAmount },
    IA_RemainingCount: { number: row.remainingCount },
    IA_RemainingAmount: { amount: row.remainingAmount },
    IA_PaymentMethod: { message: paymentMethodTexts[row.paymentMethod] },
    IA_Status: { message: agreementStatusTexts[row.status] },
    IA_SettledDate: { date: row.settledDate },
  };
  // An instalment may have been paid by several receipts, so their numbers are joined: 12 and 15
  // become "12 - 15", and no receipts give an empty text.
  const lines = row.items.map((item): GroupFields<'installment'> => ({
    IAI_Number: { code: item.number },
    IAI_Date: { date: item.date },
    IAI_Amount: { amount: item.amount },
    IAI_Status: { message: installmentStatusTexts[item.status] },
    IAI_Check: checkOf(item),
    IAI_Note: item.note,
    IAI_PayDate: { date: item.payDate },
    IAI_ReceiptNumber: { code: item.receipts.map(({ number }) => number).join(' - ') },
  }));
  // These are spread after the agreement's own fields, so on an equal key the contact's value
  // would win.
  const ofContact = contactFields(context, row.contact, stored);
  return { fields: { ...fields, ...ofContact }, lines: { 'Agreement-Detail': lines } };
});

/** How far an agreement has come. Where it stands in several rows, its figures get no sums. */
const progressColumns = <Row>(of: (row: Row) => Head, sum: boolean): Columns<Row> => ({
  'Received-Count': { number: (row) => of(row).paidCount, sum },
  'Received-Amount': { amount: (row) => of(row).paidAmount, sum },
  'Remaining-Count': { number: (row) => of(row).remainingCount, sum },
  'Remaining-Amount': { amount: (row) => of(row).remainingAmount, sum },
});

// One definition serves two names, each under its own right. An agreement stands in one row here,
// so its progress figures may be summed, and the row itself is the head that those columns ask
// for. Rate, counts, period and the single instalment's amount have no sum, as adding them up
// across agreements would mean nothing.
defineTable(
  ['print/installmentAgreementList', 'export/installmentAgreements'],
  { print: right, export: exportRight },
  (context, body) =>
    table<Head>({
      title: 'Installment-Agreement-List',
      rows: listRows(agreement, context, body),
      columns: {
        Number: { code: (row) => row.number },
        Date: { date: (row) => row.date },
        Status: { message: (row) => agreementStatusTexts[row.status] },
        Invoice: { text: (row) => row.invoiceText },
        Contact: { text: (row) => row.contact!.displayName },
        Note: { text: (row) => row.note },
        'Loan-Amount': { amount: (row) => row.loan, sum: true },
        'Annual-Interest-Rate': { number: (row) => row.annualInterestRate },
        'Installment-Count': { number: (row) => row.installmentCount },
        Period: { number: (row) => row.installmentPeriod },
        'Installment-Amount': { amount: (row) => row.installmentAmount },
        Interest: { amount: (row) => row.interest, sum: true },
        'Total-Amount': { amount: (row) => row.totalAmount, sum: true },
        ...progressColumns<Head>((row) => row, true),
        'Payment-Method': { message: (row) => paymentMethodTexts[row.paymentMethod] },
      },
    }),
);

// ---------------------------------------------------------------------------------------------- The report

const reportRight = [Permission.Reports_39, Permission.Installment_View];

/**
 * The instalments that are due in a period. One that begins with the year also has those of the years before that are
 * still owed, as the balances have.
 */
function dueIn(context: YearContext, { start, end }: { start: string; end: string }) {
  // Both ends must be readable days, because the code below slices the start and compares it as
  // text.
  refuse(!(readDay(start) && readDay(end)) && 'Invalid-Data');
  const within: Filter = ['date', '>=', start];
  // With a year that begins on 2024-01-01, a start of 2024-02-01 takes only what falls due from
  // that day. A start of 2024-01-01 or earlier also lets in older instalments that are still asked
  // for.
  const from = start.slice(0, 10) > context.year.startDate ? within : [within, 'or' as const, isAskedFor];
  // The choice of start stays in its own brackets, so the end bounds both of its branches. Without
  // that, instalments due after the period would slip in through the second one.
  return installmentRows(context, [from, 'and', ['date', '<=', end]]);
}

yearQuery('installment/getInstallmentReport', reportRight, dueIn);

/**
 * The least that a row of either report layout must have. Columns typed by it fit instalment rows
 * and agreement lines alike.
 */
type OfAgreement = { agreement: Head };
const naming: Columns<OfAgreement> = {
  'Agreement-Number': { code: (row) => row.agreement.number },
  'Agreement-Status': { message: (row) => agreementStatusTexts[row.agreement.status] },
};
const reaching: Columns<OfAgreement> = {
  Contact: { text: (row) => row.agreement.contact!.displayName },
  Phone: { code: (row) => row.agreement.contact!.phone },
  Mobile: { code: (row) => row.agreement.contact!.mobile },
};

// Report 1 gives a row per instalment, any other value a line per agreement. An agreement with
// three due instalments and 900 remaining stands in three rows of the first, where a sum would
// claim 2700, so its progress columns go without sums there.
defineTable(['print/installmentReport', 'export/installmentReport'], reportRight, (context, body) => {
  const head = { title: 'Installment-Status-Report' as const, about: periodOf(context, body) };
  const rows = dueIn(context, body);
  if (body.report === 1) {
    return table({
      ...head,
      rows: gridRows(rows, body.gridOptions),
      columns: {
        ...naming,
        Installment: { code: (row) => row.installment.number },
        Date: { date: (row) => row.installment.date },
        Amount: { amount: (row) => row.installment.amount, sum: true },
        Status: { message: (row) => installmentStatusTexts[row.installment.status] },
        ...reaching,
        ...progressColumns((row: OfAgreement) => row.agreement, false),
      },
    });
  }
  // Instalments are gathered by agreement before the grid's options are applied, so those options
  // work on the lines that the user sees and not on single instalments. The progress figures can
  // be summed again here.
  return table({
    ...head,
    rows: gridRows(agreementLines(rows), body.gridOptions),
    columns: {
      ...naming,
      Date: { date: (row) => row.agreement.date },
      ...reaching,
      'Overdue-Count': { number: (row) => row.overdueCount, sum: true },
      'Overdue-Amount': { amount: (row) => row.overdueAmount, sum: true },
      'Delayed-Count': { number: (row) => row.delayedCount, sum: true },
      'Delayed-Amount': { amount: (row) => row.delayedAmount, sum: true },
      ...progressColumns((row: OfAgreement) => row.agreement, true),
    },
  });
});
