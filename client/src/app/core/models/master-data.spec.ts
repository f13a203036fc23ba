/*
 * Checks the rules that the models of master data keep by themselves: values derived from other
 * fields, texts that hold several values, and fallbacks for missing ones. Most cases build a model
 * from a partial answer, read its accessors or call its methods, and compare the results; rates
 * and currencies are followed through the business and its conversion table too.
 */
import { CheckStatus, ContactType, EntryType } from '@common/enums';
import { CurrencyHelper } from '../currency-helper';
import { Account } from './account';
import { Bank } from './bank';
import { Business } from './business';
import { Check } from './check';
import { Contact } from './contact';
import { CurrencyConversionTable } from './currency-conversion-table';
import { Product, ProductListItem } from './product';

/**
 * Gives what would be sent as JSON. Accessors that live on a class's prototype drop out, so a
 * derived value can be told from a stored one.
 */
const json = (model: object) => JSON.parse(JSON.stringify(model));

describe('a contact', () => {
  // The place between the commas tells which phone it is, so empty places must stay: writing
  // number 3 pads the text with one.
  it('keeps its further phone numbers in one text', () => {
    const contact = new Contact({ phoneList: ',021-1', phone: '0912' });
    expect(contact.getPhone(3)).toBe('');
    expect(contact.getPhones()).toBe('021-1 - 0912');
    contact.setPhone(3, '021-4');
    expect(contact.phoneList).toBe(',021-1,,021-4');
  });

  it('is a legal person by its company, whatever the answer says', () => {
    const contact = new Contact({ company: 'Avand', firstName: 'Sara', contactType: ContactType.NaturalPerson });
    expect(contact.contactType).toBe(ContactType.LegalPerson);
    expect(json(contact)).not.toHaveProperty('contactType');
  });
});

// An account that takes only one side counts as not allowing records, and setting that same answer
// still clears the side.
it('records on an account from both sides or from none', () => {
  const account = new Account({ entryType: EntryType.Credit });
  expect(account.allowRecord).toBe(false);
  account.allowRecord = false;
  expect(account.entryType).toBe(EntryType.None);
});

describe('a product', () => {
  const product = new Product({ mainUnit: 'box', subUnit: 'pcs', conversionFactor: 12, barcode: ';A;;B;' });

  // 24 pcs at 12 to the box are 2 boxes. A factor of 0 leaves the 24 as they are instead of
  // dividing by zero, and the main unit ignores the factor.
  it.each([
    ['pcs', 12, 2],
    ['pcs', 0, 24],
    ['box', 12, 24],
  ])('counts 24 %s with factor %i as %i in its main unit', (unit, conversionFactor, quantity) => {
    expect(new Product({ ...product, conversionFactor }).translateQuantity(24, unit)).toBe(quantity);
  });

  // Setting a price for which the list has no entry adds none: the 7 is dropped and reads back as
  // 0.
  it('reads and writes the prices it has', () => {
    const priced = new Product({ priceList: [{ title: 'Trade', price: 5 }] });
    [priced.salesPrice1, priced.salesPrice4] = [6, 7];
    expect([priced.salesPrice1, priced.salesPrice4, priced.priceList.length]).toEqual([6, 0, 1]);
  });

  // The empty parts of ";A;;B;" are skipped. With no list chosen, or one that the product lacks,
  // the price falls back to the sales price, 9.
  it('is printed on labels with its first barcode and the price of the chosen list', () => {
    const row = new ProductListItem({ ...product, salesPrice: 9, priceList: [{ title: 'Trade', price: 5 }] });
    expect([row.barcode, row.barcodes, row.price]).toEqual(['A', ['A', 'B'], 9]);
    row.selectedPriceList = 'Trade';
    expect(row.price).toBe(5);
    row.selectedPriceList = 'Gone';
    expect(row.price).toBe(9);
  });
});

// Digits and brackets go but spaces stay, hence the trailing one; a name without Persian letters
// gets "bank". The method is handed to `map` bare, so it can't rely on `this`.
it('finds the logo of a bank by the Persian letters of its name', () => {
  expect(['ملی ایران 2', 'Melli', 'پارسیان (شعبه)'].map(Bank.getBankImagePath)).toEqual([
    'ملی ایران ',
    'bank',
    'پارسیان شعبه',
  ]);
});

