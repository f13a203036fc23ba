import type { Routes } from '@angular/router';

export const invoiceViewsRoutes: Routes = [];
