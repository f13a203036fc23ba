/*
 * Drives QuickInvoiceForm and Checkout together through sales at a till and checks lines, prices,
 * warehouse receipts, money receipts and text messages. Each case builds a form with counter(),
 * wraps it with checkoutOf() and stores the sale with save(), which hands the invoice to the form
 * and then to the checkout. Requests do not reach a server: they gather in a list, and the case
 * answers the latest one by hand, so the order of save, press and answer is part of what is
 * checked. Local storage is shared by both classes and emptied before each case.
 */
import { business, cup, tea } from '@app/invoices/testing';
import { DiscountItemType } from '@common/discount-scope';
import { InvoiceStatus, ProductType, ReceiptTransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { Bank } from '@core/models/bank';
import { Cash } from '@core/models/cash';
import { Contact } from '@core/models/contact';
import { DiscountItem } from '@core/models/discount-item';
import { FinancialYear } from '@core/models/financial-year';
import { Invoice } from '@core/models/invoice';
import { Product } from '@core/models/product';
import { Receipt } from '@core/models/receipt';
import { InvoiceSetting } from '@core/models/settings';
import { SmsAccountStatus } from '@core/models/sms';
import { Warehouse } from '@core/models/warehouse';
import { EMPTY, of, Subject, throwError } from 'rxjs';
import { Checkout, type CheckoutCalls } from './checkout';
import { QuickInvoiceForm } from './quick-invoice-form';

const repair = new Product({ id: 3, name: 'Repair', productType: ProductType.Service, salesPrice: 50 });
/**
 * Only the first warehouse is a default, so a case can tell a warehouse that was proposed from one
 * that was picked.
 */
const [main, side] = [1, 2].map((id) => new Warehouse({ id, code: `${id}`, isDefault: id === 1 }));

// The warehouse switch, the last way of payment and the marks of unanswered saves outlive a form
// in local storage, so one case would otherwise change the start of the next.
beforeEach(() => localStorage.clear());

/**
 * Builds a form as it stands when a sale begins, for an owner unless the case passes other member
 * fields. The settings go in before the first invoice is opened, and padding adds the empty rows
 * that some cases fill directly through lines.items.
 */
function counter(member = {}) {
  const user = Object.assign(new BusinessUser({ owner: true, ...member }), { business });
  const form = new QuickInvoiceForm(user, new FinancialYear({ useInventorySystem: true }));
  form.useSettings(new InvoiceSetting());
  form.open(form.create());
  form.lines.pad();
  form.setContact(new Contact({ id: 9, displayName: 'Sara' }));
  return form;
}
/**
 * Reduces the filled lines to plain values, so that empty padding rows do not matter and a service
 * shows up with an undefined warehouse.
 */
const linesOf = ({ lines }: QuickInvoiceForm) =>
  lines.filled.map((row) => [row.product!.id, row.quantity, row.unit, row.unitPrice, row.warehouse?.id]);

describe('the lines of a quick invoice', () => {
  it('keep one line for each price of a product, whether a label names it or not', () => {
    const form = counter();
    // A price of 0 does not make the goods free: the line gets the price of its unit. Tea costs
    // 1000 a box of 12 pieces, so a piece comes to 83.
    form.productSelected({ product: tea, quantity: 3, unit: '2', price: 0 });
    // The line was picked before the warehouses were known and gets the default one afterwards,
    // although that stands second in the list.
    form.selectDefaultWarehouse([side, main]);
    form.setDefaultWarehouse(side);
    // A quantity of 0 counts as one piece. The later pick at 65 joins this line and makes it 2,
    // while the pick at 40 opens a line of its own.
    form.productSelected({ product: cup, quantity: 0, price: 65 });
    for (const product of [repair, tea, cup]) form.productSelected({ product, price: product === cup ? 65 : null });
    form.productSelected({ product: cup, price: 40 });
    expect(linesOf(form)).toEqual([
      [1, 3, 'piece', 83, 1],
      [2, 2, 'piece', 65, 2],
      [3, 1, '', 50, undefined],
      [1, 1, 'box', 1000, 2],
      [2, 1, 'piece', 40, 2],
    ]);
    // The selection adds up a product over its lines, whatever the unit: tea is 3 pieces and 1
    // box, so 4, and cup is 2 at one price and 1 at the other, so 3.
    expect(Object.fromEntries(form.selection)).toEqual({ 1: 4, 2: 3, 3: 1 });
  });

  // The two lines begin with 2 and 3, together 5. Going to 7 adds 2 to the last line; going to 3
  // takes 2 from it; going to 2 empties it, so it disappears; 0 removes both.
  it.each([
    [7, [2, 5]],
    [3, [2, 1]],
    [2, [2]],
    [0, []],
  ])('hold %d of a product that stands on two lines as %j', (quantity, quantities) => {
    const form = counter();
    // A line that is wrong changes nothing of it.
    Object.assign(form.lines.items[0], { product: tea, quantity: 0 });
    // The rows are filled directly instead of by productSelected, so no line counts as picked last
    // and the change falls on the last one.
    [2, 3].forEach((count, place) => Object.assign(form.lines.items[place + 1], { product: cup, quantity: count }));
    form.setQuantity(cup, quantity);
    expect([form.lines.filled.map((row) => row.quantity), form.selection.get(cup.id) ?? 0]).toEqual([
      [0, ...quantities],
      quantity,
    ]);
  });

  // The picks give a line at 65 with 2 and one at 40 with 1, and the first was picked last. From 3
  // to 4 adds one there, giving 3 and 1; from 4 to 2 takes two off it, giving 1 and 1.
  it('count one more or less on the line that was picked last', () => {
    const form = counter();
    for (const price of [65, 40, 65]) form.productSelected({ product: cup, price });
    // The quantities are copied out after each step, because the rows themselves change with the
    // next one.
    const quantities = [4, 2].map((quantity) => {
      form.setQuantity(cup, quantity);
      return form.lines.filled.map((row) => row.quantity);
    });
    expect(quantities).toEqual([
      [3, 1],
      [1, 1],
    ]);
  });

  // A product that is kept in stock is at fault without a warehouse, while a service is not, since
  // it moves no goods.
  it('need a warehouse only while a save moves their goods, which the device remembers', () => {
    const form = counter();
    const rows = [tea, repair].map((product) => form.productSelected({ product }));
    expect(rows.map((row) => form.faultOf(row))).toEqual(['Line-Needs-Warehouse', '']);
    form.toggleWarehouse();
    // A second form is built here on purpose: it has to find the switch turned off by the first
    // one, which proves that the choice is kept outside the form.
    expect([form.faultOf(rows[0]), counter().warehouseEnable]).toEqual(['', false]);
    form.toggleWarehouse();
    // Elsewhere the business turns its warehouses off, and on again.
    const enabled = [false, true].map((useInventorySystem) => {
      // The financial year overrules the switch without erasing it, so the choice of the member is
      // back as soon as the year uses the inventory again.
      Object.assign(form.financialYear, { useInventorySystem });
      return form.warehouseEnable;
    });
    expect(enabled).toEqual([false, true]);
  });

  it('leave a warehouse that was put out of use, and no other', () => {
    const form = counter();
    form.selectDefaultWarehouse([main, side]);
    form.setDefaultWarehouse(side);
    form.productSelected({ product: tea });
    // The same list again keeps the chosen warehouse 2, and so does undefined, which stands for a
    // list that did not arrive. Only a list without warehouse 2 moves both the default and the
    // line to warehouse 1.
    const chosen = [[main, side], undefined, [main]].map((offered) => {
      form.selectDefaultWarehouse(offered);
      return [form.defaultWarehouse, form.lines.items[0].warehouse].map((one) => one?.id);
    });
    expect(chosen).toEqual([
      [2, 2],
      [2, 2],
      [1, 1],
    ]);
  });

  it('keep their discount rules over a save, until a discount is typed or the next sale begins', () => {
    const form = counter();
    // Each way of ending the rules gets its own round, with the rules put in anew and a save in
    // between that must leave them alone.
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
function checkoutOf(form: QuickInvoiceForm, renew = () => {}, renewed = (_sale: Invoice) => {}) {
  // Each entry is one request: the kind of call, what was sent and the subject through which the
  // case answers it. Entries are added when the call is made, in that order.
  const sent: { path: string; body: any; answer: Subject<unknown> }[] = [];
  // push returns the new length, so one less is the place of the entry just added, and its subject
  // becomes the source of the request.
  const call = (path: string) => (_business: unknown, _year: unknown, body: unknown) =>
    new HttpRequest(sent[sent.push({ path, body, answer: new Subject() }) - 1].answer, (fault) =>
      throwError(() => fault),
    );
  // Only the calls that these cases reach are filled in, hence the cast. The status of the message
  // account never comes from here, so a case that sends messages sets smsStatus itself.
  const calls = {
    http: { defaultErrorHandler: (fault: unknown) => throwError(() => fault) },
    warehouseReceipts: { quick: call('quick') },
    receipts: { save: call('receipt'), getInvoiceReceipts: call('receipts'), delete: call('deleted') },
    sms: { status: () => EMPTY, getInvoiceSmsText: call('text'), send: call('message') },
  } as unknown as CheckoutCalls;
  let loading = false;
  const waiting: (() => void)[] = [];
  // Ends a request: done runs first and may start the next one, which sets loading again. The
  // waiting steps are released only when nothing followed, so they see the end of a whole chain
  // and not a gap in it.
  const ended = (done = () => {}) => {
    loading = false;
    done();
    if (!loading) for (const step of waiting.splice(0)) step();
  };
  const checkout = new Checkout(form, calls, {
    isLoading: () => loading,
    preset: (change) => change(),
    whenStored: (step) => (loading ? waiting.push(step) : step()),
    renewBalances: () => of(renew()),
    // Answers as if no money had been recorded: what was paid becomes open again, so 0 remaining
    // with 300 paid turns into 300 remaining. The renewed callback can then change the sale as a
    // colleague would have.
    renewSale: (done) => {
      const { invoice } = form;
      const open = invoice.remaining + invoice.paidAmount;
      invoice.takeAmounts(new Invoice({ ...invoice, paidAmount: 0, remaining: open, toPay: open }));
      renewed(invoice);
      done();
    },
    renewHolders: () => {},
    received: () => {},
    // A failure also ends the loading and releases the waiting steps, but done is not called, so
    // nothing that depends on the answer goes on.
    run: (request, done) => {
      loading = true;
      request.subscribe({ next: (answer) => ended(() => done(answer)), error: () => ended() });
    },
  });
  // Stores the sale under the same id 7 every time, so a second call is a further save of one
  // sale. The remaining amount is given by the case and does not have to fit the total, which
  // comes from the lines.
  const save = (remaining = 0) => {
    const items = form.lines.filled.map((_, place) => ({ id: place + 1 }));
    const stored = { items, id: 7, number: '12', status: InvoiceStatus.Approved, remaining, toPay: remaining };
    form.saved(new Invoice({ ...form.invoice, ...stored, totalAmount: form.lines.totals.total }));
    checkout.invoiceSaved();
  };
  // last is a function because the latest request changes with every step; a value taken here
  // would be empty.
  return { checkout, sent, save, last: () => sent.at(-1)! };
}

describe('what follows a saved sale', () => {
  it('writes to the customer at the number that was typed for him, and to no other one there', () => {
    const form = counter();
    const { checkout, save } = checkoutOf(form);
    const saveFor = (id: number, mobile: string) => {
      form.setContact(new Contact({ id, mobile }));
      save();
      return checkout.phone;
    };
    const before = saveFor(1, '09120000001');
    checkout.phone = '09350000000';
    // The typed number survives another save for the same customer. It is dropped with a change to
    // customer 2, who has none, and customer 1 then gets his own number back instead of the typed
    // one.
    expect([saveFor(1, '09120000001'), saveFor(2, ''), saveFor(1, '09120000001')]).toEqual(['09350000000', '', before]);
    // Here the number is typed before the save but after the new customer was chosen, so the save
    // must not take it for one that belonged to the former customer.
    form.setContact(new Contact({ id: 3, mobile: '09120000003' }));
    checkout.contactChanged();
    checkout.phone = '09350000000';
    save();
    expect(checkout.phone).toBe('09350000000');
  });

  // The text that was proposed for the first customer is looked for in what was typed. Where it is
  // found, even with its digits written differently, the new text takes its place and the added
  // words stay; where it is not, the typed text gives way as a whole.
  it.each([
    ['Sara: ۲۲۰', 'Omid: ۴۴۰'],
    // The box hands on Latin digits.
    ['Sara: 220, thanks!', 'Omid: ۴۴۰, thanks!'],
    ['Your cups are ready, Sara', 'Omid: ۴۴۰'],
  ])('turns “%s” into “%s” for the next customer', (typed, expected) => {
    const { checkout, save, last } = checkoutOf(counter());
    checkout.smsStatus = new SmsAccountStatus({ active: true, lines: ['3000'] });
    const saveFor = (id: number) => {
      checkout.form.setContact(new Contact({ id, mobile: `0912000000${id}` }));
      save();
      return last().answer;
    };
    saveFor(1).next({ text: 'Sara: ۲۲۰' });
    checkout.smsText = typed;
    saveFor(2);
    // Whoever sends it before the new text has come waits for that.
    checkout.sendSms();
    // The latest request is still the one for the text, as sending waits for it. Once it is
    // answered the message goes out, so last() means another request on the next line.
    last().answer.next({ text: 'Omid: ۴۴۰' });
    expect(last().body).toMatchObject({ template: expected, phoneNumbers: ['09120000002'] });
  });

  it('moves the goods in main units, and names the earlier receipts that the new ones replace', () => {
    const form = counter();
    const { checkout, sent, save, last } = checkoutOf(form);
    form.selectDefaultWarehouse([main]);
    // A sale of services alone has nothing to move, so no request is made, even with a warehouse
    // at hand.
    form.productSelected({ product: repair });
    save();
    expect(sent).toEqual([]);

    // Six pieces are half a box of 12, so the receipt has a quantity of 0.5 in the main unit.
    form.productSelected({ product: tea, quantity: 6, unit: '2', price: 40 }).setDiscount('40');
    save();
    expect(last().body).toMatchObject({
      invoice: { id: 7 },
      items: [{ product: { id: 1 }, warehouse: { id: 1 }, quantity: 0.5, unitPrice: 200 }],
    });
    last().answer.next([{ id: 21 }, { id: 22 }]);

    // Turning the warehouse off does not leave the earlier receipts behind: the next save still
    // names 21 and 22 as replaced.
    form.toggleWarehouse();
    save();
    expect(last().body.replaced).toEqual([21, 22]);
    last().answer.error(new HttpFailure(500, ''));
    // A failed replacement keeps both earlier receipts in the list, so that the next save can name
    // them again. Only the answer with 23 puts them out.
    expect(checkout.warehouseReceipts).toHaveLength(2);
    save();
    last().answer.next([{ id: 23 }]);
    expect([sent.map(({ path }) => path), checkout.warehouseReceipts]).toEqual([
      ['quick', 'quick', 'quick'],
      [{ id: 23 }],
    ]);
  });

  it('moves only what was added where a cashier may not replace the earlier receipt, and says when that is not enough', () => {
    // The member may save a sale and a warehouse receipt but has no further right, so an earlier
    // receipt can be added to and not replaced.
    const rights = [Permission.SaleInvoice_Save, Permission.WarehouseReceipt_Save];
    const form = counter({ owner: false, permissions: rights });
    const { checkout, sent, save, last } = checkoutOf(form);
    // The notices hang in the document and not in the checkout, so those of an earlier case would
    // be counted here.
    document.querySelector('.lg-notices')?.remove();
    const notices = () => [...document.querySelectorAll('.lg-notice span')].map(({ textContent }) => textContent);
    form.selectDefaultWarehouse([main]);
    const row = form.productSelected({ product: cup });
    save();
    last().answer.next([{ id: 21 }]);
    // Saving again with the same lines leaves no difference to move, so no second request follows.
    save();
    expect(sent).toHaveLength(1);
    row.quantity = 3;
    form.productSelected({ product: tea });
    save();
    // The cup goes from 1 to 3, of which 21 has moved 1, so 2 are left; tea is new and goes in
    // full. Both receipts then stand side by side.
    expect(last().body.items).toMatchObject([
      { product: { id: cup.id }, quantity: 2 },
      { product: { id: tea.id }, quantity: 1 },
    ]);
    last().answer.next([{ id: 22 }]);
    expect([checkout.warehouseReceipts.map(({ id }) => id), notices()]).toEqual([[21, 22], []]);
    // Three cups have been moved and the sale now has two. A negative difference cannot be added,
    // so nothing is sent and the cashier is told instead.
    row.quantity = 2;
    save();
    expect(notices()).toEqual([translator().translate('Sale-Keeps-Earlier-Receipt')]);
    expect(sent.map(({ path }) => path)).toEqual(['quick', 'quick']);
  });

  // Status 0 means that no answer came, so the receipt may exist and the text must not deny it. A
  // refusal for lack of stock is final, and unlike the other two it does not leave the sale
  // unfinished.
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
    // By now receipt 21 exists, so the same refusal calls for another text: the sale is saved, and
    // the earlier receipt still stands.
    save();
    last().answer.error(new HttpFailure(400, 'Not-Enough-Quantity-Warehouse-Items-0'));
    const notices = document.querySelector('.lg-notices')!.textContent;
    expect(notices).toContain(translator().translate('Sale-Saved-With-Earlier-Receipt'));
  });

  /** A receipt of the sale as the server has it: with its money, and what is still open. */
  const stored = (id: number, remaining: number, money: [way: string, holder: number, amount: number][], contact = 9) =>
    new Receipt({
      id,
      invoice: { id: 7, remaining },
      items: [{ contact: { id: contact, balance: -5 } }],
      transactions: money.map(([way, holder, amount]) => ({ type: types[way], [way]: { id: holder }, amount })),
    });
  // Has to be filled before the tables further down, because some of them call stored() while the
  // cases are still being gathered.
  const types: Record<string, ReceiptTransactionType> = {
    bank: ReceiptTransactionType.Bank,
    cash: ReceiptTransactionType.Cash,
    pettyCash: ReceiptTransactionType.PettyCash,
    contact: ReceiptTransactionType.Contact,
  };
  // Shows each transaction as way, holder and amount. Petty cash is not among the ways looked for,
  // so a receipt that has it would fail here.
  const moneyOf = ({ transactions }: Receipt) =>
    transactions!.map((one) => {
      const way = (['bank', 'cash', 'contact'] as const).find((each) => one[each])!;
      return [way, one[way]!.id, one.amount];
    });

  it('records the money of a first save once, on the day of the sale, and then looks at what is stored', () => {
    const form = counter();
    form.invoice.dateTime = new Date(2026, 2, 25);
    const { checkout, sent, save, last } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    save(1100);
    expect([checkout.offersReceipt, checkout.rest]).toEqual([true, 1100]);
    checkout.saveReceipt();
    // The second press comes while the first save is still waiting for its answer. It must not
    // record the money twice; after the answer only a look at the stored receipts follows.
    checkout.saveReceipt();
    expect(sent).toHaveLength(1);
    const { dateTime } = form.invoice;
    expect(last().body).toMatchObject({ id: 0, dateTime, invoice: { id: 7 }, items: [], openAmount: 1100 });
    expect(moneyOf(last().body)).toEqual([['cash', 5, 1100]]);
    last().answer.next(stored(30, 0, [['cash', 5, 1100]]));
    expect([checkout.offersReceipt, form.invoice.contact!.balance]).toEqual([false, -5]);
    expect(sent.map(({ path }) => path)).toEqual(['receipt', 'receipts']);
  });

  // Of the 1100, 800 are on receipt 30 and 300 are open. Joining gives one receipt with 800 + 300
  // = 1100; a receipt of another day or in a locked document stays as it is, and a new one with id
  // 0 takes the 300.
  it.each([
    ['joins', 'of the same day', {}, 30, 1100],
    ['stays out of', 'of yesterday', { dateTime: new Date(2026, 2, 24) }, 0, 300],
    ['stays out of', 'in a locked document', { document: { locked: true } }, 0, 300],
  ])('%s a receipt %s with more money', (_, _which, more, id, amount) => {
    const form = counter();
    form.invoice.dateTime = new Date(2026, 2, 25);
    const { checkout, save, last } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    save(1100);
    const receipt = stored(30, 300, [['cash', 5, 800]]);
    // The extra fields come last, so they can overrule the date that would let the receipt be
    // joined.
    checkout.receiptSaved(Object.assign(receipt, { dateTime: form.invoice.dateTime }, more));
    checkout.saveReceipt();
    last().answer.next([receipt]);
    expect(last().body).toMatchObject({ id, dateTime: form.invoice.dateTime });
    expect(moneyOf(last().body)).toEqual([['cash', 5, amount]]);
  });

  // The balance already contains this sale, so what was paid ahead is 1100 minus the balance. A
  // balance of -400 gives 1500 and covers all; one of 300 gives 800 and leaves 300 open. The
  // credit limit of 500 is not drawn on for that.
  it.each([
    ['all', false, 1500, 0, [['contact', 9, 1100]]],
    ['a part', false, 800, 300, [['contact', 9, 800]]],
    ['nothing, as others may buy above the limit', true, 1500, 0, [['cash', 5, 1100]]],
  ])('lets the account of a customer who has paid ahead pay %s', (_, allowSaveWhenNoCredit, credit, open, money) => {
    const form = counter();
    form.setting.allowSaveWhenNoCredit = allowSaveWhenNoCredit;
    const { checkout, save, last } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    Object.assign(form.invoice.contact!, { contactCredit: 500, balance: 1100 - credit });
    save(1100);
    let isDone = false;
    checkout.saveReceipt(() => (isDone = true));
    expect(moneyOf(last().body)).toEqual(money);
    const saved = stored(30, open, money as [string, number, number][]);
    // The helper would put a balance of -5 on the customer; the case needs the one that it began
    // with.
    saved.items![0].contact!.balance = 1100 - credit;
    last().answer.next(saved);
    // The callback of a save runs only when nothing is left open, so a part payment does not let
    // the next sale begin.
    expect([checkout.due, isDone]).toEqual([open, !open]);
  });

  // A balance of 100 in a sale of 1100 means 1000 paid ahead, which is named as due. The renewed
  // balance of 1100 leaves nothing ahead, so the press only names the new amount of 1100 and sends
  // nothing.
  it('takes nothing from an account that somebody else has used meanwhile', () => {
    const form = counter();
    form.setting.allowSaveWhenNoCredit = false;
    const { checkout, sent, save } = checkoutOf(form, () => (form.invoice.contact!.balance = 1100));
    Object.assign(form.invoice.contact!, { contactCredit: 500, balance: 100 });
    save(1100);
    expect(checkout.due).toBe(1000);
    checkout.saveReceipt();
    expect([checkout.due, sent.length]).toEqual([1100, 0]);
  });

  it('takes into its chosen holder what a receipt that is saved with the sale leaves open', () => {
    const form = counter();
    const { checkout } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    form.productSelected({ product: repair });
    const transactions = [{ type: ReceiptTransactionType.Contact, contact: { id: 9 }, amount: 20 }];
    // The repair costs 50 and the account pays 20, so the chosen cash takes 30. Handing in the
    // result again adds nothing, as it already covers the sale.
    const paid = checkout.payInto(new Receipt({ transactions }));
    expect(moneyOf(paid)).toEqual([['contact', 9, 20], ['cash', 5, 30]]); // prettier-ignore
    expect(checkout.payInto(paid).transactions).toHaveLength(2);
  });

  // If all 100 go back, the bank's part drops out of the receipt and the fee of 3 with it, hence
  // the warning. If 30 go back, the bank's part stays with 70 and keeps its fee.
  it.each([
    ['all', -100, true],
    ['a part', -30, false],
  ])('tells of the bank’s fee where it leaves the books, as %s of the money is given back', (_, rest, isTold) => {
    document.querySelector('.lg-notices')?.remove();
    const { checkout, save, last } = checkoutOf(counter());
    checkout.holders.bank = new Bank({ id: 4 });
    checkout.way = 'bank';
    const receipt = stored(30, rest, [['cash', 5, 20], ['bank', 4, 100]]); // prettier-ignore
    receipt.transactions![1].transactionFee = 3;
    checkout.receiptSaved(receipt);
    save(rest);
    last().answer.next([receipt]);
    checkout.saveReceipt();
    last().answer.next([receipt]);
    last().answer.next(stored(30, 0, [['cash', 5, 20]]));
    expect(!!document.querySelector('.lg-notice.warning')).toBe(isTold);
  });

  // Each row gives the way that is pressed, the open amount, and the money before and after. With
  // 20 in the cash and 30 to give back, the cash gives its 20 and drops out, and the remaining 10
  // are not taken from the bank. A null means that no receipt is saved at all.
  it.each<[string, 'bank' | 'cash', number, [string, number, number][], [string, number, number][] | null]>([
    ['more money joins what its holder has', 'cash', 50, [['cash', 5, 100]], [['cash', 5, 150]]],
    ['more money leaves another holder alone', 'cash', 50, [['bank', 4, 100]], [['bank', 4, 100], ['cash', 5, 50]]], // prettier-ignore
    ['money goes back from where it came', 'bank', -30, [['cash', 5, 20], ['bank', 4, 100]], [['cash', 5, 20], ['bank', 4, 70]]], // prettier-ignore
    ['a holder that gives all back is left out', 'bank', -100, [['cash', 5, 20], ['bank', 4, 100]], [['cash', 5, 20]]], // prettier-ignore
    ['a holder gives back no more than it has taken', 'cash', -30, [['cash', 5, 20], ['bank', 4, 100]], [['bank', 4, 100]]], // prettier-ignore
    ['money that was paid ahead goes back to the account', 'cash', -30, [['bank', 4, 70], ['contact', 9, 40]], [['bank', 4, 70], ['contact', 9, 10]]], // prettier-ignore
    ['no money goes back from elsewhere', 'cash', -30, [['bank', 4, 100]], null],
  ])('changes only the difference after a further save: %s', (_, way, rest, before, after) => {
    const { checkout, save, last } = checkoutOf(counter());
    Object.assign(checkout.holders, { cash: new Cash({ id: 5 }), bank: new Bank({ id: 4 }) });
    save(1100);
    checkout.receiptSaved(stored(30, 0, [['cash', 5, 1100]]));
    checkout.way = way;
    save(rest);
    // A colleague has corrected the receipt meanwhile.
    last().answer.next([stored(30, rest, before)]);
    // Money that has still to be given back keeps the sale unfinished; money that is still to be
    // taken does not.
    expect([checkout.rest, checkout.isUnfinished]).toEqual([rest, rest < 0]);
    checkout.saveReceipt();
    // The press reads the receipts once more before it changes them, so this answer comes before
    // the save.
    last().answer.next([stored(30, rest, before)]);
    expect(last().path).toBe(after ? 'receipt' : 'receipts');
    if (after) expect([last().body.id, moneyOf(last().body)]).toEqual([30, after]);
  });

  it('leaves what was paid beyond the sale on the account, and gives back only what came back of the goods', () => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    const line = form.productSelected({ product: repair });
    // Has to be called after the save, as it takes the total from the form at that moment; the
    // remaining amount is that total less the money.
    const paid = (amount: number) => {
      const { totalAmount } = form.invoice;
      const invoice = new Invoice({ id: 7, totalAmount, paidAmount: amount, remaining: totalAmount - amount });
      return Object.assign(stored(30, 0, [['cash', 5, amount]]), { invoice });
    };
    const sell = (quantity: number, money: number) => {
      line.quantity = quantity;
      // save() reads the total from the lines, so it must be worked out anew after the quantity
      // was set directly.
      form.lines.calcTotals();
      save(form.lines.totals.total - money);
      last().answer.next([paid(money)]);
    };
    checkout.holders.cash = new Cash({ id: 5 });
    save(50);
    // An older debt of 100 is paid along.
    checkout.receiptSaved(paid(150));
    expect([checkout.offersReceipt, checkout.isUnfinished]).toEqual([false, false]);
    // The sale grows from 50 to 150 and 150 are paid, so nothing remains by the numbers. But 100
    // of that went to the older debt, so 100 are due for the new goods.
    sell(3, 150);
    expect(checkout.due).toBe(100);
    checkout.receiptSaved(paid(250));
    expect(checkout.due).toBe(0);
    // The sale falls from 150 to 100 with 250 paid. Of the 150 beyond it, 100 belong to the
    // account, and only the 50 for the returned goods go back.
    sell(2, 250);
    expect([checkout.due, checkout.isUnfinished]).toEqual([-50, true]);
    checkout.receiptSaved(paid(200));
    expect(checkout.due).toBe(0);
    // A colleague takes 30 more while some goods come back.
    sell(1, 230);
    // The sale is down to 50 and 230 are paid, 180 too much. The 100 of before and the 30 of the
    // colleague stay on the account, which leaves 50 to give back.
    expect(checkout.due).toBe(-50);
  });

  it('says who gives back what only a colleague can see', () => {
    const { checkout, save } = checkoutOf(counter());
    checkout.holders.cash = new Cash({ id: 5 });
    save(-100);
    expect([checkout.due, checkout.advice]).toEqual([-100, translator().translate('Received-By-Colleague')]);
  });

  // A press records only the amount that was on show before it. If the reading brings another one,
  // the press ends with showing that, and a second press records it; if nothing is open any more,
  // nothing is recorded.
  it.each<[string, number, number, number[]]>([
    ['corrected it', 300, 900, [900]],
    ['took it back', -1000, 300, [300]],
    ['recorded the rest', 300, 0, []],
  ])('records no other amount than it has named, where a colleague %s', (_, named, rest, recorded) => {
    const { checkout, sent, save, last } = checkoutOf(counter());
    checkout.holders.cash = new Cash({ id: 5 });
    save(1100);
    checkout.receiptSaved(stored(30, named, [['cash', 5, 1100]]));
    const read = () => last().answer.next([stored(31, rest, [['bank', 4, 100]])]);
    checkout.saveReceipt();
    read();
    expect([last().path, checkout.due]).toEqual(['receipts', rest]);
    if (rest) {
      checkout.saveReceipt();
      read();
    }
    const saves = sent.filter(({ path }) => path === 'receipt');
    expect(saves.map(({ body }) => body.transactions.at(-1).amount)).toEqual(recorded);
  });

  it('lets a receipt follow a sale that gets another customer, with its money as it is', () => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    save(1100);
    checkout.receiptSaved(stored(30, 0, [['bank', 4, 1100]]));
    form.setContact(new Contact({ id: 10, displayName: 'Omid' }));
    save(0);
    last().answer.next([stored(30, 0, [['bank', 4, 1100]])]);
    // Nothing is open in money, yet a receipt is offered: the stored one still names customer 9
    // while the sale has customer 10.
    expect(checkout.offersReceipt).toBe(true);
    checkout.saveReceipt();
    last().answer.next([stored(30, 0, [['bank', 4, 1100]])]);
    expect([last().body.id, moneyOf(last().body)]).toEqual([30, [['bank', 4, 1100]]]);
    last().answer.next(stored(30, 0, [['bank', 4, 1100]], 10));
    expect(checkout.offersReceipt).toBe(false);
  });

  it('moves all receipts to the new customer by one press', () => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    const receipts = [30, 31].map((id) => stored(id, 0, [['cash', 5, 550]]));
    save(1100);
    receipts.forEach((one) => checkout.receiptSaved(one));
    form.setContact(new Contact({ id: 10, displayName: 'Omid' }));
    save(0);
    last().answer.next(receipts);
    expect(checkout.isUnfinished).toBe(true);
    let isDone = false;
    checkout.saveReceipt(() => (isDone = true));
    last().answer.next(receipts);
    // The receipts go one after the other, each save starting on the answer to the one before. The
    // callback has to wait for the last.
    for (const id of [30, 31]) {
      expect([last().body.id, isDone]).toEqual([id, false]);
      last().answer.next(stored(id, 0, [['cash', 5, 550]], 10));
    }
    expect([checkout.isUnfinished, isDone]).toEqual([false, true]);
  });

  it('names all that a till gives back, and takes it out of its receipts by one press', () => {
    const { checkout, save, last } = checkoutOf(counter());
    checkout.holders.cash = new Cash({ id: 5 });
    // The till holds 600 and 400 and has to give back 900, more than either receipt has. The first
    // is deleted with its 600, the second keeps 400 - 300 = 100.
    const receipts = [stored(30, -900, [['cash', 5, 600]]), stored(31, -900, [['cash', 5, 400]])];
    save(1000);
    checkout.receiptSaved(receipts[0]);
    save(-900);
    last().answer.next(receipts);
    expect([checkout.due, checkout.advice]).toEqual([-900, '']);
    let isDone = false;
    checkout.saveReceipt(() => (isDone = true));
    last().answer.next(receipts);
    expect(last()).toMatchObject({ path: 'deleted', body: [30] });
    last().answer.next(null);
    // After the deletion the receipts are read again, and the rest of 300 comes from that answer.
    last().answer.next([stored(31, -300, [['cash', 5, 400]])]);
    expect([last().body.id, moneyOf(last().body), isDone]).toEqual([31, [['cash', 5, 100]], false]);
    last().answer.next(stored(31, 0, [['cash', 5, 100]]));
    expect([checkout.offersReceipt, isDone]).toEqual([false, true]);
  });

  // The 300 at the bank can pass to the new customer. The 800 came off the account of customer 9
  // and go back there, so customer 10 owes them, and the cash takes their place in the receipt.
  it('lets the new customer pay for what came off the account of the former one', () => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    checkout.holders.cash = new Cash({ id: 5 });
    const paid = stored(30, 0, [['bank', 4, 300], ['contact', 9, 800]]); // prettier-ignore
    save(1100);
    checkout.receiptSaved(paid);
    form.setContact(new Contact({ id: 10, displayName: 'Omid' }));
    save(0);
    last().answer.next([paid]);
    expect(checkout.due).toBe(800);
    checkout.saveReceipt();
    last().answer.next([paid]);
    expect(moneyOf(last().body)).toEqual([['bank', 4, 300], ['cash', 5, 800]]); // prettier-ignore
  });

  // The sale has 2200 for 1100. The 1100 too much are those that return to the account of customer
  // 9, so nothing is due from or to customer 10.
  it('asks a new customer who has paid at once for nothing that goes back to the former one', () => {
    const form = counter();
    const { checkout, save, last } = checkoutOf(form);
    const paid = stored(30, 0, [['contact', 9, 1100]]);
    save(1100);
    checkout.receiptSaved(paid);
    form.setContact(new Contact({ id: 10, displayName: 'Omid' }));
    save(-1100);
    const atOnce = stored(31, -1100, [['cash', 5, 1100]], 10);
    Object.assign(atOnce.invoice!, { paidAmount: 2200, toPay: -1100 });
    last().answer.next([paid, atOnce]);
    expect(checkout.due).toBe(0);
  });

  it('deletes a receipt that has given all of its money back', () => {
    const { checkout, save, last } = checkoutOf(counter());
    checkout.holders.cash = new Cash({ id: 5 });
    // The cash has to give back 100 and receipt 31 holds just that, so nothing would be left in
    // it. Receipt 30 at the bank stays untouched.
    const [first, second] = [stored(30, -100, [['bank', 4, 300]]), stored(31, -100, [['cash', 5, 100]])];
    save(400);
    checkout.receiptSaved(first);
    save(-100);
    last().answer.next([first, second]);
    checkout.saveReceipt();
    last().answer.next([first, second]);
    expect(last()).toMatchObject({ path: 'deleted', body: [31] });
    last().answer.next(null);
    last().answer.next([stored(30, 0, [['bank', 4, 300]])]);
    expect(checkout.offersReceipt).toBe(false);
  });

  it.each([
    ['was lost, and it is stored', [stored(30, 0, [['cash', 5, 1100]])], false, 30],
    ['was lost, and it is not', [], true, 0],
  ])('looks after a further save of the sale for a receipt whose answer %s', (_, found, isOpen, id) => {
    const { checkout, save, last } = checkoutOf(counter());
    save(1100);
    checkout.saveReceipt();
    const { requestMark } = last().body;
    // The real call would note the mark of a save without an answer; the replaced calls do not, so
    // the case writes it.
    localStorage.setItem('unheard-saves', JSON.stringify([{ mark: requestMark }]));
    last().answer.error(new HttpFailure(0, ''));
    expect(checkout.isUnfinished).toBe(true);
    save(isOpen ? 1100 : 0);
    expect(last().path).toBe('receipts');
    last().answer.next(found);
    // The next sale asks about no receipt that this one has shown.
    expect(JSON.parse(localStorage.getItem('unheard-saves')!)).toHaveLength(isOpen ? 1 : 0);
    // If the receipt is found, it takes the place of the waiting one and the sale is finished. If
    // not, the waiting one stays with id 0 and its old mark, ready to be sent again.
    expect([checkout.offersReceipt, checkout.isUnfinished, checkout.receipts[0].id]).toEqual([isOpen, isOpen, id]);
    expect(checkout.receipts[0]).toMatchObject(isOpen ? { requestMark } : {});
  });

  it('sends money whose answer was lost once more, to the holder that is chosen by now', () => {
    const { checkout, save, last } = checkoutOf(counter());
    Object.assign(checkout.holders, { cash: new Cash({ id: 5 }), bank: new Bank({ id: 4 }) });
    save(1100);
    checkout.saveReceipt();
    const { requestMark } = last().body;
    last().answer.error(new HttpFailure(0, ''));
    checkout.way = 'bank';
    // The money goes out again at once, without a look at the receipts, and with the same mark, so
    // that both attempts count as one although the holder has changed.
    checkout.saveReceipt();
    expect(last()).toMatchObject({ path: 'receipt', body: { id: 0, requestMark } });
    expect(moneyOf(last().body)).toEqual([['bank', 4, 1100]]);
    last().answer.next(stored(30, 0, [['bank', 4, 1100]]));
    expect([checkout.offersReceipt, checkout.isUnfinished]).toEqual([false, false]);
    // What a colleague does from now on is looked at first again.
    save(50);
    last().answer.next([stored(30, 50, [['bank', 4, 1050]])]);
    checkout.saveReceipt();
    expect(last().path).toBe('receipts');
  });

  // Without the right to see receipts no request is made for them; the amounts come from a single
  // renewal of the sale instead.
  it('learns from the sale itself what it has got, for a member who may not see receipts', () => {
    const renewed = vi.fn();
    const form = counter({ owner: false, permissions: [] });
    const { sent, save } = checkoutOf(form, undefined, renewed);
    form.invoice.paidAmount = 300;
    save();
    expect([sent.map(({ path }) => path), renewed.mock.calls.length]).toEqual([[], 1]);
  });

  it('shows the lines that a colleague has corrected beside the money that they ask for', () => {
    const { checkout, save, last } = checkoutOf(counter(), undefined, (sale) => (sale.totalAmount = 800));
    save(1100);
    const receipt = stored(30, 800, [['cash', 5, 300]]);
    receipt.invoice!.totalAmount = 800;
    checkout.receiptSaved(receipt);
    checkout.readReceipts();
    last().answer.next([receipt]);
    expect([checkout.form.invoice.totalAmount, checkout.form.invoice.remaining]).toEqual([800, 800]);
  });

  it('makes a new receipt where a colleague has deleted the earlier one', () => {
    const form = counter();
    const { checkout, sent, save, last } = checkoutOf(form);
    form.selectDefaultWarehouse([main]);
    form.productSelected({ product: cup });
    save();
    last().answer.next([{ id: 21 }]);
    checkout.receiptSaved(stored(30, 0, [['cash', 5, 65]]));
    save(65);
    // The second save starts two requests, first the look at the receipts and then the move of the
    // goods, and each is answered by itself.
    const [money, goods] = sent.slice(-2);
    money.answer.next([]);
    goods.answer.next([{ id: 23 }]);
    expect([checkout.hasReceipts, checkout.isUnfinished]).toEqual([false, false]);
    // The empty list has cleared receipt 30, so there is nothing to read first and a new receipt
    // with id 0 goes out directly.
    checkout.saveReceipt();
    expect(last()).toMatchObject({ path: 'receipt', body: { id: 0, transactions: [{ amount: 65 }] } });
  });

  // A place of 0 takes that way from the member. The way paid by last is taken up only if it is
  // still offered; otherwise cash comes first, and without cash the first way on offer.
  it.each([
    [{}, '', 'bank cash pettyCash', 'cash'],
    [{ cash: 0 }, '', 'bank pettyCash', 'bank'],
    [{ bank: 0, cash: 1 }, 'bank', 'cash pettyCash', 'cash'],
    [{ bank: 1, cash: 0 }, 'pettyCash', 'bank pettyCash', 'pettyCash'],
  ])(
    'offers a member with the places %j, last paid by "%s", the ways %s and begins with %s',
    (places, last, ways, way) => {
      // Has to be stored before the checkout is built, which chooses its way at the start.
      if (last) localStorage.setItem('quick-invoice-receipt-transaction-type', String(types[last]));
      const { checkout } = checkoutOf(counter({ places }));
      expect([checkout.ways.join(' '), checkout.way]).toEqual([ways, way]);
    },
  );

  // Desk 1 is in USD and is never taken. As the general default it gives way to the next desk, 2;
  // as the member's own desk it leaves the choice empty, so that no money goes to a desk that
  // nobody meant.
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
    // One that was chosen stays as long as it is offered; a list that got lost says nothing against it.
    checkout.holders.cash = desk(4);
    // Desk 4 stays while it is listed and also when the list is undefined. A list without it drops
    // it, and as that one has only the USD desk, nothing is chosen.
    const kept = [[2, 4].map(desk), undefined, [desk(1)]].map((offered) => {
      checkout.selectDefaultHolder('cash', offered);
      return checkout.holders.cash?.id;
    });
    expect(kept).toEqual([4, 4, undefined]);
  });
});
