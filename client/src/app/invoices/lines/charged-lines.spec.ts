/*
 * Checks how the lines of a return take over what the contact was once charged for the same goods.
 * Each test builds lines, gives ChargedLines a function that answers with charges, and calls
 * follow after each change, as nothing is taken over before that call. A charge states its figures
 * for a quantity in its own unit, while its pieces tell how many of that unit can still be given
 * back. The tests then read prices, discounts, net sums and taxes from the lines, where typed
 * figures have to survive.
 */
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { Invoice } from '@core/models/invoice';
import { Product } from '@core/models/product';
import { EMPTY, of, Subject } from 'rxjs';
import { cup, linesOf, tea } from '../testing';
import { ChargedLines } from './charged-lines';

/**
 * The fields that the charges below have in common. A returnOf of 0 means that no invoice is
 * named.
 */
const inRials = { productId: tea.id, returnOf: 0, returnedYear: 0, currency: 'IRR', currencyRate: 1 };

it('brings goods back as their contact was charged for them, but for what somebody has typed', () => {
  const lines = linesOf({ contact: { id: 5 } }, InvoiceType.SalesReturn);
  const asked: unknown[] = [];
  // Holds the answer to the latest question only: each new question replaces it, so a test must
  // call follow before it sends the answer.
  let answers = new Subject<any>();
  const charged = new ChargedLines(({ contact, reference }, ids) => {
    asked.push([contact!.id, reference, ids]);
    return (answers = new Subject());
  });
  const follow = () => charged.follow(lines, () => {});
  // Two boxes were charged 1600 less 160, which is a tenth off. Of such boxes 3.4 can still come
  // back.
  const sold = { ...inRials, quantity: 2, unit: 'box', unitFactor: 1, subFactor: 10, pieces: 3.4 };
  const price = {
    unitPrice: 800,
    mainPrice: 800,
    amount: 1600,
    discount: 160,
    discountFormula: '160',
    tax: 0,
    totalAmount: 1440,
  };
  const older = { ...price, pieces: 5, unitPrice: 600, mainPrice: 600, amount: 1200, discount: 0, discountFormula: '' };
  const [row, typed] = [lines.addRow(), lines.addRow()];
  const figures = () => [row, typed].map((one) => [one.unitPrice, one.discount, one.tax]);
  row.product = typed.product = tea;
  // Nobody has entered the rate of its currency yet.
  lines.invoice.currencyRate = 0;
  // With a rate of 0 no question may be sent, as prices could not be converted.
  follow();
  expect(asked).toEqual([]);
  lines.invoice.currencyRate = 1;
  // What is typed stays, also where it is what the goods cost now.
  typed.unitPrice = 1000;
  follow();
  // What is typed while the answer is on its way stays.
  Object.assign(row, { quantity: 24, unit: 'piece', description: 'Torn' });
  // The question is already on its way, so this call must not send a second one; the list of
  // questions at the end shows that.
  follow();
  answers.next([
    { ...sold, ...price },
    { ...sold, ...older, totalAmount: 1200 },
  ]);
  // The 24 pieces are 2.4 of the old boxes. At 800 for ten pieces one costs 80, and a tenth off
  // 1920 is 192. The typed line keeps its 1000 but still uses up the last box of the 3.4.
  expect([row.quantity, row.unit, row.description]).toEqual([24, 'piece', 'Torn']);
  // A box had ten pieces when it was sold.
  expect(figures()).toEqual([
    [80, 192, 0],
    [1000, 0, 100],
  ]);
  // The next pieces were bought before, and for less; of some of either kind no more is given back than was paid.
  const next = lines.addRow();
  next.product = tea;
  const priceOfNext = (quantity: number) => {
    next.quantity = quantity;
    follow();
    return next.unitPrice;
  };
  // Nothing is left at 800, so this line gets the older charge. No new question is needed, since
  // the answer for these goods is known.
  expect(priceOfNext(1)).toBe(600);
  // What came with goods goes with them.
  const wrong = lines.addRow();
  wrong.product = tea;
  follow();
  // There is no call of follow after this: changing the product must by itself drop the discount
  // and price of the old one.
  wrong.product = cup;
  expect([wrong.discount, wrong.unitPrice]).toEqual([0, cup.salesPrice]);
  // The line has to go before the next question, which would otherwise ask for the cup too.
  lines.items.splice(lines.items.indexOf(wrong), 1);
  typed.quantity = 0.5;
  // Half a box at 800 is free again. A line of half a box gets that price, but one of two boxes
  // reaches into the older charge and gets 600 for all of it.
  expect([priceOfNext(0.5), priceOfNext(2)]).toEqual([800, 600]);
  lines.invoice.reference = '12';
  follow();
  answers.error(new Error());
  // After a failed answer the same question is sent again; without that the line would never get
  // its price.
  follow();
  answers.next([]);
  // An empty answer means that nothing was charged, so today's price returns: 83 a piece for 24
  // pieces is 1992, with 199 of tax.
  expect(figures()[0]).toEqual([83, 0, 199]);
  expect(asked).toEqual([
    [5, '', [tea.id]],
    [5, '12', [tea.id]],
    [5, '12', [tea.id]],
  ]);
});

