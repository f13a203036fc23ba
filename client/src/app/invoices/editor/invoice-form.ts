import { DiscountItemType as Scope } from '@common/discount-scope';
import { InvoiceStatus, InvoiceType, ProductType, WarehouseReceiptStatus } from '@common/enums';
import type { Filter } from '@common/filter';
import type { InvoiceKind } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { CountedMoney, isFixedPair, isRate } from '@common/money';
import { Permission } from '@common/permission';
import { unitOfToday } from '@common/quantities';
import { mayTellDebts } from '@common/rights';
import { CurrencyHelper } from '@core/currency-helper';
import { DateHelper } from '@core/date-helper';
import type { BusinessUser } from '@core/models/business-user';
import type { Contact } from '@core/models/contact';
import type { DiscountItem } from '@core/models/discount-item';
import { Invoice, InvoiceOtherCost } from '@core/models/invoice';
import type { Salesman } from '@core/models/salesman';
import type { Receipt } from '@core/models/receipt';
import { InvoiceSetting, type ProductSetting } from '@core/models/settings';
import { notifyWarning } from '@kit/layers/notify';
import { warnOfCopied } from '@shared/records/warn-of-inactive';
import { TakenRules } from '../discounts/discount-rules';
import type { Scan } from '../entry/barcode-lookup';
import { InvoiceItemRow } from '../lines/invoice-item-row';
import { dropSerials, InvoiceLines } from '../lines/invoice-lines';
import { partOf, ReturnedCosts } from '../lines/returned-costs';
import type { HandOver } from './hand-over';

export type PriceList = ProductSetting['priceList'][number];

/** An invoice in its editor: what the member may do with it, what the business's settings add, and what follows from a change. */
export class InvoiceForm {
  readonly lines: InvoiceLines;
  setting = new InvoiceSetting();
  /** The price lists that the invoice's currency can count; the next member is the one in use. */
  filteredPriceList: PriceList[] = [];
  selectedPriceList: PriceList | null = null;
  /** Whether the member sells as a salesman, and so in nobody else's name. */
  disableSalesman = false;
  /** The filter for the products that the selects offer. */
  productFilter: Filter | null = null;
  /** The money that is saved with the invoice, while it is being written, and what takes it then. */
  payment: { receipt: Receipt; take(receipt: Receipt): void } | null = null;

  /** Whether the invoice was approved without a salesman: it is older than the rule, and stays so. */
  private isOlder = false;
  private defaultPriceList: PriceList[] = [];
  /** The price list with which the invoice was opened: it comes back with the currency, until a customer is chosen. */
  private openedList: PriceList | null = null;
  private defaultSalesman: Salesman | null = null;
  /** The contact in whose name the invoice's receipts or payments may stand. */
  private previousContact: Contact | null = null;
  /** The contact on whose account the invoice stands. */
  private debtor: Contact | null = null;
  /** The last date that could be read, while the box has none. */
  private lastDate: Date | null = null;
  private money = new CountedMoney();
  /** The salesman with whom the invoice was opened, and his percent. */
  private agreed = { id: 0, percent: 0 };
  /** The discount rules of customers who were replaced since the last save, by the customer's id. */
  private readonly leftRules = new Map<number, TakenRules>();

  constructor(
    readonly businessUser: BusinessUser,
    readonly kind: InvoiceKind,
  ) {
    this.lines = new InvoiceLines(this.business, kind.type);
    this.lines.holdsDiscounts = () => !this.allowDiscount;
  }

  get business() {
    return this.businessUser.business;
  }

  get invoice(): Invoice {
    return this.lines.invoice;
  }

  /** The discount rules that the invoice has taken. Each save reports them; the server counts an invoice once. */
  get rules(): readonly DiscountItem[] {
    const { rules } = this.lines;
    return rules instanceof TakenRules && !rules.isGivenUp(this.lines) ? rules.rules : [];
  }

  get isWastage(): boolean {
    return !this.kind.isTraded;
  }

  // ------------------------------------------------------------------------------------ Rights

