import { inject, Injectable, Injector } from '@angular/core';
import { BehaviorSubject, combineLatest, filter, map, type Observable, Subject, take } from 'rxjs';
import { untilThere } from './later-parts';
import type { Business } from './models/business';
import type { BusinessUser } from './models/business-user';
import type { CloudUser } from './models/cloud-user';
import type { FinancialYear } from './models/financial-year';

/** A layer over the page that can be asked to close: true when it has closed, false when it declines. */
export interface ClosableWindow {
  close(): boolean;
  /** Whether the window may ask a question and remain: then it leaves the stack by itself when it has really gone. */
  mayRemain?(): boolean;
}

export interface Context {
  businessUser: BusinessUser;
  financialYear: FinancialYear;
}

/** Where the device keeps the sale that the counter has handed to the full editor. */
export const handedSaleKey = 'quick-invoice-temp-invoice';

/** The state that the screens share while the page lives. */
@Injectable({ providedIn: 'root' })
export class SessionService {
  /** Tells that the user was signed out in another tab. */
  readonly signedOutElsewhere = new Subject<void>();
  /** The API services come with their models, which the first page does without. */
  private readonly injector = inject(Injector);
  private cloudUser = new BehaviorSubject<CloudUser | null>(null);
  private businessUser = new BehaviorSubject<BusinessUser | null>(null);
  private businessList = new BehaviorSubject<BusinessUser[] | null>(null);
  private readonly financialYearList = new BehaviorSubject<FinancialYear[] | null>(null);
  private readonly financialYear = new BehaviorSubject<FinancialYear | null>(null);
  /** Whether the user has signed out on this page. */
  isOver = false;
  private openKey = '';
  /**
   * Tells that another year is being opened, maybe another business's. What was read before is out of date: each business
   * numbers its records from one, so those of another would pass for its own.
   */
  readonly yearOpened = new Subject<void>();
  private readonly messageBroadCast = new BehaviorSubject<string | null>(null);
  private readonly openWindows: ClosableWindow[] = [];
  private cache: Record<string, any> = {};
  /** What one tab has read or changed of the user, such as the PIN that uncovers the pages, holds in all of them. */
  private readonly otherTabs = new BroadcastChannel('signed-in-user');

  constructor() {
    this.otherTabs.addEventListener('message', ({ data }: MessageEvent<CloudUser | null>) => {
      if (!data) this.signedOutElsewhere.next();
      // Somebody else may have signed in there: this page stays the one of its own user.
      else if (data.id === this.cloudUser.value?.id) this.cloudUser.next(data);
    });
  }

  /** Begins anew for a new sign-in: whoever still listens for the last user hears nothing of the next. */
  reset(): void {
    this.isOver = false;
    this.cloudUser = new BehaviorSubject<CloudUser | null>(null);
    this.businessUser = new BehaviorSubject<BusinessUser | null>(null);
    this.businessList = new BehaviorSubject<BusinessUser[] | null>(null);
    this.resetCache();
  }

  /** The open business and year, together and once: pages read them when they open. */
  context(): Observable<Context> {
    return combineLatest([this.businessUser, this.financialYear]).pipe(
      filter(([businessUser, financialYear]) => !!businessUser && !!financialYear),
      map(([businessUser, financialYear]) => ({ businessUser: businessUser!, financialYear: financialYear! })),
      take(1),
    );
  }

  getCurrentCloudUser(): BehaviorSubject<CloudUser | null> {
    return this.cloudUser;
  }

  setCurrentCloudUser(user: CloudUser): void {
    this.cloudUser.next(user);
    this.otherTabs.postMessage(user);
  }

  /** The session is over, in all tabs. */
  tellSignedOut(): void {
    this.isOver = true;
    for (const storage of [localStorage, sessionStorage]) storage.removeItem(handedSaleKey);
    this.otherTabs.postMessage(null);
  }

  getCurrentBusinessUser(): BehaviorSubject<BusinessUser | null> {
    return this.businessUser;
  }

  /**
   * Opens a business. Without a year none is open: the last one may be another business's, so it goes before the new
   * business comes.
   */
  setCurrentBusinessUser(businessUser: BusinessUser | null, year: FinancialYear | null = null): void {
    this.financialYear.next(null);
    // Whoever comes back may find a restored business under the same key.
    if (!businessUser) this.openKey = '';
    this.businessUser.next(businessUser);
    if (year) this.setCurrentFinancialYear(year);
  }

  getCurrentFinancialYear(): BehaviorSubject<FinancialYear | null> {
    return this.financialYear;
  }

  setCurrentFinancialYear(year: FinancialYear | null): void {
    if (year && year.key !== this.openKey) {
      this.openKey = year.key;
      this.resetCache();
      this.yearOpened.next();
    }
    this.financialYear.next(year);
  }

  getBusinessList(): BehaviorSubject<BusinessUser[] | null> {
    return this.businessList;
  }

  setBusinessList(list: BusinessUser[] | null): void {
    this.businessList.next(list);
  }

  /** Reads the list of businesses anew. The user is told of a failure, which leaves the list as it was. */
  loadBusinessList(): void {
    void untilThere(() => import('./api/business.service')).then(({ BusinessService }) =>
      this.load(this.injector.get(BusinessService).getBusinesses(), this.businessList),
    );
  }

  getFinancialYearList(): BehaviorSubject<FinancialYear[] | null> {
    return this.financialYearList;
  }

  setFinancialYearList(list: FinancialYear[] | null): void {
    this.financialYearList.next(list);
  }

  loadFinancialYearList(business: Business): void {
    void untilThere(() => import('./api/financial-year.service')).then(({ FinancialYearService }) =>
      this.load(this.injector.get(FinancialYearService).list(business), this.financialYearList),
    );
  }

  private load<T>(request: Observable<T>, holder: BehaviorSubject<T | null>): void {
    request.subscribe((answer) => holder.next(answer));
  }

  /**
   * The messages between screens. A new listener gets the latest one at once; null is the empty one, which all of them
   * ignore.
   */
  getMessageBroadCast(): BehaviorSubject<string | null> {
    return this.messageBroadCast;
  }

  registerWindow(window: ClosableWindow): void {
    this.openWindows.push(window);
  }

  unRegisterWindow(window: ClosableWindow): void {
    const place = this.openWindows.indexOf(window);
    if (place >= 0) this.openWindows.splice(place, 1);
  }

  /** Asks the windows to close, from the top down; the first that closes leaves the stack. */
  sendCloseMessage(): void {
    const closed = this.openWindows.findLast((window) => window.close());
    if (closed && !closed.mayRemain?.()) this.unRegisterWindow(closed);
  }

  /** Holds things that are read once and used by several screens, such as a product's serial numbers. */
  getCache(): Record<string, any> {
    return this.cache;
  }

  resetCache(): void {
    this.cache = {};
  }
}
