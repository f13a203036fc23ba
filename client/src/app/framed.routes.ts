import type { Routes } from '@angular/router';
import '@common/localization/locale';
import { registerTexts } from '@common/localization/texts';
import { frame } from '@common/texts/frame';
import { general } from '@common/texts/general';
import { kit } from '@common/texts/kit';
import { askingPages } from '@shared/unsaved-changes/unsaved-changes.guard';
import { accountPages } from './account/account.routes';
import { businessListPages } from './businesses/businesses.routes';
import { HomeComponent } from './frame/home.component';

// Every page in the frame needs these texts, and the forms of numbers, amounts and dates.
registerTexts(general);
registerTexts(kit);
registerTexts(frame);

/** The pages in the frame of whoever is signed in. */
export const framedRoutes: Routes = [
  {
    path: '',
    component: HomeComponent,
    children: [
      ...askingPages([...accountPages, ...businessListPages]),
      {
        path: 'business/:key',
        loadChildren: () => import('./businesses/owner/owner.routes').then((file) => file.ownerRoutes),
      },
      { path: 'app/:key', loadChildren: () => import('./business.routes').then((file) => file.businessRoutes) },
    ],
  },
];
