/*
 * Drives an InvoiceForm and its lines without a template, and compares the prices, discounts,
 * taxes, freight and warnings that come out. Forms come from formOf with settings and price lists
 * in place; a test then turns a stored invoice into a copy or a return where it needs one, opens
 * it, edits rows and has the totals counted. takeBack and copy change the invoice they are given,
 * so open must follow them on the same object. Returns in several parts hand what went back
 * earlier to the next form in returnedParts. Expected sums rest on the fixtures below and on the
 * prices of tea.
 */
import { DiscountItemType as Scope } from '@common/discount-scope';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { round, sum } from '@common/money';
import { Permission } from '@common/permission';
import { DateHelper } from '@core/date-helper';
import { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import { DiscountItem } from '@core/models/discount-item';
import { Invoice, InvoiceOtherCost } from '@core/models/invoice';
import type { Json } from '@core/models/model';
import { Product } from '@core/models/product';
import { Salesman } from '@core/models/salesman';
import { InvoiceSetting } from '@core/models/settings';
import type { InvoiceLines } from '../lines/invoice-lines';
import { ReturnedCosts } from '../lines/returned-costs';
import { cup, tea } from '../testing';
import { InvoiceForm } from './invoice-form';

/**
 * Dollars are the only currency with a rate here: 1000 rials make 2.5 dollars. Tomans need no
 * entry, since the tests expect ten rials to a toman without one.
 */
const rates = { items: [{ from: 'USD', to: 'IRR', rate: 400 }] };
const business = {
  currency: 'IRR',
  supportMultiCurrency: true,
  otherCurrencies: 'USD',
  currencyConversionTable: rates,
};
/**
 * The two percents differ so that a test can tell which one was taken: 3 for a sale, 2 for a
 * return.
 */
const salesman = { id: 5, salesPercent: 3, salesReturnPercent: 2 };
/**
 * An approved sale, so its 500 is already part of the customer's balance of 900. Tests spread it
 * and override what they need; a test that leaves paidAmount alone works with an invoice that has
 * 200 paid, which matters for warnings about another contact.
 */
const sale = {
  id: 9,
  number: '77',
  status: InvoiceStatus.Approved,
  currency: 'IRR',
  dateTime: '2020-01-01T00:00:00',
  salesman,
  totalAmount: 500,
  paidAmount: 200,
  contact: { id: 1, contactCredit: 1000, balance: 900 },
  items: [{ product: tea, quantity: 1, unitPrice: 500, tax: 0 }],
};

/**
 * The member is an owner unless a test says otherwise, so limits on discounts and prices show only
 * where rights are passed in. Settings go in before create, because a new invoice takes its
 * default contact from them.
 */
function formOf(type: InvoiceType, setting = {}, member: object = { owner: true }): InvoiceForm {
  const form = new InvoiceForm(new BusinessUser({ business, ...member }), invoiceKinds[type]);
  form.useSettings(new InvoiceSetting(setting), tea.priceList);
  form.open(form.create());
  return form;
}

it('says of a picked product that it is out of use or sold for nothing, once for each invoice', () => {
  // The notices are read from the whole document, not from one form, so the list also holds what
  // the bill at the end would add.
  const notices = () => [...document.querySelectorAll('.lg-notice span')].map(({ textContent }) => textContent);
  const [gift, old] = [new Product({ id: 31, name: 'Gift' }), new Product({ id: 32, name: 'Old', active: false })];
  const partners = { title: 'Partners', currency: 'IRR' };
  // This product has no sales price of its own, but one in the list chosen below, and that is
  // enough to raise no notice.
  const listed = new Product({ id: 33, name: 'Listed', priceList: [{ ...partners, price: 5 }] });
  const form = formOf(InvoiceType.Sales);
  form.lines.usePriceList(partners);
  const scans = [
    { product: gift },
    { product: gift },
    { product: old, price: 7 },
    { product: listed },
    { product: tea },
  ];
  // The warning is asked for before the row exists, in the order of a real scan. The gift comes
  // twice and is told of once; the old product has a price of 7 with it, so only its being
  // inactive is told.
  for (const scan of scans) {
    form.warnOfProduct(scan);
    form.lines.productScanned(scan);
  }
  // On a bill, goods without a sales price raise nothing, so the expected list still has two
  // entries.
  formOf(InvoiceType.Bill).warnOfProduct({ product: gift });
  expect(notices()).toEqual(['Product-Has-No-Price', 'Product-Is-Inactive']);
});

it('makes of a paid sale an unpaid draft of its return, with the taxes that the sale had', () => {
  const form = formOf(InvoiceType.SalesReturn);
  // The freight and its contact are set here only to be cleared: the return must not owe the
  // carrier a second time.
  const invoice = new Invoice({ ...sale, freight: 300, freightContact: { id: 4 } });
  form.takeBack(invoice);
  form.open(invoice);
  // The number of the sale moves into reference, and id 0 makes the return a new invoice. The
  // salesman's percent is 2, his percent for returns, not the 3 for sales.
  expect(invoice).toMatchObject({ id: 0, number: '', reference: '77', paidAmount: 0, salesmanPercent: 2 });
  // The carrier has driven once, and is owed for it.
  expect(invoice).toMatchObject({ freight: 0, freightContact: null });
  // The total stays 500 because the line was sold with a tax of 0. At the tea's present tax of 10%
  // it would be 550.
  expect([invoice.status, invoice.dateTime, form.lines.totals.total]).toEqual([
    InvoiceStatus.Draft,
    DateHelper.today(),
    500,
  ]);
  // Nothing has been paid on the return, so another contact brings no warning, although the sale
  // itself had 200 paid.
  expect(form.setContact(new Contact({ id: 2 }))).toEqual([]);
});

// The sale charged 3200 for four, less 1600, plus 160 of tax. One of them comes back at 800, less
// 50%, plus 40, which is 440. The fixed sum of 1600 has to become a percent, or a single cup would
// carry the discount of all four.
it('gives goods back as they were sold, also when they are put into the return anew', () => {
  const form = formOf(InvoiceType.SalesReturn);
  const line = {
    quantity: 4,
    unit: 'box',
    unitPrice: 800,
    amount: 3200,
    discountFormula: '1600',
    discount: 1600,
    tax: 160,
  };
  const invoice = new Invoice({ ...sale, items: [{ product: cup, ...line, totalAmount: 1760 }] });
  form.takeBack(invoice);
  form.open(invoice);
  // Emptying the rows shows that the terms of the sale are remembered apart from them: a row added
  // later finds them by its product.
  form.lines.items.splice(0);
  const [row, other] = [form.lines.addRow(), form.lines.addRow()];
  [row.product, other.product] = [cup, tea];
  form.lines.gridEdited();
  expect(row).toMatchObject({ quantity: 1, unitPrice: 800, discountFormula: '50%', tax: 40, totalAmount: 440 });
  // Tea wasn't part of this sale, so it falls back on its present sales price.
  expect(other.unitPrice).toBe(tea.salesPrice);

  // The next return knows nothing of that sale.
  form.open(form.create());
  const next = form.lines.addRow();
  next.product = cup;
  expect(next).toMatchObject({ unitPrice: cup.salesPrice, discountFormula: '' });
});

it('lets an invoice that has just begun go by new price lists and settings', () => {
  const form = formOf(InvoiceType.Sales);
  const [list] = tea.priceList;
  // Settings without price lists replace those that formOf gave, so the customer's list can't be
  // found yet and the tea starts at its own sales price.
  form.useSettings(new InvoiceSetting());
  form.open(form.create());
  form.setContact(new Contact({ id: 1, priceList: list.title }));
  const row = form.lines.addRow();
  row.product = tea;
  expect(row.unitPrice).toBe(tea.salesPrice);
  // Once the lists arrive, the row moves from 1000 to 900 by the customer's list, and the new
  // setting takes its tax away.
  form.renewSettings(new InvoiceSetting({ disableTax: true }), tea.priceList);
  expect([row.unitPrice, row.tax]).toEqual([list.price, 0]);
  // What somebody has chosen meanwhile stays.
  form.selectPriceList(form.filteredPriceList[0]);
  // The customer still names the trade list, yet the sales price chosen by hand outlasts the
  // renewal. The tax of 100 is back, as this setting no longer turns it off.
  form.renewSettings(new InvoiceSetting(), tea.priceList);
  expect([row.unitPrice, row.tax]).toEqual([tea.salesPrice, 100]);
});

it('begins with the default customer as the settings name them by now, unless somebody has chosen another', () => {
  const form = formOf(InvoiceType.Sales);
  const [mina, omid] = ['Mina', 'Omid'].map(
    (displayName, id) => new Contact({ id: id + 1, displayName, active: true }),
  );
  // Renews the settings with another default customer and answers whom the invoice names
  // afterwards. Null stands for settings without a default, which has to empty the name again.
  const renew = (defaultContact: Contact | null) => {
    form.renewSettings(new InvoiceSetting({ defaultContact }));
    return form.invoice.contactTitle;
  };
  form.open(form.create());
  expect([renew(mina), renew(omid), renew(null)]).toEqual(['Mina', 'Omid', '']);
  // From here the contact is somebody's choice, so a renewed default must not replace it, even
  // though it replaced the earlier defaults.
  form.setContact(omid);
  expect(renew(mina)).toBe('Omid');
});

// One cup of four takes a quarter of everything: 1000 less 25 of discount, plus 23 of freight
// (22.5 rounded), less 100 of the deduction, which is 898.
it('gives back the part of freight and deductions that belongs to the goods, until somebody types others', () => {
  const form = formOf(InvoiceType.SalesReturn);
  const others = [{ title: 'Bonus', amount: 400, add: false }];
  const items = [{ product: cup, quantity: 4, unitPrice: 1000, amount: 4000, discountFormula: '100', discount: 100 }];
  const invoice = new Invoice({ ...sale, freight: 90, others, items });
  form.takeBack(invoice);
  form.open(invoice);
  // Changes the quantity and has the rows counted again, since freight and deductions are shared
  // out anew only with gridEdited. The figures are read from the invoice itself, which the form
  // updates in place.
  const costs = (quantity: number) => {
    form.lines.items[0].quantity = quantity;
    form.lines.gridEdited();
    return [invoice.freight, invoice.others!.map(({ amount }) => amount), form.lines.totals.total];
  };
  // With no goods left, the costs go to nothing, and the deduction leaves the list. The next call
  // shows that this loses nothing: four cups bring back 90 and 400 in full.
  expect([costs(1), costs(0), costs(4)]).toEqual([
    [23, [100], 898],
    [0, [], 0],
    [90, [400], 3590],
  ]);
  // A typed freight stops following the goods, while the deduction goes on: two cups give 2000
  // less 50, plus the typed 50, less 200, which is 1800.
  invoice.freight = 50;
  expect(costs(2)).toEqual([50, [200], 1800]);
  // Removing the deductions counts as typing, too, so the next count must not put them back.
  invoice.others = [];
  form.lines.gridEdited();
  expect([invoice.freight, invoice.others]).toEqual([50, []]);

  // A stored return keeps what was typed in it, and goes on with the rest.
  const [half, whole] = [2, 4].map((quantity) => ({ items: [{ product: cup, quantity, unitPrice: 1000 }] }));
  // Half of the goods would carry 45 of freight and 200 of the deduction. The stored 50 differs
  // from its share and so counts as typed; the 200 matches and may go on following.
  const stored = new Invoice({ ...sale, ...half, freight: 50, others: [{ ...others[0], amount: 200 }] });
  form.open(stored);
  // The costs are compared with the sale while the rows still have their stored quantity. Only
  // then does a difference mean that somebody typed it; after the change to one cup, each stored
  // figure would differ from its share.
  form.lines.returnedCosts = new ReturnedCosts(new Invoice({ ...sale, ...whole, freight: 90, others }), stored);
  form.lines.items[0].quantity = 1;
  form.lines.gridEdited();
  expect(stored).toMatchObject({ freight: 50, others: [{ amount: 100 }] });
});

it('tells of a draft return in other money only where somebody has typed its prices', () => {
  const form = formOf(InvoiceType.SalesReturn);
  // The two runs differ in priceTyped alone. A price that follows the sale is converted without a
  // word, whereas a typed one keeps its figure when the return leaves rials, and that has to be
  // told. The way back to rials brings no warning, since the figure fits there again.
  const told = [false, true].map((priceTyped) => {
    const items = [{ id: 3, product: cup, quantity: 1, unitPrice: 47, mainPrice: 47, priceTyped }];
    form.open(new Invoice({ ...sale, id: 7, status: InvoiceStatus.Draft, items }));
    const warnings = ['USD', 'IRR', 'USD'].map((currency) => form.setCurrency(currency));
    return [...warnings, form.lines.takesCharge(form.lines.items[0])];
  });
  expect(told).toEqual([
    ['', '', '', true],
    ['Typed-Amounts-Stay', '', 'Typed-Amounts-Stay', false],
  ]);
});

it('leaves the figures of an approved return until somebody changes its lines', () => {
  const form = formOf(InvoiceType.SalesReturn);
  // Twelve pieces at the rounded price of 83 make 996, while the box that was sold cost 1000. The
  // stored return must not creep up to 1000 just because it was opened.
  const line = { id: 3, product: tea, unit: 'piece', quantity: 12, mainQuantity: 1, unitPrice: 83, amount: 996 };
  const stored = new Invoice({
    ...sale,
    id: 7,
    status: InvoiceStatus.Approved,
    items: [{ ...line, totalAmount: 996 }],
  });
  const sold = [{ product: tea, unit: 'box', quantity: 1, mainQuantity: 1, unitPrice: 1000 }];
  form.open(stored);
  form.lines.returnedCosts = new ReturnedCosts(new Invoice({ ...sale, items: sold }), stored);
  // Counts the rows anew before it reads the total; the comma operator does both in one
  // expression.
  const total = () => (form.lines.gridEdited(), form.lines.totals.total);
  expect(total()).toBe(996);
  form.lines.items[0].quantity = 6;
  // Called for its effect: the return is counted at six pieces, so the next lines show that going
  // back to twelve restores the stored 996 and the unit.
  total();
  form.lines.items[0].quantity = 12;
  expect([total(), form.lines.items[0].unit]).toEqual([996, 'piece']);
  // Tomans take over what rounding has left of the sale, and rials have it back.
  const totals = ['IRT', 'IRR'].map((currency) => (form.setCurrency(currency), form.lines.totals.total));
  expect(totals).toEqual([100, 996]);
});

// Goods that are worth nothing give no amounts by which to share the freight, so it goes by
// quantity: one of three cups takes 30 of 90. Both ways of being free must lead there, a discount
// of 100% and a price of 0.
it.each([
  ['discounted away', { unitPrice: 1000, discountFormula: '100%', discount: 3000 }],
  ['without a price', { unitPrice: 0 }],
])('gives back the same part of the freight of free goods, %s', (_, price) => {
  const form = formOf(InvoiceType.SalesReturn);
  const invoice = new Invoice({
    ...sale,
    freight: 90,
    items: [{ product: cup, quantity: 3, mainQuantity: 3, ...price }],
  });
  form.takeBack(invoice);
  form.open(invoice);
  form.lines.items[0].quantity = 1;
  form.lines.gridEdited();
  expect(invoice.freight).toBe(30);
});

// A quarter of 12340 rials is 3085, which is 308.5 tomans and shows as 309. Back in rials it has
// to be 3085 again and not 3090, so the share is taken from the sale and not from the rounded
// toman figure.
it('gives back the same part of freight and deductions in tomans as in rials', () => {
  const form = formOf(InvoiceType.SalesReturn);
  const whole = { freight: 12340, others: [{ title: 'Packing', amount: 5000, add: true }] };
  const items = [{ product: cup, quantity: 4, unitPrice: 1000 }];
  const invoice = new Invoice({ ...sale, ...whole, items });
  form.takeBack(invoice);
  form.open(invoice);
  const costs = (currency: string, quantity: number) => {
    // The currency is set only when it changes, so each step tests either a real change or a plain
    // count.
    if (currency !== form.invoice.currency) form.setCurrency(currency);
    form.lines.items[0].quantity = quantity;
    form.lines.gridEdited();
    return [form.invoice.freight, form.invoice.others![0].amount];
  };
  expect([costs('IRT', 1), costs('IRR', 1), costs('IRT', 4), costs('IRR', 4)]).toEqual([
    [309, 125],
    [3085, 1250],
    [1234, 500],
    [12340, 5000],
  ]);

  const others = [{ ...whole.others[0], amount: 500 }];
  // The same money as the whole sale, but stored in tomans: 1234 for 12340 rials. Compared as bare
  // figures they would look typed; compared by worth they are the full share, so half of the goods
  // takes 617 and 250.
  const inTomans = { currency: 'IRT', freight: 1234, others, items: [{ product: cup, quantity: 4, unitPrice: 100 }] };
  const stored = new Invoice({ ...sale, ...inTomans });
  form.open(stored);
  form.lines.returnedCosts = new ReturnedCosts(new Invoice({ ...sale, ...whole, items }), stored);
  expect(costs('IRT', 2)).toEqual([617, 250]);
});

// Each way ends in the currency of the sale, so the figures must be the ones from the start. They
// are small on purpose: 6 and 14 rials are 0.6 and 1.4 tomans, both 1 when rounded, and would come
// back as 10 and 10 if the rounded figures were converted.
it.each([
  ['USD', ['IRR', 'IRT', 'USD']],
  ['IRR', ['IRT', 'IRR']],
  ['IRR', ['IRT', 'USD', 'IRR']],
])(
  'gives back what a sale in %s has charged after %s were chosen, and goes on following the goods',
  (currency, ways) => {
    const form = formOf(InvoiceType.SalesReturn);
    const others = [{ title: 'Packing', amount: 14, add: true }];
    const invoice = new Invoice({
      ...sale,
      currency,
      freight: 6,
      others,
      items: [{ product: cup, quantity: 2, unitPrice: 18 }],
    });
    form.takeBack(invoice);
    form.open(invoice);
    // Walks through the currencies and then counts the rows, because a wrong share might show only
    // at the next count.
    const turn = () => {
      ways.forEach((way) => form.setCurrency(way));
      form.lines.gridEdited();
      return [invoice.freight, invoice.others![0].amount];
    };
    const whole = turn();
    form.lines.items[0].quantity = 1;
    form.lines.gridEdited();
    expect([whole, turn()]).toEqual([
      [6, 14],
      [3, 7],
    ]);
    // After this the freight is typed and stays 5 through every change of currency, while the
    // packing still takes its half, 7.
    invoice.freight = 5;
    expect(turn()).toEqual([5, 7]);
  },
);

// Each part may be in another currency, and the rounding of one has to be made up by a later one.
// With four parts, the first owes 308.5 tomans of freight and can only give 309, so the others
// share what is left of the 12340 rials.
it.each([
  ['IRR', ['IRT', 'IRT']],
  ['IRR', ['IRT', 'IRR']],
  ['IRR', ['IRT', 'IRR', 'IRT', 'IRR']],
  ['IRT', ['IRR', 'IRR', 'IRT']],
])('gives back just what a sale in %s has charged, though its goods come back in %s', (currency, parts) => {
  const others = [{ title: 'Packing', amount: 5000, add: true }];
  // Brings the totals of the parts to rials, so that they can be added whatever currency each one
  // came back in.
  const rialsIn = (one: string) => (one === 'IRT' ? 10 : 1);
  const quantity = parts.length;
  const whole = { freight: 12340, others, items: [{ product: cup, quantity, unitPrice: 33330, tax: 3330 * quantity }] };
  const returnedParts: any[] = [];
  const totals = parts.map((own, id) => {
    const form = formOf(InvoiceType.SalesReturn);
    // Each invoice gets its own copy of the list, so that parts pushed later can't reach a form
    // that is already counted.
    const invoice = new Invoice({ ...sale, ...whole, currency, returnedParts: [...returnedParts] });
    form.takeBack(invoice);
    form.open(invoice);
    if (own !== currency) form.setCurrency(own);
    form.lines.items[0].quantity = 1;
    form.lines.gridEdited();
    // The row is written out as a stored part lists it, with the id of the product and the
    // quantity in the main unit. By these the next return can tell how much of the sale has gone
    // back.
    const lines = [{ ...form.lines.items[0].createInvoiceItem(), productId: cup.id, mainQuantity: 1 }];
    returnedParts.push({ id: id + 1, currency: own, freight: invoice.freight, others: invoice.others, lines });
    return form.lines.totals.total * rialsIn(own);
  });
  // A cup costs 33330 and 3330 of tax, together 36660, and freight and packing add 17340 once for
  // the whole sale. The sum must fit to the last rial, without tolerance.
  expect(sum(totals, 0)).toBe((36660 * quantity + 17340) * rialsIn(currency));
});

// None of the sums divides evenly: three rounded thirds of 100 make 99, and three of 302 make 303.
// Some part has to take the difference, whichever sizes the parts have and in whatever order they
// come.
it.each([
  ['three pieces', [1, 1, 1], 1005],
  ['a free piece with the last one', [1, 1, 1], 1005, { product: cup, quantity: 1, unitPrice: 0 }],
  ['weighed goods', [0.5, 0.5, 2], 1001],
  ['in another order', [2, 0.3, 0.7], 1005],
])('gives back in parts just what a sale has charged: %s', (_, parts, unitPrice, free?: object) => {
  const others = [{ title: 'Packing', amount: 50, add: true }];
  const item = { product: cup, quantity: 3, unitPrice, discountFormula: '10%', discount: 302, tax: 244 };
  const returnedParts: any[] = [];
  const totals = parts.map((quantity, place) => {
    const form = formOf(InvoiceType.SalesReturn);
    const invoice = new Invoice({
      ...sale,
      freight: 100,
      others,
      items: [{ ...item }, ...(free ? [{ ...free }] : [])],
      returnedParts: [...returnedParts],
    });
    form.takeBack(invoice);
    form.open(invoice);
    form.lines.items[0].quantity = quantity;
    // The free piece belongs to the last part, so earlier ones drop its row. This happens before
    // the count, or the free row would have its share in their costs.
    if (free && place < parts.length - 1) form.lines.items.splice(1, 1);
    form.lines.gridEdited();
    const line = form.lines.items[0].createInvoiceItem();
    const { freight, others: own } = invoice;
    returnedParts.push({
      id: place + 1,
      freight,
      others: own,
      lines: [{ ...line, productId: cup.id, mainQuantity: quantity }],
    });
    return form.lines.totals;
  });
  // Adds one figure over all parts. Tax, freight and other costs are checked apart from the total,
  // since two wrong shares could cancel each other out there.
  const back = (figure: 'tax' | 'freight' | 'other' | 'total') => totals.reduce((all, one) => all + one[figure], 0);
  // For three pieces at 1005 this is 3015 less 302, plus 244 of tax and 150 of costs, which is
  // 3107.
  const total = Math.round(3 * unitPrice) - 302 + 244 + 150;
  expect([back('tax'), back('freight'), back('other'), back('total')]).toEqual([244, 100, 50, total]);
});

// Both lines hold the same product, so its id alone can't tell whether a paid or the free piece
// has come back. The discount of 25 on two pieces doesn't halve into whole rials either: 13 twice
// would be 26.
it.each([
  ['last', [1, 1, 0]],
  ['first', [0, 1, 1]],
])('gives back just what was paid for two pieces with a third one free, which comes back %s', (_, paid) => {
  const items = [
    { product: cup, quantity: 2, unitPrice: 1000, discountFormula: '25', discount: 25 },
    { product: cup, quantity: 1, unitPrice: 1000, discountFormula: '100%', discount: 1000 },
  ];
  const returnedParts: any[] = [];
  const totals = paid.map((isPaid, place) => {
    const form = formOf(InvoiceType.SalesReturn);
    const invoice = new Invoice({ ...sale, freight: 99, items, returnedParts: [...returnedParts] });
    form.takeBack(invoice);
    form.open(invoice);
    // Keeps only the row that comes back this time: the first line was paid, the second was free.
    form.lines.items = [form.lines.items[isPaid ? 0 : 1]];
    form.lines.items[0].quantity = 1;
    form.lines.gridEdited();
    const lines = [{ ...form.lines.items[0].createInvoiceItem(), productId: cup.id, mainQuantity: 1 }];
    returnedParts.push({ id: place + 1, freight: invoice.freight, others: [], lines });
    return form.lines.totals.total;
  });
  // Two pieces cost 2000 less 25, the third nothing, and the freight of 99 is given back once over
  // the three returns.
  expect(sum(totals, 0)).toBe(1975 + 99);
});

// The box cost 1000 and 100 of tax. Six pieces went back earlier for 498 and 50, so 502 and 50 are
// left for the other six.
it('gives back a box that returns by the piece for all that it cost, though a piece has a rounded price', () => {
  const items = [{ product: tea, unit: 'box', quantity: 1, unitPrice: 1000, tax: 100 }];
  const lines = [{ productId: tea.id, mainQuantity: 0.5, quantity: 6, unitPrice: 83, discount: 0, tax: 50 }];
  const form = formOf(InvoiceType.SalesReturn);
  // Six of twelve pieces are half a box, hence the main quantity of 0.5. The part was counted at
  // 83 a piece, 2 rials short of its half of the price.
  const invoice = new Invoice({ ...sale, items, returnedParts: [{ id: 1, freight: 0, others: [], lines }] });
  form.takeBack(invoice);
  form.open(invoice);
  const [row] = form.lines.items;
  row.unit = 'piece';
  const given = [5, 6].map((quantity) => {
    row.quantity = quantity;
    form.lines.gridEdited();
    return [row.unitPrice, row.discount, row.totalAmount];
  });
  // Five pieces are not yet the last ones: 415 and 42 of tax. The sixth completes the box, so the
  // price goes up to 84 and a discount of 2 brings 504 down to the 502 that are left; with 50 of
  // tax that is 552.
  expect(given).toEqual([
    [83, 0, 457],
    [84, 2, 552],
  ]);
});

/**
 * One entry for each line of the sale, in its order: the position names the row. A quantity of 0
 * leaves that line out of the return, and a price stands only where one was agreed for it.
 */
type Part = [unit: string, quantity: number, unitPrice?: number][];

/** Takes a part of a sale back, and answers it as the next return is told of it. */
function giveBack(source: Json, part: Part) {
  // Each part gets a form of its own, so that what an earlier return has taken is known only
  // through returnedParts.
  const form = formOf(InvoiceType.SalesReturn);
  const invoice = new Invoice(source);
  form.takeBack(invoice);
  form.open(invoice);
  // The rows are found by their place, so none may be removed before this loop is done.
  // Object.assign skips an undefined source, which leaves the price to the form where the part
  // names none.
  part.forEach(([unit, quantity, unitPrice], place) => {
    const row = form.lines.items[place];
    Object.assign(row, { unit, quantity }, unitPrice && { unitPrice });
  });
  // Rows with a quantity of 0 go before the count, so that they take no part in sharing out the
  // costs.
  form.lines.items = form.lines.items.filter(({ quantity }) => quantity);
  form.lines.gridEdited();
  const lines = form.lines.items.map((row) => {
    const line = row.createInvoiceItem();
    // A spread copies own properties only, so the main quantity is read by name and is there even
    // if the item computes it.
    return { ...line, productId: line.product!.id, mainQuantity: line.mainQuantity };
  });
  // Ids count up from 1 by the parts that the sale already has. The total is added for the tests,
  // which compare it with what was sold.
  return {
    id: (source['returnedParts']?.length ?? 0) + 1,
    freight: 0,
    others: [],
    lines,
    total: form.lines.totals.total,
  };
}

// The goods are worth nothing after their discount, so each total consists of tax alone. A third
// of 100 is 33, and the last piece takes the 34 that are left.
it('gives back the part of the tax on free goods that belongs to those which come back, and all of it in the end', () => {
  const free = { unitPrice: 1000, amount: 3000, discountFormula: '100%', discount: 3000 };
  const items = [{ product: cup, quantity: 3, ...free, tax: 100, taxTyped: true }];
  const returnedParts: ReturnType<typeof giveBack>[] = [];
  // The parts have to be taken one after the other, because each source lists the ones before it.
  for (let place = 0; place < 3; place++)
    returnedParts.push(giveBack({ ...sale, items, returnedParts: [...returnedParts] }, [['piece', 1]]));
  expect(returnedParts.map(({ total }) => total)).toEqual([33, 33, 34]);
});

// The last figure is what the sale charged with tax: two boxes at 17.49 are 34.98 and 3.50, so
// 38.48. A hundredth of 17.49 can't be written in cents, so pieces alone would miss the sum and
// the last part has to make it good. A price agreed for the last part is taken at its word
// instead: fifty at 0.17 and fifty at 0.16 make 16.50, and 1.65 of tax brings that to 18.15, not
// 19.24.
it.each<[string, Part, Part[], number]>([
  ['the last box as a box', [['box', 2, 17.49]], [[['piece', 100]], [['box', 1]]], 38.48],
  ['half a box last', [['box', 1, 17.49]], [[['piece', 50]], [['box', 0.5]]], 19.24],
  [
    'pieces and a box at two prices at once',
    [
      ['box', 1, 17.49],
      ['box', 1, 15],
    ],
    [
      [
        ['piece', 100],
        ['box', 1],
      ],
    ],
    35.74,
  ],
  [
    'the same one after the other',
    [
      ['box', 1, 17.49],
      ['box', 1, 15],
    ],
    [
      [
        ['piece', 100],
        ['box', 0],
      ],
      [
        ['piece', 0],
        ['box', 1],
      ],
    ],
    35.74,
  ],
  ['pieces as a box', [['piece', 100, 0.17]], [[['box', 1, 17.49]]], 18.7],
  ['the last pieces at an agreed price', [['box', 1, 17.49]], [[['piece', 50]], [['piece', 50, 0.16]]], 18.15],
])('gives back all that goods have cost, however they are counted: %s', (_, sold, parts, total) => {
  // With a hundred pieces to the box, the rounding of the piece price weighs a hundredfold, so an
  // error of a fraction of a cent shows up in the total.
  const product = new Product({ ...tea, conversionFactor: 100 });
  const dollars = { ...sale, currency: 'USD', currencyRate: 1 };
  const items = sold.map(([unit, quantity, unitPrice = 0], place) => {
    // The tax is stored as the sale would have it, 10% rounded to cents for each line. Two lines
    // at 17.49 and 15 thus have 1.75 and 1.50, which gives the 35.74 of the cases with two prices.
    const tax = round(quantity * unitPrice * 0.1, 2);
    // unitFactor says how many of the unit make one box: 1 for the box itself, 100 for pieces.
    return {
      id: place + 1,
      product,
      unit,
      quantity,
      unitPrice,
      tax,
      unitFactor: unit === 'box' ? 1 : 100,
      subFactor: 100,
    };
  });
  const returnedParts: any[] = [];
  for (const part of parts)
    returnedParts.push(giveBack({ ...dollars, items, returnedParts: [...returnedParts] }, part));
  const totals = returnedParts.map((part) => part.total);
  // The case of pieces that return as a box shows the limit on the other side: a hundred at 0.17
  // were sold for 18.70 with tax, and no more than that comes back, though the box is given the
  // price of 17.49.
  expect(sum(totals, 2)).toBe(total);
});

// A box of 1000 holds twelve pieces at 83.33, so 1200 pieces at a rounded 83 would make 99,600 and
// not the 100,000 of a hundred boxes. Pieces and boxes together must still come to all that was
// paid.
it.each([
  [10, 9, 5_262_668],
  [12, 200, 1000],
])('gives back all that boxes of %d have cost, though pieces were corrected to boxes', (conversionFactor, ...sold) => {
  const product = new Product({ ...tea, conversionFactor });
  const [quantity, unitPrice] = sold;
  const amount = quantity * unitPrice;
  const whole = { ...sale, items: [{ product, unit: 'box', quantity, unitPrice, amount, tax: round(amount / 10, 0) }] };
  const half = quantity / 2;
  const pieces = giveBack(whole, [['piece', half * conversionFactor]]);
  const boxes = giveBack({ ...whole, returnedParts: [pieces] }, [['box', half]]);
  // Here the first return is counted again in boxes while the second one already exists, so that
  // only the second is listed as returned. It must come to the same sum as in pieces, or the two
  // would no longer add up to the sale.
  const corrected = giveBack({ ...whole, returnedParts: [boxes] }, [['box', half]]);
  expect([pieces.total + boxes.total, corrected.total]).toEqual([round(amount * 1.1, 0), pieces.total]);
});

// One cup of two has a share of 45 in the freight of 90, but may take no more than is left. After
// 0 it takes its 45, after 60 the remaining 30, and after 91 nothing, not a negative sum.
it.each([
  [0, 45],
  [60, 30],
  [91, 0],
])(
  'leaves to the last part what was typed otherwise before, and gives no more back than is left: %d',
  (before, freight) => {
    const form = formOf(InvoiceType.SalesReturn);
    const items = [{ product: cup, quantity: 2, unitPrice: 1000, discountFormula: '10%', discount: 200, tax: 180 }];
    // The earlier part went back at another price, without discount or tax. That must not shift
    // the second cup, which keeps its own half of both: 100 and 90.
    const lines = [{ productId: cup.id, mainQuantity: 1, quantity: 1, unitPrice: 900, discount: 0, tax: 0 }];
    const invoice = new Invoice({
      ...sale,
      freight: 90,
      items,
      returnedParts: [{ id: 1, freight: before, others: [], lines }],
    });
    form.takeBack(invoice);
    form.open(invoice);
    const [row] = form.lines.items;
    row.quantity = 1;
    form.lines.gridEdited();
    expect([row.discount, row.tax, invoice.freight]).toEqual([100, 90, freight]);
  },
);

it('gives a salesman who was replaced by mistake the agreed percent again', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, salesmanPercent: 8 }));
  const other = new Salesman({ id: 6, salesPercent: 1 });
  // Both salesmen are set on one invoice in turn. The first brings his own percent, 1; the second
  // is the one from the sale, so the 8 stored there comes back and not the 3 from his record.
  const percents = [other, new Salesman(salesman)].map((one) => (form.setSalesman(one), form.invoice.salesmanPercent));
  expect(percents).toEqual([1, 8]);
});

