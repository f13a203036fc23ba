import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

registerView('document', () => import('./document/document-view.component').then((file) => file.DocumentViewComponent));

export const documentsRoutes: Routes = [
  page(PageUrl.Documents, [Permission.Document_View], () =>
    import('./document/document-list.component').then((file) => file.DocumentListComponent),
  ),
  ...editorPages(PageUrl.Document, { view: [Permission.Document_View], save: [Permission.Document_Save] }, () =>
    import('./document/document-editor.component').then((file) => file.DocumentEditorComponent),
  ),
];
