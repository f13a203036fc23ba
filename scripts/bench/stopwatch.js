// Runs inside the measured page, from its very beginning.

/**
 * Milliseconds until the picture is on the screen in which the first match of the selector holds the text. They are
 * counted from the next key or click, or from the given time.
 */
window.untilShown = (selector, text = '', from = 'event') =>
  new Promise((done, fail) => {
    setTimeout(() => fail(new Error(`Not shown: ${selector} ${text}`)), 60_000);
    const look = (start) => {
      const found = document.querySelector(selector);
      if (!found?.getClientRects().length || !found.textContent.includes(text)) {
        beforePaint(() => look(start));
        return;
      }
      // Such a task is the first when the frame has been painted.
      const stop = () => done(performance.now() - start);
      scheduler.postTask(stop, { priority: 'user-blocking' });
    };
    if (from !== 'event') return beforePaint(() => look(from));
    const begin = ({ timeStamp }) => {
      removeEventListener('keydown', begin, true);
      removeEventListener('pointerdown', begin, true);
      beforePaint(() => look(timeStamp));
    };
    addEventListener('keydown', begin, true);
    addEventListener('pointerdown', begin, true);
  });

/** Looks at what the next frame will paint. Sizes are told last: behind the page's own work in that frame. */
const beforePaint = (look) =>
  requestAnimationFrame(() =>
    new ResizeObserver((_, observer) => {
      observer.disconnect();
      look();
    }).observe(document.documentElement),
  );
