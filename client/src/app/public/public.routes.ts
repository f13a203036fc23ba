/*
 * Maps the address of each public page to a component whose code is fetched when its route is
 * first opened. The paths come from PageUrl by way of `below`, so an address is written down in
 * one place. Nothing is taken from all-texts by name; it is imported for what it does on loading.
 */
import type { Routes } from '@angular/router';
import '@common/localization/all-texts';
import { PageUrl } from '@core/page-url';

/**
 * Drops the first 'public/' and adds the id as a parameter: 'public/sample' would become
 * 'sample/:id'.
 */
const below = (page: string) => `${page.replace('public/', '')}/:id`;

/** The pages below "public", for outsiders, who have a link and don't sign in. They fetch nothing of the frame. */
export const publicRoutes: Routes = [
  {
    path: below(PageUrl.PublicContactCard),
    loadComponent: () =>
      import('./public-contact-card-page.component').then((file) => file.PublicContactCardPageComponent),
  },
  {
    path: below(PageUrl.PublicInstallmentAgreement),
    loadComponent: () =>
      import('./public-installment-agreement-page.component').then(
        (file) => file.PublicInstallmentAgreementPageComponent,
      ),
  },
  {
    path: below(PageUrl.PublicInvoice),
    loadComponent: () => import('./public-invoice-page.component').then((file) => file.PublicInvoicePageComponent),
  },
  {
    path: below(PageUrl.PublicPayment),
    loadComponent: () => import('./public-payment-page.component').then((file) => file.PublicPaymentPageComponent),
  },
  {
    path: below(PageUrl.PublicPriceList),
    loadComponent: () => import('./public-price-list-page.component').then((file) => file.PublicPriceListPageComponent),
  },
];
