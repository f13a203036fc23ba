import { afterNextRender, ApplicationRef, inject, Injectable, Injector, NgZone } from '@angular/core';
import { type Event, NavigationCancel, NavigationEnd, NavigationError, NavigationStart, Router } from '@angular/router';
import { type Layer, Layers } from '@kit/layers/layers';
import { filter, fromEvent, map, merge, NEVER, type Observable, of, switchMap, timer } from 'rxjs';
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

  constructor() {
    this.router.events.subscribe((event) => {
      if (!(event instanceof NavigationStart)) return;
      if (event.navigationTrigger === 'popstate' || !isSamePage(event.url, this.router.url)) this.awaitPage(event.id);
    });
    // A popup that is there in one piece has the focus in its first field once it is drawn.
    const opened = ({ modal, passive, element }: Layer) => {
      if (modal && !passive) afterNextRender({ read: () => this.awaitPopup(element) }, { injector: this.injector });
    };
    inject(Layers).watch({ opened, closed: () => {} });
    drawBy(() => this.zone.isStable || this.zone.run(() => this.app.tick()));
  }

  /** Keeps what is typed until the browser takes the step back that it is told to take. */
  awaitStepBack(): void {
    this.keep(NEVER, true);
  }

  private awaitPage(navigation: number): void {
    const isOnPage = (place: HTMLElement) => !place.closest('.lg-layer');
    // A window that comes up instead must not hear what was meant for the page, such as the question whether to leave.
    const covers = this.focus.pipe(filter((place) => !isOnPage(place)));
    // A page that stands there complete has no field to begin with.
    const stands = () => merge(this.focus.pipe(filter(isOnPage)), this.app.whenStable()).pipe(map(() => true));
    const opens = this.router.events.pipe(
      filter((event) => isEnd(event) && event.id === navigation),
      switchMap((end) => (end instanceof NavigationEnd ? stands() : of(false))),
    );
    this.keep(merge(opens, covers.pipe(map(() => false))), true);
  }

  private awaitPopup(popup: HTMLElement): void {
    const takesFocus = (place: Element | null) => popup.contains(place);
    const active = document.activeElement as HTMLElement;
    // A question has no field to come, and sees by itself which keys were meant for the page.
    if (!popup.isConnected || popup.matches('.urgent') || (takesFocus(active) && active.tabIndex >= 0)) return;
    const stands = this.app.whenStable().then(() => takesFocus(document.activeElement));
    this.keep(merge(this.focus.pipe(map(takesFocus)), stands));
  }

  private keep(taken: Observable<boolean>, follows = false): void {
    const fallsBehind = timer(longestOpening).pipe(map(() => false));
    // Within Angular's zone the timer itself would be work that the page still has to do.
    this.zone.runOutsideAngular(() => typeAhead(merge(taken, fallsBehind), follows));
  }
}

/** Whether two addresses differ in their filters at most. */
const isSamePage = (one: string, other: string) => one.split('?')[0] === other.split('?')[0];

/** Whether a page that was on its way has come, or never will. */
export const isEnd = (event: Event) =>
  event instanceof NavigationEnd || event instanceof NavigationCancel || event instanceof NavigationError;
