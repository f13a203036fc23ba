/*
 * Builds the opening-balance sections for banks, cash desks, petty cashes, stock, debtors and
 * creditors. Each takes its own lines out of the record, wraps them in row items, and describes
 * how a grid, a phone's list and a sheet show them. The row items do the reckoning and the
 * checking; on a save, a section's line function turns a row back into a transaction. Columns for
 * foreign money appear when the business keeps other currencies, and the warehouse when the
 * financial year uses the inventory system.
 */
import { AccountType, TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { OpeningBalanceItemType } from '@common/opening-balance';
import type { Business } from '@core/models/business';
import {
  OpeningBalanceCashBankItem,
  OpeningBalanceContactItem,
  OpeningBalanceProductItem,
  StoredLines,
} from '@core/models/opening-balance';
import type { Transaction } from '@core/models/transaction';
import {
  atLeast,
  balanceColumn,
  contactColumn,
  convertedCells,
  convertedColumn,
  currencyColumn,
  findAccount,
  hasOtherCurrencies,
  linesIn,
  money,
  moneyColumn,
  type Opening,
  ownFormat,
  recordColumn,
  type Section,
  type SectionColumn,
} from './section';

/** Rows that check themselves. */
const selfChecked = {
  // The message is read from the row at each call, so it follows what has been typed; an empty one
  // means that the row can be saved.
  faults: (row: { validationMessage: string }) => row.validationMessage,
  isEmpty: (row: { isEmpty: boolean }) => row.isEmpty,
};

/**
 * The keys serve as caption and as member names of both the item types and the account roles, so
 * they must match those enums. The field is at once the row's property and the name of the select
 * that edits it; the state goes into the grid's stored key.
 */
const holders = {
  Bank: { field: 'bank', state: 'bank', searched: ['name', 'code', 'branch', 'accountNumber'] },
  Cash: { field: 'cash', state: 'cash', searched: ['name', 'code'] },
  PettyCash: { field: 'pettyCash', state: 'petty-cash', searched: ['name', 'code'] },
} as const;

/**
 * What bank, cash and contact rows have in common, so that one function can list them.
 */
type BalanceRow = Pick<OpeningBalanceContactItem, 'amount' | 'balance' | 'currency' | 'type'>;

/**
 * Puts the worth in the business's currency first and the row's own currency at the other end,
 * which stays blank if they are the same. Ten dollars at a rate of 3 show 30 at the start and the
 * 10 with its currency code at the end. The colour follows the side, not the section, so a turned
 * row differs from its neighbours.
 */
const balanceItem = ({ currency: home }: Business, { amount, balance, currency, type }: BalanceRow) =>
  ({
    start: money(amount, home),
    startTone: type === TransactionType.Debit ? 'green' : 'red',
    end: currency === home ? '' : `${currency} ${money(balance, currency)}`,
  }) as const;

/** The bank accounts, the cash desks or the petty cashes. */
export function holderSection(opening: Opening, kind: keyof typeof holders): Section<OpeningBalanceCashBankItem> {
  type Row = OpeningBalanceCashBankItem;
  const { business } = opening;
  const { field, state, searched } = holders[kind];
  const itemType = OpeningBalanceItemType[kind];
  const lines = linesIn(opening, itemType);
  // One store is shared by the stored rows and the new ones. Through it a row typed anew for the
  // same bank finds the line that it replaces, with its rate and description.
  const stored = new StoredLines(lines);
  // Without a line this makes an empty row.
  const rowOf = (line: Transaction | null) => new OpeningBalanceCashBankItem(opening, stored, line, itemType);
  return {
    title: [kind],
    stateKey: `grid-opening-balance-${state}`,
    itemType,
    columns: [
      recordColumn(field, kind, [...searched]),
      balanceColumn<Row>('Amount'),
      ...(hasOtherCurrencies(business) ? [convertedColumn<Row>(business)] : []),
    ],
    rows: lines.map(rowOf),
    newRow: () => rowOf(null),
    ...selfChecked,
    // The account is looked up when a line is made, not when the section is, and goes by the kind
    // rather than by the chosen holder.
    lineOf: (row) => row.createTransaction(findAccount(opening, AccountType[kind])),
    // A new row has no holder yet, so its name is empty until one is picked.
    listItem: (row) => ({ name: row.holder?.displayName ?? '', ...balanceItem(business, row) }),
    sheet: [
      ['Code', ({ holder }) => holder!.code],
      [kind, ({ holder }) => holder!.name],
      ['Amount', ({ balance }) => balance, ownFormat(business)],
      ['Currency', ({ currency }) => currency],
      ...convertedCells<Row>(business, ({ amount }) => amount),
    ],
  };
}

/**
 * Up to four decimals, with none shown for whole numbers: 2 stays 2, and 7/12 reads 0.5833.
 */
const quantityFormat = '#,##0.####';

export function inventorySection(opening: Opening): Section<OpeningBalanceProductItem> {
  type Row = OpeningBalanceProductItem;
  const { currency } = opening.business;
  const { useInventorySystem } = opening.financialYear;
  const itemType = OpeningBalanceItemType.Inventory;
  // Stock is valued in the business's currency, so its money needs no currency column. The
  // warehouse entry is false without the inventory system and is filtered out at the end.
  const sheet: (Section<Row>['sheet'][number] | false)[] = [
    ['Code', ({ product }) => product!.code],
    ['Product', ({ product }) => product!.name],
    ['Unit', ({ unit }) => unit],
    ['Barcode', ({ barcode }) => barcode],
    ['Product-Code', ({ productCode }) => productCode],
    useInventorySystem && ['Warehouse', ({ warehouse }) => warehouse?.displayName ?? ''],
    ['Quantity', ({ quantity }) => quantity, 'N'],
    ['Unit-Price', ({ unitPrice }) => unitPrice, 'C'],
    ['Total-Amount', ({ amount }) => amount, 'C'],
  ];
  // This same array is handed to the section and read again for each new row, so a row added to it
  // becomes the last one there.
  const rows = linesIn(opening, itemType).map((line) => new OpeningBalanceProductItem(line));
  return {
    title: ['Inventory'],
    stateKey: 'grid-opening-balance-inventory-v2',
    itemType,
    columns: [
      recordColumn('product', 'Product', ['name', 'code', 'productCode']),
      { dataField: 'unit', caption: 'Unit', width: 80 },
      { dataField: 'barcode', caption: 'Barcode', width: 100, cellTemplate: 'cellTemplate1' },
      { dataField: 'productCode', caption: 'Product-Code', width: 100, cellTemplate: 'cellTemplate1' },
      ...(useInventorySystem ? [recordColumn('warehouse', 'Warehouse', ['name', 'code'], { width: 150 })] : []),
      {
        dataField: 'quantity',
        caption: 'Quantity',
        editor: 'quantity',
        dataType: 'number',
        width: 100,
        format: quantityFormat,
        validationRules: atLeast(0),
      } as SectionColumn<Row>,
      moneyColumn<Row>('unitPrice', 'Unit-Price', () => currency, { validationRules: atLeast(0) }),
      moneyColumn<Row>('amount', 'Total-Amount', () => currency, { editor: undefined, validationRules: [] }),
    ],
    rows,
    newRow: () => {
      // Stock is typed warehouse by warehouse. What can't be seen or chosen in the new row isn't taken over.
      const last = useInventorySystem ? rows.at(-1)?.warehouse : null;
      // A missing or inactive warehouse becomes null. The select would not offer an inactive one,
      // and without the inventory system there is no column in which to see it.
      return Object.assign(new OpeningBalanceProductItem(), { warehouse: last?.active ? last : null });
    },
    ...selfChecked,
    lineOf: (row) => row.createTransaction(findAccount(opening, AccountType.Inventory)),
    // The start joins the quantity and its unit, such as 2.5 and the unit's name; the end is the
    // total, not the price of one.
    listItem: ({ product, warehouse, quantity, unit, amount }) => ({
      name: product?.displayName ?? '',
      detail: warehouse?.name,
      start: `${translator().formatNumber(quantity, quantityFormat)} ${unit}`,
      end: money(amount, currency),
    }),
    sheet: sheet.filter((column) => !!column),
  };
}

/**
 * For each kind the section's number, the role of its account and its usual side. A balance on the
 * other side counts as negative.
 */
const contacts = {
  Debtors: [OpeningBalanceItemType.AccountReceivable, AccountType.AccountsReceivable, TransactionType.Debit],
  Creditors: [OpeningBalanceItemType.AccountsPayable, AccountType.AccountsPayable, TransactionType.Credit],
} as const;

export function contactSection(opening: Opening, kind: keyof typeof contacts): Section<OpeningBalanceContactItem> {
  type Row = OpeningBalanceContactItem;
  const { business } = opening;
  // The order of this unpacking must match the tuples above.
  const [itemType, role, side] = contacts[kind];
  const several = hasOtherCurrencies(business);
  const lines = linesIn(opening, itemType);
  const stored = new StoredLines(lines);
  // Unlike the holders, a contact row is given its account and its usual side from the start,
  // which is why making its line later needs no arguments.
  const rowOf = (line: Transaction | null) =>
    new OpeningBalanceContactItem(opening, stored, line, side, findAccount(opening, role));
  // With several currencies the row gets a currency of its own to choose, the balance is captioned
  // as being in it, and a read-only column tells its worth. Otherwise a single amount is enough.
  return {
    title: [kind],
    stateKey: `grid-opening-balance-${kind.toLowerCase()}-v2`,
    itemType,
    columns: [
      contactColumn('contact', 'Contact'),
      ...(several ? [currencyColumn] : []),
      balanceColumn<Row>(several ? 'Currency-Amount' : 'Amount'),
      ...(several ? [convertedColumn<Row>(business)] : []),
    ],
    rows: lines.map(rowOf),
    newRow: () => rowOf(null),
    ...selfChecked,
    lineOf: (row) => row.createTransaction(),
    // The balance keeps its sign here, so a debtor who is owed 70 shows it in brackets, in the
    // colour of the credit side.
    listItem: (row) => ({ name: row.contact?.getDisplayName() ?? '', ...balanceItem(business, row) }),
    sheet: [
      ['Code', ({ contact }) => contact!.code],
      ['Contact', ({ contact }) => contact!.displayName],
      ['Amount', ({ balance }) => balance, ownFormat(business)],
      ['Currency', ({ currency }) => currency],
      ...convertedCells<Row>(business, ({ amount }) => amount),
    ],
  };
}
