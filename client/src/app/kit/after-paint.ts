/** Runs work when the next picture is on the screen: for work that whoever waits for that picture can do without. */
export function afterPaint(work: () => void): void {
  requestAnimationFrame(() => setTimeout(work));
}
