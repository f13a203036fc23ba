import { DestroyRef, inject, Injectable, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject } from 'rxjs';
import { DateHelper } from './date-helper';

/** The day on which the page is used. It may stay open for weeks. */
@Injectable({ providedIn: 'root' })
export class Today {
  date = DateHelper.today();
  /** Tells that the day has turned, with the one just past. */
  readonly turned = new Subject<Date>();

  /** Lets a date that is the present day stay that over midnight, as long as `owner` lives and nobody chooses another one. */
  follow<N extends string>(owner: { [name in N]?: Date | null }, name: N, life = inject(DestroyRef)): void {
    this.turned.pipe(takeUntilDestroyed(life)).subscribe((past) => {
      const date = owner[name];
      if (date && !DateHelper.compare(date, past)) owner[name] = this.date;
    });
  }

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
