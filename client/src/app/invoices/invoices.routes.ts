import type { Routes } from '@angular/router';
import { editorPages } from '@shared/unsaved-changes/editor-pages';
import { invoiceKinds } from './invoice-kinds';

export const invoicesRoutes: Routes = Object.values(invoiceKinds).flatMap(({ type, editUrl, rights }) =>
  editorPages(
    editUrl,
    { view: [rights.view], save: [rights.save] },
    () => import('./editor/invoice-fragment.component').then((file) => file.InvoiceFragmentComponent),
    { data: { type } },
  ),
);
