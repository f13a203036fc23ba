import { Component } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';

/** Signing in with Google is not offered on these pages; the button keeps its place. */
@Component({
  selector: 'app-google-button',
  imports: [TranslatePipe],
  template: `
    <button type="button" class="start-button" disabled>
      <svg viewBox="0 0 24 24" width="18" height="18" aria-hidden="true">
        <path d="M20 12h-7.5M20 12a8 8 0 1 1-2.6-5.9" fill="none" stroke="currentColor" stroke-width="3" />
      </svg>
      {{ 'Google-Sign-In' | translate }}
    </button>
  `,
})
export class GoogleButtonComponent {}
