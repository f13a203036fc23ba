/*
 * Checks how an editable journal line keeps its account, sub-account, currency and amounts in
 * step, which faults it reports, and what it takes from and gives to a stored line. The lines are
 * built on one shared business whose own USD rate is 2, and changed through the setters, since
 * these do the recalculating and clearing.
 */
import { DetailType, EntryType, TransactionType } from '@common/enums';
import { registerTexts } from '@common/localization/texts';
import { Account } from './account';
import { Bank } from './bank';
import { Business } from './business';
import { Contact } from './contact';
import { CurrencyConversionTable } from './currency-conversion-table';
import { Product } from './product';
import { Transaction } from './transaction';
import { TransactionLine } from './transaction-line';

const business = new Business({
  supportMultiCurrency: true,
  otherCurrencies: 'USD',
  currencyConversionTable: { items: [{ from: 'USD', to: 'IRR', rate: 2 }] },
});
/**
 * The currency is set by hand because a line without a source starts with an empty one.
 */
const line = (detailType = DetailType.Account, source: Transaction | null = null, table?: CurrencyConversionTable) => {
  const made = new TransactionLine(source, business, table);
  made.currency = 'IRR';
  made.account = new Account({ id: 1, detailType });
  return made;
};

it('counts the money of a bank in its currency, by the rates of the document', () => {
  const rates = new CurrencyConversionTable({ items: [{ from: 'USD', to: 'IRR', rate: 3.5 }] });
  const made = line(DetailType.Bank, null, rates);
  made.debit = 5;
  // The debit was entered as 5 IRR; choosing the bank switches the line to USD and recalculates.
  // The document's rate goes before the business's: 5 × 3.5 = 17.5, rounded to 18, where a rate of
  // 2 would give 10.
  made.detail = new Bank({ code: '1', name: 'Mellat', currency: 'USD' });
  expect(made).toMatchObject({ currency: 'USD', amount: 18, allowChangeCurrency: false, detailName: '1 - Mellat' });
  made.account = new Account({ detailType: DetailType.Nothing });
  expect(made).toMatchObject({ bank: null, detail: null, allowChangeCurrency: true });
});

it('stands on one side', () => {
  const made = line();
  made.debit = 100;
  // A negative amount is ignored, so the 100 stays.
  made.debit = -5;
  expect([made.debit, made.actualDebit]).toEqual([100, 100]);
  // Even a zero moves the line to the credit side and replaces the 100.
  made.credit = 0;
  expect(made).toMatchObject({ type: TransactionType.Credit, debit: 0, credit: 0, isValid: false });
});

const account = (json: object) => new Account({ id: 1, ...json });
it.each<[string, Partial<TransactionLine>, string[]]>([
  ['a description alone', { description: 'note', debit: null! }, []],
  ['an amount without an account', { debit: 1 }, ['Account']],
  ['an account that takes no records', { account: account({ entryType: EntryType.None }), debit: 1 }, ['Account']],
  ['a debit on an account of credits', { account: account({ entryType: EntryType.Credit }), debit: 1 }, []],
  [
    'no sub-account and no amount',
    { account: account({ detailType: DetailType.Contact }) },
    ['Sub-Account', 'Debit-Or-Credit'],
  ],
  [
    'dollars of which only the worth is known',
    { account: account({}), currency: 'USD', amount: 9 },
    ['Debit-Or-Credit'],
  ],
])('judges %s', (_, values, fields) => {
  // `Object.assign` runs the setters in the order of the keys, so the currency stands before a
  // debit is converted. `amount` is a plain field: the 9 stays while `currencyAmount` is 0, which
  // is the fault expected there.
  const made = Object.assign(new TransactionLine(null, business), { currency: 'IRR' }, values);
  expect(made.isValid).toBe(!fields.length);
  registerTexts({ 'Validation-Required': ['{0}', '{0}'], 'Validation-Required-Select': ['{0}', '{0}'] });
  // Each fault ends in a line break, so the last piece of the split is empty and is dropped.
  expect(made.validationMessage.split('\n').slice(0, -1)).toEqual(fields);
});

it('refuses a negative quantity', () => {
  const made = line(DetailType.Product);
  [made.detail, made.quantity, made.debit] = [new Product(), -1, 5];
  // The quantity counts in `isValid` but is not among the faults, hence no message.
  expect([made.isValid, made.validationMessage]).toEqual([false, '']);
});

it('carries a journal line over to a new one', () => {
  const source = new Transaction({ id: 9, contact: { id: 3 }, account: { id: 1 }, amount: 7, warehouse: { id: 2 } });
  const made = new TransactionLine(source, business);
  // The 7 is copied, not worked out: `currencyAmount` is 0 here.
  expect(made).toMatchObject({ transactionId: 9, amount: 7 });
  expect(made.contact).toBeInstanceOf(Contact);
  expect(made.createTransaction()).toMatchObject({ id: 0, contact: { id: 3 }, account: { id: 1 }, warehouse: null });
});
