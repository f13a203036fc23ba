import type { Routes } from '@angular/router';

export const productsRoutes: Routes = [];
