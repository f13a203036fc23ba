import type { DashboardItem, DashboardWidgetType, WidgetSettings } from '@common/dashboard';
import { newRandomId } from '@core/random-id';
import type { Observable } from 'rxjs';

/** The tiles as they were loaded, and what the server has yet to hear of them. */
export class DashboardLayout {
  readonly tiles: DashboardItem[];
  /** Since the tiles were last sent. */
  changed = false;
  private saving = 0;

  constructor(
    answer: unknown,
    private readonly send: (tiles: DashboardItem[]) => Observable<unknown>,
  ) {
    this.tiles = Array.isArray(answer) ? answer : [];
    // No change by itself: the ids go along with the next one.
    for (const { data } of this.tiles) if (data?.settings) data.settings.id ||= newRandomId();
  }

  get unsaved(): boolean {
    return this.changed || this.saving > 0;
  }

  addWidget(type: DashboardWidgetType, settings: object, rows: number, cols: number): DashboardItem {
    const tile = { rows, cols, data: { type, settings: { id: newRandomId(), ...structuredClone(settings) } } };
    this.tiles.push(tile);
    this.changed = true;
    return tile;
  }

  setSettings({ data }: DashboardItem, settings: WidgetSettings): void {
    data!.settings = { ...settings };
    this.changed = true;
  }

  remove(tile: DashboardItem): void {
    if (!this.tiles.includes(tile)) return;
    this.tiles.splice(this.tiles.indexOf(tile), 1);
    this.changed = true;
  }

  /** What changes while the save is under way, or what a failed one carried, goes with the next. */
  save(): void {
    if (!this.changed) return;
    this.changed = false;
    this.saving++;
    this.send(this.tiles)
      .subscribe({ error: () => (this.changed = true) })
      .add(() => this.saving--);
  }
}
