import { DestroyRef, ElementRef, inject } from '@angular/core';
import { SessionService, type ClosableWindow } from './session.service';

/**
 * Whether a command by key is meant for an element: it is on the screen, and no popup covers it. F8 in a popup saves
 * what the popup edits, not the page beneath.
 */
export function isReachable(element: Element): boolean {
  return element.getClientRects().length > 0 && !element.closest('[inert]');
}

/**
 * Lets F10 and the phone's back button close a component while it can be reached. It is called in the component's
 * constructor, and ends with the component.
 */
export function closableWindow(close: () => void, mayRemain: () => boolean): void {
  const sessionService = inject(SessionService);
  const element: Element = inject(ElementRef).nativeElement;
  const window: ClosableWindow = {
    close() {
      const reachable = isReachable(element);
      if (reachable) close();
      return reachable;
    },
    mayRemain,
  };
  sessionService.registerWindow(window);
  inject(DestroyRef).onDestroy(() => sessionService.unRegisterWindow(window));
}
