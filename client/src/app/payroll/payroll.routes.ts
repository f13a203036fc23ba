/*
 * Both addresses load the same component and ask for the same permission; only the `showList` data
 * of the second makes the page begin with its list.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

const salary = () => import('./salary-document.component').then((file) => file.SalaryDocumentComponent);

export const payrollRoutes: Routes = [
  page(PageUrl.Salary, [Permission.Salary_Save], salary),
  page(PageUrl.Salaries, [Permission.Salary_Save], salary, { data: { showList: true } }),
];
