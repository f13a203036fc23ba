import { SettingService } from '@core/api/setting.service';
import type { Business } from '@core/models/business';
import type { SessionService } from '@core/session.service';

const key = 'Repetitive-Description' as const;

/** The descriptions that a business writes again and again. All boxes of a session share them. */
export class RepetitiveDescriptionStore {
  readonly key = key;
  readonly list: string[] = [];
  /** Whether the list has come. Until then nothing is changed: the whole of it is written back, for everybody. */
  loaded = false;
  loading = false;

  constructor(
    private readonly settingService: SettingService,
    private readonly business: Business,
  ) {}

  /** The store of the session, made at its first use. */
  static of(session: SessionService, settingService: SettingService, business: Business): RepetitiveDescriptionStore {
    return (session.getCache()[key] ??= new RepetitiveDescriptionStore(settingService, business));
  }

  load(): void {
    if (this.loaded || this.loading) return;
    this.loading = true;
    this.settingService.getSettings(this.business, { keys: [key] }).subscribe({
      next: ([setting]) => {
        this.loading = false;
        if (!setting) return;
        this.list.push(...(JSON.parse(setting.value || '[]') as string[]));
        this.loaded = true;
      },
      error: () => (this.loading = false),
    });
  }

  add(text: string): void {
    if (!this.loaded || !text || this.list.includes(text)) return;
    this.list.push(text);
    this.save();
  }

  remove(text: string): void {
    if (!this.loaded) return;
    const place = this.list.indexOf(text);
    if (place >= 0) this.list.splice(place, 1);
    this.save();
  }

  private save(): void {
    const kept = { keys: [key], values: [JSON.stringify(this.list)] };
    this.settingService.setSettings(this.business, kept).subscribe({ error: () => {} });
  }
}
