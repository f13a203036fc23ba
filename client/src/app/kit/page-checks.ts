import {
  type EnvironmentProviders,
  EventEmitter,
  makeEnvironmentProviders,
  NgZone,
  provideZoneChangeDetection,
} from '@angular/core';
import { afterPaint } from './after-paint';

/**
 * Checks the page once before each frame. A timer may come first, so work that needs the page drawn takes
 * `afterNextRender`.
 */
export function providePageChecks(): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideZoneChangeDetection(),
    { provide: NgZone, useFactory: () => new PageZone({ shouldCoalesceRunChangeDetection: true }) },
  ]);
}

/**
 * Lets the next picture go out before the page is checked, however large the page is: for a control that has drawn by
 * itself what the user waits for. All else follows a frame later.
 */
export function paintFirst(zone: NgZone): void {
  if (!(zone instanceof PageZone)) return;
  const checks = zone.onMicrotaskEmpty;
  // A key that is held down must not keep the page from ever being checked.
  if (checks.state !== 'free') return;
  checks.state = 'held';
  zone.runOutsideAngular(() => afterPaint(() => zone.run(() => (checks.state = 'owed'))));
}

/** The events that tell the framework to check the page. */
class Checks extends EventEmitter<null> {
  state: 'free' | 'held' | 'owed' = 'free';

  override emit() {
    if (this.state === 'held') return;
    this.state = 'free';
    super.emit(null);
  }
}

class PageZone extends NgZone {
  override readonly onMicrotaskEmpty = new Checks();
}
