import { Injectable } from '@angular/core';
import type { CalendarName } from '@common/localization/translator';
import type { Language } from '@common/localization/texts';
import { Subject } from 'rxjs';
import { environment } from './environment';
import { LocalizationManager } from './localization/localization-manager';
import type { Business } from './models/business';

/**
 * Whether the device gets the phone's layout: narrow windows do, and so does a phone that happens to lie on its side:
 * it is wide, but small and touched.
 */
function isMobile(): boolean {
  const { width, height } = screen;
  return innerWidth < 800 || (navigator.maxTouchPoints > 0 && Math.min(width, height) < 600);
}

/** Whether somebody has signed in here; the server may have ended the session since. */
export const hasCredential = () => !!localStorage.getItem('auth-token') || /(?:^|; )XSRF-TOKEN=/.test(document.cookie);

/** Knows the device, the build, and the choices that people make for this device rather than for a business. */
@Injectable({ providedIn: 'root' })
export class UiHelperService {
  readonly languageChanged = new Subject<void>();
  readonly calendarChanged = new Subject<void>();
  /** Tells the frame to build itself again, with the drawer or the menu bar. */
  readonly showDrawerChanged = new Subject<void>();
  /** Opens or closes the frame's drawer. */
  readonly drawerStateChanged = new Subject<void>();

  private token = localStorage.getItem('auth-token');
  /** The layout is decided once: it doesn't change under a half-filled form when a phone is turned. */
  private readonly mobile = environment.phoneShell || isMobile();

  constructor() {
    LocalizationManager.load(localStorage.getItem('language') === 'en' ? 'en' : 'fa', 'IRR', 'Persian');
  }

  getLanguage(): Language {
    return LocalizationManager.instance.language;
  }

  /** Whether somebody has chosen a language on this device. */
  hasLanguage = () => !!localStorage.getItem('language');

  /** Changes to the language that the user has chosen for this device. */
  setLanguage(language: Language): void {
    localStorage.setItem('language', language);
    this.speak(language);
  }

  /** Changes the language for the page that is open; the next one begins with the device's own again. */
  speak(language: Language): void {
    const { currency, calendar } = LocalizationManager.instance;
    LocalizationManager.load(language, currency, calendar);
    this.languageChanged.next();
  }

  isRtl(): boolean {
    return LocalizationManager.instance.rtl;
  }

  setCalendar(calendar: CalendarName): void {
    const { language, currency, calendar: before } = LocalizationManager.instance;
    if (calendar === before) return;
    LocalizationManager.load(language, currency, calendar);
    this.calendarChanged.next();
  }

  setCurrency(currency: string): void {
    const { language, calendar } = LocalizationManager.instance;
    LocalizationManager.load(language, currency, calendar);
  }

  /**
   * Keeps a sign-in. Where the page comes from its own server, the session lives in a cookie that scripts can't read
   * and the answer holds nothing to keep. A client of another origin is given a token.
   */
  storeCredential(answer: { token?: string } | null): void {
    this.token = answer?.token ?? null;
    if (this.token) localStorage.setItem('auth-token', this.token);
    else localStorage.removeItem('auth-token');
    if (!answer) return;
    // Whoever has just signed in is there, and isn't asked for the PIN: it may be forgotten, or somebody else's.
    this.rememberActivity();
    this.setPrivacyMode(false);
  }

  clearCredential(): void {
    this.storeCredential(null);
  }

  /** Notes on the device that somebody is at work: it counts in all tabs, and over a reload. */
  rememberActivity(): void {
    localStorage.setItem('last-activity', String(Date.now()));
  }

  /** The milliseconds since somebody has signed in or touched anything. */
  getIdleTime(): number {
    const time = Date.now() - Number(localStorage.getItem('last-activity'));
    if (time >= 0) return time;
    // The device's clock was ahead for a while: counted from that time, nobody would be away until it has come.
    this.rememberActivity();
    return 0;
  }

  getAuthToken(): string | null {
    return this.token;
  }

  getXsrfToken(): string | null {
    const value = /(?:^|; )XSRF-TOKEN=([^;]*)/.exec(document.cookie)?.[1];
    return value ? decodeURIComponent(value) : null;
  }

  isMobileVersion(): boolean {
    return this.mobile;
  }

  isPhoneShell(): boolean {
    return environment.phoneShell;
  }

  isMobileBrowser(): boolean {
    return environment.web && this.mobile;
  }

  /** Whether the client serves the Iranian market, with sales agents, the tax office and Iranian banks. */
  isIran(): boolean {
    return environment.iran;
  }

  isDemoVersion(): boolean {
    return environment.demo;
  }

  isInPrivacyMode(): boolean {
    return localStorage.getItem('privacy-mode') === '1';
  }

  /**
   * Covers or shows amounts. The choice is kept on the device: a reload or a new tab must not uncover what was covered.
   */
  setPrivacyMode(on: boolean): void {
    if (on) localStorage.setItem('privacy-mode', '1');
    else localStorage.removeItem('privacy-mode');
  }

  /** Shows or hides the splash. It stands in the page itself, so that it is there before the application. */
  showMainLoading(show: boolean): void {
    document.querySelector('.main-loading-container')?.toggleAttribute('hidden', !show);
  }

  getShowDrawer(): boolean {
    return localStorage.getItem('show-drawer') === '1';
  }

  setShowDrawer(show: boolean): void {
    this.keepShowDrawer(show);
    this.showDrawerChanged.next();
  }

  /** Remembers the choice without telling the frame, which would open the page afresh. */
  keepShowDrawer(show: boolean): void {
    localStorage.setItem('show-drawer', show ? '1' : '0');
  }

  showWizard(business: Pick<Business, 'key'>): void {
    localStorage.setItem(`show-wizard-${business.key}`, '1');
  }

  hideWizard(business: Pick<Business, 'key'>): void {
    localStorage.removeItem(`show-wizard-${business.key}`);
  }

  shouldShowWizard(business: Pick<Business, 'key'>): boolean {
    return localStorage.getItem(`show-wizard-${business.key}`) === '1';
  }
}
