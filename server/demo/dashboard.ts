/*
 * Stores the due setting and the layout of the demo company's dashboard. The accounts of the tile
 * named `Account` are read from the chart, so the chart has to be in the database before this
 * runs. Tiles are listed as short tuples and turned into the layout's own shape in the final call.
 */
import { DashboardWidgetType, rateTitles } from '../../common/dashboard';
import { AccountType, InvoiceType, MainAccountType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { writeDashboard } from '../areas/dashboard/layout';
import { writeDueSetting } from '../areas/dashboard/notification';
import { pathOf, readChart } from '../kinds/account';
import type { Demo } from './demo';

const watched = [
  AccountType.AccountsReceivable,
  AccountType.NotesReceivable,
  AccountType.ChecksInCollection,
  AccountType.Inventory,
  AccountType.AccountsPayable,
  AccountType.NotesPayable,
];
const dailyPages = ['sales', 'quick-invoice', 'receive', 'pay', 'bill', 'document', 'contacts', 'products'];
/**
 * `as const` keeps the ids literal, so the compiler can check that each `Reports_` name exists in
 * `Permission`.
 */
const reports = (['01', '02', '12', '13', '21', '22', '31', '41'] as const).map((id) => Permission[`Reports_${id}`]);
const note = 'اظهارنامهٔ ارزش افزوده تا پانزدهم ماه\nپیگیری چک‌های سررسید گذشته\nانبارگردانی پیش از پایان سال';

/** A tile of every kind: its place, rows and columns. Phones show them in this order. */
export function addDashboard({ books: { db, user } }: Demo): void {
  const weekAhead = {
    salesInvoiceDays: 7,
    billInvoiceDays: 7,
    receivedCheckDays: 7,
    paidCheckDays: 7,
    installmentDays: 7,
  };
  if (user) writeDueSetting(db, user.id, weekAhead);
  const accounts = readChart(db).filter(({ accountType }) => watched.includes(accountType));
  const all = ['*'];
  // Places are worked out by hand on three columns: within a column a tile's y is the y plus the
  // rows of the one above. `Checks` at y 5 with 3 rows ends where `Invoice` at y 8 begins, so a
  // change in rows moves everything below it.
  const tiles: [x: number, y: number, rows: number, cols: number, keyof typeof DashboardWidgetType, object][] = [
    [1, 0, 3, 2, 'BalanceChart', { type: InvoiceType.Sales, title: 'Sales-Chart', color: '#53b700' }],
    [0, 0, 4, 1, 'ProfitAndLoss', {}],
    [2, 3, 2, 1, 'QuickAccess', { items: [...dailyPages, 'received-checks', 'sales-list'] }],
    [1, 3, 2, 1, 'Banking', { banks: all, cashes: all, pettyCashes: all }],
    [1, 5, 3, 2, 'Checks', { paid: false, title: 'Received-Checks', days: 14 }],
    [0, 4, 4, 1, 'TopAccountItems', { count: 5, mainAccountType: MainAccountType.Expenses, title: 'Expenses' }],
    [2, 8, 3, 1, 'DebtorsCreditors', { type: 1, count: 10 }],
    [1, 8, 3, 1, 'Invoice', { invoiceType: InvoiceType.Sales, title: 'Sales-Invoice' }],
    [0, 8, 3, 1, 'TopSales', { sales: true, title: 'Top-Sales', byAmount: true, count: 5 }],
    [2, 11, 3, 1, 'SalesBySalesman', { title: 'Sales-By-Salesman', count: 5, color: '#5f86b3' }],
    [1, 11, 3, 1, 'Account', { title: 'حساب‌های مهم', accounts: accounts.map(pathOf) }],
    [0, 11, 3, 1, 'Installment', { title: 'Installments', days: 30, showOverdue: true }],
    [2, 14, 4, 1, 'LastDocuments', { count: 10 }],
    [1, 14, 2, 1, 'Reports', { items: reports }],
    [
      1,
      16,
      2,
      1,
      'Note',
      { title: 'کارهای این ماه', text: note, backColor: '#f9c74f', foreColor: '#000000', size: 11 },
    ],
    [0, 14, 4, 1, 'ExchangeRate', { items: [...rateTitles.keys()] }],
  ];
  // The id is made from the kind, as in `demoChecks`, and is unique as long as a kind appears
  // once. A second tile of the same kind would need an id in its settings, which are spread last
  // and win.
  writeDashboard(
    db,
    tiles.map(([x, y, rows, cols, name, settings]) => ({
      x,
      y,
      rows,
      cols,
      data: { type: DashboardWidgetType[name], settings: { id: `demo${name}`, ...settings } },
    })),
  );
}