it('leaves the return of a sale without a salesman as it is', () => {
  const defaults = { salesman: '0001' };
  const form = formOf(InvoiceType.SalesReturn, { salesmanRequired: true }, { owner: true, defaults });
  // Checked on the fresh return first, so that the later false comes from the sale and not from a
  // setting that had no effect.
  expect(form.salesmanRequired).toBe(true);
  const invoice = new Invoice({ ...sale, salesman: null });
  form.takeBack(invoice);
  form.open(invoice);
  // The code matches the member's default, so this salesman would be filled in on an ordinary
  // invoice. A sale without one leaves nobody from whom to take a commission back, so the field
  // stays empty and isn't demanded.
  form.selectDefaultSalesman([new Salesman({ ...salesman, code: defaults.salesman })]);
  expect([form.salesmanRequired, invoice.salesman]).toEqual([false, null]);
});

it('copies at the present rate, and takes back at that of the sale, with prices that nobody has typed anew', () => {
  const form = formOf(InvoiceType.Sales);
  // Neither invoice is opened: copy and takeBack have done their work on the object itself once
  // they return. A copy is a new sale and goes by today's 400; a return has to give back what was
  // paid, so it stays at 300.
  const made = (['copy', 'takeBack'] as const).map((make) => {
    const items = [{ product: cup, unitPrice: 1, priceTyped: true }];
    const invoice = new Invoice({ ...sale, currency: 'USD', currencyRate: 300, items });
    form[make](invoice);
    return [invoice.currencyRate, invoice.items![0].priceTyped];
  });
  expect(made).toEqual([
    [400, false],
    [300, false],
  ]);
});

