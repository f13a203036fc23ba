/** When somebody came back to this window. He may have changed anything in another one. */
let returnedAt = 0;
window.addEventListener('focus', () => (returnedAt = Date.now()));

/** Whether prices that were read at a time are still good to sell at: a colleague may change them, too. */
export const isFresh = (readAt: number) => readAt >= returnedAt && Date.now() - readAt < 60_000;