// The date is long past in each row, so the status alone decides whether the cheque is late.
describe('a cheque', () => {
  it.each([
    [CheckStatus.Normal, false, 'Normal', true],
    [CheckStatus.Deposited, false, 'In-Collection', true],
    [CheckStatus.Cleared, false, 'Cleared', false],
    [CheckStatus.Cleared, true, 'Passed', false],
  ])('with status %i (paid: %s) is called %s', (status, paidCheck, title, late) => {
    const check = new Check({ status, paidCheck, date: '2020-01-01T00:00:00' });
    expect([check.titleOf(status), check.dueDatePassed]).toEqual([title, late]);
  });

  // The later status decides lateness, and is listed after the first only where it differs.
  it.each([
    [CheckStatus.Normal, null, [], true],
    [CheckStatus.Deposited, CheckStatus.Deposited, [CheckStatus.Deposited], true],
    [CheckStatus.Deposited, CheckStatus.Refunded, [CheckStatus.Deposited, CheckStatus.Refunded], false],
    [CheckStatus.Normal, CheckStatus.Cleared, [CheckStatus.Normal, CheckStatus.Cleared], false],
  ])('with status %i, and %s in a later year, tells the states %j', (status, laterStatus, states, late) => {
    const check = new Check({ status, laterStatus, date: '2020-01-01T00:00:00' });
    expect([check.states, check.dueDatePassed]).toEqual([states, late]);
  });

  it('is named by its bank and numbers', () => {
    const payBank = { name: 'ملت', branch: '' };
    expect(new Check({ number: '12', payerBank: 'دی', payerBankBranch: 'ونک' }).title).toBe('(دی - ونک) - #۱۲');
    expect(new Check({ number: '12', paidCheck: true, payBank }).title).toBe('(ملت) - #۱۲');
    expect(new Check({ number: '12' }).title).toBe('() - #۱۲');
  });
});

describe('rates', () => {
  const table = (from: string, to: string, rate: number) =>
    new CurrencyConversionTable({ items: [{ from, to, rate }] });

  // A rate below 1 is turned round, 0.5 becoming 1 / 0.5 = 2 with the currencies swapped; 0 has no
  // inverse and stays.
  it('of the rial are kept so that people can read them', () => {
    for (const [rate, fixed] of [
      [0.5, { from: 'USD', to: 'IRR', rate: 2 }],
      [0, { from: 'IRR', to: 'USD', rate: 0 }],
      [3, { from: 'IRR', to: 'USD', rate: 3 }],
    ] as const) {
      const rates = table('IRR', 'USD', rate);
      rates.fixRialRate();
      expect(json(rates).items).toEqual([fixed]);
    }
  });
});

it('converts amounts by the rates of the record, then of the business, and makes none up', () => {
  const rates = (rate: number) => new CurrencyConversionTable({ items: [{ from: 'USD', to: 'IRR', rate }] });
  const business = new Business({ currencyConversionTable: rates(3.5) });
  const toHome = (currency: string, own?: number) =>
    CurrencyHelper.toHome(business, 10.456, currency, own === undefined ? null : rates(own));
  // 10.456 × 3.5 = 36.596 gives 37, and the record's own rate of 2 gives 20.912, so 21. An own
  // rate of 0 counts as none, and the business's applies.
  expect([toHome('USD'), toHome('USD', 2), toHome('USD', 0)]).toEqual([37, 21, 37]);
  // The home currency passes unrounded, IRT is taken at ten to one without any table, and a
  // currency without a rate gives 0.
  expect([toHome('IRR'), toHome('IRT'), toHome('EUR')]).toEqual([10.456, 105, 0]);
});

// The 9 from the answer is replaced by the calculation, and GBP, which the business doesn't use,
// gets 0 decimals.
it('gives a business the decimals of its own currencies', () => {
  const business = new Business({ supportMultiCurrency: true, currencyPrecision: 9 });
  business.setOtherCurrencies(['usd', 'kwd']);
  business.calcCurrencyPrecision();
  expect(business.otherCurrencies).toBe('USD,KWD');
  expect(['IRR', 'USD', 'KWD', 'GBP'].map((code) => business.getCurrencyPrecision(code))).toEqual([0, 2, 3, 0]);
  expect(business.currencyPrecision).toBe(0);
});
