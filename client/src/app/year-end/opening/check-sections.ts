/*
 * Builds the three sections whose rows are cheques: notes receivable, cheques in collection and
 * notes payable. A shared function supplies the rows, blank rows, the tests for empty and locked,
 * and the conversion of a cheque into a balance line; each exported section spreads it and adds
 * its columns, faults and sheet. The fault text of a row is joined from parts, and an empty text
 * means that the row is valid. Rows are copies of the stored cheques, so they are matched with
 * their transactions by id.
 */
import { AccountType, TransactionType } from '@common/enums';
import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { OpeningBalanceItemType } from '@common/opening-balance';
import { Check } from '@core/models/check';
import { lineWith, notChosen, notEntered, openingWorth, rateFault } from '@core/models/opening-balance';
import { firstBroken, ruleMessage } from '@kit/validation/rules';
import {
  contactColumn,
  convertedCells,
  currencyColumn,
  findAccount,
  linesIn,
  moneyColumn,
  type Opening,
  ownFormat,
  recordColumn,
  required,
  type Section,
  type SectionColumn,
} from './section';

type Kind = 'NotesReceivable' | 'ChecksInCollection' | 'NotesPayable';

/**
 * What is passed in more comes last and so wins over the defaults: the payee takes 100 characters
 * instead of 50.
 */
const textColumn = (dataField: string, caption: Message, width: number, more: Partial<SectionColumn> = {}) =>
  ({ dataField, caption, width, editor: 'text', maxLength: 50, ...more }) satisfies SectionColumn;
const dateColumn = (dataField: string, caption: Message): SectionColumn => ({
  dataField,
  caption,
  editor: 'date',
  dataType: 'date',
  width: 136,
});
const needed = { required: true, validationRules: required };
const numberColumn = textColumn('number', 'Number', 100, needed);

/**
 * The date is formatted for the user's locale first, and only then are its digits made Latin. The
 * sheets use this.
 */
const day = (date: Date) => toLatinDigits(translator().formatDate(date));

/** Every fault ends its line, but for the last of those that can be. */
const told = (...faults: (string | false)[]) =>
  faults.map((fault, place) => (fault ? fault + (place < faults.length - 1 ? '\n' : '') : '')).join('');

/** A written cheque is in the currency of its bank. */
const currencyOf = (check: Check) => check.payBank?.currency ?? check.currency;

/**
 * The stored line is looked up by id because the row holds a copy of the cheque, not the same
 * object. It may be undefined, as for a cheque whose id no stored line has.
 */
const worthOf = (opening: Opening, check: Check) => {
  const line = (opening.document.transactions ?? []).find((one) => one.check?.id === check.id);
  return openingWorth(opening, { currency: currencyOf(check), currencyAmount: check.amount }, line);
};

const amountCells = (opening: Opening): Section<Check>['sheet'] => [
  ['Amount', ({ amount }) => amount, ownFormat(opening.business)],
  ['Currency', currencyOf],
  ...convertedCells<Check>(opening.business, (check) => worthOf(opening, check)),
];

/** A cheque that was set back to open has no day of deposit any more. */
const withoutDeposit = ({ depositBank }: Check) => !depositBank && { depositDate: null };

/**
 * The kind is used as title, as key of OpeningBalanceItemType and as key of AccountType, so it
 * must exist in all of them. What is passed as fresh goes into new rows only, never into stored
 * ones.
 */
function checkSection(opening: Opening, kind: Kind, state: string, fresh: Partial<Check> = {}) {
  const { business } = opening;
  const itemType = OpeningBalanceItemType[kind];
  const paidCheck = kind === 'NotesPayable';
  const lines = linesIn(opening, itemType);
  return {
    title: [kind],
    stateKey: `grid-opening-balance-${state}`,
    itemType,
    // These are copies: what is typed and not saved must not stay on the record.
    rows: lines.flatMap(({ check }) => (check ? Object.assign(new Check(check), withoutDeposit(check)) : [])),
    // paidCheck is set from the start, since the phone's list chooses between its two cheque views
    // by it.
    newRow: () => Object.assign(new Check(), { currency: business.currency, paidCheck }, fresh),
    // Currency and days are not looked at, because a new row can have them before anything is
    // typed. A row in collection with only its currency and deposit day is still empty and is not
    // sent.
    isEmpty: ({ payer, payBank, depositBank, payee, number, amount, payerBank, payerBankBranch }) =>
      !(payer || payBank || depositBank || payee || number || amount || payerBank || payerBankBranch),
    // The server marks a cheque with which something has been done since.
    isLocked: (check) => 'locked' in check && !!check.locked,
    lineOf: (check) => {
      // The currency is written back to the cheque as well, so that the cheque and its line agree
      // when the bank has decided it.
      const currency = (check.currency = currencyOf(check));
      return lineWith({
        check,
        currency,
        contact: check.payer,
        currencyAmount: check.amount,
        account: findAccount(opening, AccountType[kind]),
        type: paidCheck ? TransactionType.Credit : TransactionType.Debit,
        amount: worthOf(opening, check),
      });
    },
    // This sets the currency on the row itself and hands on the same object, so the list shows the
    // currency of the bank for a written cheque.
    listItem: (check) => ({ check: Object.assign(check, { currency: currencyOf(check) }) }),
  } satisfies Partial<Section<Check>>;
}

