// Runs inside the measured page, from its very beginning.

/**
 * Milliseconds until the picture is on the screen in which the first match of the selector holds the text. They are
 * counted from the next key or click, from the latest request ("request"), or from the given time.
 */
window.untilShown = (selector, text = '', from = 'event') =>
  new Promise((done, fail) => {
    setTimeout(() => fail(new Error(`Not shown: ${selector} ${text}`)), 60_000);
    const look = (start) => {
      const found = document.querySelector(selector);
      if (!found?.getClientRects().length || !found.textContent.includes(text)) {
        requestAnimationFrame(() => look(start));
        return;
      }
      // Such a message is handled when the frame has been painted.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => done(performance.now() - (from === 'request' ? latestRequest() : start));
      port2.postMessage(null);
    };
    if (from !== 'event') return requestAnimationFrame(() => look(from));
    const begin = ({ timeStamp }) => {
      removeEventListener('keydown', begin, true);
      removeEventListener('pointerdown', begin, true);
      requestAnimationFrame(() => look(timeStamp));
    };
    addEventListener('keydown', begin, true);
    addEventListener('pointerdown', begin, true);
  });

const latestRequest = () => performance.getEntriesByType('resource').at(-1).startTime;
