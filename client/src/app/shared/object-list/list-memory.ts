import { inject, Injectable } from '@angular/core';
import { GuardsCheckEnd, Router } from '@angular/router';
import { WayBack } from '@core/way-back';
import type { GridPlace } from '@kit/grid/grid.component';
import type { ListPlace } from '@kit/list/list.component';

/** How a list was left. */
export interface ListState {
  tab?: number;
  search: string;
  grid?: GridPlace;
  list?: ListPlace;
}

/** Lets a list stand as it was left when the user comes back to it from a record. Opened from the menu it starts anew. */
@Injectable({ providedIn: 'root' })
export class ListMemory {
  private readonly wayBack = inject(WayBack);
  private readonly left = new Map<string, ListState>();
  private readonly open = new Map<string, () => ListState>();

  constructor() {
    inject(Router).events.subscribe((event) => {
      // The page is about to go, and its rows are still on the screen.
      if (event instanceof GuardsCheckEnd && event.shouldActivate) {
        for (const [key, look] of this.open) this.left.set(key, look());
      }
    });
  }

  recall(key: string): ListState | undefined {
    const state = this.wayBack.returned ? this.left.get(key) : undefined;
    this.left.delete(key);
    return state;
  }

  /** Remembers a list when its page is left. Answers a function that ends it. */
  follow(key: string, look: () => ListState): () => void {
    this.open.set(key, look);
    return () => void this.open.delete(key);
  }
}
