import { type Signal, untracked } from '@angular/core';
import type { GridRowComponent } from './grid-row.component';

/** When other rows come, those in sight show first: the rest keep what they show for one more frame. */
export class RestingRows {
  private resting: GridRowComponent[] = [];

  constructor(private readonly views: Signal<readonly GridRowComponent[]>) {}

  /** False when all rows are in sight. */
  restOutOfSight(): boolean {
    this.resting = untracked(this.views).filter(({ element }) => {
      const { top, bottom } = element.getBoundingClientRect();
      return bottom < 0 || top > innerHeight;
    });
    for (const view of this.resting) view.rest();
    return this.resting.length > 0;
  }

  /** False when none was resting. */
  wake(): boolean {
    const woken = this.resting.splice(0);
    for (const view of woken) view.wake();
    return woken.length > 0;
  }

  forget() {
    this.resting = [];
  }
}
