import type { Routes } from '@angular/router';

/** Below "u": for whoever isn't signed in. */
export const signedOutPages: Routes = [];

/** For everybody: the page not found, the result of a payment. */
export const openPages: Routes = [];

/** For whoever is signed in, whatever business is open. */
export const signedInPages: Routes = [];