  get allowApprove(): boolean {
    return this.businessUser.allowApproveInvoice(this.kind.type);
  }

  get allowChangePrice(): boolean {
    return this.may(this.kind.rights.changePrice);
  }

  get allowDiscount(): boolean {
    return this.may(this.kind.rights.discount);
  }

  /**
   * The sign that other costs get, as in their `add`; null where the member may choose it. Who may not gives nothing away
   * by them.
   */
  get signOfCosts(): boolean | null {
    const { isPayment } = this.kind;
    return (isPayment ? this.allowChangePrice : this.allowDiscount) ? null : !isPayment;
  }

  get allowDiscountItems(): boolean {
    return this.may(Permission.Discount_Items_View);
  }

  get allowUsePriceList(): boolean {
    return this.kind.withCustomer && this.may(Permission.SaleInvoice_Show_Price_List);
  }

  get showCurrency(): boolean {
    return this.business.showsCurrency(this.invoice.currency) && !this.isWastage;
  }

  get showSalesman(): boolean {
    return this.kind.withCustomer && this.may(Permission.Salesman_View);
  }

  /**
   * Whether the invoice can't do without a salesman. Nobody is asked for one whom he may not choose. Of a return that names
   * its sale only the server knows.
   */
  get salesmanRequired(): boolean {
    const isAsked = this.setting.salesmanRequired && this.showSalesman && this.allowSelectSalesman;
    return isAsked && !this.isOlder && !this.takesBack;
  }

  private get takesBack(): boolean {
    const { returnOf, reference } = this.invoice;
    return this.kind.returnOf !== null && !!(returnOf || reference);
  }

  get allowSelectSalesman(): boolean {
    return this.may(Permission.Salesman_Select);
  }

  get allowChangeSalesPercent(): boolean {
    return this.may(Permission.Salesman_Change_Percent) && !this.disableSalesman;
  }

  get showBalance(): boolean {
    return this.businessUser.allowContactBalances;
  }

  get showTax(): boolean {
    return !this.isWastage && (this.lines.taxEnabled || !this.setting.disableTax);
  }

  protected may(right: Permission | null): boolean {
    return right !== null && this.businessUser.hasPermission(right);
  }

  /** What an empty list of products has left out; '' where it holds them all. */
  get leftOut(): MessageKey | '' {
    if (!this.productFilter) return '';
    return this.isWastage ? 'Only-Stock-Is-Listed' : 'Out-Of-Stock-Left-Out';
  }

  // ------------------------------------------------------------------------------------ Opening

  /** Takes the settings, before the first invoice. */
  useSettings(setting: InvoiceSetting, priceLists: PriceList[] = []): void {
    this.setting = setting;
    const { allowAddDuplicateRows, serialNumberPlace } = setting;
    Object.assign(this.lines, { allowAddDuplicateRows, serialNumberPlace });
    const salesPrice = { title: translator().translate('Sales-Price'), currency: this.business.currency };
    this.defaultPriceList = priceLists.length ? [salesPrice, ...priceLists] : [];
    this.productFilter = this.findProductFilter();
  }

  /** Lets an invoice that has just begun go by settings that were read since. */
  renewSettings(...settings: Parameters<InvoiceForm['useSettings']>): void {
    const { invoice, lines, selectedPriceList: list, setting: before, presetContact: preset } = this;
    const isChosen = list !== this.priceListOf(invoice.contact);
    const isUntouched = invoice.contact?.id === preset?.id && invoice.contactTitle === (preset?.displayName ?? '');
    this.useSettings(...settings);
    if (isUntouched && this.presetContact?.id !== preset?.id) this.beginWith(this.presetContact, invoice);
    if (this.setting.disableTax !== before.disableTax) lines.enableTax(!this.setting.disableTax);
    this.offerPriceLists();
    const chosen = isChosen && this.filteredPriceList.find(({ title }) => title === list?.title);
    this.selectPriceList(chosen || this.priceListOf(invoice.contact));
  }

