import { OVERLAY_DEFAULT_CONFIG } from '@angular/cdk/overlay';
import { type EnvironmentProviders, inject, InjectionToken, provideEnvironmentInitializer } from '@angular/core';
import { MAT_RIPPLE_GLOBAL_OPTIONS } from '@angular/material/core';
import { MAT_FORM_FIELD_DEFAULT_OPTIONS } from '@angular/material/form-field';
import { registerIcons } from './icons/icons';
import * as drawings from './icons/drawings';
import { MessageBoxService } from './layers/message-box.service';

/** What the controls need around them. The gallery provides it at its start. */
export function provideKit(): EnvironmentProviders {
  return provideEnvironmentInitializer(prepareKit);
}

/** The same for the app, whose first page does without the kit: the signed-in frame calls it in its constructor. */
export function prepareKit(): void {
  registerIcons(drawings);
  // Whoever leaves an unsaved record while the line is down must still be asked.
  void inject(MessageBoxService).load();
  // In the browser's own top layer they would cover the keypad and every other list.
  setDefault(OVERLAY_DEFAULT_CONFIG, { usePopover: false });
  setDefault(MAT_FORM_FIELD_DEFAULT_OPTIONS, { appearance: 'outline', subscriptSizing: 'dynamic' });
  setDefault(MAT_RIPPLE_GLOBAL_OPTIONS, { disabled: !document.body.classList.contains('app-mobile') });
}

/**
 * Gives a token its value as if it had been declared with it. Dialogs and the like live in the root, which sees no
 * providers of a route; and providers of the root would bring the code of all layers to the first page.
 */
function setDefault<T>(token: InjectionToken<T>, value: T): void {
  const { ɵprov } = new InjectionToken<T>('', { providedIn: 'root', factory: () => value });
  Object.assign(token, { ɵprov });
}
