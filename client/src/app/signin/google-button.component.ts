import { Component, inject, Injector } from '@angular/core';
import { LiveTranslatePipe } from './live-translate.pipe';

/** Signing in with Google is not offered on these pages for now: the button keeps its place, and what it would do. */
@Component({
  selector: 'app-google-button',
  imports: [LiveTranslatePipe],
  template: `
    <button type="button" class="start-button" disabled (click)="googleSignIn()">
      <svg viewBox="0 0 24 24" width="18" height="18" aria-hidden="true">
        <path d="M20 12h-7.5M20 12a8 8 0 1 1-2.6-5.9" fill="none" stroke="currentColor" stroke-width="3" />
      </svg>
      {{ 'Google-Sign-In' | translate }}
    </button>
  `,
})
export class GoogleButtonComponent {
  private loading = false;
  private readonly injector = inject(Injector);

  protected async googleSignIn(): Promise<void> {
    if (this.loading) return;
    this.loading = true;
    const { GoogleSignInService } = await import('./google/google-sign-in.service');
    this.injector.get(GoogleSignInService).start(() => (this.loading = false));
  }
}
