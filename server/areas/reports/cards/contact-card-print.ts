/*
 * Lays out a contact's card as tables for printing and for spreadsheets. The constructor reads the
 * card once, and the tables are made from it, except that `otherAccount` reads its account's lines
 * when it is asked for. For print, `statement` picks one table by the number of the tab; for
 * export, `sheets` returns a list and falls back on `statement`. The calls at the end build a new
 * instance for each request.
 */
import type { Body } from '../../../../common/calls/described';
import { statesIn } from '../../../../common/checks';
import { invoiceName } from '../../../../common/invoice-kinds';
import { givenName } from '../../../../common/localization/message';
import { Permission } from '../../../../common/permission';
import { ContactCardTab, detailRows, openAmountText } from '../../../../common/reports/contact-card';
import type { YearContext } from '../../../http/calls';
import { notFound } from '../../../http/refusal';
import { contact } from '../../../kinds/contact';
import { defineExport, definePrint, gridRows } from '../../../print/define-table';
import { translatorOf } from '../../../print/printing';
import { type Table, table } from '../../../print/table';
import { ledgerColumns } from '../ledger-print';
import { balancePeriodOf, scopeOf } from '../report';
import { type CardReader, linesOfRecord, printedLedger, wholeYear } from './card';
import { contactCard } from './contact-card';

/** A line of the card with the words that its record has written. */
export interface CardWords {
  document: { id: number; number: number; description: string };
  description?: string;
  invoice?: object | null;
}

/** The tabs of a contact's card as tables. `options` are the filters and order of a tab's grid. */
export class ContactCardTables {
  /**
   * Its transactions have already been through `retell`, so the methods that read them here need
   * not call it.
   */
  readonly card: ReturnType<typeof contactCard>;
  private readonly about: Table['about'];

  constructor(
    private readonly reader: CardReader,
    private readonly contactId: number,
    private readonly period = wholeYear(reader),
    /** Replaces the words that are not for outsiders, when one of them reads the card. */
    private readonly retell: <L extends CardWords>(lines: L[]) => L[] = (lines) => lines,
  ) {
    const { code, displayName } = contact.get(reader, contactId);
    const card = contactCard(reader, contactId, period);
    // The card is copied with only the transactions replaced; its balance and other lists stay as
    // they were read.
    this.card = { ...card, transactions: retell(card.transactions) };
    this.about = [`${code} - ${displayName}`, ...balancePeriodOf(reader, period)];
  }

  /**
   * The table of one of the first three tabs. From `Other` on, the number is the place of one of the other accounts.
   */
  statement(tab: number, options?: unknown, currency = ''): Table {
    if (tab === ContactCardTab.Transactions) return this.transactions(options, currency);
    if (tab === ContactCardTab.Details) return this.details(options);
    if (tab === ContactCardTab.Products) return this.products(options);
    // `Other` itself is the first account and `Other + 1` the second, so the number depends on the
    // order in which the card lists them. A place outside the list finds nothing and is refused.
    const account = this.card.otherAccounts[tab - ContactCardTab.Other];
    if (!account) throw notFound('Account-Not-Found');
    return this.otherAccount(account, options, currency);
  }

  transactions(options?: unknown, currency = ''): Table {
    // With no currency asked, this finds the entry for the total, which `stillOpen` files under no
    // currency. It is undefined when the lines already add up to what is open, and then no such
    // words are added.
    const open = this.card.stillOpen.find((one) => one.currency === currency);
    return table({
      title: 'Contact-Card',
      about: [...(this.about ?? []), open && openAmountText(translatorOf(this.reader), open)],
      currency: currency || undefined,
      rows: printedLedger(this.reader, this.card.transactions, '', currency, options),
      columns: ledgerColumns,
      carry: true,
    });
  }

  /**
   * Mixes two kinds of row: a line of the statement, and under it the items of its invoice. A row
   * with `item` set is of the second kind, and most columns choose by that.
   */
  details(options?: unknown): Table {
    const rows = gridRows(detailRows(this.card.transactions), options);
    type Row = (typeof rows)[number];
    // Wraps a reader so that item rows stay blank in the columns that belong to the line;
    // otherwise the date and number would be repeated on each item.
    const ofLine =
      <T>(read: (line: Row['line']) => T) =>
      (row: Row) =>
        row.item ? null : read(row.line);
    // Only item rows name a currency, that of their invoice's item; a line's row leaves it
    // undefined.
    const currency = ({ item }: Row) => item?.currency;
    return table({
      title: 'Transactions-By-Detail',
      about: this.about,
      rows,
      columns: {
        Date: { date: ofLine(({ document }) => document.dateTime) },
        Number: { code: ofLine(({ document }) => document.number || null) },
        Description: {
          text: ({ line, item }) => (item ? `${item.product.code} - ${item.product.name}` : line.document.description),
          indent: ({ item }) => (item ? 1 : 0),
        },
        Reference: { code: ofLine(({ invoice }) => invoice?.reference) },
        Quantity: { number: ({ item }) => item?.quantity, unit: ({ item }) => item?.unit },
        'Unit-Price': { amount: ({ item }) => item?.unitPrice, currency },
        Debit: { amount: (row) => row.debit, currency },
        Credit: { amount: (row) => row.credit, currency },
        Balance: { amount: (row) => row.balance },
        'Balance-Type': {
          // The words are picked by the number of the type, debit at 0 and credit at 1, so the
          // list must keep the order of `TransactionType`. A row with no balance gets no word.
          message: ({ balance, balanceType }) =>
            balance ? (['Debit-Short', 'Credit-Short'] as const)[balanceType] : '',
        },
      },
      emphasis: ({ item }) => !item && 'group',
    });
  }

