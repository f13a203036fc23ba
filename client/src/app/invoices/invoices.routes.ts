/*
 * Builds the routes of all types of invoice from one pattern, so that the types share three lazily
 * loaded components and tell them apart by the type in the route's data.
 */
import type { Routes } from '@angular/router';
import { invoiceKinds } from '@common/invoice-kinds';
import { page } from '@core/page';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';
import { invoicePages } from './invoice-pages';

// Runs as soon as this module is imported, but loads the component only when the loader is called.
registerView('invoice', () => import('./view/invoice-view.component').then((file) => file.InvoiceViewComponent));

const list = () => import('./list/invoice-list-fragment.component').then((file) => file.InvoiceListFragmentComponent);
const view = () => import('./view/invoice-view-fragment.component').then((file) => file.InvoiceViewFragmentComponent);
const editor = () => import('./editor/invoice-fragment.component').then((file) => file.InvoiceFragmentComponent);

/**
 * Each type gives a list, a view by id and the editor's pages. The address of a view without an id
 * leads to the list.
 */
export const invoicesRoutes: Routes = Object.values(invoiceKinds).flatMap(({ type, rights }) => {
  const { listUrl, viewUrl, editUrl } = invoicePages[type];
  return [
    page(listUrl, [rights.view], list, { data: { type } }),
    page(`${viewUrl}/:id`, [rights.view], view, { data: { type } }),
    { path: viewUrl, pathMatch: 'full', redirectTo: listUrl },
    ...editorPages(editUrl, { view: [rights.view], save: [rights.save] }, editor, { data: { type } }),
  ];
});
