/*
 * Declares the pages for instalment agreements and their report, each with the permissions it
 * names and loaded only when needed. Importing it also registers the agreement view under a name,
 * so that other pages can show one.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

/**
 * Shared by the registered view and the page with an address, whose components are in the same
 * file.
 */
const agreementViews = () => import('./agreement-views.component');
registerView('installmentAgreement', () => agreementViews().then((file) => file.InstallmentAgreementViewComponent));

/**
 * Two addresses lead to this same report.
 */
const report = () => import('./installment-report.component').then((file) => file.InstallmentReportComponent);
const { Installment_View, Installment_Save, Reports_39 } = Permission;

export const installmentsRoutes: Routes = [
  page(PageUrl.InstallmentAgreements, [Installment_View], () =>
    import('./agreements-list.component').then((file) => file.InstallmentAgreementsListComponent),
  ),
  ...editorPages(PageUrl.InstallmentAgreement, { view: [Installment_View], save: [Installment_Save] }, () =>
    import('./agreement-editor.component').then((file) => file.InstallmentAgreementEditorComponent),
  ),
  page(`${PageUrl.InstallmentAgreementView}/:id`, [Installment_View], () =>
    agreementViews().then((file) => file.InstallmentAgreementViewPageComponent),
  ),
  page(PageUrl.RptInstallment, [Reports_39, Installment_View], report),
  page(PageUrl.RptInstallmentRoute, [Reports_39, Installment_View], report),
];
