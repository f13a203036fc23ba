import { type LocationChangeListener, PathLocationStrategy } from '@angular/common';
import { Injectable } from '@angular/core';

/** The browser's history as the router meets it: steps that lead to no other page are taken out before. */
@Injectable({ providedIn: 'root' })
export class HistorySteps extends PathLocationStrategy {
  /** Takes a step that the browser has made, if it is not for the router. */
  take = (): boolean => false;

  override onPopState(listener: LocationChangeListener): void {
    super.onPopState((event) => this.take() || listener(event));
  }
}
