/*
 * Makes the year's trade: on each working day it buys, sells and now and then writes off goods,
 * and at the end it adds open offers and stores the last prices. `Trade` keeps the quantities in
 * memory, so a sale can't exceed what is left and purchases follow what was sold. Invoices pass
 * through `write`, which numbers and stores them, and for approved ones moves the stock and fills
 * `cast.invoices`. Contacts, products and projects must be in the cast beforehand.
 */
import { CategoryType, InvoiceStatus, InvoiceType, ProductType } from '../../common/enums';
import { grossOf, percentOf } from '../../common/invoice-arithmetic';
import { workOut } from '../areas/invoices/amounts';
import { type Invoice, invoice, type InvoiceLine } from '../areas/invoices/invoice';
import { keepLastPrices } from '../areas/invoices/last-prices';
import { storeInvoice } from '../areas/invoices/save';
import { salesman } from '../areas/masterdata/salesman';
import { product } from '../kinds/product';
import { addDays } from '../ledger/periods';
import { nextId } from '../store/book';
import { blank, type Demo, million, type Party } from './demo';

type Product = NonNullable<InvoiceLine['product']>;

const vat = 10;
/** Trade rises before the new year and in early autumn. */
const season = [0.6, 0.9, 1, 1.05, 1, 1.15, 1.2, 1.1, 1, 1, 1.15, 1.4];

/** Buys and sells through the year up to today, day by day. */
export function addInvoices(demo: Demo): void {
  const { books, random, size } = demo;
  const trade = new Trade(demo);
  /** On average so many times. */
  const times = (average: number, work: () => void) => {
    // The fraction of the average becomes the chance of one more: 2.7 gives two or three, and
    // three in about seven of ten cases.
    for (let count = Math.floor(average + random.next()); count > 0; count--) work();
  };
  for (const { date, place } of demo.workingDays()) {
    // `place / 30.5` is the month counted from zero, and the monthly number is spread over about
    // 26 open days. With 70 sales a month and a season of 1 that is some 2.7 a day.
    const rate = season[Math.floor(place / 30.5) % 12] / 26;
    // Buying comes first, so it orders what earlier days sold; today's sales wait at least until
    // the next working day.
    times(size.purchases * rate, () => trade.buy(date));
    times(size.sales * rate, () => trade.sell(date));
    if (place % 45 === 20) trade.waste(date);
  }
  trade.offer();
  const ids = trade.products.map(({ id }) => id);
  for (const type of [InvoiceType.Sales, InvoiceType.Bill]) keepLastPrices(books, type, ids);
}

/**
 * Holds the state of the trade between days. `stock` and `sold` are keyed by the product objects
 * themselves, so the rows read in the constructor must be used throughout: a product read again
 * would be a different key.
 */
class Trade {
  readonly products: Product[];
  private readonly goods: Product[];
  private readonly service: Product;
  private readonly salesmen: Invoice['salesman'][];
  /** Goods on the shelf, and those sold since they were last ordered. */
  private readonly stock: Map<Product, number>;
  private readonly sold = new Map<Product, number>();
  private readonly numbers = new Map<InvoiceType, number>();
  private readonly emptyInvoice = blank(invoice.fields);
  private readonly emptyLine = blank(invoice.fields.items.fields!) as Omit<InvoiceLine, 'id'>;

  constructor(private readonly demo: Demo) {
    const { books, cast } = demo;
    const serviceId = demo.add(product, {
      code: product.codes.next(books.db),
      name: 'نصب و راه‌اندازی',
      productType: ProductType.Service,
      category: demo.rootCategory(CategoryType.Service) as never,
      mainUnit: 'نوبت',
      salesPrice: 6 * million,
      salesTax: vat,
      purchaseTax: vat,
      trackQuantity: false,
    });
    // The rows are read back because invoice lines carry whole products. The service is among
    // `products`, for the last prices, but not among `goods`, so it has no stock and isn't picked
    // by `some`.
    const rows = product.rows(books, [...cast.products.map(({ id }) => id), serviceId]);
    this.products = [...rows.values()];
    this.goods = cast.products.map(({ id }) => rows.get(id)!);
    this.service = rows.get(serviceId)!;
    this.stock = new Map(this.goods.map((one) => [one, one.quantity]));
    this.salesmen = ['کامران راد', 'سمیرا نوری'].map((name, place) => {
      const percent = 1 + place / 2;
      const row = { code: salesman.codes.next(books.db), name, salesPercent: percent, salesReturnPercent: percent };
      return salesman.get(books, demo.add(salesman, row));
    });
    cast.invoices = [];
  }

