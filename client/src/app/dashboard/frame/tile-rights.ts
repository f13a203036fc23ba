import { DashboardWidgetType } from '@common/dashboard';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { Permission } from '@common/permission';
import type { BusinessUser } from '@core/models/business-user';

/** What of a tile's settings decides who may see it. */
interface Shown {
  type?: number;
  invoiceType?: InvoiceType;
  paid?: boolean;
  sales?: boolean;
}

const ofInvoices = (type = InvoiceType.Sales) => invoiceKinds[type].rights.view;

/** The rights for what a tile shows, of which any one will do; none where everybody may see it. */
const rights: Partial<Record<DashboardWidgetType, (shown: Shown) => Permission[]>> = {
  [DashboardWidgetType.ProfitAndLoss]: () => [Permission.Reports_02],
  [DashboardWidgetType.TopAccountItems]: () => [Permission.Reports_13],
  [DashboardWidgetType.Invoice]: ({ invoiceType }) => [ofInvoices(invoiceType)],
  [DashboardWidgetType.Banking]: () => [Permission.Reports_51, Permission.Reports_52, Permission.Reports_53],
  // Where the chart shows no sales or bills, it shows a group of accounts.
  [DashboardWidgetType.BalanceChart]: ({ type }) => [
    type === InvoiceType.Sales || type === InvoiceType.Bill ? ofInvoices(type) : Permission.Reports_13,
  ],
  [DashboardWidgetType.Checks]: ({ paid }) => [Permission[paid ? 'PaidCheck_View' : 'ReceivedCheck_View']],
  [DashboardWidgetType.TopSales]: ({ sales }) => [sales ? Permission.Reports_31 : Permission.Reports_32],
  [DashboardWidgetType.LastDocuments]: () => [Permission.Document_View],
  [DashboardWidgetType.DebtorsCreditors]: () => [Permission.Reports_21],
  [DashboardWidgetType.SalesBySalesman]: () => [Permission.Reports_38],
  [DashboardWidgetType.Account]: () => [Permission.Reports_13],
  [DashboardWidgetType.Installment]: () => [Permission.Installment_View],
};

/** Whether a member may see a tile of this kind, with these settings. */
export function maySeeTile(member: BusinessUser, type: DashboardWidgetType, settings: object): boolean {
  const needed = rights[type]?.(settings) ?? [];
  return needed.length === 0 || needed.some((right) => member.hasPermission(right));
}
