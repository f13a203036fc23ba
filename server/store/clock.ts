/** The server's clock: whoever needs to know the time asks here, so that a test can set it. */
export const clock = {
  now: () => new Date(),
  /** The time in milliseconds, to reckon with. */
  time: (): number => clock.now().getTime(),
};