it('takes no price as typed that was typed in another currency', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, items: [{ product: cup, quantity: 1, unitPrice: 18, priceTyped: true }] }));
  const [row] = form.lines.items;
  expect(row.priceTyped).toBe(true);
  form.setCurrency('USD');
  // The figure 18 stays in dollars, but it is no longer what somebody typed for this currency, so
  // the flag goes.
  expect([row.unitPrice, row.priceTyped]).toEqual([18, false]);
  // A figure with more places than rials have comes back whole.
  row.unitPrice = 12.26;
  // Rials show 12, yet dollars give 12.26 again: the form goes back to the figure as it was typed,
  // not to the rounded one.
  const prices = ['IRR', 'USD'].map((currency) => (form.setCurrency(currency), row.unitPrice));
  expect(prices).toEqual([12, 12.26]);
});

// The balance is in rials and is turned into dollars at today's 400, not at the invoice's 300. A
// new invoice isn't part of the balance yet, so 20,000 paid ahead is a credit of 50. For a stored
// one, 6000 is just the 15 dollars that it still asks, and 4000 the 10 that are left after
// returned goods, so neither leaves a credit.
it.each([
  ['has paid ahead', 0, -20000, 15, 50],
  ['owes the invoice alone', 9, 6000, 15, 0],
  ['owes what returned goods leave of it', 9, 4000, 10, 0],
])('counts what a customer has to his credit at the rate of the day (%s)', (_, id, balance, toPay, credited) => {
  const form = formOf(InvoiceType.Sales);
  const inDollars = { currency: 'USD', currencyRate: 300, remaining: 15, toPay };
  form.open(new Invoice({ ...sale, id, contact: { id: 1, balance }, ...inDollars }));
  expect(form.credited).toBe(credited);
});

