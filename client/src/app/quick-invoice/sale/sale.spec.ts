import { business, cup, tea } from '@app/invoices/testing';
import { DiscountItemType } from '@common/discount-scope';
import { InvoiceStatus, ProductType, ReceiptTransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { Cash } from '@core/models/cash';
import { Contact } from '@core/models/contact';
import { DiscountItem } from '@core/models/discount-item';
import { FinancialYear } from '@core/models/financial-year';
import { Invoice } from '@core/models/invoice';
import { Product } from '@core/models/product';
import { Receipt } from '@core/models/receipt';
import { InvoiceSetting } from '@core/models/settings';
import { Warehouse } from '@core/models/warehouse';
import { EMPTY, Subject, throwError } from 'rxjs';
import { Checkout, type CheckoutCalls } from './checkout';
import { QuickInvoiceForm } from './quick-invoice-form';

const repair = new Product({ id: 3, name: 'Repair', productType: ProductType.Service, salesPrice: 50 });
const [main, side] = [1, 2].map((id) => new Warehouse({ id, code: `${id}`, isDefault: id === 1 }));

beforeEach(() => localStorage.clear());

function counter(member = {}) {
  const user = Object.assign(new BusinessUser({ owner: true, ...member }), { business });
  const form = new QuickInvoiceForm(user, new FinancialYear({ useInventorySystem: true }));
  form.useSettings(new InvoiceSetting());
  form.open(form.create());
  form.lines.pad();
  form.setContact(new Contact({ id: 9, displayName: 'Sara' }));
  return form;
}
const linesOf = ({ lines }: QuickInvoiceForm) =>
  lines.filled.map((row) => [row.product!.id, row.quantity, row.unit, row.unitPrice, row.warehouse?.id]);

describe('the lines of a quick invoice', () => {
  it('keep one line for each product and price that a label names, as its first scan has said', () => {
    const form = counter();
    form.productSelected({ product: tea, quantity: 3, unit: '2', price: 0 });
    form.selectDefaultWarehouse([side, main]);
    form.setDefaultWarehouse(side);
    form.productSelected({ product: cup, quantity: 0, price: 65 });
    for (const product of [repair, tea, cup]) form.productSelected({ product, price: product === cup ? 65 : null });
    form.productSelected({ product: cup, price: 40 });
    expect(linesOf(form)).toEqual([
      [1, 4, 'piece', 83, 1],
      [2, 2, 'piece', 65, 2],
      [3, 1, '', 50, undefined],
      [2, 1, 'piece', 40, 2],
    ]);
    expect(Object.fromEntries(form.selection)).toEqual({ 1: 4, 2: 3, 3: 1 });
  });

  it.each([
    [7, [4, 3]],
    [3, [2, 1]],
    [2, [2]],
    [0, []],
  ])('hold %d of a product that stands on two lines as %j', (quantity, quantities) => {
    const form = counter();
    [2, 3].forEach((count, place) => Object.assign(form.lines.items[place], { product: cup, quantity: count }));
    form.setQuantity(cup, quantity);
    expect([form.lines.filled.map((row) => row.quantity), form.selection.get(cup.id) ?? 0]).toEqual([
      quantities,
      quantity,
    ]);
  });

  it('need a warehouse only while a save moves their goods, which the device remembers', () => {
    const form = counter();
    const rows = [tea, repair].map((product) => form.productSelected({ product }));
    expect(rows.map((row) => form.faultOf(row))).toEqual(['Line-Needs-Warehouse', '']);
    form.toggleWarehouse();
    expect([form.faultOf(rows[0]), counter().warehouseEnable]).toEqual(['', false]);
  });

  it('keep their discount rules over a save, until a discount is typed or the next sale begins', () => {
    const form = counter();
    for (const step of [() => form.lines.setDiscount('5%'), () => form.open(form.create())]) {
      form.processDiscountItems([new DiscountItem({ id: 4, type: DiscountItemType.AllContacts, percent: 10 })]);
      form.saved(form.invoice);
      expect(form.rules).toMatchObject([{ id: 4 }]);
      step();
      expect(form.rules).toEqual([]);
    }
  });
});

/** Makes a checkout whose calls wait until the test answers them. */
function checkoutOf(form: QuickInvoiceForm) {
  const sent: { path: string; body: any; answer: Subject<unknown> }[] = [];
  const call = (path: string) => (_business: unknown, _year: unknown, body: unknown) =>
    new HttpRequest(sent[sent.push({ path, body, answer: new Subject() }) - 1].answer, (fault) =>
      throwError(() => fault),
    );
  const calls = {
    http: { defaultErrorHandler: (fault: unknown) => throwError(() => fault) },
    warehouseReceipts: { quick: call('quick'), delete: call('delete') },
    receipts: { save: call('receipt') },
    sms: { status: () => EMPTY },
  } as unknown as CheckoutCalls;
  let loading = false;
  const waiting: (() => void)[] = [];
  const ended = (done = () => {}) => {
    loading = false;
    done();
    if (!loading) for (const step of waiting.splice(0)) step();
  };
  const checkout = new Checkout(form, calls, {
    isLoading: () => loading,
    preset: (change) => change(),
    whenStored: (step) => (loading ? waiting.push(step) : step()),
    run: (request, done) => {
      loading = true;
      request.subscribe({ next: (answer) => ended(() => done(answer)), error: () => ended() });
    },
  });
  const save = (remaining = 0) => {
    const items = form.lines.filled.map((_, place) => ({ id: place + 1 }));
    form.saved(new Invoice({ ...form.invoice, items, id: 7, number: '12', status: InvoiceStatus.Approved, remaining }));
    checkout.invoiceSaved();
  };
  return { checkout, sent, save, last: () => sent.at(-1)! };
}

describe('what follows a saved sale', () => {
  it('moves the goods in main units, and replaces their receipts only once the earlier ones are gone', () => {
    const form = counter();
    const { checkout, sent, save, last } = checkoutOf(form);
    form.selectDefaultWarehouse([main]);
    form.productSelected({ product: repair });
    save();
    expect(sent).toEqual([]);

    form.productSelected({ product: tea, quantity: 6, unit: '2', price: 40 }).setDiscount('40');
    save();
    expect(last().body).toMatchObject({
      invoice: { id: 7 },
      items: [{ product: { id: 1 }, warehouse: { id: 1 }, quantity: 0.5, unitPrice: 200 }],
    });
    last().answer.next([{ id: 21 }, { id: 22 }]);

    form.toggleWarehouse();
    save();
    last().answer.error(new HttpFailure(500, ''));
    expect(checkout.warehouseReceipts).toHaveLength(2);
    save();
    expect(last().body).toEqual([21, 22]);
    last().answer.next(null);
    expect([sent.map(({ path }) => path), checkout.warehouseReceipts]).toEqual([
      ['quick', 'delete', 'delete', 'quick'],
      [],
    ]);
  });

  it('says what was saved when a cashier may not replace the earlier receipt, and nothing while the goods are the same', () => {
    const rights = [Permission.SaleInvoice_Save, Permission.WarehouseReceipt_Save];
    const form = counter({ owner: false, permissions: rights });
    const { sent, save, last } = checkoutOf(form);
    document.querySelector('.lg-notices')?.remove();
    const notices = () => [...document.querySelectorAll('.lg-notice span')].map(({ textContent }) => textContent);
    form.selectDefaultWarehouse([main]);
    const row = form.productSelected({ product: cup });
    save();
    last().answer.next([{ id: 21 }]);
    save();
    expect(notices()).toEqual([]);
    row.quantity = 2;
    save();
    expect(notices()).toEqual([translator().translate('Sale-Keeps-Earlier-Receipt')]);
    expect(sent.map(({ path }) => path)).toEqual(['quick']);
  });

  it.each([
    [0, '', 'Sale-Saved-Receipt-Unknown', true],
    [500, '', 'Sale-Saved-Without-Receipt', true],
    [400, 'Not-Enough-Quantity-Warehouse-Items-0', 'Sale-Saved-Without-Receipt', false],
  ] as const)('says what is known of the warehouse receipt after a failure %i %s', (status, fault, text, isHeld) => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    document.querySelector('.lg-notices')?.remove();
    form.selectDefaultWarehouse([main]);
    form.productSelected({ product: cup });
    save();
    last().answer.error(new HttpFailure(status, fault));
    expect(document.querySelector('.lg-notices')!.textContent).toContain(translator().translate(text));
    // Saving again brings no goods that the warehouse lacks, so they hold up nobody.
    expect(checkout.isUnfinished).toBe(isHeld);
    save();
    last().answer.next([{ id: 21 }]);
    expect(checkout.isUnfinished).toBe(false);
  });

  it('records what is to be paid once, and after a further save in the same receipt', () => {
    const form = counter();
    const { checkout, sent, save, last } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    save(1100);
    checkout.saveReceipt();
    last().answer.error(new HttpFailure(500, ''));
    checkout.saveReceipt();
    checkout.saveReceipt();
    const paid = { type: ReceiptTransactionType.Cash, cash: { id: 5 }, bank: null };
    expect(sent).toHaveLength(2);
    expect(last().body).toMatchObject({
      id: 0,
      invoice: { id: 7 },
      items: [],
      transactions: [{ ...paid, amount: 1100 }],
    });
    last().answer.next(new Receipt({ id: 30, items: [{ contact: { id: 9, balance: -5 } }] }));
    expect([checkout.offersReceipt, form.invoice.contact!.balance]).toEqual([false, -5]);

    save(0);
    expect(checkout.offersReceipt).toBe(false);
    // The receipt has to follow a sale that gets another customer, also when nothing is left to pay.
    form.setContact(new Contact({ id: 10, displayName: 'Omid' }));
    save(0);
    expect([checkout.offersReceipt, checkout.receipt]).toMatchObject([true, { id: 30, description: /Omid$/ }]);
    form.setContact(new Contact({ id: 9, displayName: 'Sara' }));
    save(-100);
    checkout.saveReceipt();
    expect(last().body).toMatchObject({ id: 30, items: [], transactions: [{ ...paid, amount: 1000 }] });

    checkout.receiptSaved(new Receipt({ id: 30, description: 'By cheque' }));
    for (const rest of [-100, 0, 100]) {
      save(rest);
      expect([checkout.offersReceipt, checkout.isOneSum]).toEqual([rest !== 0, false]);
    }
    expect(checkout.receipt!.description).toBe('By cheque');
  });

  it('asks again for a receipt whose answer was lost, before the sale is saved anew', () => {
    const { checkout, sent, save, last } = checkoutOf(counter());
    save(3520);
    checkout.saveReceipt();
    last().answer.error(new HttpFailure(0, ''));
    expect(checkout.isUnfinished).toBe(true);
    const steps: string[] = [];
    checkout.settleReceipt(() => steps.push('save'));
    expect([steps, last().body]).toEqual([[], sent[0].body]);
    last().answer.next(new Receipt({ id: 30 }));
    checkout.settleReceipt(() => steps.push('save'));
    expect([steps, sent.length]).toEqual([['save', 'save'], 2]);
    save(-1760);
    checkout.saveReceipt();
    expect(last().body).toMatchObject({ id: 30, transactions: [{ amount: 1760 }] });
  });

  it.each([
    ['', [3], 3],
    ['', [1], 2],
    ['2', [3], 2],
    ['1', [3], undefined],
  ])('takes for a member whose desk is "%s", with the defaults %j, the desk %s', (cash, defaults, chosen) => {
    const { checkout } = checkoutOf(counter({ defaults: { cash } }));
    const desk = (id: number) =>
      new Cash({ id, code: `${id}`, currency: id === 1 ? 'USD' : 'IRR', isDefault: defaults.includes(id) });
    checkout.selectDefaultHolder('cash', [1, 2, 3].map(desk));
    expect(checkout.holders.cash?.id).toBe(chosen);
  });
});
