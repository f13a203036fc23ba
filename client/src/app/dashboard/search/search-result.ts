/*
 * Wraps one hit of the server's answer for display: the constructor works out at once what does
 * not depend on the member, while the link is made on request, from the member's rights and the
 * financial year. A hit can be opened in two ways, as a page through getLink() and queryParams,
 * which belong together, or in a view laid over the results through view(). The kind of the hit
 * decides both, so a new kind has to be considered in each switch and in the two tables above the
 * class.
 */
import type { Params } from '@angular/router';
import { invoicePages } from '@app/invoices/invoice-pages';
import { pagesOf } from '@app/treasury/receipt/receipt-pages';
import type { SearchHit } from '@common/dashboard';
import { receiptRights } from '@common/receipt-rights';
import { fromWireDate } from '@common/wire-date';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import type { ItemsViewService } from '@shared/records/items-view.service';

/** The pages that open a record by its id. The server finds only what the member may see. */
const pages = {
  product: PageUrl.Product,
  service: PageUrl.Service,
  bank: PageUrl.Bank,
  cash: PageUrl.Cash,
  pettyCash: PageUrl.PettyCash,
  project: PageUrl.Project,
  salesman: PageUrl.Salesman,
  warehouse: PageUrl.Warehouse,
  document: PageUrl.Document,
  transfer: PageUrl.Transfer,
  warehouseReceipt: PageUrl.WarehouseReceipt,
  stockTaking: PageUrl.StockTaking,
  installmentAgreement: PageUrl.InstallmentAgreementView,
};

/**
 * These are the types for which view() has a case. The two must agree: a type that stood here
 * without a case would get a button that does nothing.
 */
const withView: SearchHit['type'][] = [
  'invoice',
  'receipt',
  'document',
  'transfer',
  'warehouseReceipt',
  'installmentAgreement',
];

/** A record that was found, and the ways to it. */
export class SearchResult {
  readonly dateTime: Date | null;
  readonly queryParams: Params | null;
  readonly showView: boolean;

  constructor(readonly hit: SearchHit) {
    this.dateTime = hit.dateTime ? fromWireDate(hit.dateTime) : null;
    // Checks and salaries are reached through a common page, so the record is named in the query:
    // check number 55 gives n=55. For the other types the id is already in the path, and null adds
    // no query.
    this.queryParams = hit.type === 'check' ? { n: hit.number } : hit.type === 'salary' ? { id: hit.id } : null;
    this.showView = withView.includes(hit.type);
  }

  /** The address of the record; null where no page of it is open to the member. */
  getLink(businessUser: BusinessUser, year: FinancialYear): string | null {
    const { hit } = this;
    const at = (page: string) => PageUrl.getAppUrl(year, `${page}/${hit.id}`);
    switch (hit.type) {
      case 'contact':
        return at(businessUser.allowContactCard ? PageUrl.RptContactCard : PageUrl.Contact);
      case 'invoice':
        return at(invoicePages[hit.invoiceType].viewUrl);
      case 'receipt':
        // A member who sees the receipt by its invoice alone has only the view.
        return businessUser.hasPermission(receiptRights(hit.receiptType, hit.receiptType2, 'View'))
          ? at(pagesOf(hit.receiptType, hit.receiptType2).editUrl)
          : null;
      case 'check':
        return PageUrl.getAppUrl(year, hit.paid ? PageUrl.PaidChecksList : PageUrl.ReceivedChecksList);
      case 'salary':
        return PageUrl.getAppUrl(year, PageUrl.Salary);
      default:
        // The types left over here must be keys of the pages table, or the index does not compile.
        // A bank with id 7 gets the bank page followed by /7.
        return at(pages[hit.type]);
    }
  }

  view(views: ItemsViewService): void {
    const { hit } = this;
    switch (hit.type) {
      case 'invoice':
        return views.showInvoice(hit.id, hit.invoiceType);
      case 'receipt':
        return views.showReceipt(hit.id, hit.receiptType, hit.receiptType2);
      case 'document':
        return views.showDocument(hit.id);
      case 'transfer':
        return views.showTransfer(hit.id);
      case 'warehouseReceipt':
        return views.showWarehouseReceipt(hit.id);
      case 'installmentAgreement':
        return views.showInstallmentAgreement(hit.id, false);
    }
  }
}
