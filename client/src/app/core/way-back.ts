import { Location } from '@angular/common';
import { inject, Injectable, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  GuardsCheckEnd,
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { Layers } from '@kit/layers/layers';
import { delay, first, fromEvent, type Observable, of } from 'rxjs';
import { HistorySteps } from './history-steps';
import type { FinancialYear } from './models/financial-year';
import { PageUrl } from './page-url';
import { newRandomId } from './random-id';
import { isEnd, TypingAhead } from './typing-ahead';

/** A page in the browser's history. */
interface Step {
  page: string;
  /** The page on which its link stood. */
  origin: string;
  /** What tells this opening of the page from others. */
  visit: string;
}

/**
 * What stands in the history behind a page that was opened by its address, once something lies above it: without it the
 * browser's Back would leave the app instead of closing that.
 */
const ground: Step = { page: '', origin: '', visit: '' };

/** Said of a navigation, it makes what comes in place of a page the same visit: its lists stand there as they were. */
export const sameVisit = 'same visit';

/** The number of steps that are remembered. Browsers keep fifty, the ones ahead included. */
const longest = 20;

/** The address of a record's view or editor: its kind, and the id unless the record is new. */
const recordPage = /^\/app\/\w+\/([\w-]+?)(?:-view)?(?:\/(\d+))?(?:\?|$)/;

/**
 * Knows where the user came from, and goes back there. Each entry of the browser's history carries the way that led to
 * it, so F10, a Back button and the browser's own always go the same way, also after a reload.
 */
@Injectable({ providedIn: 'root' })
export class WayBack {
  /** Whether the app itself is going back in the history: windows that lie above the page don't stop that. */
  goes = false;
  /** Whether the user has agreed to the step that is being taken, whatever is unsaved. */
  isAgreed = false;
  /** The pages behind the present one in the browser's history, and that itself at the end. */
  private way: Step[] = [];

  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly layers = inject(Layers);
  private readonly zone = inject(NgZone);
  private readonly typingAhead = inject(TypingAhead);
  /** The entry of the page on the screen in the browser's history. */
  private entry = this.present;

  constructor() {
    inject(HistorySteps).take = () => this.takeStep();
    this.location.onUrlChange(() => (this.entry = this.present));
    this.layers.watch({ opened: () => this.layGround(), closed: () => {} });
    // Lists and menus open without a word, by a click.
    const clicks = fromEvent(document, 'click').pipe(takeUntilDestroyed(), delay(0));
    this.zone.runOutsideAngular(() => clicks.subscribe(() => this.layGround()));

    let before = this.way;
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) before = this.way;
      if (event instanceof GuardsCheckEnd && event.shouldActivate) this.arrive(event.urlAfterRedirects);
      // Where a page has not opened, the one before stays, with its own way.
      if (event instanceof NavigationCancel || event instanceof NavigationError) this.way = before;
      else if (event instanceof NavigationEnd || event instanceof NavigationSkipped) this.way = this.kept;
      else return;
      this.goes = this.isAgreed = false;
    });
  }

  private get present() {
    return { address: this.location.path(true), state: this.location.getState() as { way?: Step[] } | null };
  }

  private get kept(): Step[] {
    return this.present.state?.way ?? [];
  }

  /** Whether the browser's history stands at the page on the screen. */
  private get isHere(): boolean {
    return !!this.visit && this.kept.at(-1)?.visit === this.visit;
  }

  /** Puts the ground behind the page, if something lies above it and no other page stands behind. */
  private layGround(): void {
    const { address, state } = this.present;
    if (!this.layers.mayGoBack || !this.isHere || this.kept.length > 1) return;
    this.location.replaceState(address, '', { way: [ground] });
    this.way = [ground, ...this.way];
    this.location.go(address, '', { ...state, way: this.way });
  }

  /** Answers whether a step of the browser was none to another page. */
  private takeStep(): boolean {
    const isGround = this.kept.at(-1)?.page === ground.page;
    if (isGround) this.stepOnGround();
    // Back from a page that was not opened, since something was closed in its stead or the user has said no.
    else if (!this.isHere || this.router.currentNavigation()) return false;
    else [this.way, this.entry] = [this.kept, this.present];
    return true;
  }

  /** Closes what lies on top; where nothing does, the step leads on, out of the app. */
  private stepOnGround(): void {
    const closes = this.layers.goBack();
    if (closes && this.layers.mayGoBack) return this.location.historyGo(1);
    // The page stands here now, so that the next step leaves it.
    const { address, state } = this.entry;
    this.way = this.way.slice(-1);
    this.location.replaceState(address, '', { ...state, way: this.way });
    if (!closes) this.location.back();
  }

  private arrive(page: string): void {
    const { trigger, extras } = this.router.currentNavigation()!;
    const way = this.kept;
    const last = way.at(-1);
    const replaced = !!extras.replaceUrl || this.location.isCurrentPathEqualTo(page);
    const origin = last?.page === page ? last.origin : originOf(page, last, replaced);
    const visit = ((trigger === 'popstate' || extras.info === sameVisit) && last?.visit) || newRandomId();
    this.way = [...(replaced ? way.slice(0, -1) : way), { page, origin, visit }].slice(-longest);
    // The router writes this state into the history, together with the address.
    Object.assign(extras, { state: { ...extras.state, way: this.way } });
  }

  /** Names the present opening of a page; who comes back to it finds the same. */
  get visit(): string {
    return this.way.at(-1)?.visit ?? '';
  }

  /** The page of the year on which the link to the present page stood. */
  originIn(year: Pick<FinancialYear, 'key'>): string | undefined {
    const books = PageUrl.getAppUrl(year, '');
    const origin = this.way.at(-1)?.origin;
    return origin?.startsWith(books) ? origin.slice(books.length) : undefined;
  }

  /** Goes back to a page of the year. One that isn't in the history takes the place of the present page there. */
  goTo(year: Pick<FinancialYear, 'key'>, page: string): void {
    const underWay = this.router.currentNavigation();
    // A second press while the page is on its way would lead past it.
    if (underWay?.trigger === 'popstate') return;
    this.typingAhead.awaitStepBack();
    if (!underWay?.extras.replaceUrl) return this.stepTo(year, page);
    // What comes in place of this page, as the view of a saved record does, has to stand in the history before.
    this.router.events.pipe(first(isEnd), delay(0)).subscribe(() => this.stepTo(year, page));
  }

  private stepTo(year: Pick<FinancialYear, 'key'>, page: string): void {
    // The same page of another year may have led here, as from its dashboard to last year's unpaid invoices.
    const behind = this.way.at(-2)?.page ?? '';
    const address = behind.replace(/^\/app\/\w+\//, '') === page ? behind : PageUrl.getAppUrl(year, page);
    const steps = this.way.toReversed().findIndex((step, distance) => distance > 0 && step.page === address);
    if (steps < 0) return void this.router.navigateByUrl(address, { replaceUrl: true });
    this.goes = true;
    this.location.historyGo(-steps);
  }

  /**
   * Takes the step of the browser that is under way only once the user agrees. Meanwhile the page on the screen has its own
   * address, and the next step back closes the question. An address that the app has not written itself is opened anew.
   */
  stepAfter(question: Observable<boolean>, address = ''): Observable<false> {
    const next = this.kept.at(-1);
    const place = this.way.findLastIndex((step) => step.visit === next?.visit);
    // The router leads back only from entries that it knows.
    if (!next) this.location.historyGo(-1);
    question.subscribe((agrees) => {
      if (!agrees) return;
      this.goes = this.isAgreed = true;
      if (!next) return void this.router.navigateByUrl(address);
      this.typingAhead.awaitStepBack();
      this.location.historyGo(place < 0 ? 1 : place + 1 - this.way.length);
    });
    return of(false);
  }

  /** Leaves a record's page for the one on which it was opened, as that was; from a new record of the menu for the list. */
  leaveRecord(year: Pick<FinancialYear, 'key'>, list: string): void {
    const behind = this.way.at(-2)?.page ?? '';
    const isList = behind.split('?')[0] === PageUrl.getAppUrl(year, list);
    const filtered = isList && behind.slice(PageUrl.getAppUrl(year, '').length);
    this.goTo(year, (hasOrigin(this.router.url) && this.originIn(year)) || filtered || list);
  }
}

/** Whether a record's page belongs to the one before: it is stored, or was begun there and names in its query for what. */
const hasOrigin = (page: string) => /\/\d+$|\?/.test(page);

/** Whether a page makes a new record of the one that its address names, such as a copy. */
const makesNew = (page: string) => /[?&]action=/.test(page);

/**
 * The page on which a link stood, seen from the page before. A record's view and its editor lead to each other, and have
 * one way back; a new record of the menu has none. What takes the place of a page has that page's way back.
 */
function originOf(page: string, before: Step | undefined, replaced: boolean): string {
  const [, kind, stored] = recordPage.exec(page) ?? [];
  const [, kindBefore, id] = recordPage.exec(before?.page ?? '') ?? [];
  if (kind && kind === kindBefore && !makesNew(page))
    return (before && (id ?? stored) && hasOrigin(before.page) && before.origin) || '';
  return (replaced ? before?.origin : before?.page) ?? '';
}