it('copies at the prices that were agreed, whoever buys, and without the pieces that have gone', () => {
  const form = formOf(InvoiceType.Sales);
  // The first price differs from today's 1000 and so was agreed; the second is simply the sales
  // price. That decides which of them may move to the trade list below.
  const items = [
    { product: tea, quantity: 2, unitPrice: 700, priceTyped: true, serialNumbers: ['S1', 'S2'], description: 'Tea - S1, S2' },
    { product: tea, quantity: 1, unitPrice: 1000 },
  ]; // prettier-ignore
  const copy = new Invoice({ ...sale, note: 'S1, S2', items, totalAmount: 2400, paidAmount: 2400 });
  form.copy(copy);
  form.open(copy);
  // The sale was paid in full, but the copy hasn't been, so all of its total is still open.
  expect(form.rest).toBe(form.lines.totals.total);
  form.setContact(new Contact({ id: 9, priceList: 'trade' }));
  // The 700 stays although it no longer counts as typed, while the ordinary price follows the new
  // customer to 900. Serial numbers belong to pieces that were sold, so they leave the line, its
  // description and the note.
  expect(form.lines.items).toMatchObject([
    { unitPrice: 700, priceTyped: false, quantity: 2, serialNumbers: [], description: 'Tea' },
    { unitPrice: 900 },
  ]);
  expect(copy.note).toBe('');
});

// At 500 and today's 10%, the tax would be 50. The lines with 45 and 0 keep theirs in the copy, so
// these two are named and the first is not.
it('says whose tax a copy of a sale keeps though the rate has changed', () => {
  const taxed = { quantity: 1, unitPrice: 500 };
  const items = [50, 45, 0].map((tax, place) => ({
    ...taxed,
    tax,
    product: new Product({ ...tea, id: 41 + place, code: '', name: `of ${tax}` }),
  }));
  // The spy has to be in place before the copies are made. It still calls the real method, so the
  // wording of the list stays as users get it.
  const translate = vi.spyOn(translator(), 'translate');
  // Only the last round may tell something: a return is meant to keep the old tax, and an invoice
  // without tax has none that could have changed.
  for (const [type, withoutTax] of [
    [InvoiceType.SalesReturn, 0],
    [InvoiceType.Sales, 1],
    [InvoiceType.Sales, 0],
  ] as const)
    formOf(type).copy(new Invoice({ ...sale, withoutTax, items }));
  const told = translate.mock.calls.flatMap(([key, names]) => (key === 'Copy-Keeps-Taxes' && names) || []);
  expect(told).toEqual([translator().listed(['of 45', 'of 0'])]);
});