/**
 * The order here is the order of the lines in the message. Given 'A', false and 'C', told returns
 * A and C on two lines; if the last entry is false, a line break is left at the end, which the
 * save trims.
 */
const receivedFaults = ({ payer, number, amount, payerBank }: Check) => [
  !payer && notChosen('Payer'),
  !number && notEntered('Number'),
  !(amount > 0) && notEntered('Amount'),
  !payerBank && notEntered('Bank'),
];

/**
 * The widths are parameters because the section of cheques in collection has two more columns to
 * fit in.
 */
const receivedColumns = ({ business }: Opening, bankWidth: number, branchWidth: number): SectionColumn<Check>[] => [
  contactColumn('payer', 'Payer', 150),
  numberColumn,
  ...(business.supportMultiCurrency ? [currencyColumn] : []),
  moneyColumn('amount', 'Amount', currencyOf),
  textColumn('payerBank', 'Bank', bankWidth, { required: true }),
  textColumn('payerBankBranch', 'Branch', branchWidth),
  dateColumn('date', 'Date'),
];

const receivedSheet = (opening: Opening): Section<Check>['sheet'] => [
  ['Payer', ({ payer }) => payer!.getDisplayName()],
  ['Number', ({ number }) => number],
  ...amountCells(opening),
  ['Bank', ({ payerBank }) => payerBank],
  ['Branch', ({ payerBankBranch }) => payerBankBranch],
  ['Date', ({ date }) => day(date)],
];

/**
 * The text ends its own line, so it can simply be put before what told returns.
 */
const rateLine = (opening: Opening, check: Check) => {
  const fault = rateFault(opening, currencyOf(check));
  return fault ? `${fault}\n` : '';
};

/** The fault of a day that was emptied, or typed so that nobody can read it. */
const dateFault = (date: Date | null, field: MessageKey) => {
  // At most one rule is reported for a day, so an emptied one does not also complain that it is
  // unreadable.
  const broken = firstBroken([{ type: 'required' }, { type: 'date' }], date);
  return broken ? `${ruleMessage(broken, field)}\n` : '';
};

export const notesReceivableSection = (opening: Opening): Section<Check> => ({
  ...checkSection(opening, 'NotesReceivable', 'notes-receivable'),
  columns: receivedColumns(opening, 150, 150),
  faults: (check) => dateFault(check.date, 'Date') + rateLine(opening, check) + told(...receivedFaults(check)),
  sheet: receivedSheet(opening),
});

/**
 * False means no fault. A cheque in USD with a deposit bank in EUR gets the message with both
 * currencies; if both are in USD the comparison gives false.
 */
function depositFault({ depositBank, currency }: Check): string | false {
  if (!depositBank) return notChosen('Deposit-Bank');
  const { name, currency: own } = depositBank;
  return own !== currency && translator().translate('Currency-Differs', name, own, currency);
}

/**
 * New rows start with the day of the opening document as deposit day. A stored cheque without a
 * deposit bank has that day set to null instead, which counts as a fault once the row is changed.
 */
export const checksInCollectionSection = (opening: Opening): Section<Check> => ({
  ...checkSection(opening, 'ChecksInCollection', 'checks-in-collection', { depositDate: opening.document.dateTime }),
  columns: [
    // These widths leave room for the column of currencies on a laptop too.
    ...receivedColumns(opening, 110, 90),
    recordColumn('bank', 'Deposit-Bank', ['name', 'code'], { dataField: 'depositBank', width: 150 }),
    dateColumn('depositDate', 'Deposit-Date'),
  ],
  faults: (check) =>
    dateFault(check.date, 'Date') +
    dateFault(check.depositDate, 'Deposit-Date') +
    rateLine(opening, check) +
    told(...receivedFaults(check), depositFault(check)),
  sheet: [
    ...receivedSheet(opening),
    ['Deposit-Bank', ({ depositBank }) => depositBank?.displayName ?? ''],
    ['Deposit-Date', ({ depositBank, depositDate }) => (depositBank ? day(depositDate) : '')],
  ],
});

/**
 * There is no column for the currency: it follows from the chosen bank through currencyOf.
 */
export const notesPayableSection = (opening: Opening): Section<Check> => ({
  ...checkSection(opening, 'NotesPayable', 'notes-payable'),
  columns: [
    recordColumn('bank', 'Bank', ['name'], { dataField: 'payBank', showNewButton: false }),
    textColumn('payee', 'Payee', 200, { ...needed, maxLength: 100 }),
    numberColumn,
    moneyColumn('amount', 'Amount', currencyOf),
    dateColumn('date', 'Date'),
  ],
  // Days and rate come first because they bring their own line breaks; the rest is joined by told.
  faults: (check) =>
    dateFault(check.date, 'Date') +
    rateLine(opening, check) +
    told(
      !check.payBank && notChosen('Bank'),
      !check.payee && notEntered('Payee'),
      !check.number && notEntered('Number'),
      !(check.amount > 0) && notEntered('Amount'),
    ),
  sheet: [
    ['Bank', ({ payBank }) => payBank!.displayName],
    ['Payee', ({ payee }) => payee],
    ['Number', ({ number }) => number],
    ...amountCells(opening),
    ['Date', ({ date }) => day(date)],
  ],
});
