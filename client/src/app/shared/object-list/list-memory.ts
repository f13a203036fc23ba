import { DestroyRef, inject, Injectable } from '@angular/core';
import { GuardsCheckEnd, Router } from '@angular/router';
import { WayBack } from '@core/way-back';
import type { GridPlace } from '@kit/grid/grid.component';
import type { ListPlace } from '@kit/list/list.component';

/** The state in which a list was left. */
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
  private readonly left = new Map<string, unknown>();
  private readonly open = new Map<string, () => unknown>();

  constructor() {
    inject(Router).events.subscribe((event) => {
      // At this event the page is about to go, and its rows are still on the screen.
      if (event instanceof GuardsCheckEnd && event.shouldActivate) {
        for (const [key, look] of this.open) this.left.set(key, look());
      }
    });
  }

  recall<T = ListState>(name: string): T | undefined {
    const key = this.keyOf(name);
    const state = this.left.get(key);
    this.left.delete(key);
    return state as T | undefined;
  }

  /** Remembers a list of the page, by a name, when that is left. Answers a function that ends this. */
  follow(name: string, look: () => unknown): () => void {
    const key = this.keyOf(name);
    this.open.set(key, look);
    return () => void this.open.delete(key);
  }

  private keyOf(name: string): string {
    return `${this.wayBack.visit} ${name}`;
  }
}

/** The choice above a page's list, such as a tab of its own, as it was left; it is remembered from now on. */
export function chosenBefore<T>(look: () => T): T | undefined {
  const memory = inject(ListMemory);
  inject(DestroyRef).onDestroy(memory.follow('choice', look));
  return memory.recall<T>('choice');
}
