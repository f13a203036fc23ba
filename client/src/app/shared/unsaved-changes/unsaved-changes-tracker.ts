import { DestroyRef, inject, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { HttpRequest, isUnanswered } from '@core/http-request';
import { followSave, forgetSteps } from '@core/saving';
import { watchWork } from '@core/typed-work';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors } from '@kit/layers/notify';
import { fromEvent, merge, Observable, of, tap } from 'rxjs';
import { createSnapShot } from './snapshot';
import { askToLeave } from './unsaved-changes.guard';

/** The milliseconds for which an answer is good: the header asks on every refresh of the screen. */
const quickTime = 5000;

/**
 * Knows what is edited on a page or in a popup, which hands over its work after loading, saving and starting anew. The
 * header asks whether that has changed since, and so do the questions before a new record and before leaving.
 */
export class UnsavedChangesTracker {
  protected readonly messageBox = inject(MessageBoxService);
  /** Whether the stored work still lacks something, such as the receipt of a sale: whoever leaves it is asked too. */
  isUnfinished = () => false;
  /** What is asked before a new record while the stored work lacks something. */
  unfinishedText: () => MessageKey = () => 'New-Are-You-Sure';
  private instances: unknown[] = [];
  private snapshots: string[] = [];
  private lastCall = performance.now();
  private lastValue = false;
  private nextLook?: ReturnType<typeof setTimeout>;
  private readonly zone = inject(NgZone);

  constructor() {
    inject(DestroyRef).onDestroy(watchWork(this));
    // The answer is forgotten when a field is left or changed, or something was clicked or swept away, so that the header
    // shows at once whether it is saved. `takeTyped` sends events that don't bubble.
    const done = ['focusout', 'click', 'touchend'].map((name) => fromEvent(document, name));
    merge(...done, fromEvent(document, 'change', { capture: true }))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.lookAgain());
  }

  resetSnapshot(...instances: unknown[]): void {
    this.instances = instances;
    this.snapshots = instances.map(createSnapShot);
    this.lookAgain();
  }

  /** Sets a default that comes late. It is no change of the user's, and must not hide one either. */
  preset(change: () => void): void {
    const changed = this.hasChangedDiscardTime();
    change();
    if (!changed) this.resetSnapshot(...this.instances);
  }

  lookAgain(): void {
    this.lastCall = -quickTime;
  }

  /** Counts the work as changed until its next save, for the page's address doesn't bring it back. */
  countAsChanged(): void {
    // Of several things that are saved each by itself, only what differs is in doubt.
    const isInDoubt = (instance: unknown) => this.instances.length === 1 || this.differs(instance);
    this.snapshots = this.instances.map((one, place) => (isInDoubt(one) ? '' : this.snapshots[place]));
    this.lookAgain();
  }

  /** Takes over one of several things that are saved each by itself, after its save. */
  renewSnapshot(instance: unknown): void {
    this.snapshots[this.instances.indexOf(instance)] = createSnapShot(instance);
    this.lookAgain();
  }

  /** Counts a day that has become another one by itself as unchanged, also beside what is typed. */
  moveDay(past: Date, day: Date): void {
    const [from, to] = [past, day].map((date) => JSON.stringify(date));
    this.snapshots = this.snapshots.map((snapshot) => snapshot.replaceAll(from, to));
    this.lookAgain();
  }

  differs(instance: unknown): boolean {
    return this.snapshots[this.instances.indexOf(instance)] !== createSnapShot(instance);
  }

  /**
   * Follows a save; every save of edited work goes through here. Without an answer nobody knows what is stored, so the
   * work counts as changed even when it is put back as it was; a lost reading leaves it alone.
   */
  follow<T>(save: Observable<T>): Observable<T> {
    const isReading = save instanceof HttpRequest && !save.changes;
    const lost = (failure: unknown) => !isReading && isUnanswered(failure) && this.countAsChanged();
    return followSave(save).pipe(tap({ error: lost }));
  }

  /** Whether anything has changed. The answer is quick, and up to five seconds old. */
  hasChanged(): boolean {
    // This clock stands still during one refresh of the screen, which must get one answer however often it asks.
    const now = Number(document.timeline?.currentTime ?? performance.now());
    if (now - this.lastCall < quickTime) {
      // The screen is refreshed after a while: what a scan or a picture has changed shows too, though nobody touches
      // anything.
      if (now > this.lastCall) this.nextLook ??= this.refreshLater();
      return this.lastValue;
    }
    this.lastCall = now;
    return this.hasChangedDiscardTime();
  }

  /** Whoever waits for the page to settle, as the keyboard does, need not wait for this. */
  private refreshLater() {
    const refresh = () => this.zone.run(() => (this.nextLook = undefined));
    return this.zone.runOutsideAngular(() => setTimeout(refresh, quickTime));
  }

  hasChangedDiscardTime(): boolean {
    return (this.lastValue = this.instances.some((instance, place) => {
      return createSnapShot(instance) !== this.snapshots[place];
    }));
  }

  /**
   * Yields once when a new record may be started; completes without a value when the user stays. What is asked for
   * meanwhile is meant for the new record: it waits for the answer, and goes when the user stays.
   */
  requestNew(): Observable<true> {
    const hasChanged = this.hasChangedDiscardTime();
    if (!this.isUnfinished() && !hasChanged) return of(true);
    const question = new Observable<true>((asked) => {
      let leaves = false;
      this.messageBox.show({
        title: 'Warning',
        text: hasChanged ? 'New-Are-You-Sure' : this.unfinishedText(),
        type: 2,
        onYes: () => {
          leaves = true;
          clearErrors(); // They speak of the work that is given up.
          asked.next(true);
        },
        onClose: () => {
          if (!leaves) forgetSteps();
          asked.complete();
        },
      });
    });
    return this.follow(question);
  }

  /** Leaves a popup, which goes without its page: closes at once, or when the user gives up what is typed there. */
  requestLeave(close: () => void): void {
    if (!this.hasChangedDiscardTime()) return close();
    askToLeave(this.messageBox).subscribe((leave) => leave && close());
  }
}
