import type { Routes } from '@angular/router';

export const warehouseRoutes: Routes = [];
