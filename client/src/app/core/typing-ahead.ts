import { afterNextRender, ApplicationRef, inject, Injectable, Injector, NgZone } from '@angular/core';
import { type Event, NavigationCancel, NavigationEnd, NavigationError, NavigationStart, Router } from '@angular/router';
import { type Layer, Layers } from '@kit/layers/layers';
import { filter, first, fromEvent, map, merge, type Observable, of, switchMap, timer } from 'rxjs';
import { drawBy, typeAhead } from './saving';

/** The milliseconds after which nobody types on for what has not come. */
const longestOpening = 5000;

/** Gives a page or a popup what is typed while it is being opened, as if it had stood there at once. */
@Injectable({ providedIn: 'root' })
export class TypingAhead {
  private readonly router = inject(Router);
  private readonly app = inject(ApplicationRef);
  private readonly zone = inject(NgZone);
  private readonly injector = inject(Injector);
  private readonly focus = fromEvent(document, 'focusin').pipe(map(({ target }) => target as HTMLElement));

  private readonly starts = this.router.events.pipe(filter((event) => event instanceof NavigationStart));

  constructor() {
    this.starts.subscribe((start) => {
      if (start.navigationTrigger === 'imperative' && !isSamePage(start.url, this.router.url))
        this.awaitPage(of(start));
    });
    // A popup that is there in one piece has the focus in its first field once it is drawn.
    const opened = ({ modal, passive, element }: Layer) => {
      if (modal && !passive) afterNextRender({ read: () => this.awaitPopup(element) }, { injector: this.injector });
    };
    inject(Layers).watch({ opened, closed: () => {} });
    drawBy(() => this.zone.isStable || this.zone.run(() => this.app.tick()));
  }

  /** Keeps what is typed from now on for the page to which the browser has been told to go back. */
  awaitStepBack(): void {
    this.awaitPage(this.starts.pipe(first(({ navigationTrigger }) => navigationTrigger === 'popstate')));
  }

  private awaitPage(starts: Observable<NavigationStart>): void {
    const isOnPage = (place: HTMLElement) => !place.closest('.lg-layer');
    // A window that comes up instead must not hear what was meant for the page, such as the question whether to leave.
    const covers = this.focus.pipe(filter((place) => !isOnPage(place)));
    // A page that stands there complete has no field to begin with.
    const stands = () => merge(this.focus.pipe(filter(isOnPage)), this.app.whenStable()).pipe(map(() => true));
    const opens = starts.pipe(
      switchMap(({ id }) => this.router.events.pipe(filter((event) => isEnd(event) && event.id === id))),
      switchMap((end) => (end instanceof NavigationEnd ? stands() : of(false))),
    );
    this.keep(merge(opens, covers.pipe(map(() => false))));
  }

  private awaitPopup(popup: HTMLElement): void {
    const takesFocus = (place: Element | null) => popup.contains(place);
    const active = document.activeElement as HTMLElement;
    // A question has no field to come, and sees by itself which keys were meant for the page.
    if (!popup.isConnected || popup.matches('.urgent') || (takesFocus(active) && active.tabIndex >= 0)) return;
    const stands = this.app.whenStable().then(() => takesFocus(document.activeElement));
    this.keep(merge(this.focus.pipe(map(takesFocus)), stands));
  }

  private keep(taken: Observable<boolean>): void {
    const fallsBehind = timer(longestOpening).pipe(map(() => false));
    // Within Angular's zone the timer itself would be work that the page still has to do.
    this.zone.runOutsideAngular(() => typeAhead(merge(taken, fallsBehind)));
  }
}

/** Whether two addresses differ in their filters at most. */
const isSamePage = (one: string, other: string) => one.split('?')[0] === other.split('?')[0];

const isEnd = (event: Event) =>
  event instanceof NavigationEnd || event instanceof NavigationCancel || event instanceof NavigationError;