  /**
   * One row for each product, already added up in the card. Only the amounts get a total, since
   * the counts are in each product's own unit.
   */
  products(options?: unknown): Table {
    return table({
      title: 'Transactions-By-Product',
      about: this.about,
      rows: gridRows(this.card.products, options),
      columns: {
        Code: { code: (row) => row.product.code },
        Category: { text: (row) => row.product.category?.path },
        Product: { text: (row) => row.product.name },
        'Buy-Count': { number: (row) => row.buyCount },
        'Sell-Count': { number: (row) => row.sellCount },
        'Buy-Amount': { amount: (row) => row.buyPrice, sum: true },
        'Sell-Amount': { amount: (row) => row.sellPrice, sum: true },
      },
    });
  }

  otherAccount({ id, name }: { id: number; name: string }, options?: unknown, currency = ''): Table {
    const { reader, period } = this;
    // The business's own currency counts as none: in a business that keeps euros, asking for EUR
    // gives the plain ledger, while USD stays and narrows it.
    const foreign = currency === reader.business.currency ? '' : currency;
    // These lines don't come from the card, so they must be retold here, or an outsider would read
    // the words as written.
    const lines = this.retell(linesOfRecord(reader, this.contactId, id, period));
    return table({
      title: givenName(name),
      about: this.about,
      currency: foreign || undefined,
      rows: printedLedger(reader, lines, period.start, foreign, options),
      columns: ledgerColumns,
      carry: true,
    });
  }

  /**
   * The cheques that came in the period, each amount shown in the cheque's own currency.
   */
  checks(options?: unknown): Table {
    const t = translatorOf(this.reader);
    return table({
      title: 'Received-Checks',
      about: this.about,
      rows: gridRows(this.card.checks, options),
      columns: {
        Number: { code: (row) => row.number },
        'Due-Date': { date: (row) => row.date },
        Amount: { amount: (row) => row.amount, currency: (row) => row.currency, sum: true },
        Bank: { text: (row) => row.payerBank },
        Branch: { text: (row) => row.payerBankBranch },
        Status: { text: (row) => statesIn(t, row, false) },
      },
    });
  }

  /**
   * Takes the drafts dated within the period. The type stands beside each invoice and not in it,
   * so the name is made from both.
   */
  drafts(options?: unknown): Table {
    const t = translatorOf(this.reader);
    return table({
      title: 'Draft',
      rows: gridRows(this.card.draftInvoices, options),
      columns: {
        Date: { date: ({ invoice }) => invoice.dateTime },
        Description: { text: ({ invoice, invoiceType }) => invoiceName(t, invoice, invoiceType) },
        Contact: { text: ({ invoice }) => invoice.contactTitle },
        Amount: { amount: ({ invoice }) => invoice.totalAmount, currency: ({ invoice }) => invoice.currency },
        Project: { text: ({ invoice }) => invoice.project?.title },
      },
    });
  }

  /**
   * The sheets of a tab's spreadsheet. It isn't told which of the other accounts is chosen, so it has a sheet for each.
   */
  sheets(tab: ContactCardTab, options?: unknown, currency = ''): Table[] {
    // An account without lines in the period still gets its sheet, and a contact without other
    // accounts gives an empty list.
    if (tab === ContactCardTab.Other)
      return this.card.otherAccounts.map((account) => this.otherAccount(account, options, currency));
    if (tab === ContactCardTab.Checks) return [this.checks(options)];
    // Cheques and drafts have to be caught before `statement`, which would take their numbers for
    // places among the other accounts.
    return [tab === ContactCardTab.Drafts ? this.drafts(options) : this.statement(tab, options, currency)];
  }
}

const right = Permission.Reports_22;
/**
 * Passes no `retell`, so members read the words as they were written.
 */
const tablesOf = (context: YearContext, body: Body<'report/getContactCard'>) =>
  new ContactCardTables(context, body.contactId, scopeOf(context, body));

// The currency may come as null, which a default parameter doesn't replace, so it is turned into
// an empty one here.
definePrint('print/contactCard', right, (context, body) =>
  tablesOf(context, body).statement(body.tab, body.loadOptions, body.currency ?? ''),
);
// Cheques have a print call of their own, since `statement` doesn't know their tab.
definePrint('print/contactCardCheck', right, (context, body) => tablesOf(context, body).checks(body.loadOptions));
defineExport('export/contactCard', right, (context, body) =>
  tablesOf(context, body).sheets(body.tab, body.loadOptions, body.currency ?? ''),
);