// The four prices are those after each step in changes. Only the plain draft follows them; in the
// other cases the stored 47 stays.
it.each([
  ['draft', {}, [47, 33, 48, 3.3]],
  ['draft with a typed price', { priceTyped: true }, [47, 47, 47, 47]],
  ['draft with a typed tax', { taxTyped: true }, [47, 47, 47, 47]],
  ['draft that names its invoice', { returnOf: 7 }, [47, 47, 47, 47]],
  ['approved return', { status: InvoiceStatus.Approved }, [47, 47, 47, 47]],
])(
  'lets the lines of a stored return follow its contact and its money: %s',
  (_, { returnOf, status = InvoiceStatus.Draft, ...more }: any, prices) => {
    const items = [{ id: 3, product: cup, quantity: 1, unitPrice: 47, amount: 47, totalAmount: 47, ...more }];
    const lines = linesOf({ id: 9, contact: { id: 5 }, items, returnOf, status }, InvoiceType.SalesReturn);
    const at = (unitPrice: number) => {
      const figures = { unitPrice, mainPrice: unitPrice, amount: unitPrice, discount: 0, discountFormula: '', tax: 0 };
      return { ...inRials, ...figures, productId: cup.id, unit: 'piece', unitFactor: 1, quantity: 1, pieces: 1 };
    };
    // The contact alone decides the price: 48 for the stored one, 33 for the other.
    const charged = new ChargedLines(({ contact }) => {
      const price = contact!.id === 5 ? 48 : 33;
      return of([{ ...at(price), totalAmount: price }] as any);
    });
    // The steps add up, since each is assigned to the same invoice. Going back to the first
    // contact gives 48, what it was charged, and not the stored 47 again. The last step gives 3.3,
    // which is 33 at a rate of 10.
    const changes = [
      {},
      { contact: { id: 6 } },
      { contact: { id: 5 } },
      { contact: { id: 6 }, currency: 'USD', currencyRate: 10 },
    ];
    const found = changes.map((change) => {
      Object.assign(lines.invoice, change);
      charged.follow(lines, () => {});
      return lines.items[0].unitPrice;
    });
    expect(found).toEqual(prices);
  },
);

// Ten boxes were paid at 100 less a tenth, and two were free. Twelve bring back 900, just as ten
// do, and the price still reads 100, so the discount has to take up the free ones.
it('takes what was free off the price of the pieces beside it', () => {
  const lines = linesOf({ contact: { id: 5 } }, InvoiceType.SalesReturn);
  const free = { ...inRials, unit: 'box', unitFactor: 1, subFactor: 10 };
  const figures = { quantity: 1, unitPrice: 0, mainPrice: 0, amount: 0, discount: 0, discountFormula: '', tax: 0 };
  const gift = { ...free, ...figures, pieces: 2, totalAmount: 0 };
  const price = { unitPrice: 100, mainPrice: 100, amount: 100, discount: 10, discountFormula: '10%', tax: 9 };
  const charged = new ChargedLines(() => of([{ ...gift, ...price, pieces: 10, totalAmount: 99 }, gift]));
  const row = lines.addRow();
  row.product = tea;
  // The same line goes through all four quantities. The last one shows that the discount for free
  // boxes is gone again when a single box is left: 100 less 10 is 90.
  const found = [10, 12, 11, 1].map((quantity) => {
    row.quantity = quantity;
    charged.follow(lines, () => {});
    return [row.unitPrice, row.net, row.tax];
  });
  expect(found).toEqual([
    [100, 900, 90],
    [100, 900, 90],
    [100, 900, 90],
    [100, 90, 9],
  ]);
});

