import { ɵDEFER_BLOCK_DEPENDENCY_INTERCEPTOR as interceptor, type Provider } from '@angular/core';
import { fetchPart } from '@kit/fetch-part';
import { clearLongWarnings } from '@kit/layers/notify';
import { isMissingPart, tellMissingPart } from './missing-part';

const [firstPause, longestPause] = [500, 30_000];
/** The milliseconds without a key after which nobody is typing any more. */
const typingPause = 3000;

/**
 * Fetches a part of the program, such as a popup, until it is there: over a broken line it comes when that is back. The user
 * is told meanwhile. Who has gone on typing ends that first, for a popup would take the focus and the rest of the words.
 */
export async function untilThere<T>(fetch: () => Promise<T>): Promise<T> {
  let told: Promise<void> | null = null;
  for (let pause = firstPause; ; pause = Math.min(pause * 2, longestPause)) {
    try {
      const part = await fetch();
      if (told) await nobodyTypes();
      void told?.then(clearLongWarnings);
      return part;
    } catch (error) {
      if (!isMissingPart(error)) throw error;
      told ??= tellMissingPart('Opens-When-Connected');
      await nextChance(pause);
    }
  }
}

/** Waits for a while, but no longer than until the line is back or somebody presses something: the same button again, say. */
function nextChance(pause: number): Promise<void> {
  return new Promise((done) => {
    const over = new AbortController();
    const timer = setTimeout(() => over.abort(), pause);
    for (const event of ['online', 'click']) {
      addEventListener(event, () => over.abort(), { capture: true, signal: over.signal });
    }
    over.signal.addEventListener('abort', () => {
      clearTimeout(timer);
      done();
    });
  });
}

/** Waits while somebody is typing into a box. */
function nobodyTypes(): Promise<void> {
  return new Promise((done) => {
    const over = new AbortController();
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      clearTimeout(timer);
      timer = setTimeout(() => (over.abort(), done()), document.querySelector(':focus:read-write') ? typingPause : 0);
    };
    addEventListener('keydown', wait, { capture: true, signal: over.signal });
    wait();
  });
}

/** Fetches anew the pictures on the page that a broken line has lost, for browsers ask for each only once. */
function fetchLostPictures(): void {
  const lost = [...document.images].filter(({ complete, naturalWidth }) => complete && !naturalWidth);
  for (const picture of lost) picture.src = String(picture.getAttribute('src'));
}

type Fetch = () => unknown[];

/** Angular fetches what a `@defer` block needs once, and keeps the block shut for good if that fails. This goes on trying. */
const keepFetching =
  (fetch: Fetch): Fetch =>
  () => {
    const first = fetch();
    const all = Promise.all(first).catch(() => untilThere(() => Promise.all(fetch())));
    return first.map((_, place) => all.then((parts) => parts[place]));
  };

/**
 * Makes pictures, charts and all `@defer` blocks come later where they don't come at once. Angular lets only developers'
 * builds look into the fetching of such a block; `scripts/join.mjs` writes the same into the others, where it takes the
 * function from the window.
 */
export function provideLaterParts(): Provider {
  Object.assign(window, { keepFetching });
  addEventListener('online', fetchLostPictures);
  const intercept = (fetch: Fetch | null) => fetch && keepFetching(fetch);
  return [
    { provide: interceptor, useValue: { intercept } },
    { provide: fetchPart, useValue: untilThere },
  ];
}
