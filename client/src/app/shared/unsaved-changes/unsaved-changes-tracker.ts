import { translator } from '@common/localization/translator';
import type { MessageBoxService } from '@kit/layers/message-box.service';
import { BehaviorSubject, finalize, first, Observable, of } from 'rxjs';
import { createSnapShot } from './snapshot';
import { askToLeave } from './unsaved-changes.guard';

/** The header asks on every refresh of the screen; the answer is good for so long. */
const quickTime = 5000;

/**
 * The base of pages in which records are edited. A page hands over what it edits after loading, saving and starting
 * anew; whether that has changed since is asked by the header, before a new record, and before leaving.
 */
export class UnsavedChangesTracker {
  private readonly saving = new BehaviorSubject(false);
  private instances: unknown[] = [];
  private snapshots: string[] = [];
  private lastCall = performance.now();
  private lastValue = false;
  private readonly warn = (event: BeforeUnloadEvent) => {
    if (!this.hasChangedDiscardTime()) return undefined;
    event.returnValue = translator().translate('Leave-Are-You-Sure');
    return event.returnValue;
  };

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

  /** For a save that is about to be sent: who wants to leave meanwhile is not asked before its answer. */
  follow<T>(save: Observable<T>): Observable<T> {
    this.saving.next(true);
    return save.pipe(finalize(() => this.saving.next(false)));
  }

  /** Answers once no save is under way: only then it is known what is left unsaved. */
  settled(): Observable<unknown> {
    return this.saving.pipe(first((saving) => !saving));
  }

  /** The quick check: up to five seconds old. */
  hasChanged(): boolean {
    // This clock stands still during one refresh of the screen, which must get one answer however often it asks.
    const now = Number(document.timeline?.currentTime ?? performance.now());
    if (now - this.lastCall < quickTime) return this.lastValue;
    this.lastCall = now;
    return this.hasChangedDiscardTime();
  }

  hasChangedDiscardTime(): boolean {
    return (this.lastValue = this.instances.some((instance, place) => {
      return createSnapShot(instance) !== this.snapshots[place];
    }));
  }

  /** Yields once when a new record may be started; completes without a value when the user stays. */
  requestNew(messageBox: MessageBoxService): Observable<true> {
    if (!this.hasChangedDiscardTime()) return of(true);
    return new Observable((asked) => {
      messageBox.show({
        title: 'Warning',
        text: 'New-Are-You-Sure',
        type: 2,
        onYes: () => asked.next(true),
        onClose: () => asked.complete(),
      });
    });
  }

  /** For editors in popups, which no guard asks about. */
  requestLeave(messageBox: MessageBoxService): Observable<boolean> {
    return this.hasChangedDiscardTime() ? askToLeave(messageBox) : of(true);
  }

  /** From now on the browser asks before it closes or reloads a tab with changes. A popup leaves that to its page. */
  listenBeforeUnload(): void {
    window.onbeforeunload ??= this.warn;
  }

  clearBeforeUnload(): void {
    if (window.onbeforeunload === this.warn) window.onbeforeunload = null;
  }
}