// The stored return has twelve boxes at 100, so its discount tells what was paid: 1000, 900 or
// 1080. The nets are for 10, 11, 6 and 12 boxes.
it.each([
  ['free pieces', 200, [1000, 1000, 600, 1000]],
  ['free pieces of discounted goods', 300, [900, 900, 540, 900]],
  ['discounted goods', 120, [900, 990, 540, 1080]],
])('gives back what was paid for less pieces than a stored return had: %s', (_, discount, nets) => {
  const stored = { id: 3, product: tea, unit: 'box', quantity: 12, unitPrice: 100, amount: 1200, discount };
  const lines = linesOf({ id: 9, contact: { id: 5 }, items: [stored] }, InvoiceType.SalesReturn);
  const box = { ...inRials, unit: 'box', unitFactor: 1, subFactor: 12, discount: 0, discountFormula: '', tax: 0 };
  const at = (unitPrice: number, pieces: number) => {
    const amount = unitPrice * pieces;
    return { ...box, unitPrice, mainPrice: unitPrice, quantity: pieces, pieces, amount, totalAmount: amount };
  };
  // With a discount of 120 all twelve boxes cost 90 each, so eleven give 990. In the other cases
  // ten were paid and two free: a return stored at 900 gives 90 for each paid box, hence 540 for
  // six and 900 from ten upwards.
  const charged = new ChargedLines(() => of(discount === 120 ? [at(90, 12)] : [at(100, 10), at(0, 2)]));
  const [row] = lines.items;
  const found = [10, 11, 6, 12].map((quantity) => {
    row.quantity = quantity;
    charged.follow(lines, () => {});
    return row.net;
  });
  expect(found).toEqual(nets);
});

it('leaves the pieces at a typed price to that line, and those that came back to the return before', () => {
  const lines = linesOf({ contact: { id: 5 }, currency: 'IRT' }, InvoiceType.SalesReturn);
  // The charges are in rials and the return is in tomans; the rate of 0.1 turns 1050 into 105.
  const sold = { ...inRials, currencyRate: 0.1, unit: 'box', unitFactor: 1, subFactor: 10 };
  const at = (unitPrice: number, quantity: number, tax: number) => {
    const amount = unitPrice * quantity;
    const figures = { unitPrice, mainPrice: unitPrice, amount, discount: 0, discountFormula: '', tax };
    return { ...sold, ...figures, quantity, pieces: quantity, totalAmount: amount + tax };
  };
  let known = [at(1050, 3, 315), at(800, 5, 400)];
  const charged = new ChargedLines(() => of(known));
  const figures = () => {
    charged.follow(lines, () => {});
    return lines.filled.map(({ unitPrice, tax }) => [unitPrice, tax]);
  };
  const [typed, next] = [lines.addRow(), lines.addRow()];
  typed.product = next.product = tea;
  // Five at 80 match the second charge exactly, so this line must use up that one. The line after
  // it then gets the first charge, at 105.
  Object.assign(typed, { quantity: 5, unitPrice: 80 });
  // The tax of three comes to 31.5 tomans: one has a third of it.
  expect(figures()).toEqual([
    [80, 40],
    [105, 11],
  ]);
  // The three at 1050 have come back meanwhile. The new return must ask again: with the old answer
  // its line would cost 105 instead of 80.
  known = known.slice(1);
  lines.open(Object.assign(new Invoice(), lines.invoice, { items: [] }));
  lines.addRow().product = tea;
  expect(figures()).toEqual([[80, 8]]);
});

// Whether the source invoice can be read must not change the totals, so both cases expect the same
// numbers.
it.each([
  ['', true],
  [', also for who may not see it', false],
])('gives back all that the named invoice has charged but for what somebody has typed%s', (_, isSeen) => {
  const lines = linesOf({ contact: { id: 5 }, reference: '12' }, InvoiceType.SalesReturn);
  // A box of twelve cost 1000 and comes back as twelve pieces. That is 83.33 a piece, so no whole
  // price gives the sum exactly.
  const box = { quantity: 1, unit: 'box', unitFactor: 1, subFactor: 12, unitPrice: 1000, mainPrice: 1000, tax: 100 };
  const charge = { ...inRials, ...box, pieces: 1, amount: 1000, discount: 0, discountFormula: '', totalAmount: 1100 };
  const source = new Invoice({ id: 7, currency: 'IRR', items: [{ ...box, product: tea }] });
  const charged = new ChargedLines(
    ({ reference }) => of([{ ...charge, returnOf: reference ? 7 : 0 }]),
    () => (isSeen ? of(source) : EMPTY),
  );
  const row = lines.addRow();
  row.product = tea;
  Object.assign(row, { unit: 'piece', quantity: 12 });
  // The changes add up, because each works on the row and invoice that the one before has left.
  const totalAfter = (change: () => void) => {
    change();
    lines.gridEdited();
    charged.follow(lines, () => {});
    return lines.totals.total;
  };
  const totals = [
    () => {},
    () => (lines.invoice.reference = ''),
    () => (lines.invoice.reference = '12'),
    () => (row.discountFormula = '0'),
    () => (row.unitPrice = 83),
  ].map(totalAfter);
  // The first three totals are the 1100 that was charged, with or without a reference. A typed
  // discount of 0 lays the rounded price bare: twelve at 84 are 1008, with 101 of tax. A typed 83
  // gives 996 and 100.
  expect(totals).toEqual([1100, 1100, 1100, 1109, 1096]);
});

