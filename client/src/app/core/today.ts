import { DestroyRef, inject, Injectable, NgZone } from '@angular/core';
import { Subject } from 'rxjs';
import { DateHelper } from './date-helper';

/** The day on which the page is used. It may stay open for weeks. */
@Injectable({ providedIn: 'root' })
export class Today {
  date = DateHelper.today();
  /** Tells that the day has turned, with the one just past. */
  readonly turned = new Subject<Date>();

  constructor() {
    const zone = inject(NgZone);
    const look = () => {
      const past = this.date;
      if (!DateHelper.compare(past, new Date())) return;
      this.date = DateHelper.today();
      zone.run(() => this.turned.next(past));
    };
    zone.runOutsideAngular(() => {
      const clock = setInterval(look, 60_000);
      // After a night's sleep the first key or touch may come ahead of the clock, and it counts for the new day.
      const events = ['keydown', 'pointerdown'];
      for (const event of events) document.addEventListener(event, look, true);
      inject(DestroyRef).onDestroy(() => {
        clearInterval(clock);
        for (const event of events) document.removeEventListener(event, look, true);
      });
    });
  }
}
