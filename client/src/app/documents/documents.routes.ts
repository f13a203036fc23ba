/*
 * Registers the views of this area by name and lists its pages as routes. Both hand over functions
 * with a dynamic import, so a component's code is loaded when its function is called and not with
 * this module.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

// The registrations are side effects of loading this module and do not depend on a visit to one of
// its routes. The string is the key of the view, so it must stay the same as the one used to ask
// for it.
registerView('document', () => import('./document/document-view.component').then((file) => file.DocumentViewComponent));
registerView('documentAggregation', () =>
  import('./aggregation/document-aggregation-view.component').then((file) => file.DocumentAggregationViewComponent),
);
registerView('transactions', () =>
  import('./transactions/transactions-view.component').then((file) => file.TransactionsViewComponent),
);

/**
 * Lists take one set of permissions, editors separate sets for viewing and saving.
 */
export const documentsRoutes: Routes = [
  page(PageUrl.Documents, [Permission.Document_View], () =>
    import('./document/document-list.component').then((file) => file.DocumentListComponent),
  ),
  ...editorPages(PageUrl.Document, { view: [Permission.Document_View], save: [Permission.Document_Save] }, () =>
    import('./document/document-editor.component').then((file) => file.DocumentEditorComponent),
  ),
  page(PageUrl.DocumentAggregations, [Permission.Document_Aggregation_View], () =>
    import('./aggregation/document-aggregation-list.component').then((file) => file.DocumentAggregationListComponent),
  ),
  ...editorPages(
    PageUrl.DocumentAggregation,
    { view: [Permission.Document_Aggregation_View], save: [Permission.Document_Aggregation_Save] },
    () =>
      import('./aggregation/document-aggregation-editor.component').then(
        (file) => file.DocumentAggregationEditorComponent,
      ),
  ),
  page(PageUrl.Accounts, null, () =>
    import('./account/chart-of-accounts.component').then((file) => file.ChartOfAccountsComponent),
  ),
];