// A unit with another name is found by its factor: 1 is the box of today and 12 the piece. A name
// that still exists stays, although its factor was 10, and so does a pallet, for which neither
// name nor factor fits.
it('copies in the units of today, whatever they were called then', () => {
  const units = [
    ['carton', 1],
    ['bottle', 12],
    ['piece', 10],
    ['pallet', 0.1],
  ].map(([unit, unitFactor]) => ({ product: tea, quantity: 1, unitPrice: 5, unit, unitFactor }));
  const invoice = new Invoice({ ...sale, items: units });
  formOf(InvoiceType.Sales).copy(invoice);
  expect(invoice.items!.map(({ unit }) => unit)).toEqual(['box', 'piece', 'piece', 'pallet']);
});

it("begins with the member's own contact and salesman, and gives no right that was not granted", () => {
  const own = { id: 2, displayName: 'Mina', active: true };
  const setting = { defaultContact: { id: 1 }, userDefaultContact: own, disableTax: true };
  const form = formOf(InvoiceType.Sales, setting, { salesman, permissions: [Permission.SaleInvoice_Discount] });
  // The member's own contact goes before the general default, and his 3 percent come from the
  // salesman to whom his account is tied.
  expect(form.invoice).toMatchObject({ contactTitle: 'Mina', salesmanPercent: 3 });
  // Only the right to discounts was granted, so this member can neither pick another salesman nor
  // change a price.
  expect([form.disableSalesman, form.allowDiscount, form.allowChangePrice]).toEqual([true, true, false]);
  expect([form.lines.productScanned({ product: tea }).tax, form.showTax]).toEqual([0, false]);
  expect(formOf(InvoiceType.Wastage, setting)).toMatchObject({ allowDiscount: false, invoice: { contact: null } });
  // An inactive contact of his own leaves the invoice without one, although the setting also names
  // a general default.
  const gone = { ...setting, userDefaultContact: { ...own, active: false } };
  expect(formOf(InvoiceType.Sales, gone).invoice.contact).toBeNull();
  // A customer is nobody's supplier.
  expect(formOf(InvoiceType.Bill, setting).invoice.contact).toBeNull();
});

// The cups were sold with 20,000 off 100,000. Eight of them with the same fixed sum would cost
// nothing, so for a member without the right it becomes 20%, which is 1600. For larger quantities
// the sum is the limit, and he gets no more than was granted.
it('lets whoever may give no discounts sell less of what was discounted at the same part, and more for no higher one', () => {
  const items = [
    { product: cup, quantity: 100, unitPrice: 1000, amount: 100_000, discountFormula: '20000', discount: 20_000 },
    { product: tea, quantity: 6, unitPrice: 300_000, amount: 1_800_000, discountFormula: '10%', discount: 180_000 },
  ];
  const off = (form: InvoiceForm, quantity: number) => {
    Object.assign(form.lines.items[0], { quantity });
    form.lines.gridEdited();
    return form.lines.items[0].discountFormula;
  };
  // Both forms open the same invoice; only the right to give discounts differs. The owner's fixed
  // 20,000 stays as it is for eight cups, since he may give it.
  const [owner, clerk] = [{ owner: true }, { owner: false }].map((member) => formOf(InvoiceType.Sales, {}, member));
  for (const form of [owner, clerk]) form.open(new Invoice({ ...sale, items }));
  expect([off(owner, 8), off(clerk, 8), clerk.lines.items[0].discount, off(clerk, 100)]).toEqual([
    '20000',
    '20%',
    1600,
    '20000',
  ]);
  const [first, second] = clerk.lines.items;
  // The order matters: up to 600 first, where both discounts stop at their sums, then down, where
  // both must find their percent again. At 3, that is 600 of 3000 and 90,000 of 900,000.
  const discounts = [600, 3, 6].map((quantity) => {
    first.quantity = second.quantity = quantity;
    clerk.lines.gridEdited();
    return [first, second].map(({ discount, discountFormula }) => [discount, discountFormula]);
  });
  expect(discounts).toEqual([
    [
      [20_000, '20000'],
      [180_000, '180000'],
    ],
    [
      [600, '20%'],
      [90_000, '10%'],
    ],
    [
      [1200, '20%'],
      [180_000, '10%'],
    ],
  ]);
  // In tomans, there are a tenth as many of them, and of dollars the same part.
  const inOther = ['IRT', 'IRR', 'USD', 'IRR'].map((currency) => {
    clerk.setCurrency(currency);
    clerk.lines.gridEdited();
    return [first, second].map(({ discount, amount }) => discount / amount);
  });
  expect(inOther).toEqual(inOther.map(() => [0.2, 0.1]));
  // What was granted comes back once a stored slip in the quantity is corrected.
  const granted = { grantedAmount: 100_000, grantedDiscount: 20_000 };
  for (const [quantity, discountFormula, discount] of [
    [200, '20000', 20_000],
    [50, '20%', 10_000],
  ] as const) {
    const slip = { ...items[0], quantity, amount: 1000 * quantity, discountFormula, discount, ...granted };
    clerk.open(new Invoice({ ...sale, items: [slip] }));
    off(clerk, 100);
    expect(clerk.lines.items[0].discount).toBe(20_000);
  }
  // A vendor's discount lowers what the business pays, so it holds for any quantity, to the rial.
  const bill = formOf(InvoiceType.Bill, {}, { owner: false });
  const bought = { product: tea, quantity: 1, unitPrice: 300_000, amount: 300_000 };
  bill.open(new Invoice({ ...sale, items: [{ ...bought, discountFormula: '50000', discount: 50_000 }] }));
  off(bill, 600);
  // The vendor gave 50,000 on one, so 600 bring 30,000,000. The share is a sixth, and written as
  // 16.67% it would give 30,006,000, so it must not go through a rounded percent.
  expect(bill.lines.items[0].discount).toBe(30_000_000);
});

it('leaves tax off for the invoice for which it was turned off, also when that is opened or copied, and for no other', () => {
  const form = formOf(InvoiceType.Sales);
  // Scans taxable goods and answers their tax: 100 when tax is on, 0 when it is off. That shows
  // the state of the switch from the outside.
  const scan = () => form.lines.productScanned({ product: new Product({ ...tea, id: 8 }) }).tax;
  form.open(new Invoice({ ...sale, items: [{ ...sale.items[0], tax: 50 }] }));
  form.lines.toggleTax();
  // Taken after the switch and before the scan, so it is what would be stored of this sale: the
  // switch has to travel in it, for opening as well as for the copy made below.
  const approved = form.toSent(form.lines.filled, InvoiceStatus.Approved);
  const taxes = [scan()];
  const copy = new Invoice(approved);
  form.copy(copy);
  // Older invoices don't say whether it was turned off.
  const older = [new Invoice({ ...sale, status: InvoiceStatus.Draft }), new Invoice(sale)];
  // A new invoice comes first, to show that the switch doesn't stay with the form. Of the two
  // without a note of it, both with an untaxed line, the draft goes on without tax and the
  // approved one taxes what is added.
  for (const next of [form.create(), new Invoice(approved), copy, ...older]) {
    form.open(next);
    taxes.push(scan());
  }
  expect(taxes).toEqual([0, 100, 0, 0, 0, 100]);
});

it('takes the due date along while it is the day of the invoice', () => {
  const form = formOf(InvoiceType.Bill);
  const [first, second, later] = [1, 2, 9].map((day) => new Date(2026, 4, day));
  // A date that couldn't be read comes as none.
  for (const date of [null, first]) form.setDate(date);
  expect(form.invoice).toMatchObject({ dateTime: first, dueDate: first });
  // Once the due date differs from the day of the invoice, it was chosen on purpose and stays.
  form.invoice.dueDate = later;
  form.setDate(second);
  expect(form.invoice).toMatchObject({ dateTime: second, dueDate: later });
});

// The first row has the price of the product, the second a typed 950. The customer's list brings
// only the first one down to 900.
it("follows the customer's price list, the currency and its rate with the prices that nobody typed", () => {
  const form = formOf(InvoiceType.Sales);
  const rows = [form.lines.addRow(), form.lines.addRow()];
  const prices = () => rows.map(({ unitPrice }) => unitPrice);
  rows[0].product = tea;
  Object.assign(rows[1], { product: tea, unitPrice: 950 });
  form.setContact(new Contact({ id: 1, priceList: 'trade' }));
  expect(prices()).toEqual([900, 950]);
  // Tomans are the same money, so the list holds there, even one that was chosen for this sale alone, and so does what was typed.
  form.setContact(new Contact({ id: 2 }));
  form.choosePriceList(form.filteredPriceList[1]);
  form.setCurrency('IRT');
  expect(prices()).toEqual([90, 95]);
  form.setCurrency('USD');
  // The chosen list is in rials and doesn't hold in dollars: the price is 1000 / 400 = 2.5, not
  // 900 / 400 = 2.25. The typed 95 keeps its figure, since only tomans and rials count as the same
  // money.
  expect([form.invoice.currencyRate, ...prices()]).toEqual([400, 2.5, 95]);
  form.selectPriceList(null);
  form.setRate(500);
  // With the rate typed as 500, the sales price of 1000 becomes 2, so the rate of the invoice goes
  // before that of the table.
  expect([form.invoice.currencyRate, ...prices()]).toEqual([500, 2, 95]);

  // So do those of a draft that is stored already.
  const items = [900, 950].map((unitPrice, place) => ({ product: tea, quantity: 1, unitPrice, priceTyped: !!place }));
  form.open(new Invoice({ ...sale, items, status: InvoiceStatus.Draft }));
  form.setCurrency('USD');
  expect(form.lines.items.map(({ unitPrice }) => unitPrice)).toEqual([2.5, 950]);
});

