import { Injectable } from '@angular/core';

/** Hands usage events to an analytics tag, where the host page has one: it reads the page's `dataLayer`. */
@Injectable({ providedIn: 'root' })
export class GoogleTagManagerService {
  login(): void {
    this.push('login');
  }

  demo_login(): void {
    this.push('demo_login');
  }

  sign_up(): void {
    this.push('sign_up');
  }

  submit_business(): void {
    this.push('submit_business');
  }

  /**
   * Tells the tag that a user was verified. It goes to one that is there; it doesn't make the list for one that may
   * come.
   */
  user_verified(): void {
    if ('dataLayer' in window) this.push('user-verified');
  }

  push(event: string): void {
    const page = window as { dataLayer?: { event: string }[] };
    (page.dataLayer ??= []).push({ event });
  }
}
