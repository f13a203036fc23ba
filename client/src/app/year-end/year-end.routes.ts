import type { Routes } from '@angular/router';

export const yearEndRoutes: Routes = [];
