/*
 * Describes the tabs of a product's card as columns and rows for the grid. Quantities are kept in
 * main units on the card and pass through count on their way to a row, while prices and amounts
 * stay as they are. Head and quantities supply the columns that several tabs share. An instance is
 * bound to one card and one unit, so a change of either needs a new instance. Opening documents
 * and showing invoices is left to the host.
 */
import { filterByAny } from '@app/treasury/columns';
import { WarehouseReceiptStatus } from '@common/enums';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { exact } from '@common/quantities';
import { warehouseLineTitles } from '@common/reports/product-card';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { LedgerTransaction } from '@core/models/ledger-transaction';
import type { ProductCard, ProductCardSerial, ProductCardTransaction } from '@core/models/product-card';
import type { Warehouse } from '@core/models/warehouse';
import type { ItemsViewService } from '@shared/records/items-view.service';
import { contactCardOf } from '../cards/card-links';
import { type CardTab, cardTab } from '../cards/card-tab';
import { asRunning, bySign, ReportColumns, type Tone, toned } from '../frame/report-columns';

type Line = ProductCardTransaction;
/**
 * The fields that inUnit converts; rows need all three to use the shared quantity columns.
 */
type Quantities = Record<'quantityIn' | 'quantityOut' | 'balance', number>;

/** The places of the tabs; one that isn't offered keeps its place. */
export enum ProductCardTab {
  /**
   * The numbers from 0 up serve as indexes into the list of tabs and the table ids, so their order
   * is part of the contract.
   */
  Transactions,
  Contacts,
  Drafts,
  Warehouse,
  Other,
  Serials,
}

export interface TabsHost {
  businessUser: BusinessUser;
  year: FinancialYear;
  views: ItemsViewService;
  showInvoices(lines: Line[]): void;
}

/**
 * Keyed by the full enum, so a new status does not compile until it has a name and a tone here.
 */
const receiptStates: Record<WarehouseReceiptStatus, [name: string, tone: Tone]> = {
  [WarehouseReceiptStatus.NoReceipt]: ['No-Receipt', 'red'],
  [WarehouseReceiptStatus.Incomplete]: ['Incomplete', 'orange'],
  [WarehouseReceiptStatus.Complete]: ['Complete', 'green'],
};

/** The tabs of a product's card, with their quantities in the chosen unit. */
export class ProductCardTabs {
  private readonly column: ReportColumns;
  private readonly unit: () => string | undefined;

  constructor(
    private readonly host: TabsHost,
    private readonly card: ProductCard,
    private readonly inSubUnit: boolean,
  ) {
    this.column = new ReportColumns(host.businessUser.business, host.year);
    // A function, so a card without a product gives undefined rather than failing when the tabs
    // are built.
    this.unit = () => (inSubUnit ? card.product?.subUnit : card.product?.mainUnit);
  }

  transactions(): CardTab {
    const column = this.column.of<Line>();
    // Taken apart here so that the number of the document can stand between the date and the
    // description.
    const [date, description, contact] = this.head();
    // A line without an invoice has no receipt status, and so gets no tone.
    const stateOf = ({ invoice }: Line) => invoice && receiptStates[invoice.warehouseReceiptStatus][1];
    const columns = [
      date,
      column.number('document.number', 'Number', {
        // The assertion holds because `opens` lets only lines with a document be opened.
        open: (line) => this.host.views.showDocument(line.document!.id),
        opens: (line) => !!line.document,
      }),
      description,
      contact,
      ...this.quantities<Line>(),
      column.amount('amount', 'Amount', { cssClass: '', width: 116 }),
      column.amount('unitPrice', this.priceTitle, { cssClass: '', width: 116 }),
      column.named(
        'invoice.warehouseReceiptStatus',
        'Warehouse-Receipt-Status',
        Object.values(receiptStates).map(([name]) => name),
        {
          width: 124,
          available: this.host.year.useInventorySystem,
          ...toned(stateOf),
        },
      ),
    ];
    return cardTab('Transactions', 'grid-product-card-1-v2', this.inUnit(this.card.transactions), asRunning(columns));
  }

  /** Prices are those of the main unit, also where the other one is counted. */
  private get priceTitle(): Message {
    // inUnit leaves unitPrice alone. When pieces are counted but the price is for a box, the title
    // therefore names the box.
    const { inSubUnit, card } = this;
    return inSubUnit ? madeText(translator().translate('Price-Per-x', card.product!.mainUnit)) : 'Unit-Price';
  }

  contacts(): CardTab {
    // Counts are converted on copies of the rows, so the card can be used again for the other
    // unit. The amounts are sums of money and need no conversion.
    const rows = this.card
      .getContactsDetail()
      .map((row) => ({ ...row, buyCount: this.count(row.buyCount), sellCount: this.count(row.sellCount) }));
    const column = this.column.of<(typeof rows)[number]>();
    return cardTab('Customers-Vendors', 'grid-product-card-2', rows, [
      column.link('contact.code', 'Code', { width: 100, href: (row) => contactCardOf(this.host.year, row.contact) }),
      column.text('contact.displayName', 'Name'),
      column.counted('buyCount', 'Buy-Count', this.unit, {
        total: true,
        place: 'second',
        sign: 'Purchase',
        ...toned((row) => !!row.buyCount && 'green'),
      }),
      column.counted('sellCount', 'Sell-Count', this.unit, {
        total: true,
        place: 'second',
        sign: 'Sales',
        ...toned((row) => !!row.sellCount && 'blue'),
      }),
      column.debit('buyAmount', { caption: 'Buy-Amount', sign: 'Purchase', total: true }),
      column.credit('sellAmount', { caption: 'Sell-Amount', sign: 'Sales', total: true }),
      column.details((row) => this.host.showInvoices(row.invoices)),
    ]);
  }

