import { OVERLAY_DEFAULT_CONFIG } from '@angular/cdk/overlay';
import {
  type EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  provideEnvironmentInitializer,
} from '@angular/core';
import { MAT_RIPPLE_GLOBAL_OPTIONS } from '@angular/material/core';
import { REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import * as drawings from './icons/drawings';
import { addIcons } from './icons/icon.component';
import * as startDrawings from './icons/start-drawings';
import { MessageBoxService } from './layers/message-box.service';
import { isPhone } from './phone';

/** Provides what the controls need around them: the app and the gallery call it at their start. */
export function provideKit(): EnvironmentProviders {
  addIcons({ ...startDrawings, ...drawings });
  return makeEnvironmentProviders([
    // The message box is fetched at the start: whoever leaves an unsaved record while the line is down must still be
    // asked.
    provideEnvironmentInitializer(() => void inject(MessageBoxService).load()),
    // Stylesheets stay: editors come and go with each cell, and each stylesheet that does so makes the browser look at
    // the whole page.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    // Lists stay out of the browser's own top layer, where they would cover the keypad and every other list.
    { provide: OVERLAY_DEFAULT_CONFIG, useValue: { usePopover: false } },
    { provide: MAT_RIPPLE_GLOBAL_OPTIONS, useFactory: () => ({ disabled: !isPhone() }) },
  ]);
}
