import type { Routes } from '@angular/router';

export const quickInvoiceRoutes: Routes = [];