  /** Makes an empty invoice, with what the business and the member have preset. */
  create(): Invoice {
    const { salesman } = this.businessUser;
    const invoice = new Invoice();
    this.lines.returnedCosts = null;
    invoice.currency = this.business.currency;
    if (this.kind.withCustomer) this.setSalesman(salesman ?? this.defaultSalesman, invoice);
    this.disableSalesman = this.kind.withCustomer && !!salesman && !this.businessUser.isAdmin();
    return invoice;
  }

  /** Makes a new draft of a stored invoice, which goes by today's rate and units. */
  copy(invoice: Invoice): void {
    for (const item of invoice.items ?? []) item.priceAgreed ||= item.priceTyped;
    dropSerials(invoice);
    this.beginAnew(invoice);
    for (const item of invoice.items ?? []) if (item.product) item.unit = unitOfToday(item.product, item);
    invoice.currencyRate = CurrencyHelper.rateOf(this.business, invoice.currency);
    this.warnOfTaxes(invoice);
  }

  /** Names the goods whose tax the copy of a sale or a bill keeps though it is another one today. */
  private warnOfTaxes(invoice: Invoice): void {
    if (invoice.withoutTax || this.kind.returnOf !== null) return;
    const rows = (invoice.items ?? []).map((item) => new InvoiceItemRow(this.business, invoice, this.kind.type, item));
    const taxed = rows.filter((row) => row.isTaxedOtherwise);
    warnOfCopied(
      'Copy-Keeps-Taxes',
      taxed.map(({ product }) => product!.displayName),
    );
  }

  /** Nothing that has happened to the stored invoice comes along, and nobody has typed its prices today. */
  private beginAnew(invoice: Invoice): void {
    for (const item of invoice.items ?? []) item.priceTyped = item.ofLeftList = false;
    invoice.takeAmounts(new Invoice());
    Object.assign(invoice, {
      id: 0,
      number: '',
      status: InvoiceStatus.Draft,
      dateTime: DateHelper.today(),
      dueDate: DateHelper.today(),
      sent: false,
      returned: false,
      returns: [],
      returnedParts: [],
      document: null,
      warehouseReceiptStatus: WarehouseReceiptStatus.NoReceipt,
    });
  }

  /**
   * Makes of a sale or a bill the draft of its return, which gives the goods back at the rate at which they went. Whoever
   * has carried them keeps his freight, unless somebody names him here too.
   */
  takeBack(invoice: Invoice): void {
    const { id: returnOf, number: reference, returns, stateMark: openState } = invoice;
    const taken = { returnOf, reference, openReturns: returns.length, openState };
    const freight = invoice.freightContact ? 0 : invoice.freight;
    Object.assign(invoice, { ...taken, discountRules: [], sharesDiscount: false, freight, freightContact: null });
    this.lines.returnedCosts = new ReturnedCosts(invoice);
    this.beginAnew(invoice);
    this.setSalesman(invoice.salesman, invoice);
    for (const item of invoice.items ?? []) item.discountFormula = partOf(item, invoice.currency);
  }

  open(invoice: Invoice): void {
    this.agreed = { id: invoice.salesman?.id ?? 0, percent: invoice.salesmanPercent };
    this.previousContact = this.debtor = invoice.id ? invoice.contact : null;
    this.isOlder = invoice.id > 0 && invoice.status === InvoiceStatus.Approved && !invoice.salesman;
    if (!invoice.id && !invoice.contact && this.presetContact) this.beginWith(this.presetContact, invoice);
    this.leftRules.clear();
    this.money = new CountedMoney();
    this.lines.taxEnabled = !this.setting.disableTax;
    this.lines.open(invoice);
    this.goOnWithRules(invoice);
    this.offerPriceLists();
    const written = this.filteredPriceList.find((list) => this.nameOf(list) === invoice.priceList);
    this.openedList = written ?? this.priceListInUse();
    const { id, priceList } = invoice;
    this.selectPriceList(this.openedList);
    // What a stored invoice doesn't name is a guess for its new lines.
    if (id) invoice.priceList = priceList;
  }

