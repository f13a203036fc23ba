import { Permission } from '@common/permission';
import { catalogue, reportsTitle } from '@common/permission-catalogue';
import { mayReadOpening, maySendSms } from '@common/rights';
import { ReportService } from '@core/api/report.service';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { pageRights } from '@core/page';
import { PageUrl } from '@core/page-url';
import type { IconName } from '@kit/icons/icon.component';

/** One entry of the navigation. The list is flat: each entry has the number of the group in which it stands. */
export interface NavigationItem {
  id: number;
  /** The number of the group; 0 at the top. */
  pid: number;
  /** The title as a message key; none for an entry that holds a control. */
  title: Message;
  /** The page, as `PageUrl` names it; none for a group. */
  link?: string;
  icon?: IconName;
  isNew?: boolean;
  updated?: boolean;
  experimental?: boolean;
  /** The control that the entry holds: 1 for the choice of the year, 2 for that of the language. */
  custom?: 1 | 2;
  /** Whether a line follows the entry. */
  separator?: boolean;
  /** The name of the column that begins with the entry in a menu. */
  heading?: Message;
  expanded?: boolean;
  items?: NavigationItem[];
  selected?: boolean;
}

/**
 * A page in a group: its title, its `PageUrl`, a right beyond those for which the page itself asks, and false where
 * something else keeps it away. A line follows those that begin new records.
 */
type Entry = [title: Message, page: string, right?: Permission | null, offered?: boolean];

interface Group {
  title: Message;
  icon: IconName;
  /** The pages that begin new records. */
  create?: Entry[];
  pages: Entry[];
  /** Whether a menu shows the two side by side, for in a low window they have no room one below the other. */
  wide?: boolean;
}

/** The navigation in its order, without pages that the member may not see or that don't apply. */
export function createNavigationLinks(
  businessUser: BusinessUser,
  year: FinancialYear,
  mobile: boolean,
  phoneShell: boolean,
  favReports: Permission[],
  isIran: boolean,
): NavigationItem[] {
  const items: NavigationItem[] = [];
  const add = (item: Omit<NavigationItem, 'id'>) => {
    items.push({ id: items.length + 1, ...item });
    return items.length;
  };
  const shown = ([, page, right, offered = true]: Entry) =>
    offered && businessUser.hasPermission([pageRights.get(page), right]);

  if (mobile || phoneShell) add({ pid: 0, title: '', custom: 1 });
  if (shown(['Dashboard', PageUrl.Dashboard])) {
    add({ pid: 0, title: 'Dashboard', link: PageUrl.Dashboard, icon: 'dashboard' });
  }
  for (const { title, icon, create = [], pages, wide } of groups(businessUser, year, favReports, isIran)) {
    const [first, rest] = [create.filter(shown), pages.filter(shown)];
    if (!first.length && !rest.length) continue;
    const pid = add({ pid: 0, title, icon });
    for (const [name, link] of first) add({ pid, title: name, link });
    const [begin, isParted] = [items.length, first.length > 0 && rest.length > 0];
    if (isParted) items.at(-1)!.separator = true;
    for (const [name, link] of rest) add({ pid, title: name, link });
    if (isParted && wide) {
      items[pid].heading = 'Menu-Records';
      items[begin].heading = 'Menu-Lists';
    }
  }
  if (mobile || phoneShell) add({ pid: 0, title: '', custom: 2 });
  return items;
}

