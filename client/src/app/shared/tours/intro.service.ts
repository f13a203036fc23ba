import type { DestroyRef } from '@angular/core';
import { translator } from '@common/localization/translator';
import { untilThere } from '@core/later-parts';
import type { Business } from '@core/models/business';
import type { SessionService } from '@core/session.service';
import type { UiHelperService } from '@core/ui-helper.service';
import { afterPaint } from '@kit/after-paint';
import { Subject } from 'rxjs';

const topics = [
  'contact',
  'service',
  'product',
  'bank',
  'cash',
  'petty-cash',
  'shareholder',
  'opening-balance',
  'close-wizard',
] as const;
type Topic = (typeof topics)[number];

/** A message key, or a key and its arguments, which are keys or texts themselves. */
type TourText = string | [key: string, ...args: string[]];

export interface TourStep {
  /** The element's selector, or a function that finds it when the step is shown. */
  element: string | (() => Element | null | undefined);
  title: TourText;
  intro: TourText;
  /** Whether the text stands before the element, in the direction of reading, rather than where there is room. */
  beside?: boolean;
  /** Brings the element to the screen. */
  before?: () => void;
}

export interface Tour {
  id: Topic;
  steps: TourStep[];
  /** Shows again what was there before the steps brought their elements. */
  after?: () => void;
}

/**
 * The name under which the device keeps that a tour is due: each is shown once for each business that was created here.
 */
const markOf = (topic: Topic, { key }: Pick<Business, 'key'>) => `show-intro-${topic}-${key.slice(0, 5)}`;

const translate = (text: TourText) => {
  const [key, ...args] = [text].flat();
  return translator().translate(key, ...args.map((arg) => translator().translate(arg)));
};

/** Explains a new business's first pages, one element after the other. Whoever shows a tour makes a service of his own. */
export class IntroService {
  /** Tells that the last step was confirmed. */
  readonly onComplete = new Subject<void>();
  /** Tells that the user has ended the tour before. */
  readonly onSkip = new Subject<void>();
  /** Tells that the tour has ended, either way, or was left out. */
  readonly onExit = new Subject<void>();
  private readonly business: Business;

  constructor(
    sessionService: SessionService,
    private readonly uiHelperService: UiHelperService,
    /** The screen that is explained: its tour ends with it. */
    private readonly screen: Pick<DestroyRef, 'destroyed' | 'onDestroy'>,
  ) {
    this.business = sessionService.getCurrentBusinessUser().value!.business;
  }

  /** Marks all tours of a business as due. */
  static init(business: Pick<Business, 'key'>): void {
    for (const topic of topics) localStorage.setItem(markOf(topic, business), '1');
  }

  isFirstTime(topic: Topic): boolean {
    return localStorage.getItem(markOf(topic, this.business)) === '1';
  }

  /**
   * Shows a tour that is due, and never again. On phones, and for whoever has begun to work before it is there, it counts
   * as shown.
   */
  start(tour: Tour): void {
    if (!this.isFirstTime(tour.id)) return;
    localStorage.removeItem(markOf(tour.id, this.business));
    if (this.uiHelperService.isMobileVersion()) return;
    const work = new AbortController();
    for (const type of ['keydown', 'pointerdown']) {
      addEventListener(type, () => work.abort(), { capture: true, signal: work.signal });
    }
    setTimeout(() => void this.show(tour, work.signal), 500);
  }

  private async show({ steps, after }: Tour, work: AbortSignal): Promise<void> {
    const [{ driver }] = await untilThere(() => Promise.all([import('driver.js'), import('./tour-look')]));
    if (this.screen.destroyed) return;
    if (work.aborted) return this.onExit.next();
    const place = document.activeElement as HTMLElement | null;
    const side = this.uiHelperService.isRtl() ? 'right' : 'left';
    const tour = driver({
      animate: false,
      popoverClass: 'lg-tour',
      overlayClickBehavior: 'none',
      allowPageInteraction: false,
      disableActiveInteraction: true,
      waitForElement: 1000,
      skipMissingElement: true,
      showButtons: ['next', 'previous', 'close'],
      nextBtnText: translate('Next'),
      prevBtnText: translate('Previous'),
      doneBtnText: translate('Done'),
      closeBtnLabel: translate('Close'),
      steps: steps.map(({ element, title, intro, beside }, place) => ({
        element: element as string | (() => Element),
        popover: {
          title: translate(title),
          description: translate(intro),
          ...(beside && { side }),
          // The button says "Next": the next step's element isn't drawn yet, so this step would pass for the last.
          ...(steps[place + 1]?.before && { doneBtnText: translate('Next') }),
        },
      })),
      onNextClick: () => go(1),
      onPrevClick: () => go(-1),
      onDestroyed: (_element, _step, { reason }) => {
        removeEventListener('keydown', keepKeys, true);
        after?.();
        // The focus returns to its place, for the button that ended the tour is about to go.
        afterPaint(() => place?.focus());
        (reason === 'done' ? this.onComplete : this.onSkip).next();
        this.onExit.next();
      },
    });
    /** What a step needs, such as another tab, is drawn first. */
    const go = (by: 1 | -1) => {
      steps[tour.getActiveIndex()! + by]?.before?.();
      afterPaint(() => (by === 1 ? tour.moveNext() : tour.movePrevious()));
    };
    /**
     * No key works on the page beneath: F8 would save it, and Escape, which ends the tour as it is let go, would close the
     * popup that is explained. Tab goes round the tour's buttons and the explained element, where the tour hears no key: so
     * each goes to its button.
     */
    const keepKeys = (event: KeyboardEvent) => {
      if (event.key === 'Tab') return;
      event.stopImmediatePropagation();
      const popover = document.querySelector('.driver-popover');
      if (popover?.contains(document.activeElement)) return;
      popover?.querySelector<HTMLElement>('.driver-popover-next-btn')?.focus();
    };
    addEventListener('keydown', keepKeys, true);
    steps[0].before?.();
    tour.drive();
    this.screen.onDestroy(() => tour.isActive() && tour.destroy());
  }
}
