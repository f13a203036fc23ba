import { DashboardWidgetType, rateTitles } from '@common/dashboard';
import { InvoiceType, MainAccountType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import type { BusinessUser } from '@core/models/business-user';
import type { IconName } from '@kit/icons/icons';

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

type Offer = Pick<WidgetCatalogEntry, 'title' | 'icon'> &
  Partial<Pick<WidgetCatalogEntry, 'settings' | 'rows' | 'cols'>> & {
    kind: keyof typeof DashboardWidgetType;
    /** The rights for the tile, of which any one will do. */
    rights?: Permission[];
  };

const { Sales, Bill } = InvoiceType;
const { Revenue, Expenses } = MainAccountType;

/** Makes the offer of a widget that takes its heading from its settings. */
function titled(kind: Offer['kind'], title: Message, icon: IconName, right: Permission, own: object, cols = 1): Offer {
  return { kind, title, icon, rights: [right], settings: { ...own, title }, cols };
}

const chart = (title: Message, right: Permission, type: InvoiceType | MainAccountType, color: string) =>
  titled('BalanceChart', title, 'chart', right, { type, color }, 2);

function offers(): Offer[] {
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
    { kind: 'ProfitAndLoss', title: 'Profit-Loss', icon: 'money', rights: [Permission.Reports_02], rows: 4 },
    titled('TopAccountItems', 'Revenues', 'pie', Permission.Reports_13, { count: 5, mainAccountType: Revenue }),
    titled('TopAccountItems', 'Expenses', 'pie', Permission.Reports_13, { count: 5, mainAccountType: Expenses }),
    titled('Invoice', 'Sales-Invoice', 'invoice', Permission.SaleInvoice_View, { invoiceType: Sales }),
    titled('Invoice', 'Bill-Invoice', 'purchase', Permission.PurchaseInvoice_View, { invoiceType: Bill }),
    {
      kind: 'Banking',
      title: 'Banking',
      icon: 'bank',
      rights: [Permission.Reports_51, Permission.Reports_52, Permission.Reports_53],
      settings: { banks: ['*'], cashes: ['*'], pettyCashes: ['*'] },
    },
    chart('Sales-Chart', Permission.SaleInvoice_View, Sales, '#53b700'),
    chart('Purchase-Chart', Permission.PurchaseInvoice_View, Bill, '#e43834'),
    chart('Revenue-Chart', Permission.Reports_13, Revenue, '#1db2f5'),
    chart('Expense-Chart', Permission.Reports_13, Expenses, '#F95700'),
    titled('Checks', 'Paid-Checks', 'cheque', Permission.PaidCheck_View, { paid: true, days: 3 }, 2),
    titled('Checks', 'Received-Checks', 'cheque', Permission.ReceivedCheck_View, { paid: false, days: 3 }, 2),
    titled('TopSales', 'Top-Sales', 'product', Permission.Reports_31, { sales: true, ...leading }),
    titled('TopSales', 'Top-Purchases', 'product', Permission.Reports_32, { sales: false, ...leading }),
    { ...titled('LastDocuments', 'Last-Documents', 'list', Permission.Document_View, { count: 10 }), rows: 4 },
    titled('DebtorsCreditors', 'Debtors-Creditors', 'contacts', Permission.Reports_21, { type: 1, count: 10 }),
    {
      kind: 'ExchangeRate',
      title: 'Exchange-Rate',
      icon: 'dollar',
      settings: { items: [...rateTitles.keys()] },
      rows: 4,
    },
    { kind: 'Note', title: 'Note', icon: 'notes', settings: note, rows: 2 },
    titled('SalesBySalesman', 'Sales-By-Salesman', 'user', Permission.Reports_38, { count: 5, color: '#5f86b3' }),
    {
      kind: 'Account',
      title: 'Account-Balance',
      icon: 'accounting',
      rights: [Permission.Reports_13],
      settings: { title: translator().translate('Account-Balance'), accounts: [] },
    },
    titled('Installment', 'Installments', 'calendar', Permission.Installment_View, { days: 7, showOverdue: true }),
  ];
}

/** The tiles that the member is offered. */
export function widgetCatalogue(businessUser: BusinessUser, mobile: boolean): WidgetCatalogEntry[] {
  return offers()
    .filter(({ kind }) => !(mobile && kind === 'Reports'))
    .filter(({ rights }) => rights?.some((right) => businessUser.hasPermission(right)) ?? true)
    .map(({ kind, title, icon, settings = {}, rows = 3, cols = 1 }) => ({
      type: DashboardWidgetType[kind],
      ...{ title, icon, settings, rows, cols },
    }));
}