// Nobody has agreed to a draft yet, so its untyped 700 moves to the list's 900. An approved sale
// keeps its price, and the form has to say so, or the list shown would seem to apply.
it.each([
  [InvoiceStatus.Draft, 900, ''],
  [InvoiceStatus.Approved, 700, 'Prices-Stay-Agreed'],
])('tells where another price list leaves stored prices alone (status %s)', (status, price, warning) => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, items: [{ product: tea, quantity: 1, unitPrice: 700 }], status }));
  expect(form.choosePriceList(form.filteredPriceList[1])).toBe(warning);
  expect(form.lines.items[0].unitPrice).toBe(price);
});

it('keeps the prices of a sale that has just been saved, as if it had been opened', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, id: 0, items: [] }));
  const row = form.lines.addRow();
  row.product = tea;
  const before = row.unitPrice;
  const { invoice } = form;
  // The invoice comes back approved and under an id, while the form goes on with the same rows.
  // From here its price counts as agreed, exactly as after open. The paid amount is 0 so that no
  // warning about a receipt joins the one about prices.
  form.saved(
    new Invoice({ ...invoice, paidAmount: 0, id: 7, status: InvoiceStatus.Approved, items: [row.createInvoiceItem()] }),
  );
  expect(form.setContact(new Contact({ id: 2, priceList: 'trade' }))).toEqual(['Prices-Stay-Agreed']);
  expect(form.choosePriceList(null)).toBe('Prices-Stay-Agreed');
  expect(row.unitPrice).toBe(before);
});

it('tells all that a corrected customer changes, and sells more of the goods at the new prices', () => {
  const form = formOf(InvoiceType.Sales);
  const items = [{ product: tea, quantity: 1, unitPrice: 1000 }];
  const contact = new Contact({ id: 1 });
  form.open(new Invoice({ ...sale, contact, items, paidAmount: 1000, status: InvoiceStatus.Approved }));
  // Two things are told at once: the sold tea stays at 1000 although the new customer has a list,
  // and the receipt for 1000 was made out to somebody else.
  expect(form.setContact(new Contact({ id: 2, priceList: 'trade' }))).toEqual([
    'Prices-Stay-Agreed',
    'Invoice-Has-Receipt-With-Different-Contact',
  ]);
  const sold = () => form.lines.items.map(({ quantity, unitPrice }) => [quantity, unitPrice]);
  // It may be opened anew before more is sold.
  form.open(new Invoice({ ...form.invoice, items: form.lines.items.map((row) => row.createInvoiceItem()) }));
  // What is added goes by the list of the new customer, so it can't join the row that was sold at
  // 1000. It opens a row at 900, and the second scan adds to that one.
  for (const quantity of [1, 2]) form.lines.productScanned({ product: tea, quantity });
  expect(sold()).toEqual([
    [1, 1000],
    [3, 900],
  ]);
  form.setContact(contact);
  // With the first customer back, the price is 1000 again, and the scan joins the row that was
  // sold at it.
  form.lines.productScanned({ product: tea });
  expect(sold()[0]).toEqual([2, 1000]);
});

it.each([InvoiceStatus.Draft, InvoiceStatus.Approved])(
  'gives a stored invoice its prices back with the currency and the customer that it had (status %s)',
  (status) => {
    const form = formOf(InvoiceType.Sales);
    // The tea costs more by now.
    const items = [700, 950].map((unitPrice, place) => ({ product: tea, quantity: 1, unitPrice, priceTyped: !!place }));
    const contact = { id: 1, priceList: 'trade' };
    form.open(new Invoice({ ...sale, contact, items, status }));
    const prices = () => form.lines.items.map(({ unitPrice, priceTyped }) => [unitPrice, priceTyped]);
    const before = prices();
    // The way through dollars must bring back the flags as well as the prices, hence the
    // comparison of both.
    for (const currency of ['USD', 'IRR']) form.setCurrency(currency);
    expect(prices()).toEqual(before);
    for (const next of [{ id: 2 }, contact]) form.setContact(new Contact(next));
    expect(prices()).toEqual(before);

    form.setCurrency('USD');
    // A price changed in dollars replaces the stored one. It stays 3 in rials instead of going
    // back to 700, and isn't taken as typed there.
    form.lines.items[0].unitPrice = 3;
    form.setCurrency('IRR');
    expect(prices()[0]).toEqual([3, false]);
  },
);

// Each figure is rounded by itself: 955 becomes 96, 105 becomes 11, 77 becomes 8, 44 becomes 4 and
// 26 becomes 3. Multiplied back they would be wrong, so rials must return to the exact figures
// from before.
it.each([InvoiceStatus.Draft, InvoiceStatus.Approved])(
  'counts the same money in tomans and in rials again, whoever gave the figures (status %s)',
  (status) => {
    const form = formOf(InvoiceType.Sales);
    const line = { product: tea, quantity: 2, unitPrice: 1000 };
    const items = [line, { ...line, unitPrice: 955, priceTyped: true, discountFormula: '105', discount: 105, tax: 77 }];
    form.open(new Invoice({ ...sale, status, items, freight: 44, others: [{ title: 'Box', amount: 26, add: true }] }));
    const figures = () => [
      form.lines.items.map(({ unitPrice, discount, tax, priceTyped }) => [unitPrice, discount, tax, priceTyped]),
      form.lines.totals.total,
    ];
    const before = figures();
    form.setCurrency('IRT');
    expect([form.invoice.currencyRate, ...figures()]).toEqual([
      10,
      [
        [100, 0, 0, false],
        [96, 11, 8, true],
      ],
      200 + 192 - 11 + 8 + 4 + 3,
    ]);
    form.setCurrency('IRR');
    expect(figures()).toEqual(before);
    // Dollars in between change nothing, nor do they after tomans; but what is typed there is no sum in rials.
    for (const currency of ['USD', 'IRT', 'IRR']) form.setCurrency(currency);
    expect(figures()).toEqual(before);
    for (const currency of ['IRT', 'USD', 'IRR']) form.setCurrency(currency);
    expect(form.lines.totals.total).toBe(before[1]);
    form.setCurrency('USD');
    // The new price was typed in dollars, so there is no sum in rials behind it, and tomans show
    // 400 rather than a tenth of it.
    form.lines.items[0].unitPrice = 400;
    form.setCurrency('IRT');
    expect(form.lines.items[0].unitPrice).toBe(400);
  },
);

// Two at 20, less 5, plus 10 of tax and 15 of freight, make 60. Rials take over the bare figures,
// and only the step from there to tomans divides by ten. Dollars then show the 60 of the sale
// again and not the 6.
it("keeps the figures of a sale in dollars, though it went by tomans, and doesn't take them for tomans later", () => {
  const form = formOf(InvoiceType.Sales);
  const line = { product: tea, quantity: 2, unitPrice: 20, discountFormula: '5', discount: 5, tax: 10 };
  form.open(new Invoice({ ...sale, currency: 'USD', items: [line], freight: 15 }));
  const totals = ['IRR', 'IRT', 'USD', 'IRR', 'USD'].map((currency) => {
    form.setCurrency(currency);
    return form.lines.totals.total;
  });
  expect(totals).toEqual([60, 6, 60, 60, 60]);
});

// Everything here was typed and nothing is stored, so no figure proves that rials were meant.
// Choosing tomans then only names the money; dividing would turn a typed 50,000 into 5000.
it('lets figures that were typed for a new sale stay when tomans are chosen afterwards', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, id: 0, items: [] }));
  const row = form.lines.addRow();
  row.product = tea;
  row.unitPrice = 50_000;
  row.setDiscount('5000');
  form.setCurrency('IRT');
  expect([row.unitPrice, row.discount]).toEqual([50_000, 5000]);
});

it('says so where typed amounts keep their figures beside prices that follow the currency, and where stored ones do', () => {
  const form = formOf(InvoiceType.Sales);
  form.lines.addRow().product = tea;
  // Nothing was typed so far, and the tea's price follows the currency, so the first change has
  // nothing to tell.
  const warnings = [form.setCurrency('USD')];
  // The freight is typed while the form is in dollars. Leaving dollars therefore warns, and coming
  // back to them doesn't, as the figure fits there again.
  form.invoice.freight = 10;
  warnings.push(...['IRR', 'USD'].map((currency) => form.setCurrency(currency)));
  expect(warnings).toEqual(['', 'Typed-Amounts-Stay', '']);
  form.open(new Invoice({ ...sale, currency: 'USD', items: [{ product: tea, quantity: 1, unitPrice: 110 }] }));
  // The price of a stored sale counts like a typed amount: 110 dollars would stay 110 in rials.
  expect(['IRR', 'USD'].map((currency) => form.setCurrency(currency))).toEqual(['Typed-Amounts-Stay', '']);
});

// The change is made once in rials and once in dollars, and the total in tomans must be the same.
// A detour through dollars followed by an edit must not make the form forget that the stored
// figures were rials.
it.each<[string, (lines: InvoiceLines) => void]>([
  ['a quantity was changed', ({ items }) => (items[0].quantity = 3)],
  ['a unit was changed', ({ items }) => (items[0].unit = '2')],
  ['a row was deleted', ({ items }) => items.shift()],
  ['a row was added', (lines) => (lines.addRow().product = tea)],
])('counts a stored sale in tomans after %s in dollars', (_, change) => {
  const totals = [[], ['USD']].map((detour) => {
    const form = formOf(InvoiceType.Sales);
    const items = [10, 5000].map((unitPrice) => ({
      product: tea,
      quantity: 2,
      unitPrice,
      priceTyped: true,
      discountFormula: '10%',
      discount: unitPrice / 5,
    }));
    form.open(new Invoice({ ...sale, status: InvoiceStatus.Approved, items, freight: 500 }));
    // The first run has no detour and gives the yardstick for the second, so no figures need to be
    // written down for the four kinds of change.
    detour.forEach((currency) => form.setCurrency(currency));
    change(form.lines);
    form.setCurrency('IRT');
    return form.lines.totals.total;
  });
  expect(totals[1]).toBe(totals[0]);
});

