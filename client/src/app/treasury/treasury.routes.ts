import type { Routes } from '@angular/router';

export const treasuryRoutes: Routes = [];