function groups(businessUser: BusinessUser, year: FinancialYear, favReports: Permission[], isIran: boolean): Group[] {
  const open = !year.closed;
  const mayClose = open && businessUser.isAdmin();
  const stock = year.useInventorySystem;
  /** Whether the member holds a right of a group: its page is open to all, but what it offers has rights of its own. */
  const mayAny = (group: string) =>
    catalogue.find(({ title }) => title === group)!.items.some(([, right]) => businessUser.hasPermission(right));
  const reports = ReportService.getReports(businessUser).flatMap(({ items }) => items);
  return [
    {
      title: 'Contacts',
      icon: 'contacts',
      create: [['New-Contact', PageUrl.Contact, Permission.Contact_Save]],
      pages: [
        ['Contacts', PageUrl.Contacts],
        ['Salesmen', PageUrl.Salesmen],
        ['Share-Holders', PageUrl.ShareHolders],
      ],
    },
    {
      title: 'Products-And-Services',
      icon: 'product',
      create: [
        ['New-Product', PageUrl.Product, Permission.Product_Save],
        ['New-Service', PageUrl.Service, Permission.Product_Save],
      ],
      pages: [
        ['Products-And-Services', PageUrl.Products],
        ['Update-Price', PageUrl.UpdatePrice],
        ['Price-List', PageUrl.PriceLists],
        ['Print-Barcode', PageUrl.BarcodeLabels],
        ['Print-Quantity-Barcode', PageUrl.QuantityBarcodeLabels],
      ],
    },
    {
      title: 'Banking',
      icon: 'bank',
      wide: true,
      create: [
        ['Receive', PageUrl.Receive, Permission.Receipt_Save, open],
        ['Pay', PageUrl.Pay, Permission.Payment_Save, open],
        ['Revenue', PageUrl.Revenue, null, open],
        ['Expense', PageUrl.Expense, null, open],
        ['Receive-Other', PageUrl.ReceiveOther, null, open],
        ['Pay-Other', PageUrl.PayOther, null, open],
        ['Transfer', PageUrl.Transfer, null, open && businessUser.mayTransfer],
      ],
      pages: [
        ['Receive-List', PageUrl.ReceiveList],
        ['Receive-Other-List', PageUrl.ReceiveOtherList],
        ['Pay-List', PageUrl.PayList],
        ['Pay-Other-List', PageUrl.PayOtherList],
        ['Revenue-List', PageUrl.Revenues],
        ['Expense-List', PageUrl.Expenses],
        ['Transfer-List', PageUrl.Transfers],
        ['Received-Checks-List', PageUrl.ReceivedChecksList],
        ['Paid-Checks-List', PageUrl.PaidChecksList],
        ['Banks', PageUrl.Banks],
        ['Cash-On-Hand', PageUrl.Cashes],
        ['Petty-Cashes', PageUrl.PettyCashes],
        ['Banking-Operation', PageUrl.Banking, null, isIran && mayAny('Banking-Operation')],
        ['Inquiry', PageUrl.Inquiry, null, isIran && mayAny('Inquiry')],
      ],
    },
    {
      title: 'Sales',
      icon: 'invoice',
      create: [
        ['New-Sales-Invoice', PageUrl.Sales, Permission.SaleInvoice_Save, open],
        ['Quick-Invoice', PageUrl.QuickInvoice, Permission.SaleInvoice_Save, open],
        ['New-Sales-Return-Invoice', PageUrl.SalesReturn, Permission.SaleReturnInvoice_Save, open],
        ['Installment-Agreement', PageUrl.InstallmentAgreement, Permission.Installment_Save, open],
      ],
      pages: [
        ['Sales-List', PageUrl.SalesList],
        ['Sales-Return-List', PageUrl.SalesReturnList],
        ['Discount-Items', PageUrl.DiscountItems],
        ['Installment-Agreement-List', PageUrl.InstallmentAgreements, null, businessUser.allowInstallment],
        ['Tax-Collect', PageUrl.TaxCollect, null, isIran && businessUser.allowTaxDataCollection],
      ],
    },
    {
      title: 'Purchase',
      icon: 'purchase',
      create: [
        ['New-Bill-Invoice', PageUrl.Bill, Permission.PurchaseInvoice_Save, open],
        ['New-Purchase-Return-Invoice', PageUrl.PurchaseReturn, Permission.PurchaseReturnInvoice_Save, open],
      ],
      pages: [
        ['Bill-List', PageUrl.BillList],
        ['Purchase-Return-List', PageUrl.PurchaseReturnList],
      ],
    },
    {
      title: 'Warehouse',
      icon: 'warehouse',
      create: [
        ['Warehouse-Receipt', PageUrl.WarehouseReceipt, Permission.WarehouseReceipt_Save, open && stock],
        ['New-Wastage-Invoice', PageUrl.Wastage, Permission.WastageInvoice_Save, open],
      ],
      pages: [
        ['Warehouses-Receipts', PageUrl.WarehouseReceipts, null, stock],
        ['Warehouse-Inventory', PageUrl.WarehouseInventory, null, stock],
        ['All-Inventory', PageUrl.AllInventory, null, stock],
        ['Stock-Taking', PageUrl.StockTakings, null, stock],
        ['Wastage-List', PageUrl.WastageList],
        ['Warehouses', PageUrl.Warehouses, null, stock],
      ],
    },
    {
      title: 'Accounting',
      icon: 'accounting',
      create: [
        ['New-Document', PageUrl.Document, Permission.Document_Save, open],
        ['Salary-Document', PageUrl.Salary, Permission.Salary_Save, open],
      ],
      pages: [
        ['Documents-List', PageUrl.Documents],
        ['Document-Aggregation', PageUrl.DocumentAggregations],
        ['Chart-Of-Accounts', PageUrl.Accounts],
        ['Projects', PageUrl.Projects],
        ['Payroll-List', PageUrl.Salaries],
        ['Opening-Balance', PageUrl.OpeningBalance, null, mayReadOpening(businessUser)],
        ['Exchange-Document', PageUrl.Exchange, null, mayClose && businessUser.business.supportMultiCurrency],
        ['Contacts-Balance-Document', PageUrl.ContactsBalanceDocument, null, mayClose],
        ['Inventory-Balance-Document', PageUrl.InventoryBalanceDocument, null, mayClose],
        ['Close-Fiscal-Year', PageUrl.CloseFinancialYear, null, mayClose],
      ],
    },
    {
      title: 'Reports',
      icon: 'reports',
      create: favReports.flatMap((id): Entry[] =>
        reports.filter((report) => report.id === id).map(({ name, link }) => [name, link, id]),
      ),
      pages: [['All-Reports', PageUrl.Reports, null, mayAny(reportsTitle)]],
    },
    {
      title: 'Settings',
      icon: 'settings',
      pages: [
        ['Business-Information', PageUrl.SettingBusiness, null, businessUser.isAdmin()],
        ['Financial-Settings', PageUrl.SettingFinancial, null, businessUser.isAdmin()],
        ['User-Management', PageUrl.SettingUsers],
        ['Print-Settings', PageUrl.SettingPrint, null, businessUser.isAdmin()],
        ['Form-Designer', PageUrl.FormDesigner, null, businessUser.allowFormDesigner],
        ['Notifications', PageUrl.SettingNotifications],
        ['SMS-Panel', PageUrl.Sms, null, maySendSms(businessUser)],
        ['Archive', PageUrl.Archive],
      ],
    },
  ];
}

/** The entry of a page: its own, that of the page under which it stands, or that of the list whose records it opens. */
export function findPage(items: NavigationItem[], path: string): NavigationItem | undefined {
  const record = path.split('/')[0].replace(/-view$/, '');
  // The lists may be called after their records in these ways: banks, cashes, salaries, salesmen, sales-list.
  const lists = [`${record}s`, `${record}es`, record.replace(/y$/, 'ies').replace(/man$/, 'men'), `${record}-list`];
  return (
    items.find(({ link }) => link === path) ??
    items.find(({ link }) => link !== undefined && path.startsWith(`${link}/`)) ??
    items.find(({ link }) => link !== undefined && lists.includes(link))
  );
}