it('leaves a tax that was typed in dollars as it is when they come back after tomans', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, id: 0, items: [] }));
  form.setCurrency('USD');
  const row = form.lines.addRow();
  row.product = tea;
  // Types a tax of 5 in dollars, lets the change happen and goes through tomans. If tax was turned
  // off meanwhile, it is turned on again before reading, so that the second case shows whether the
  // typed sum outlived the switch.
  const taxAfter = (change: () => void) => {
    row.tax = 5;
    change();
    for (const currency of ['IRT', 'USD']) form.setCurrency(currency);
    if (!form.lines.taxEnabled) form.lines.toggleTax();
    return row.tax;
  };
  expect([() => {}, () => form.lines.toggleTax()].map(taxAfter)).toEqual([5, 5]);
});

it('keeps a typed discount through dollars whose rate is typed, too', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, id: 0, items: [] }));
  const row = form.lines.addRow();
  row.product = cup;
  row.setDiscount('50');
  form.setCurrency('USD');
  // The typed rate takes the place of the 400 from the table. The discount was typed in rials and
  // must come back as 50, whatever rate the dollars had in between.
  form.setRate(8);
  for (const currency of ['IRT', 'IRR']) form.setCurrency(currency);
  expect(row.discount).toBe(50);
});

it('keeps the worth of a price from a label, a list of the line or its cost in each currency and at each rate', () => {
  const form = formOf(InvoiceType.Sales);
  const { lines } = form;
  const prices = () => lines.items.map(({ unitPrice }) => unitPrice);
  // The label gives the price for a single unit, 805, and not for a box, so this row also shows
  // that the unit survives the changes of currency.
  const inPieces = lines.productScanned({ product: tea, price: 805, unit: '2' });
  for (const source of [tea.priceList[0], tea.priceList[1]]) {
    const row = lines.addRow();
    row.product = tea;
    row.givePrice(source);
  }
  const atCost = lines.addRow();
  atCost.product = cup;
  // The cost comes from the figures handed in here, 60 for one cup, and is kept like a price from
  // a label or a list.
  lines.priceAtCost([atCost], [{ productId: cup.id, cogs: [{ price: 60, quantity: 1 }] }]);
  const inRials = [805, 900, 1000, 60];
  expect(prices()).toEqual(inRials);
  form.setCurrency('IRT');
  expect(prices()).toEqual([81, 90, 100, 6]);
  // The next label is read in tomans, too.
  expect(lines.productScanned({ product: tea, price: 805, unit: '2' })).toBe(inPieces);
  form.setCurrency('USD');
  expect(prices()).toEqual([2.01, 2.25, 2.5, 0.15]);
  form.setRate(500);
  // At 500 the rial prices shrink: 805 / 500 is 1.61 and 900 / 500 is 1.8. The 2.5 doesn't move
  // with the rate, since the second list has its price in dollars.
  expect(prices()).toEqual([1.61, 1.8, 2.5, 0.12]);
  form.choosePriceList(null);
  form.setCurrency('IRR');
  expect(prices()).toEqual(inRials);
  // None of these prices was typed by a person, and the changes of currency must not mark them so,
  // or they would stop following.
  expect(lines.items.some(({ priceTyped }) => priceTyped)).toBe(false);

  // A draft that is opened again goes on in the same way.
  const later = formOf(InvoiceType.Sales);
  // The rows go through their stored form, so the source of each price has to be saved with it.
  // Otherwise the draft couldn't give the same dollar prices as the first form.
  later.open(
    new Invoice({ ...sale, status: InvoiceStatus.Draft, items: lines.items.map((row) => row.createInvoiceItem()) }),
  );
  later.setCurrency('USD');
  expect(later.lines.items.map(({ unitPrice }) => unitPrice)).toEqual([2.01, 2.25, 2.5, 0.15]);
});

// One price that follows the product shows that the form is in rials, so the typed figures beside
// it are rials as well and are divided with it. Without such a price they would keep their
// figures.
it('counts all that was typed in tomans when the price of a product goes there', () => {
  const form = formOf(InvoiceType.Sales);
  const [row, typed] = [form.lines.addRow(), form.lines.addRow()];
  row.product = tea;
  Object.assign(typed, { product: cup, unitPrice: 640 });
  form.invoice.freight = 350;
  form.invoice.others = [new InvoiceOtherCost({ title: 'Labour', amount: 120, add: true })];
  const figures = () => {
    const { freight, others } = form.invoice;
    return [row.unitPrice, row.discount, row.tax, typed.unitPrice, freight, others![0].amount];
  };
  row.setDiscount('50');
  row.tax = 70;
  // All of these are multiples of ten, so a tenth of each is exact and the comparison needs no
  // rounding.
  const inRials = figures();
  form.setCurrency('IRT');
  expect(figures()).toEqual(inRials.map((amount) => amount / 10));
  form.setCurrency('IRR');
  expect(figures()).toEqual(inRials);
});

it('gives back the same money in tomans as in rials', () => {
  const form = formOf(InvoiceType.SalesReturn);
  const others = [{ title: 'Box', amount: 30, add: true }];
  const sold = new Invoice({ ...sale, items: [{ product: tea, quantity: 1, unitPrice: 700 }], freight: 40, others });
  form.takeBack(sold);
  form.open(sold);
  form.setCurrency('IRT');
  // The totals are counted anew after the change: 70 for the tea, 4 of freight and 3 for the box
  // make 77, a tenth of the 770 in rials.
  form.lines.calcTotals();
  expect(form.lines.totals).toMatchObject({ freight: 4, other: 3, total: 77 });
});

it('takes goods back at the price at which they went, whichever customer was chosen in between', () => {
  const form = formOf(InvoiceType.SalesReturn);
  const sold = new Invoice({ ...sale, id: 5, number: '7', items: [{ product: tea, quantity: 1, unitPrice: 700 }] });
  form.takeBack(sold);
  form.open(sold);
  // The first customer has a list with tea at 900, the second has none and would lead to 1000.
  // Neither may touch the 700 at which the goods were sold.
  for (const priceList of ['trade', '']) form.setContact(new Contact({ id: 9, priceList }));
  expect(form.lines.items[0].unitPrice).toBe(700);
});

it("goes on with the customer's price list, unless a stored sale clearly has its prices from another, or the counter", () => {
  const form = formOf(InvoiceType.Sales);
  const lineAt = (unitPrice: number, priceTyped = false) => ({ product: tea, quantity: 1, unitPrice, priceTyped });
  // Opens a draft for a customer with the trade list and answers which list the form goes on with.
  const listOf = (...items: object[]) => {
    form.open(new Invoice({ ...sale, status: InvoiceStatus.Draft, contact: { id: 1, priceList: 'trade' }, items }));
    return form.lines.priceList?.title;
  };
  const [sales, trade] = [translator().translate('Sales-Price'), 'trade'];
  // Against today's tea, 900 fits the trade list, 1000 the sales price and 5 neither. A typed line
  // says nothing about a list.
  const [own, other, old, typed] = [lineAt(900), lineAt(1000), lineAt(5), lineAt(5, true)];
  // One line at the sales price isn't enough to leave the customer's list, and neither are two
  // when a further untyped line doesn't fit. In doubt, the customer's list wins.
  for (const lines of [[], [old], [own, own], [other], [other, typed], [other, other, own], [other, other, old]])
    expect(listOf(...lines)).toBe(trade);
  // Two untyped lines fit the sales price, and the third was typed and doesn't count against it,
  // so here the other list is clear.
  expect(listOf(other, other, typed)).toBe(sales);
  for (const currency of ['USD', 'IRR']) form.setCurrency(currency);
  expect([form.lines.priceList?.title, form.lines.items[0].unitPrice]).toEqual([sales, 1000]);
  // Choosing the customer anew, even the same one, drops the list that was read from the prices
  // and takes his own.
  form.setContact(new Contact({ id: 1, priceList: trade }));
  expect(form.lines.priceList?.title).toBe(trade);
  form.choosePriceList(form.filteredPriceList[0]);
  // From then on the invoice itself tells it.
  form.open(new Invoice({ ...form.invoice, items: [old] }));
  expect(form.lines.priceList?.title).toBe(sales);
  // Going on from an unsaved state brings its own list along, and the next scan must already use
  // it in place of the one chosen before.
  form.goOnFrom({ invoice: form.invoice, rules: [], priceList: trade, unsaved: true });
  expect(form.lines.productScanned({ product: cup }).priceList?.title).toBe(trade);
});

it('files a sale from before there were price lists under one only when somebody chooses it', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, contact: { id: 1, priceList: 'trade' } }));
  // The form works with the customer's list, but the invoice stays without a note of it: merely
  // opening an old sale must not change what is stored.
  expect([form.lines.priceList?.title, form.invoice.priceList]).toEqual(['trade', '']);
  form.choosePriceList(form.selectedPriceList);
  expect(form.invoice.priceList).toBe('trade');
});

it('leaves the price list of a draft to who sees the lists, until another customer is chosen', () => {
  const form = formOf(InvoiceType.Sales);
  // Takes the price lists away again, as for a member who isn't shown them. The form then can't
  // resolve 'trade', and must not wipe the name for that reason.
  form.useSettings(new InvoiceSetting());
  form.open(new Invoice({ ...sale, contact: { id: 1 }, priceList: 'trade' }));
  form.setRate(1);
  expect(form.invoice.priceList).toBe('trade');
  // The list belonged to the terms of the first customer, so it goes with him, even though this
  // member can't see it.
  form.setContact(new Contact({ id: 2 }));
  expect(form.invoice.priceList).toBe('');
});

// The limit is 1000 and the balance 900. An approved sale already has its 500 in there, so 600
// adds only 100 and just reaches the limit, while 700 goes over it. A draft isn't in the balance,
// so 200 on top already makes 1100.
it.each([
  [InvoiceStatus.Approved, 600, false],
  [InvoiceStatus.Approved, 700, true],
  [InvoiceStatus.Draft, 200, true],
])('warns of the credit by what a sale adds to the balance (status %d, total %d)', (status, unitPrice, exceeds) => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, status, items: [{ product: cup, quantity: 1, unitPrice }] }));
  expect(form.exceedsCredit).toBe(exceeds);
});

