import type { Routes } from '@angular/router';
import '@common/localization/all-texts';

/** Below "public": the pages for outsiders, who have a link and don't sign in. They fetch nothing of the frame. */
export const publicRoutes: Routes = [];
