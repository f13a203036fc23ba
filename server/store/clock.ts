/** What time it is: whoever on the server needs to know asks here, so that a test can set it. */
export const clock = {
  now: () => new Date(),
  /** In milliseconds, to reckon with. */
  time: (): number => clock.now().getTime(),
};
