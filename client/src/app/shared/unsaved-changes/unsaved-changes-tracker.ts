import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { followSave } from '@core/saving';
import { watchWork } from '@core/typed-work';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { fromEvent, merge, Observable, of } from 'rxjs';
import { createSnapShot } from './snapshot';
import { askToLeave } from './unsaved-changes.guard';

/** The header asks on every refresh of the screen; the answer is good for so long. */
const quickTime = 5000;

/**
 * Knows what is edited on a page or in a popup. That hands over what it edits after loading, saving and starting anew;
 * whether it has changed since is asked by the header, before a new record, and before leaving.
 */
export class UnsavedChangesTracker {
  protected readonly messageBox = inject(MessageBoxService);
  private instances: unknown[] = [];
  private snapshots: string[] = [];
  private lastCall = performance.now();
  private lastValue = false;
  private nextLook?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(watchWork(this));
    // Who leaves a field, or saves while typing, sees at once whether it is saved. `takeTyped` sends events that don't bubble.
    merge(fromEvent(document, 'focusout'), fromEvent(document, 'change', { capture: true }))
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.lastCall = -quickTime));
  }

  resetSnapshot(...instances: unknown[]): void {
    this.instances = instances;
    this.snapshots = instances.map(createSnapShot);
    this.lastCall = -quickTime;
  }

  /** One of several things that are saved each by itself has been saved. */
  renewSnapshot(instance: unknown): void {
    this.snapshots[this.instances.indexOf(instance)] = createSnapShot(instance);
    this.lastCall = -quickTime;
  }

  differs(instance: unknown): boolean {
    return this.snapshots[this.instances.indexOf(instance)] !== createSnapShot(instance);
  }

  /** Every save of edited work is sent through here. */
  follow<T>(save: Observable<T>): Observable<T> {
    return followSave(save);
  }

  /** The quick check: up to five seconds old. */
  hasChanged(): boolean {
    // This clock stands still during one refresh of the screen, which must get one answer however often it asks.
    const now = Number(document.timeline?.currentTime ?? performance.now());
    if (now - this.lastCall < quickTime) {
      // What a scan or a picture has changed shows too, though nobody touches anything.
      if (now > this.lastCall) this.nextLook ??= setTimeout(() => (this.nextLook = undefined), quickTime);
      return this.lastValue;
    }
    this.lastCall = now;
    return this.hasChangedDiscardTime();
  }

  hasChangedDiscardTime(): boolean {
    return (this.lastValue = this.instances.some((instance, place) => {
      return createSnapShot(instance) !== this.snapshots[place];
    }));
  }

  /** Yields once when a new record may be started; completes without a value when the user stays. */
  requestNew(): Observable<true> {
    if (!this.hasChangedDiscardTime()) return of(true);
    return new Observable((asked) => {
      this.messageBox.show({
        title: 'Warning',
        text: 'New-Are-You-Sure',
        type: 2,
        onYes: () => asked.next(true),
        onClose: () => asked.complete(),
      });
    });
  }

  /** For popups, which are left without their page: closes at once, or when the user gives up what is typed there. */
  requestLeave(close: () => void): void {
    if (!this.hasChangedDiscardTime()) return close();
    askToLeave(this.messageBox).subscribe((leave) => leave && close());
  }
}