  /** The customer with whom each sale begins, unless they are out of use. */
  private get presetContact(): Contact | null {
    const preset = this.setting.userDefaultContact ?? this.setting.defaultContact;
    return preset?.active && this.kind.withCustomer ? preset : null;
  }

  private beginWith(contact: Contact | null, invoice: Invoice): void {
    Object.assign(invoice, { contact, contactTitle: contact?.displayName ?? '' });
  }

  /** Takes over what was chosen at the counter beside the invoice itself. */
  goOnFrom({ rules, priceList }: HandOver): void {
    if (rules.length) this.processDiscountItems(rules);
    const list = this.filteredPriceList.find(({ title }) => title === priceList);
    if (list) this.selectPriceList(list);
  }

  /** Lets the discount rules of a stored sale follow its lines again. A copy leaves out what no new sale gets. */
  private goOnWithRules(invoice: Invoice): void {
    const { id, discountRules: rules } = invoice;
    // From now on they belong to the lines, and aren't sent whole.
    invoice.discountRules = [];
    if (rules.length) this.lines.rules = new TakenRules(rules, this.lines);
    const over = id ? [] : rules.filter(({ offered }) => !offered);
    if (!over.length) return;
    this.processDiscountItems(rules.filter((rule) => !over.includes(rule)));
    warnOfCopied(
      'Copy-Without-Discount',
      over.map(({ title }) => title),
    );
  }

  /**
   * Selects the default salesman from the list, for a member who has none of their own. A return has that of its sale.
   */
  selectDefaultSalesman(salesmen: Salesman[] = []): void {
    const { salesman: own, defaults } = this.businessUser;
    if (own || !defaults.salesman) return;
    this.defaultSalesman = salesmen.find(({ code }) => code === defaults.salesman) ?? null;
    const isOpen = !this.invoice.id && !this.invoice.salesman && !this.takesBack;
    if (isOpen && this.defaultSalesman) this.setSalesman(this.defaultSalesman);
  }

  // ------------------------------------------------------------------------------------ Changes

  /** Sets the contact. Answers the warnings that the change calls for. */
  setContact(contact: Contact | null): string[] {
    const { invoice, previousContact } = this;
    const isOther = contact?.id !== invoice.contact?.id;
    const loses = isOther && this.leaveRulesOf(invoice.contact);
    invoice.contact = contact;
    invoice.contactTitle = contact?.displayName ?? '';
    const list = this.priceListOf(contact);
    if (isOther && !list) invoice.priceList = '';
    this.openedList = null;
    const stays = list === this.selectedPriceList ? '' : this.choosePriceList(list, isOther);
    if (isOther) this.takeLeftRules();
    const isPaidByOther = invoice.paidAmount > 0 && previousContact && contact?.id !== previousContact.id;
    const paid = this.kind.isPayment
      ? 'Invoice-Has-Payment-With-Different-Contact'
      : 'Invoice-Has-Receipt-With-Different-Contact';
    return [loses ? 'Discount-Of-Other-Contact' : '', stays, isPaidByOther ? paid : ''].filter(Boolean);
  }

  /** Sets the salesman with his percent. One who was replaced by mistake gets the agreed one again. */
  setSalesman(salesman: Salesman | null, invoice = this.invoice): void {
    const usual = this.kind.type === InvoiceType.Sales ? salesman?.salesPercent : salesman?.salesReturnPercent;
    const { id, percent } = this.agreed;
    invoice.salesman = salesman;
    invoice.salesmanPercent = salesman && invoice === this.invoice && salesman.id === id ? percent : (usual ?? 0);
  }

  /** Sets the date, null from an emptied box. An invoice that was due on its day is due on the new one. */
  setDate(date: Date | null): void {
    const { invoice } = this;
    const before = (this.lastDate = invoice.dateTime ?? this.lastDate);
    if (date && before && !DateHelper.compare(invoice.dueDate, before)) invoice.dueDate = date;
    invoice.dateTime = date!;
  }

