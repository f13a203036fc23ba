/*
 * Starts the gallery as an application of its own, apart from any session. Language, direction and
 * phone look are taken from `view` and set on the document first, then Angular starts with one
 * route for each entry of `pages`.
 */
import 'zone.js';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { Translator, useTranslator } from '@common/localization/translator';
import '@common/localization/all-texts';
import { providePageChecks } from '@kit/page-checks';
import { provideKit } from '@kit/provide-kit';
import { GalleryComponent, view } from './gallery/gallery.component';
import { pages } from './gallery/pages';

// Every control in every state, to look at and to test. The address says how: /button?language=en&phone=1
localStorage.setItem('language', view.language);
// Has to precede the bootstrap, so that components find the translator in place when they are
// built.
useTranslator(new Translator(view.language, view.language === 'fa' ? 'Persian' : 'Gregorian'));
document.documentElement.lang = view.language;
document.documentElement.dir = view.language === 'fa' ? 'rtl' : 'ltr';
document.body.classList.toggle('app-mobile', view.phone);
document.querySelector('.main-loading-container')?.remove();

// The keys of `pages` become the paths and the values their loaders, so a new page needs just an
// entry there.
bootstrapApplication(GalleryComponent, {
  providers: [
    providePageChecks(),
    provideRouter(Object.entries(pages).map(([path, loadComponent]) => ({ path, loadComponent }))),
    provideKit(),
  ],
});
