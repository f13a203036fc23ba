import type { Routes } from '@angular/router';

export const invoicesRoutes: Routes = [];