  /**
   * Sets the currency. Typed figures stay as they are. But rials and tomans are the same money, so what came with a record
   * is counted in the other one, and so is what was typed beside a price that follows the currency. Answers the warning
   * that the change calls for, if any.
   */
  setCurrency(currency: string): MessageKey | '' {
    const { invoice, lines } = this;
    const isOtherMoney = !isFixedPair(invoice.currency, currency);
    const rate = this.money.turn(invoice.currency, currency, this.figures);
    lines.items.forEach((row) => row.leavePrice());
    if (isOtherMoney) this.freePrices();
    const isRecounted = rate !== 1 && lines.items.some((row) => row.isTaken || row.followsCurrency);
    // What is typed in a return never tells what the product costs, and stays typed.
    if (!isRecounted && this.kind.returnOf === null) lines.items.forEach((row) => row.keepTypedPrice());
    invoice.currency = currency;
    const turned = isRecounted ? rate : 1;
    // A figure that stays may have more places than the new currency.
    lines.recount(turned);
    this.recountCosts(turned);
    invoice.currencyRate = this.tableRate;
    this.offerPriceLists();
    const known = [this.selectedPriceList, this.openedList].find((list) => this.filteredPriceList.includes(list!));
    this.selectPriceList(known ?? this.priceListOf(invoice.contact));
    this.money.show(this.figures);
    const stays = isOtherMoney && !this.money.typedIn(currency) && this.figures.some(Boolean);
    // Who writes a new invoice may choose its currency after its figures.
    const follows = lines.items.some((row) => row.followsCurrency && row.unitPrice);
    const isTold = invoice.id > 0 || !!lines.returnedCosts || follows;
    return stays && isTold ? 'Typed-Amounts-Stay' : '';
  }

  private get costs(): number[] {
    const { freight, others } = this.invoice;
    return [freight, ...(others ?? []).map(({ amount }) => amount)];
  }

  /** The other costs, unless they follow those of the returned invoice, then what the lines say that take no charge over. */
  private get figures(): number[] {
    const { lines, costs } = this;
    const typed = lines.items.filter((row) => !lines.takesCharge(row));
    return [...(this.costsFollow ? [] : costs), ...typed.flatMap((row) => row.typedFigures)];
  }

  private get costsFollow(): boolean {
    return !!this.lines.returnedCosts?.gives(this.invoice);
  }

  /** Counts freight and other costs in the invoice's new currency. Back in that in which they were typed, they are the same. */
  private recountCosts(rate: number): void {
    const { invoice, lines, money, costs } = this;
    const before = { freight: invoice.freight, others: invoice.others };
    const recounted = (amount: number) =>
      rate === 1 ? amount : CurrencyHelper.fixAmount(amount * rate, invoice.currency);
    const [freight, ...others] = (!this.costsFollow && money.typedIn(invoice.currency)) || costs.map(recounted);
    invoice.freight = freight;
    invoice.others = (invoice.others ?? []).map(
      (cost, place) => new InvoiceOtherCost({ ...cost, amount: others[place] }),
    );
    for (const source of [lines.returnedCosts, lines.named]) source?.recount(rate, before);
  }

  setRate(rate: number): void {
    this.invoice.currencyRate = rate;
    this.lines.usePriceList(this.selectedPriceList);
  }

  /**
   * Takes another price list. Prices that nobody has typed follow the list, the currency and its rate; typed ones stay
   * the figures that they are.
   */
  selectPriceList(list: PriceList | null): void {
    this.selectedPriceList = list;
    // Who sees no price lists leaves the one by which somebody else has written the invoice.
    if (this.filteredPriceList.length) this.invoice.priceList = this.nameOf(list);
    this.lines.usePriceList(list);
  }

  /**
   * Takes the list that somebody has chosen, which holds for the stored lines of a draft too. Answers the warning that the
   * choice calls for, if any.
   */
  choosePriceList(list: PriceList | null, withContact = false): string {
    const isOther = list !== this.selectedPriceList;
    this.freePrices();
    this.selectPriceList(list);
    const follows = (row: InvoiceItemRow) => withContact && this.lines.takesCharge(row);
    const kept = isOther && this.keepsPrices ? this.lines.items.filter((row) => row.isTaken && !follows(row)) : [];
    for (const row of kept) row.isOfLeftList = true;
    return kept.length ? 'Prices-Stay-Agreed' : '';
  }

