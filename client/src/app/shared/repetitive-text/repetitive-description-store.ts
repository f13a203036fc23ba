/*
 * Keeps one list of texts in memory for a session and passes every change of it to the setting
 * service. Boxes get the shared instance from `of`, call `load`, and then read `list` and the two
 * flags. Changes are handed over as functions, not as finished lists, and the list that comes back
 * replaces the one in memory.
 */
import { SettingService } from '@core/api/setting.service';
import type { Business } from '@core/models/business';
import type { SessionService } from '@core/session.service';

/** The descriptions that a business writes again and again. All boxes of a session share them. */
export class RepetitiveDescriptionStore {
  list: string[] = [];
  loading = false;
  loaded = false;

  constructor(
    private readonly settingService: SettingService,
    private readonly business: Business,
  ) {}

  /** The store of the session, made at its first use. */
  static of(session: SessionService, settingService: SettingService, business: Business): RepetitiveDescriptionStore {
    // The arguments count only at the first call for a session's cache; later calls get the store
    // that is already there.
    return (session.getCache()['descriptions'] ??= new RepetitiveDescriptionStore(settingService, business));
  }

  load(): void {
    if (this.loaded || this.loading) return;
    this.loading = true;
    this.settingService.getDescriptions(this.business).subscribe({
      next: (list) => {
        this.loading = false;
        this.list = list;
        this.loaded = true;
      },
      // `loaded` stays false, so the next `load` tries again.
      error: () => (this.loading = false),
    });
  }

  add(text: string): void {
    if (text) this.change((list) => (list.includes(text) ? list : [...list, text]));
  }

  remove(text: string): void {
    this.change((list) => list.filter((one) => one !== text));
  }

  private change(change: (list: string[]) => string[]): void {
    this.settingService.changeDescriptions(this.business, change).subscribe((list) => (this.list = list));
  }
}
