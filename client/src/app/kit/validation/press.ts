let press: Promise<void> | null = null;

document.addEventListener(
  'mousedown',
  () => {
    const released = new Promise<void>((resolve) => {
      const after = () => setTimeout(resolve); // The click comes right behind the end of the press.
      for (const end of ['mouseup', 'dragend']) document.addEventListener(end, after, { capture: true, once: true });
    });
    press = released;
    void released.then(() => (press = null));
  },
  true,
);

/**
 * The end of a press that is under way. What would move the page waits for it: a button that goes from under the
 * pointer is not clicked.
 */
export const endOfPress = () => press;