it('gives back all that was paid where free goods come back in one line with the others', () => {
  const lines = linesOf({ contact: { id: 5 }, reference: '12' }, InvoiceType.SalesReturn);
  const at = (quantity: number, unitPrice: number) => {
    const amount = quantity * unitPrice;
    const figures = { quantity, unitPrice, mainPrice: unitPrice, amount, discount: 0, discountFormula: '', tax: 0 };
    return { ...inRials, ...figures, returnOf: 7, unit: 'box', unitFactor: 1, subFactor: 12, pieces: quantity };
  };
  // Two boxes were paid at 1000 and a third was free, all on the same invoice.
  const sold = [at(2, 1000), at(1, 0)].map((one) => ({ ...one, totalAmount: one.amount }));
  const source = new Invoice({ id: 7, currency: 'IRR', items: sold.map((one) => ({ ...one, product: tea })) });
  const charged = new ChargedLines(
    () => of(sold),
    () => of(source),
  );
  const row = lines.addRow();
  row.product = tea;
  row.unit = 'piece';
  const nets = [12, 24, 30, 36].map((quantity) => {
    row.quantity = quantity;
    lines.gridEdited();
    charged.follow(lines, () => {});
    return row.net;
  });
  // The pieces are 1, 2, 2.5 and 3 boxes. From two boxes on the net stays at 2000, since what goes
  // beyond them was free.
  expect(nets).toEqual([1000, 2000, 2000, 2000]);
});

// The figures are the price shown and the net. At 41,400 a kilo a gram costs 41.4, which is shown
// as 42, yet 3000 grams give back 3 times 41,400. By the kilo the price fits and nothing has to be
// evened out.
it.each([
  ['gram', 3000, 'IRR', 41_500, [42, 124_500]],
  ['gram', 3000, 'IRR', 41_400, [42, 124_200]],
  ['gram', 40_000, 'USD', 16.83, [0.02, 673.2]],
  ['kilo', 3, 'IRR', 41_500, [41_500, 124_500]],
])('gives back by the %s just what %d of them were charged in %s', (unit, quantity, currency, unitPrice, figures) => {
  const oil = new Product({ id: 7, name: 'Oil', mainUnit: 'kilo', subUnit: 'gram', conversionFactor: 1000 });
  const lines = linesOf({ contact: { id: 5 }, currency }, InvoiceType.SalesReturn);
  const sold = {
    quantity: 1,
    unit: 'kilo',
    unitFactor: 1,
    subFactor: 1000,
    unitPrice,
    mainPrice: unitPrice,
    pieces: 40,
  };
  const charge = { ...sold, amount: unitPrice, discount: 0, discountFormula: '', tax: 0, totalAmount: unitPrice };
  const charged = new ChargedLines(() => of([{ ...inRials, ...charge, productId: oil.id, currency }]));
  const row = lines.addRow();
  row.product = oil;
  // The first call fills the line in its initial unit. The second one has to work out the same
  // charge again for the new unit and quantity.
  charged.follow(lines, () => {});
  row.unit = unit;
  row.quantity = quantity;
  charged.follow(lines, () => {});
  // Who goes through the price's cell changes nothing. Who types another one means just that.
  row.unitPrice = figures[0];
  expect([row.unitPrice, row.net]).toEqual(figures);
  row.unitPrice = 2;
  // The discount that evened out the rounding must go with the old price: 3000 grams at 2 are
  // exactly 6000.
  expect(row.net).toBe(2 * quantity);
});
