import type { Routes } from '@angular/router';

export const printingRoutes: Routes = [];
