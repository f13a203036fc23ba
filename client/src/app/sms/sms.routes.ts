import type { Routes } from '@angular/router';

export const smsRoutes: Routes = [];
