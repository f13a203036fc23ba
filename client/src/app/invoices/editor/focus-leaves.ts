import { filter, fromEvent, type Observable } from 'rxjs';

/** Tells when the focus goes elsewhere from a place, but not into the popup that was opened there. */
export function focusLeaves(place: Element, isPopupOpen: () => boolean): Observable<FocusEvent> {
  return fromEvent<FocusEvent>(document, 'focusin').pipe(
    filter(({ target }) => !isPopupOpen() && !place.contains(target as Element)),
  );
}
