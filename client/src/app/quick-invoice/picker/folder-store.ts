import { inject, Injectable } from '@angular/core';
import type { SavedFolder } from '@common/product-folders';
import type { SettingKey } from '@common/setting-keys';
import { SettingService } from '@core/api/setting.service';
import { isUnanswered } from '@core/http-request';
import type { Business } from '@core/models/business';
import { watchWork } from '@core/typed-work';
import {
  catchError,
  concatAll,
  defer,
  EMPTY,
  finalize,
  map,
  type Observable,
  of,
  retry,
  Subject,
  tap,
  throwError,
  timer,
} from 'rxjs';
import type { FolderData } from './quick-access-folder';

/** The milliseconds after which a tree whose save had no answer is sent again. */
const storeAgainAfter = 10_000;

/**
 * Reads and saves the trees of product folders. One that is still on its way while the line is bad outlives its page: who
 * comes back goes on with it.
 */
@Injectable({ providedIn: 'root' })
export class FolderStore {
  private readonly settingService = inject(SettingService);
  /** The trees that are not stored yet, by business and key. */
  private readonly unsaved = new Map<string, SavedFolder>();
  /**
   * The stored trees as this page knows them, in the form in which they are stored. By these the server tells what a save
   * changes, and leaves what others have changed since.
   */
  private readonly known = new Map<string, string>();
  private readonly saves = new Subject<Observable<unknown>>();

  constructor() {
    // The trees are saved one after the other, so that the latest is the one that stays.
    this.saves.pipe(concatAll()).subscribe();
  }

  read(business: Business, key: SettingKey): Observable<FolderData> {
    const place = placeOf(business, key);
    return defer(() => {
      const own = this.unsaved.get(place);
      if (own) return of(own);
      const read = this.settingService.getSettings(business, { keys: [key] }).asObservable();
      return read.pipe(
        map(([{ value }]): FolderData => {
          this.known.set(place, value);
          return JSON.parse(value || '{}');
        }),
      );
    });
  }

  save(business: Business, key: SettingKey, tree: SavedFolder): void {
    this.unsaved.set(placeOf(business, key), tree);
    this.saves.next(defer(() => this.store(business, key, tree)));
  }

  private store(business: Business, key: SettingKey, tree: SavedFolder): Observable<unknown> {
    const place = placeOf(business, key);
    const value = JSON.stringify(tree);
    const kept = { keys: [key], values: [value], treesBefore: [this.known.get(place) ?? ''] };
    // Without an answer it goes again by itself, for nothing on the page could be pressed. A closing tab asks meanwhile.
    let forget = () => {};
    const again = (failure: unknown) => {
      if (!isUnanswered(failure)) return throwError(() => failure);
      forget();
      forget = watchWork({ savesItself: true, hasChangedDiscardTime: () => true });
      return timer(storeAgainAfter);
    };
    const request = this.settingService.setSettings(business, kept).pipe(
      retry({ delay: again }),
      finalize(() => forget()),
    );
    return request.asObservable().pipe(
      tap(() => this.known.set(place, value)),
      // After a failure the next change sends the whole tree again.
      catchError(() => EMPTY),
      finalize(() => this.unsaved.get(place) === tree && this.unsaved.delete(place)),
    );
  }
}

const placeOf = ({ key: business }: Business, key: SettingKey) => `${business} ${key}`;
