import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

const agreementViews = () => import('./agreement/agreement-views.component');
registerView('installmentAgreement', () => agreementViews().then((file) => file.InstallmentAgreementViewComponent));

const salary = () => import('./salary/salary-document.component').then((file) => file.SalaryDocumentComponent);
const report = () => import('./agreement/installment-report.component').then((file) => file.InstallmentReportComponent);
const { Installment_View, Installment_Save, Reports_39, Salary_Save, SaleInvoice_Save } = Permission;

export const payrollRoutes: Routes = [
  page(PageUrl.Salary, [Salary_Save], salary),
  page(PageUrl.Salaries, [Salary_Save], salary, { data: { showList: true } }),
  page(PageUrl.InstallmentAgreements, [Installment_View], () =>
    import('./agreement/agreements-list.component').then((file) => file.InstallmentAgreementsListComponent),
  ),
  ...editorPages(PageUrl.InstallmentAgreement, { view: [Installment_View], save: [Installment_Save] }, () =>
    import('./agreement/agreement-editor.component').then((file) => file.InstallmentAgreementEditorComponent),
  ),
  page(`${PageUrl.InstallmentAgreementView}/:id`, [Installment_View], () =>
    agreementViews().then((file) => file.InstallmentAgreementViewPageComponent),
  ),
  page(PageUrl.RptInstallment, [Reports_39, Installment_View], report),
  page(PageUrl.RptInstallmentRoute, [Reports_39, Installment_View], report),
  page(PageUrl.TaxCollect, [SaleInvoice_Save], () =>
    import('./tax/tax-collect-list.component').then((file) => file.TaxCollectListComponent),
  ),
];
