import type { Routes } from '@angular/router';

export const bankingRoutes: Routes = [];
