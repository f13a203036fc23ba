/*
 * Builds the tabs of a contact's card: each public method takes rows from the card, or is given
 * them, and joins them with columns into a `CardTab`. The columns come from one shared
 * `ReportColumns`, typed anew for the rows of each tab. Nothing is kept between calls, so the
 * methods can be called in any order and give new objects each time. The host supplies the
 * business and year and does what a click asks for, such as showing a document. An empty currency
 * means that the lines are not narrowed.
 */
import { filterByAny } from '@app/treasury/columns';
import { checkStatusTitle } from '@common/checks';
import { CheckStatus, TransactionType } from '@common/enums';
import type { DetailRow } from '@common/reports/contact-card';
import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import type { Check } from '@core/models/check';
import type { ContactCard, ContactCardInvoice, ContactCardTransaction } from '@core/models/contact-card';
import type { FinancialYear } from '@core/models/financial-year';
import type { LedgerTransaction } from '@core/models/ledger-transaction';
import type { Column } from '@kit/types';
import type { ItemsViewService } from '@shared/records/items-view.service';
import { productCardOf } from '../cards/card-links';
import { type CardTab, cardTab } from '../cards/card-tab';
import type { LineOfInvoice } from '../cards/invoices-popup.component';
import { asRunning, foreignPart, type ReportColumn, ReportColumns, toned } from '../frame/report-columns';

type Line = ContactCardTransaction;

/**
 * What the tabs need from their owner. Business and year are also handed to the column builder
 * once, in the constructor, so a host with another business or year needs a new `ContactCardTabs`.
 */
export interface TabsHost {
  business: Business;
  /** The year; null for outsiders, to whom nothing opens. */
  year: FinancialYear | null;
  views: ItemsViewService;
  category: Column;
  showInvoices(lines: LineOfInvoice[]): void;
}

/** The six tabs of a contact's card. `currency` is the one to which its lines are narrowed, if any. */
export class ContactCardTabs {
  private readonly column: ReportColumns;

  constructor(private readonly host: TabsHost) {
    this.column = new ReportColumns(host.business, host.year);
  }

  /**
   * The empty string is turned into undefined for the columns, while `linesIn` gets it as it is.
   */
  transactions(card: ContactCard, currency: string): CardTab {
    const column = this.column.of<Line>(currency || undefined);
    const [debit, credit] = column.sides({ total: true });
    const [balance, side] = column.balance();
    // The field is set after the spread so that it wins. With a currency the debit column reads
    // `currencyDebit`, without one it keeps the field it came with; the balance reads `balance`
    // when narrowed.
    const inCurrency = (one: ReportColumn<Line>, dataField: string) => ({
      ...column.inCurrency(one),
      dataField: currency ? dataField : one.dataField,
    });
    const columns = [
      column.date('document.dateTime'),
      this.documentNumber<Line>('document.number', (line) => line),
      column.text('document.description', 'Description', { cellTemplate: 'line' }),
      inCurrency(debit, 'currencyDebit'),
      inCurrency(credit, 'currencyCredit'),
      inCurrency(balance, 'balance'),
      side,
    ];
    return cardTab('Transactions', 'grid-contact-card-1', card.linesIn(currency), asRunning(columns));
  }

  /**
   * Rows are of two kinds here: those with an `item`, for one item of an invoice, and those
   * without, for the line itself. Several columns below treat the two differently.
   */
  details(card: ContactCard): CardTab {
    type Row = DetailRow<Line>;
    const column = this.column.of<Row>();
    // The first entry is the field the column shows, so it must stay first. The filter looks
    // through all three, and a search can thus find a row by its product's name or code.
    const searched = ['line.document.description', 'item.product.name', 'item.product.code'];
    // Amounts of an item are written with the item's own currency. Rows without an item keep their
    // text, and so do null values; a 0 is still formatted, as the test is for null alone.
    const ofItem: Partial<ReportColumn<Row>> = {
      customizeText: ({ value, text, data }) =>
        data.item && value !== null ? CurrencyHelper.named(this.host.business, value, data.item.currency) : text,
    };
    const side = (type: TransactionType): Partial<ReportColumn<Row>> => ({
      ...ofItem,
      cellTemplate: 'amount',
      width: 100,
      // Goes by the type of the line and not by its amount: a debit line counts as filled in the
      // debit column and not in the credit one.
      filled: ({ line }) => line.type === type,
      // Only for rows without an item, as `ofItem` already names the currency of the others.
      foreign: ({ line, item }) => (item ? null : foreignPart(line, this.host.business.currency)),
    });
    // The side is wrapped below: rows of an item get none, and the others ask the original
    // function, which must therefore be kept.
    const [balance, balanceSide] = column.balance();
    const columns = [
      column.date('line.document.dateTime'),
      this.documentNumber<Row>('line.document.number', ({ line }) => line),
      column.text(searched[0], 'Description', {
        cellTemplate: 'detail',
        calculateFilterExpression: filterByAny(searched),
      }),
      column.text('line.invoice.reference', 'Reference', { width: 80 }),
      column.counted('item.quantity', 'Quantity', ({ item }) => item?.unit, { cssClass: 'report-counted' }),
      column.amount('item.unitPrice', 'Unit-Price', { ...ofItem, width: 100, cssClass: '' }),
      column.debit('debit', side(TransactionType.Debit)),
      column.credit('credit', side(TransactionType.Credit)),
      { ...balance, width: 100 },
      { ...balanceSide, side: (row: Row) => (row.item ? undefined : balanceSide.side!(row)) },
    ];
    return cardTab('Transactions-By-Detail', 'grid-contact-card-2', card.getInvoiceData(), asRunning(columns));
  }