it.each([
  [Scope.Contact, ['Discount-Of-Other-Contact'], 0],
  [Scope.AllContacts, [], 100],
])('takes away the discounts that were for the customer alone (%s)', (type, warnings, discount) => {
  const form = formOf(InvoiceType.Sales);
  form.setContact(new Contact({ id: 1 }));
  form.lines.addRow().product = tea;
  // The rule takes 10% off the tea, which is 100 of 1000. Whether it outlasts the change of
  // customer depends on its scope alone.
  form.processDiscountItems([new DiscountItem({ type, percent: 10 })]);
  expect(form.setContact(new Contact({ id: 2 }))).toEqual(warnings);
  expect(form.lines.totals.discount).toBe(discount);
});

describe('A stored sale with a discount rule', () => {
  // The rule gives 10%, but no more than 60. On a line of 1000 the limit applies; on 400 it is the
  // percent, 40.
  const limited = { id: 3, type: Scope.Contact, percent: 10, amount: 60 };
  const line = (discount: string, more = {}) => ({
    product: cup,
    quantity: 10,
    unitPrice: 100,
    amount: 1000,
    discountFormula: discount,
    discount: Number(discount),
    ...more,
  });
  // The first discount is the one that the rule gives, and the second was typed. The 7 has to stay
  // in each of the tests below, whatever happens to the rule.
  const items = [line('60'), line('7', { discountTyped: true })];
  const stored = (more = {}) => new Invoice({ ...sale, items, discountRules: [{ ...limited, ...more }] });
  const discounts = ({ lines }: InvoiceForm) => lines.items.map(({ discount }) => discount);

  it('keeps its discounts until a line changes, and lets those follow that the rule has given', () => {
    const form = formOf(InvoiceType.Sales);
    // At 50% the rule would give far more by now, yet opening alone leaves the stored 60.
    form.open(stored({ percent: 50, amount: 0 }));
    expect(discounts(form)).toEqual([60, 7]);
    form.open(stored());
    const [first] = form.lines.items;
    first.quantity = 4;
    form.lines.calcTotals();
    expect([discounts(form), form.toSent(form.lines.items, 1)]).toMatchObject([[40, 7], { discountIds: [3] }]);
    // A discount set by hand cuts the line off from the rule. No line uses the rule any more, so
    // its id isn't sent either.
    first.setDiscount('0');
    form.lines.calcTotals();
    expect([discounts(form), form.toSent(form.lines.items, 1)]).toMatchObject([[0, 7], { discountIds: [] }]);
  });

  it('holds for who may give no discounts the part that no rule gives any more, and takes back what it was for', () => {
    const form = formOf(InvoiceType.Sales, {}, { permissions: [] });
    // The rule now gives 7% without the old limit, but 60 on 1000 were 6%. A member who may give
    // no discounts can't raise that, so five cups get 30 and not 35.
    form.open(stored({ type: Scope.AllProducts, percent: 7, amount: 0 }));
    form.lines.items[0].quantity = 5;
    form.lines.calcTotals();
    expect(discounts(form)).toEqual([30, 7]);
    form.open(stored());
    // Taking a discount away is another matter: it was for the first customer, so it goes even
    // where the member has no right to discounts.
    form.setContact(new Contact({ id: 2 }));
    expect(discounts(form)).toEqual([0, 7]);
  });

  it('shows the new discount in a copy of a line that is being edited, and leaves the line alone', () => {
    const form = formOf(InvoiceType.Sales);
    form.open(stored());
    // The dialog edits a clone, so the row in the list must keep its 60 until the clone takes its
    // place below.
    const copy = form.lines.items[0].clone();
    copy.quantity = 4;
    form.lines.discountCopy(copy);
    expect([copy.discount, discounts(form)]).toEqual([40, [60, 7]]);
    form.lines.items[0] = copy;
    // Once the clone is the row, a full count must come to the same 40 that was shown while
    // editing.
    form.lines.gridEdited();
    expect(discounts(form)).toEqual([40, 7]);
  });

  it('gives its customer the discount again who was replaced by mistake, but not after a save', () => {
    const form = formOf(InvoiceType.Sales);
    form.open(stored());
    const { contact } = form.invoice;
    // The customer is taken away in both ways, by another one and by none at all. The rule has to
    // come back with him each time, and without a warning.
    for (const other of [new Contact({ id: 2 }), null]) {
      form.setContact(other);
      expect(discounts(form)).toEqual([0, 7]);
      expect([form.setContact(contact), discounts(form), form.rules.length]).toEqual([[], [60, 7], 1]);
    }
    form.setContact(new Contact({ id: 2 }));
    // Saving makes the new customer's terms the stored ones. There is nothing to go back to any
    // more, so the first customer returns without his discount.
    form.saved(new Invoice({ ...form.invoice, items: [{ id: 1 }, { id: 2 }] }));
    form.setContact(contact);
    expect([discounts(form), form.rules]).toEqual([[0, 7], []]);
  });

  it('leaves its customer’s discount behind for another one, and in a copy what is no longer given', () => {
    const form = formOf(InvoiceType.Sales);
    form.open(stored());
    expect(form.setContact(new Contact({ id: 2 }))).toContain('Discount-Of-Other-Contact');
    expect([discounts(form), form.rules]).toEqual([[0, 7], []]);
    // A rule that is still offered goes into the copy with its 60. One that has ended is dropped
    // together with the discount that it gave, while the typed 7 is copied in both cases.
    for (const [offered, discount] of [
      [true, 60],
      [false, 0],
    ] as const) {
      const copy = stored({ offered });
      form.copy(copy);
      form.open(copy);
      expect([discounts(form), form.rules.length]).toEqual([[discount, 7], Number(offered)]);
    }
  });
});

it('keeps the worth of what a draft has stored, but for prices of the product, which are today’s in dollars', () => {
  const form = formOf(InvoiceType.Sales);
  const line = { product: tea, quantity: 1, unitPrice: 800 };
  // The first price stood on a label, the second in the list of its line.
  form.open(new Invoice({ ...sale, status: InvoiceStatus.Draft, items: [{ ...line, priceAgreed: true }, line] }));
  const prices = ['IRT', 'USD', 'IRR', 'USD', 'IRT', 'IRR'].map((currency) => {
    form.setCurrency(currency);
    return form.lines.items.map(({ unitPrice }) => unitPrice);
  });
  // In dollars the agreed 800 is 2, while the other line goes by today's 1000 and becomes 2.5.
  // Rials must show 800 for both again, and the second round through dollars must not drift.
  const [inTomans, inDollars, inRials] = [
    [80, 80],
    [2, 2.5],
    [800, 800],
  ];
  expect(prices.slice(0, 4)).toEqual([inTomans, inDollars, inRials, inDollars]);
  expect(prices[5]).toEqual(inRials);
});

it('lets the prices of a stored draft that nobody typed follow a list once somebody chooses it', () => {
  const form = formOf(InvoiceType.Sales);
  const items = [false, true].map((priceTyped) => ({ product: tea, quantity: 1, unitPrice: 777, priceTyped }));
  const prices = () => form.lines.items.map(({ unitPrice }) => unitPrice);
  for (const [status, price] of [
    [InvoiceStatus.Draft, 900],
    [InvoiceStatus.Approved, 777],
  ]) {
    form.open(new Invoice({ ...sale, status, items }));
    // Opening leaves the 777 alone, although it fits no price of today. Only the choice of a
    // customer with a list moves it, and then just the untyped line of the draft.
    expect(prices()).toEqual([777, 777]);
    form.setContact(new Contact({ id: 2, priceList: 'trade' }));
    expect(prices()).toEqual([price, 777]);
  }
});

it('sells goods at the price of their label, whichever customer a stored draft gets', () => {
  const form = formOf(InvoiceType.Sales);
  form.lines.productScanned({ product: tea, price: 777 });
  // The row is stored and opened again, so the stored line itself must say that its price came
  // from a label. An untyped 777 without that mark would follow the trade list to 900.
  const items = [form.lines.items[0].createInvoiceItem()];
  form.open(new Invoice({ ...sale, status: InvoiceStatus.Draft, items }));
  form.setContact(new Contact({ id: 2, priceList: 'trade' }));
  expect(form.lines.items[0].unitPrice).toBe(777);
});

it('warns when a paid invoice goes to another contact', () => {
  const form = formOf(InvoiceType.Bill);
  form.open(new Invoice(sale));
  // The payment of 200 went to contact 1. Contact 2 therefore brings the warning, and going back
  // to 1 ends it.
  expect([2, 1].map((id) => form.setContact(new Contact({ id })))).toEqual([
    ['Invoice-Has-Payment-With-Different-Contact'],
    [],
  ]);
});

it('sends the chosen status and a usable rate, while the invoice on the screen stays a draft', () => {
  const form = formOf(InvoiceType.Sales);
  // A rate of 0 can't be used to count in rials, so the table's 400 is sent in its place.
  Object.assign(form.invoice, { currency: 'USD', currencyRate: 0 });
  const sent = form.toSent([form.lines.productScanned({ product: cup })], InvoiceStatus.Approved);
  expect(sent).toMatchObject({
    status: InvoiceStatus.Approved,
    currencyRate: 400,
    items: [{ product: { id: cup.id } }],
  });
  // If sending fails, the form must still hold a draft, so the new status may stand only in what
  // is sent.
  expect(form.invoice.status).toBe(InvoiceStatus.Draft);
});

it('sells the next piece at its own price after one with a label, also once the draft was stored', () => {
  const form = formOf(InvoiceType.Sales);
  form.open(new Invoice({ ...sale, id: 0, items: [] }));
  form.lines.productScanned({ product: tea, price: 777 });
  const items = form.lines.filled.map((row) => row.createInvoiceItem());
  // Between the two scans the draft is stored and opened, so the row must still be known as one
  // with a label price. Otherwise the second piece would join it, as two at 777.
  form.open(new Invoice({ ...sale, status: InvoiceStatus.Draft, items }));
  form.lines.productScanned({ product: tea });
  expect(form.lines.filled.map(({ quantity, unitPrice }) => [quantity, unitPrice])).toEqual([
    [1, 777],
    [1, tea.salesPrice],
  ]);
});
