import { BehaviorSubject } from 'rxjs';

/** The work that is edited on the screen, on a page or in a popup over it. */
export interface TypedWork {
  /** Whether the work is saved by itself when the page is left. That takes an open tab and its user. */
  readonly savesItself?: boolean;
  /** Saves at once what would save itself a little later. Answers when that has been tried. */
  saveNow?(): Promise<unknown>;
  /** Whether the stored work still lacks something. */
  isUnfinished?(): boolean;
  hasChangedDiscardTime(): boolean;
  /** Forgets what the work has told of its changes, for something has been changed without a key or a click. */
  lookAgain?(): void;
}

/** The number of saves that wait for their answers. */
export const savesRunning = new BehaviorSubject(0);

const edited = new Set<TypedWork>();

/** Asks whoever leaves the page about the work from now on. The answer ends that. */
export function watchWork(work: TypedWork): () => void {
  edited.add(work);
  window.onbeforeunload ??= (event) => {
    if (hasUnsavedWork(true)) event.preventDefault();
  };
  return () => edited.delete(work);
}

/** Lets the screen show at once whether an answer, such as the rows of a sheet, has changed the work. */
export const lookAgain = () => edited.forEach((work) => work.lookAgain?.());

/** Whether something is unsaved; where the tab closes or the session ends, also what would save itself later. */
export function hasUnsavedWork(ends = false): boolean {
  takeTyped();
  return [...edited].some(
    (work) => (ends || !work.savesItself) && (work.isUnfinished?.() || work.hasChangedDiscardTime()),
  );
}

/** Saves what saves itself, before the session ends. What is unsaved afterwards could not be saved. */
export function saveNow(): Promise<unknown> {
  takeTyped();
  return Promise.allSettled([...edited].map((work) => work.saveNow?.()));
}

/** Hands on what stands in the box that has the focus: it belongs to the record also before the box is left. */
export function takeTyped(): void {
  document.querySelector(':focus:read-write')?.dispatchEvent(new Event('change'));
}