  /** Lets a draft's stored prices follow the lists. */
  private freePrices(): void {
    if (!this.keepsPrices) this.lines.items.forEach((row) => row.freePrice());
  }

  /** Whether the prices were agreed. Goods come back at the price at which they went, whatever holds by now. */
  private get keepsPrices(): boolean {
    return this.invoice.status !== InvoiceStatus.Draft || this.kind.returnOf !== null;
  }

  processDiscountItems(rules: readonly DiscountItem[]): void {
    const { lines } = this;
    if (lines.rules instanceof TakenRules) lines.rules.withdraw(lines);
    lines.rules = rules.length ? new TakenRules(rules) : null;
    lines.calcTotals();
  }

  /** Drops the rules that were for one customer: they are not the next one's. */
  private leaveRulesOf(contact: Contact | null): boolean {
    const ofContact = ({ type }: DiscountItem) => [Scope.Contact, Scope.ContactCategory].includes(type);
    if (!this.rules.some(ofContact)) return false;
    if (contact) this.leftRules.set(contact.id, this.lines.rules as TakenRules);
    this.processDiscountItems([]);
    return true;
  }

  /** Gives a customer who was replaced by mistake the same discounts again; not everybody may choose them anew. */
  private takeLeftRules(): void {
    const left = this.leftRules.get(this.invoice.contact?.id ?? 0);
    if (!left || this.rules.length) return;
    this.lines.rules = left;
    this.lines.calcTotals();
  }

  // ------------------------------------------------------------------------------------ Saving

  /** The reason for which a line can't be saved, as a message key. */
  faultOf(row: InvoiceItemRow): string {
    return row.fault;
  }

  /**
   * Whether a sale takes the customer beyond the credit limit. The total of an approved one stands in the balance
   * already.
   */
  get exceedsCredit(): boolean {
    const { contact, totalAmount } = this.invoice;
    if (this.kind.type !== InvoiceType.Sales || !contact || !(contact.contactCredit > 0)) return false;
    const booked = this.isBooked ? totalAmount : 0;
    return contact.balance + (this.lines.totals.total - booked) * this.rateOfBalance > contact.contactCredit;
  }

  /** What the contact has to his credit beside this invoice, in its currency; 0 for none. */
  get credited(): number {
    return this.creditBeside(this.invoice.toPay);
  }

  /** The same where the contact owes another part of the invoice than its receipts leave open. */
  creditBeside(open: number): number {
    // Not everybody learns what the contact owes.
    if (!mayTellDebts(this.businessUser)) return 0;
    const { contact, currency } = this.invoice;
    const credit = (this.isBooked ? open : 0) - (contact?.balance ?? 0) / this.rateOfBalance;
    return Math.max(CurrencyHelper.fixAmount(credit, currency), 0);
  }

  /** The rate at which the contact's balance counts money in the invoice's currency, whatever rate the invoice has. */
  private get rateOfBalance(): number {
    return this.tableRate || this.invoice.currencyRate;
  }

  /** Whether the contact's balance holds the invoice as it is stored. */
  private get isBooked(): boolean {
    const { contact, id, status } = this.invoice;
    return id > 0 && status === InvoiceStatus.Approved && contact?.id === this.debtor?.id;
  }

  /** Says of a scanned or picked product that it is out of use, or sold for nothing, unless the invoice has it already. */
  warnOfProduct({ product, price }: Scan): void {
    if (this.lines.filled.some((row) => row.product!.id === product.id)) return;
    const warn = (text: MessageKey) => notifyWarning(madeText(translator().translate(text, product.displayName)), 6000);
    if (!product.active) warn('Product-Is-Inactive');
    const { unitPrice } = Object.assign(this.lines.newRow(), { product });
    if (this.kind.type === InvoiceType.Sales && !(price || unitPrice)) warn('Product-Has-No-Price');
  }

