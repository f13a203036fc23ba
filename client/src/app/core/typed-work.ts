/** What is edited on the screen: a page's, and that of popups over it. */
export interface TypedWork {
  /** It is saved by itself when the page is left; only a closing tab is too quick for that. */
  readonly savesItself?: boolean;
  hasChangedDiscardTime(): boolean;
}

const edited = new Set<TypedWork>();

/** From now on whoever leaves the page is asked about it. The answer ends that. */
export function watchWork(work: TypedWork): () => void {
  edited.add(work);
  window.onbeforeunload ??= (event) => {
    if (hasUnsavedWork(true)) event.preventDefault();
  };
  return () => edited.delete(work);
}

export function hasUnsavedWork(tabCloses = false): boolean {
  takeTyped();
  return [...edited].some((work) => (tabCloses || !work.savesItself) && work.hasChangedDiscardTime());
}

/** What stands in the box that has the focus belongs to the record, also before the box is left. */
export function takeTyped(): void {
  document.querySelector(':focus:read-write')?.dispatchEvent(new Event('change'));
}