  sell(date: string): void {
    // Squaring pulls the draw towards the start of the list: 0.5 becomes 0.25, so about half of
    // the sales go to the first quarter of the customers.
    const { random, cast } = this.demo;
    // Some come every week.
    const customer = cast.customers[Math.floor(random.next() ** 2 * cast.customers.length)];
    const discount = random.chance(15) ? random.one([2, 3, 5]) : 0;
    const items = this.some().flatMap((one) => {
      // Costly goods sell in ones and twos, and never more than is left. Goods that have run out
      // are skipped, so a sale can end up without lines and is then given up.
      const quantity = Math.min(random.whole(1, one.purchaseCost > 10 * million ? 2 : 9), this.stock.get(one)!);
      return quantity > 0 ? this.line(one, quantity, one.salesPrice, discount) : [];
    });
    if (items.length === 0) return;
    for (const { product, quantity } of items) this.sold.set(product!, (this.sold.get(product!) ?? 0) + quantity);
    // Added after the goods were counted in `sold`, since a service isn't ordered again. Being
    // last, it also leaves a good in `items[0]` for the return below.
    if (random.chance(6)) items.push(this.line(this.service, 1, this.service.salesPrice));
    const seller = random.chance(40) ? random.one(this.salesmen) : null;
    const terms = {
      salesman: seller,
      salesmanPercent: seller?.salesPercent ?? 0,
      project: random.chance(20) ? ({ id: random.one(cast.projects) } as never) : null,
    };
    const freight = random.chance(10) ? random.whole(2, 9) * million : 0;
    // Decided before the sale is written, because the sale itself carries the mark. The return
    // takes back one piece of the first line at the same price and discount, and needs the sale's
    // id and number.
    const isReturned = random.chance(2);
    const more = { ...terms, freight, dueDate: addDays(date, 30), returned: isReturned, sent: random.chance(35) };
    const { id, number } = this.write(InvoiceType.Sales, date, customer, items, more);
    if (!isReturned) return;
    const back = this.line(items[0].product!, 1, items[0].unitPrice, discount);
    this.write(InvoiceType.SalesReturn, date, customer, [back], { ...terms, reference: number, returnOf: id });
  }

  /** Orders again what was sold, the most urgent first. Prices creep up through the year. */
  buy(date: string): void {
    const { random, cast, books } = this.demo;
    const { sold, stock } = this;
    // Sold quantity against what is left: 6 sold with 2 left gives 2, with 11 left 0.5. The 1
    // keeps an empty shelf from dividing by zero.
    const urgency = ([one, quantity]: [Product, number]) => quantity / (stock.get(one)! + 1);
    const urgent = [...sold].sort((a, b) => urgency(b) - urgency(a)).slice(0, random.whole(3, 9));
    const months = (Date.parse(date) - Date.parse(books.year.startDate)) / (30 * 86_400_000);
    // Ordered goods leave `sold`, the others stay for a later day. The price rises by half a
    // percent of the cost for every 30 days, rounded to thousands: 2,000,000 becomes 2,060,000
    // after six such months.
    const items = urgent.map(([one, quantity]) => {
      sold.delete(one);
      return this.line(one, quantity, Math.round((one.purchaseCost * (1 + months / 200)) / 1000) * 1000);
    });
    if (items.length === 0) return;
    const vendor = random.one(cast.vendors);
    const isReturned = random.chance(4);
    const more = { reference: random.digits(5), dueDate: addDays(date, 45), returned: isReturned };
    const { id, number } = this.write(InvoiceType.Bill, date, vendor, items, more);
    if (!isReturned) return;
    const back = this.line(items[0].product!, 1, items[0].unitPrice);
    this.write(InvoiceType.PurchaseReturn, date, vendor, [back], { reference: number, returnOf: id });
  }