  get checksPrices(): boolean {
    const isNewSale = this.kind.type === InvoiceType.Sales && !this.invoice.id;
    return isNewSale && this.setting.showLowSalesPriceAlert && this.businessUser.allowPricingAtCost;
  }

  /** The invoice as it is sent. The one on the screen keeps its status until the server has stored the new one. */
  toSent(rows: InvoiceItemRow[], status: InvoiceStatus): Invoice {
    const { invoice, business } = this;
    const { rules } = this.lines;
    invoice.sharesDiscount = this.lines.sharesDiscount;
    invoice.items = rows.map((row) => {
      const discountFormula = rules instanceof TakenRules ? rules.storedDiscount(row) : row.discountFormula;
      return Object.assign(row.createInvoiceItem(), { discountFormula });
    });
    if (invoice.currency === business.currency) invoice.currencyRate = 1;
    else if (!isRate(invoice.currencyRate)) invoice.currencyRate = this.tableRate;
    const discountIds = this.rules.map(({ id }) => id);
    return Object.assign(invoice.toIdObject(), { status, asksFirst: true, discountIds });
  }

  /** What is still asked for the invoice as the screen shows it, or below zero to be given back. */
  get rest(): number {
    return this.openWith(this.invoice.toPay);
  }

  /** What is open by the lines on the screen, where `stored` is open of the stored invoice. */
  openWith(stored: number): number {
    const { invoice, lines } = this;
    return CurrencyHelper.fixAmount(stored + lines.totals.total - invoice.totalAmount, invoice.currency);
  }

  /** Takes over the saved invoice. The customer with whom each sale begins has the balance that the last one has left. */
  saved(invoice: Invoice): void {
    this.previousContact ??= invoice.contact;
    this.debtor = invoice.contact;
    this.leftRules.clear();
    this.lines.saved(invoice);
    for (const preset of ['defaultContact', 'userDefaultContact'] as const) {
      if (this.setting[preset]?.id === invoice.contact?.id) this.setting[preset] = invoice.contact;
    }
  }

  private get tableRate(): number {
    return CurrencyHelper.rateOf(this.business, this.invoice.currency);
  }

  private offerPriceLists(): void {
    this.filteredPriceList = this.defaultPriceList.filter(({ currency }) =>
      isFixedPair(currency, this.invoice.currency),
    );
  }

  /** The title by which an invoice keeps a list. That of the sales price depends on the language. */
  private nameOf(list: PriceList | null): string {
    return list === this.defaultPriceList[0] ? 'Sales-Price' : (list?.title ?? '');
  }

  private priceListOf(contact: Contact | null): PriceList | null {
    const lists = this.filteredPriceList;
    return lists.find(({ title }) => title === contact?.priceList) ?? lists[0] ?? null;
  }

  /**
   * The customer's list, unless nearly all of the stored prices speak for another one: older invoices don't say which one
   * it was, and a single price may be another list's by chance.
   */
  private priceListInUse(): PriceList | null {
    const own = this.priceListOf(this.invoice.contact);
    const rows = this.lines.filled.filter(({ priceTyped }) => !priceTyped);
    const priced = (list: PriceList) => rows.filter((row) => row.unitPrice === row.listPrice(list)).length;
    const isClear = (list: PriceList) => priced(list) > priced(own!) + 1 && priced(list) >= 0.8 * rows.length;
    return this.filteredPriceList.find(isClear) ?? own;
  }

  private findProductFilter(): Filter | null {
    const inStock: Filter = ['quantity', '>', 0];
    if (this.isWastage)
      return [inStock, 'and', ['productType', '=', ProductType.Product], 'and', ['trackQuantity', '=', true]];
    if (!this.kind.goodsLeave || !this.setting.hideZeroOrNegativeQuantity) return null;
    return [inStock, 'or', ['productType', '=', ProductType.Service], 'or', ['trackQuantity', '=', false]];
  }
}
