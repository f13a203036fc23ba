import { Directive, inject, Injector } from '@angular/core';

/**
 * Gives a template what surrounds the place where it is shown: left alone it finds only what surrounds the place where
 * it was written, and its editors would miss their field and their form.
 */
@Directive({ selector: '[appPlace]', exportAs: 'appPlace' })
export class PlaceDirective {
  readonly injector = inject(Injector);
}