  waste(date: string): void {
    const cheap = this.goods.filter((one) => one.purchaseCost < 2 * million && this.stock.get(one)! > 0);
    if (cheap.length === 0) return;
    const broken = this.demo.random.one(cheap);
    // Written at cost and without tax. As it has no party, `write` lowers the stock but doesn't
    // add it to `cast.invoices`.
    const items = [{ ...this.line(broken, 1, broken.purchaseCost), tax: 0 }];
    this.write(InvoiceType.Wastage, date, null, items, { note: 'آسیب‌دیده در انبار' });
  }

  /** The offers that wait for an answer. */
  offer(): void {
    const { random, cast } = this.demo;
    for (const { date } of [...this.demo.workingDays()].slice(-4)) {
      // Quantities aren't held against the stock, because drafts don't move it.
      const items = this.some().map((one) => this.line(one, random.whole(2, 6), one.salesPrice));
      this.write(InvoiceType.Sales, date, random.one(cast.customers), items, { status: InvoiceStatus.Draft });
    }
  }

  /** A few different ones. */
  private some(): Product[] {
    const { random } = this.demo;
    // The set drops repeated draws, so there may be fewer than drawn. `sell` relies on this: it
    // checks each line against the stock alone, and two lines of one product could together exceed
    // it.
    return [...new Set(Array.from({ length: random.whole(1, 5) }, () => random.one(this.goods)))];
  }

  private line(one: Product, quantity: number, unitPrice: number, percent = 0): InvoiceLine {
    const gross = grossOf({ quantity, unitPrice }, 0);
    // The tax is taken after the discount: two pieces at 1,000,000 with 5% off give 2,000,000
    // gross, 100,000 discount and 190,000 tax.
    const discount = percentOf(gross, percent, 0);
    return {
      ...this.emptyLine,
      id: 0,
      product: one,
      description: one.name,
      unit: one.mainUnit,
      quantity,
      unitPrice,
      discount,
      discountFormula: percent ? `${percent}%` : '',
      tax: percentOf(gross - discount, vat, 0),
    };
  }

  private write(type: InvoiceType, date: string, party: Party | null, items: InvoiceLine[], more: Partial<Invoice>) {
    const { books, cast } = this.demo;
    const { currency } = books.business;
    // Numbers run separately for each type and start at 1001.
    const numberValue = (this.numbers.get(type) ?? 1000) + 1;
    this.numbers.set(type, numberValue);
    // `more` is spread last so that callers can replace what is set here, such as the status or
    // the due date.
    const head: Invoice = {
      ...this.emptyInvoice,
      id: nextId(books.db),
      year: books.year.number,
      invoiceType: type,
      status: InvoiceStatus.Approved,
      number: String(numberValue),
      numberValue,
      dateTime: date,
      dueDate: date,
      currency,
      currencyRate: 1,
      items,
      contact: party as never,
      contactTitle: party?.displayName ?? '',
      ...more,
    };
    const isApproved = head.status === InvoiceStatus.Approved;
    const row = workOut({ ...head, approvedAt: isApproved ? Date.parse(date) : 0 }, currency);
    storeInvoice(books, row);
    if (!isApproved) return row;

    // Purchases and returned sales bring goods in, the other types take them out. Services aren't
    // in `stock` and are passed over.
    const direction = type === InvoiceType.Bill || type === InvoiceType.SalesReturn ? 1 : -1;
    for (const { product, quantity } of items) {
      if (this.stock.has(product!)) this.stock.set(product!, this.stock.get(product!)! + direction * quantity);
    }
    const { id, totalAmount: total, tax, project } = row;
    // Totals come from the worked-out row. The list stays in order of date because the calls are
    // made day by day, and `addDocuments` depends on that order.
    if (party) cast.invoices.push({ id, type, date, contact: party, total, tax, projectId: project?.id });
    return row;
  }
}