  products(card: ContactCard): CardTab {
    const { year, category } = this.host;
    const rows = card.getProductData();
    // The row type is taken from what `getProductData` returns, so a change there shows up in
    // these columns when compiling.
    const column = this.column.of<(typeof rows)[number]>();
    // Counts are given in the main unit of the row's own product. `side` becomes part of a class
    // name, so buying is styled as `report-debit` and selling as `report-credit`.
    const count = (field: string, caption: Message, side: string) =>
      column.counted(field, caption, ({ product }) => product.mainUnit, {
        place: 'second',
        cssClass: `report-amount report-counted report-${side}`,
      });
    return cardTab('Transactions-By-Product', 'grid-contact-card-3-v2', rows, [
      column.link('product.code', 'Code', { width: 100, href: ({ product }) => productCardOf(year, product) }),
      category,
      column.text('product.name', 'Product'),
      count('buyCount', 'Buy-Count', 'debit'),
      count('sellCount', 'Sell-Count', 'credit'),
      column.debit('buyPrice', { caption: 'Buy-Amount', sign: 'Purchase', total: true }),
      column.credit('sellPrice', { caption: 'Sell-Amount', sign: 'Sales', total: true }),
      column.details((row) => this.host.showInvoices(row.transactions)),
    ]);
  }

  /**
   * `lines` is null until an account is chosen, which differs from an empty list: with 3 accounts
   * and null the badge is 3 and the text asks for a choice, with 3 accounts and [] that text is
   * gone. With no accounts the badge is null, and the tab is hidden from outsiders but not from
   * members.
   */
  other({ otherAccounts }: ContactCard, lines: LedgerTransaction[] | null, currency: string): CardTab {
    const isPublic = !this.host.year;
    // A column without a field counts as '' in the filter and so stays. For outsiders, columns
    // that can open something are copied with an `opens` that refuses.
    const columns = this.column
      .of<LedgerTransaction>(currency || undefined)
      .ledger((documentId, lineId) => this.host.views.showDocument(documentId, lineId))
      // These columns are left out: each line is of the chosen account and of this contact, which outsiders need not
      // read again and again.
      .filter(({ dataField = '' }) => !['quantity', ...(isPublic ? ['name', 'detail'] : [])].includes(dataField))
      .map((column) => (column.opens && isPublic ? { ...column, opens: () => false } : column));
    const emptyText = otherAccounts.length > 0 && !lines ? 'Choose-An-Account' : undefined;
    return cardTab('Other', 'grid-contact-card-4', lines ?? [], asRunning(columns), {
      badge: otherAccounts.length || null,
      visible: !isPublic || otherAccounts.length > 0,
      emptyText,
    });
  }

  checks(card: ContactCard): CardTab {
    const column = this.column.of<Check>();
    // The values of a numeric enum hold its names as well as its numbers, as in ['A', 'B', 0, 1].
    // Keeping the numbers leaves one entry for each status, here [0, 1].
    const statuses = Object.values(CheckStatus).filter((status) => typeof status === 'number');
    return cardTab('Received-Checks', 'grid-contact-card-5', card.checks, [
      column.text('number', 'Number', { width: 120, place: 'title', allowHeaderFiltering: false }),
      column.date(
        'date',
        'Date',
        toned((check) => check.dueDatePassed && 'red'),
      ),
      column.amount('amount', 'Amount', {
        // Each check may be in a currency of its own, so the amount is named row by row.
        customizeText: ({ data }) => CurrencyHelper.named(this.host.business, data.amount, data.currency),
      }),
      column.text('payerBank', 'Bank'),
      column.text('payerBankBranch', 'Branch'),
      column.named(
        'status',
        'Status',
        statuses.map((status) => checkStatusTitle(status, false)),
        { width: 180, place: 'second', cellTemplate: 'status' },
      ),
    ]);
  }

  drafts(card: ContactCard): CardTab {
    const column = this.column.of<ContactCardInvoice>();
    return cardTab('Draft', 'grid-contact-card-6', card.draftInvoices, [
      column.date('invoice.dateTime'),
      column.text('invoice.number', 'Description', { cellTemplate: 'draft' }),
      column.text('invoice.contactTitle', 'Contact'),
      column.amount('invoice.totalAmount', 'Amount', {
        // A draft is likewise written in the currency of its invoice, not in that of the business.
        customizeText: ({ value, data }) => CurrencyHelper.named(this.host.business, value, data.invoice.currency),
      }),
      column.text('invoice.project.title', 'Project', { width: 200 }),
    ]);
  }

  /**
   * `lineOf` finds the ledger line in a row, so that one column serves both plain lines and the
   * rows by detail. The document opens only where there is a year and its id is above 0. A number
   * of 0 or none is displayed as null.
   */
  private documentNumber<R>(field: string, lineOf: (row: R) => Line) {
    return this.column.of<R>().number(field, 'Number', {
      open: (row) => this.host.views.showDocument(lineOf(row).document.id, lineOf(row).id),
      opens: (row) => !!this.host.year && lineOf(row).document.id > 0,
      calculateDisplayValue: (row) => lineOf(row).document.number || null,
    });
  }
}
