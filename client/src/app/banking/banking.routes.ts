import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

// Each service and each inquiry has a right of its own.
export const bankingRoutes: Routes = [
  page(PageUrl.Banking, null, () => import('./banking-page.component').then((file) => file.BankingPageComponent)),
  page(PageUrl.Inquiry, null, () => import('./inquiry/inquiry.component').then((file) => file.InquiryComponent)),
];
