/*
 * Shows a fixed title in `app-root`, without state or inputs.
 */
import { Component } from '@angular/core';

@Component({ selector: 'app-root', template: `<main>Ledgora</main>` })
export class AppComponent {}
