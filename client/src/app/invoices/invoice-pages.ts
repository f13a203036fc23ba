/*
 * Maps each type of invoice to the addresses of its editor, list and view and to its name in the
 * history, as plain data that is built once.
 */
import { InvoiceType } from '@common/enums';
import { PageUrl } from '@core/page-url';
import type { HistoryType } from '@shared/app-header/history-areas';

/**
 * The three addresses are all strings, so the compiler doesn't notice when two of them are
 * swapped; their order here is what counts.
 */
const pages = (editUrl: string, listUrl: string, viewUrl: string, historyType: HistoryType) => ({
  editUrl,
  listUrl,
  viewUrl,
  historyType,
});

/** The pages of each type of invoice, and the name of its history. */
export const invoicePages = {
  [InvoiceType.Sales]: pages(PageUrl.Sales, PageUrl.SalesList, PageUrl.SalesView, 'Sales-Invoice'),
  [InvoiceType.Bill]: pages(PageUrl.Bill, PageUrl.BillList, PageUrl.BillView, 'Bill-Invoice'),
  [InvoiceType.SalesReturn]: pages(
    PageUrl.SalesReturn,
    PageUrl.SalesReturnList,
    PageUrl.SalesReturnView,
    'SalesReturn-Invoice',
  ),
  [InvoiceType.PurchaseReturn]: pages(
    PageUrl.PurchaseReturn,
    PageUrl.PurchaseReturnList,
    PageUrl.PurchaseReturnView,
    'PurchaseReturn-Invoice',
  ),
  [InvoiceType.Wastage]: pages(PageUrl.Wastage, PageUrl.WastageList, PageUrl.WastageView, 'Wastage-Invoice'),
};
