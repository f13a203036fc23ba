import type { Routes } from '@angular/router';

export const payrollRoutes: Routes = [];
