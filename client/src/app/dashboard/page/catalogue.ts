/*
 * Holds the tiles that can be added to the dashboard, with the settings and size that each begins
 * with. The list is built anew on each call, then narrowed by device and by the member's rights,
 * and only at the end are missing settings and sizes filled in. The order of the list is the order
 * in which the tiles are offered.
 */
import { DashboardWidgetType, rateTitles } from '@common/dashboard';
import { InvoiceType, MainAccountType } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { BusinessUser } from '@core/models/business-user';
import type { IconName } from '@kit/icons/icon.component';
import { maySeeTile } from '../frame/tile-rights';

/** A tile that can be added, with the settings and the size that it begins with. */
export interface WidgetCatalogEntry {
  /** The title as a message key. */
  title: Message;
  type: DashboardWidgetType;
  icon: IconName;
  settings: object;
  rows: number;
  cols: number;
}

/**
 * An offer as it is written in the list. Where it leaves them out, `widgetCatalogue` fills in
 * empty settings, 3 rows and 1 column.
 */
type Offer = Pick<WidgetCatalogEntry, 'title' | 'icon'> &
  Partial<Pick<WidgetCatalogEntry, 'settings' | 'rows' | 'cols'>> & {
    /**
     * The name of the enum member, not its value; `widgetCatalogue` looks the value up.
     */
    kind: keyof typeof DashboardWidgetType;
  };

const { Sales, Bill } = InvoiceType;
const { Revenue, Expenses } = MainAccountType;

/** Makes the offer of a widget that takes its heading from its settings. */
function titled(kind: Offer['kind'], title: Message, icon: IconName, own: object, cols = 1): Offer {
  // The title stands last, so it wins over one in `own`. The same key names the tile in the
  // catalogue and heads the widget.
  return { kind, title, icon, settings: { ...own, title }, cols };
}

/**
 * One kind of widget draws invoices as well as accounts, so `type` may come from either enum. The
 * charts are two columns wide.
 */
const chart = (title: Message, type: InvoiceType | MainAccountType, color: string) =>
  titled('BalanceChart', title, 'chart', { type, color }, 2);

/**
 * A function and not a constant, because the translator is asked for the language at the time of
 * the call, and each caller gets settings objects of its own.
 */
function offers(): Offer[] {
  // Here the title in the settings is translated text, whereas `titled` stores a message key.
  const note = {
    title: translator().translate('Note'),
    text: '',
    backColor: '#f9c74f',
    foreColor: '#000000',
    size: 11,
  };
  const leading = { byAmount: true, count: 5 };
  return [
    { kind: 'QuickAccess', title: 'Quick-Access', icon: 'star', settings: { items: [] } },
    { kind: 'Reports', title: 'Reports', icon: 'reports', settings: { items: [] } },
    { kind: 'ProfitAndLoss', title: 'Profit-Loss', icon: 'money', rows: 4 },
    titled('TopAccountItems', 'Revenues', 'pie', { count: 5, mainAccountType: Revenue }),
    titled('TopAccountItems', 'Expenses', 'pie', { count: 5, mainAccountType: Expenses }),
    titled('Invoice', 'Sales-Invoice', 'invoice', { invoiceType: Sales }),
    titled('Invoice', 'Bill-Invoice', 'purchase', { invoiceType: Bill }),
    {
      kind: 'Banking',
      title: 'Banking',
      icon: 'bank',
      settings: { banks: ['*'], cashes: ['*'], pettyCashes: ['*'] },
    },
    chart('Sales-Chart', Sales, '#53b700'),
    chart('Purchase-Chart', Bill, '#e43834'),
    chart('Revenue-Chart', Revenue, '#1db2f5'),
    chart('Expense-Chart', Expenses, '#F95700'),
    titled('Checks', 'Paid-Checks', 'cheque', { paid: true, days: 3 }, 2),
    titled('Checks', 'Received-Checks', 'cheque', { paid: false, days: 3 }, 2),
    titled('TopSales', 'Top-Sales', 'product', { sales: true, ...leading }),
    titled('TopSales', 'Top-Purchases', 'product', { sales: false, ...leading }),
    { ...titled('LastDocuments', 'Last-Documents', 'list', { count: 10 }), rows: 4 },
    titled('DebtorsCreditors', 'Debtors-Creditors', 'contacts', { type: 1, count: 10 }),
    {
      kind: 'ExchangeRate',
      title: 'Exchange-Rate',
      icon: 'dollar',
      settings: { items: [...rateTitles.keys()] },
      rows: 4,
    },
    { kind: 'Note', title: 'Note', icon: 'notes', settings: note, rows: 2 },
    titled('SalesBySalesman', 'Sales-By-Salesman', 'user', { count: 5, color: '#5f86b3' }),
    {
      kind: 'Account',
      title: 'Account-Balance',
      icon: 'accounting',
      settings: { title: '', accounts: [] },
    },
    titled('Installment', 'Installments', 'calendar', { days: 7, showOverdue: true }),
  ];
}

/** The tiles that the member is offered. */
export function widgetCatalogue(businessUser: BusinessUser, mobile: boolean): WidgetCatalogEntry[] {
  // The rights are judged with the settings, since offers of one kind can differ: with
  // `Reports_13` a member gets Revenue-Chart but not Sales-Chart, both of them a `BalanceChart`.
  // Profit-Loss, which names only its 4 rows, comes out with `{}` as settings and 1 column.
  return offers()
    .filter(({ kind }) => !(mobile && kind === 'Reports'))
    .filter(({ kind, settings = {} }) => maySeeTile(businessUser, DashboardWidgetType[kind], settings))
    .map(({ kind, title, icon, settings = {}, rows = 3, cols = 1 }) => ({
      type: DashboardWidgetType[kind],
      title,
      icon,
      settings,
      rows,
      cols,
    }));
}
