import { type Signal, untracked } from '@angular/core';
import type { GridRowComponent } from './grid-row.component';

/** Keeps rows out of sight as they are for one more frame when other rows come, so that those in sight show first. */
export class RestingRows {
  private resting: GridRowComponent[] = [];

  constructor(private readonly views: Signal<readonly GridRowComponent[]>) {}

  /** Lets the rows out of sight rest; false when all rows are in sight. */
  restOutOfSight(): boolean {
    this.resting = untracked(this.views).filter(({ element }) => {
      const { top, bottom } = element.getBoundingClientRect();
      return bottom < 0 || top > innerHeight;
    });
    for (const view of this.resting) view.rest();
    return this.resting.length > 0;
  }

  /** Wakes the resting rows; false when there were none. */
  wake(): boolean {
    const woken = this.resting.splice(0);
    for (const view of woken) view.wake();
    return woken.length > 0;
  }

  forget() {
    this.resting = [];
  }
}