  drafts(): CardTab {
    // The slice keeps In and Out and drops the balance, which is the third of the shared columns.
    const columns = [
      ...this.head(),
      ...this.quantities<Line>().slice(0, 2),
      this.column.amount('amount', 'Amount', { cssClass: '' }),
    ];
    return cardTab('Draft', 'grid-product-card-3-v2', this.inUnit(this.card.draftInvoices), asRunning(columns));
  }

  warehouse(warehouse: Warehouse | null): CardTab {
    const rows = this.inUnit(this.card.getWarehouseItems(warehouse));
    const column = this.column.of<(typeof rows)[number]>();
    // Without this right no cell template is set, so the number is shown as plain text.
    const mayOpen = this.host.businessUser.hasPermission(Permission.WarehouseReceipt_View);
    const columns = [
      column.date('dateTime'),
      column.number('number', 'Number', {
        cellTemplate: mayOpen ? 'receipt' : undefined,
        // A number of 0 becomes null and leaves the cell empty.
        calculateDisplayValue: (row) => row.number || null,
      }),
      column.named('receiptType', 'Type', warehouseLineTitles, { width: 140 }),
      column.text('notes', 'Note'),
      ...this.quantities<(typeof rows)[number]>(),
    ];
    // The tab is hidden, not left out, when the year has no inventory system, so the tabs after it
    // keep their places. The text asks for a warehouse only while none is chosen.
    const more: Partial<CardTab> = {
      visible: this.host.year.useInventorySystem,
      emptyText: warehouse ? undefined : 'Choose-A-Warehouse',
    };
    return cardTab('Warehouses-Receipts', 'grid-product-card-4', rows, asRunning(columns), more);
  }

  /** The tab of the other accounts; `lines` are null while none is chosen. */
  other(lines: LedgerTransaction[] | null): CardTab {
    // The card asks for these lines by one account and one product, so the columns for the name
    // and the detail are taken out.
    const columns = this.column
      .of<LedgerTransaction>()
      .ledger((documentId, lineId) => this.host.views.showDocument(documentId, lineId))
      .filter(({ dataField }) => dataField !== 'name' && dataField !== 'detail');
    // Null and an empty list both give no rows, but only null asks for an account.
    return cardTab('Other', 'grid-product-card-5', lines ?? [], asRunning(columns), {
      emptyText: lines ? undefined : 'Choose-An-Account',
    });
  }

  serials(): CardTab {
    const column = this.column.of<ProductCardSerial>();
    const rows = this.card.serialNumbers;
    // A serial marked normal has no tone; of the others, a sold one is red and an unsold one
    // green.
    const columns = [
      column.text('serial', 'Serial-Number', {
        width: 170,
        ...toned((row) => !row.normal && (row.sold ? 'red' : 'green')),
      }),
      column.date('invoice.dateTime'),
      column.text('invoice.number', 'Number', { width: 100 }),
      column.text('title', 'Description', { cellTemplate: 'title' }),
      column.text('invoice.contactTitle', 'Contact'),
    ];
    // Hidden when the card has no serial numbers, yet still in its place in the list.
    return cardTab('Serial-Number', 'grid-product-card-6', rows, columns, { visible: rows.length > 0 });
  }

  private head() {
    const column = this.column.of<Line>();
    return [
      column.date('dateTime'),
      column.text('title', 'Description', { cellTemplate: 'title', minWidth: 300 }),
      column.link('contact.displayName', 'Contact', {
        width: 170,
        href: (line) => contactCardOf(this.host.year, line.contact),
        // A line may have no contact, and then the cell stays empty. The filter looks at the code
        // as well as the name.
        calculateDisplayValue: (line) => line.contact?.getDisplayName(),
        calculateFilterExpression: filterByAny(['contact.displayName', 'contact.code']),
      }),
    ];
  }

  private quantities<R extends Quantities>() {
    const column = this.column.of<R>();
    const side = (field: keyof Quantities, caption: 'In' | 'Out', tone: Tone) =>
      column.counted(field, caption, this.unit, {
        total: true,
        place: 'figure',
        sign: caption,
        // A line that came in with 5 and out with 0 shows 5 and an empty cell. Only the display
        // changes, the row keeps its 0.
        calculateDisplayValue: (row) => row[field] || null,
        ...toned(() => tone),
      });
    // The order matters to drafts, which takes the first two. The balance has no total, since
    // adding up balances would mean nothing.
    return [
      side('quantityIn', 'In', 'green'),
      side('quantityOut', 'Out', 'red'),
      column.counted('balance', 'Balance', this.unit, {
        place: 'second',
        ...toned((row) => bySign(row.balance)),
      }),
    ];
  }

  /**
   * With a conversion factor of 12, 2.5 main units become 30 in the sub-unit; in the main unit the
   * factor is 1. Asking for the sub-unit needs a card with a product.
   */
  private count(mainUnits: number): number {
    return exact(mainUnits * (this.inSubUnit ? this.card.product!.conversionFactor : 1));
  }

  private inUnit<R extends Quantities>(rows: R[]): R[] {
    // Makes new rows, so that converting twice cannot multiply the card's own quantities. The
    // spread copies a row's own fields but no methods of its class; columns may call methods on
    // objects inside the row, such as the contact, but not on the row itself.
    return rows.map((row) => ({
      ...row,
      quantityIn: this.count(row.quantityIn),
      quantityOut: this.count(row.quantityOut),
      balance: this.count(row.balance),
    }));
  }
}
