/*
 * Lists the treasury's pages for receipts, transfers and checks, and registers the views of a
 * receipt and a transfer. Registration happens as soon as this module is loaded, before any of its
 * routes is opened. Components are named only inside dynamic imports, so that their code is
 * fetched when it is asked for; a static import of one would pull it into this module.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { receiptRights } from '@common/receipt-rights';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';
import { receiptPages } from './receipt/receipt-pages';

registerView('receipt', () => import('./receipt/receipt-view.component').then((file) => file.ReceiptViewComponent));
registerView('transfer', () =>
  import('./transfer/money-transfer-view.component').then((file) => file.MoneyTransferViewComponent),
);

export const treasuryRoutes: Routes = [
  ...receiptPages.flatMap(({ kind, type, editUrl, listUrl }) => {
    // Rights depend on the kind and type of receipt. The editor's pages get both sets, the list
    // only the one for viewing.
    const [view, save] = [receiptRights(kind, type, 'View'), receiptRights(kind, type, 'Save')];
    return [
      ...editorPages(editUrl, { view, save }, () =>
        import('./receipt/receipt-edit-page.component').then((file) => file.ReceiptEditPageComponent),
      ),
      page(listUrl, view, () =>
        import('./receipt/receipt-list-page.component').then((file) => file.ReceiptListPageComponent),
      ),
    ];
  }),
  ...editorPages(PageUrl.Transfer, { view: [Permission.Transfer_View], save: [Permission.Transfer_Save] }, () =>
    import('./transfer/money-transfer-fragment.component').then((file) => file.MoneyTransferFragmentComponent),
  ),
  page(PageUrl.Transfers, [Permission.Transfer_View], () =>
    import('./transfer/money-transfers-list.component').then((file) => file.MoneyTransfersListComponent),
  ),
  page(PageUrl.ReceivedChecksList, [Permission.ReceivedCheck_View], () =>
    import('./check/received-checks-list.component').then((file) => file.ReceivedChecksListComponent),
  ),
  page(PageUrl.PaidChecksList, [Permission.PaidCheck_View], () =>
    import('./check/paid-checks-list.component').then((file) => file.PaidChecksListComponent),
  ),
];
