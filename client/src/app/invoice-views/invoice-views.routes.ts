/*
 * Makes the list and view pages for every kind of invoice from the `invoiceKinds` table, and
 * registers the invoice view for use elsewhere. The kinds share two components, which learn their
 * `type` from the route's data.
 */
import type { Routes } from '@angular/router';
import { invoiceKinds } from '@app/invoices/invoice-kinds';
import { page } from '@core/page';
import { registerView } from '@shared/records/views';

registerView('invoice', () => import('./view/invoice-view.component').then((file) => file.InvoiceViewComponent));

const list = () => import('./list/invoice-list-fragment.component').then((file) => file.InvoiceListFragmentComponent);
const view = () => import('./view/invoice-view-fragment.component').then((file) => file.InvoiceViewFragmentComponent);

/**
 * A view address without an id has nothing to show, so it leads to that kind's list.
 */
export const invoiceViewsRoutes: Routes = Object.values(invoiceKinds).flatMap(({ type, listUrl, viewUrl, rights }) => [
  page(listUrl, [rights.view], list, { data: { type } }),
  page(`${viewUrl}/:id`, [rights.view], view, { data: { type } }),
  { path: viewUrl, pathMatch: 'full', redirectTo: listUrl },
]);
