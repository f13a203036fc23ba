import {
  type DashboardItem,
  type DashboardWidgetType,
  mergeTiles,
  textOf,
  type TileChange,
  tileId,
  type WidgetSettings,
} from '@common/dashboard';
import { newRandomId } from '@core/random-id';
import { watchWork } from '@core/typed-work';
import { notifyWarning } from '@kit/layers/notify';
import { firstValueFrom, type Observable, Subject, type Subscription } from 'rxjs';
import { newFields } from '../frame/new-fields';

/** The milliseconds between two saves. */
export const saveEvery = 10_000;

type Send = (changes: TileChange[]) => Observable<unknown>;

/** The tiles on this page, and as the server last told them: what differs is yet to be saved. */
export class DashboardLayout {
  readonly tiles: DashboardItem[] = [];
  /** Whether something has changed since the tiles were last sent. */
  changed = false;
  /** Whether the tiles' places have changed. The grid also fits them by itself, which nobody needs saved. */
  private arranged = false;
  private known: DashboardItem[] = [];
  /** The texts of the notes as the server told them last, by the tile's id. */
  private texts = new Map<string | undefined, string>();
  /** The tiles as they were sent first and last since the latest answer: the server may have taken them or not. */
  private readonly unanswered: DashboardItem[][] = [];
  private saving = false;
  /** Whether a save was asked for while another one was under way: it follows that one. */
  private saveFollows = false;
  private readonly saved = new Subject<void>();
  private reading: Subscription | null = null;

  constructor(
    answer: unknown,
    public send: Send,
  ) {
    this.take(answer);
  }

  get unsaved(): boolean {
    return this.changed || this.saving;
  }

  /** Reads what other pages have saved. While this one saves, the answer to that tells of it. */
  read(answer: Observable<unknown>): void {
    this.reading?.unsubscribe();
    if (!this.unsaved) this.reading = answer.subscribe((told) => this.take(told));
  }

  /** Takes over what other pages have saved. This page's own changes stay, as do the places of its tiles. */
  take(answer: unknown): void {
    const told = Array.isArray(answer) ? (answer as DashboardItem[]) : [];
    const merged = mergeTiles(told, this.changes());
    this.known = structuredClone(told);
    for (const tile of merged) {
      const own = this.tiles.find((one) => tileId(one) === tileId(tile));
      if (!own) {
        if (this.texts.has(tileId(tile))) notifyWarning('Note-Written-Meanwhile');
        this.tiles.push(tile);
      } else if (Object.keys(newFields(tile.data!.settings!, own.data!.settings!)).length > 0) own.data = tile.data;
    }
    const ids = new Set(merged.map(tileId));
    for (const tile of this.tiles.filter((one) => !ids.has(tileId(one)))) {
      if ((this.texts.get(tileId(tile)) ?? textOf(tile)) === textOf(tile)) this.drop(tile);
      else this.bringBack(tile);
    }
    this.texts = new Map(told.map((tile) => [tileId(tile), textOf(tile)]));
  }

  /** Somebody has removed a note in which others go on writing: it is a new one from now on. */
  private bringBack(tile: DashboardItem): void {
    tile.data!.settings = { ...tile.data!.settings!, id: newRandomId() };
    this.arrange();
  }

  addWidget(type: DashboardWidgetType, settings: object, rows: number, cols: number): DashboardItem {
    const tile = { rows, cols, data: { type, settings: { id: newRandomId(), ...structuredClone(settings) } } };
    this.tiles.push(tile);
    this.arrange();
    return tile;
  }

  /** Takes over what somebody has changed in a tile's settings, who saw them as `shown`: others' changes may be newer. */
  setSettings(tile: DashboardItem, settings: WidgetSettings, shown: WidgetSettings = tile.data!.settings!): void {
    const own = { ...newFields(settings, shown), id: tileId(tile) };
    const change = { textBefore: textOf({ data: { settings: { ...shown } } }), data: { settings: own } };
    if (tile.data!.settings === shown) tile.data!.settings = settings as typeof own;
    else tile.data = mergeTiles([tile], [change])[0].data;
    this.changed = true;
  }

  /** Removes a tile, unless others have written there what the user has not seen in `shown`. */
  remove(tile: DashboardItem, shown: WidgetSettings = { ...tile.data?.settings }): void {
    if (!this.tiles.includes(tile)) return;
    if (textOf({ data: { settings: { ...shown } } }) !== textOf(tile)) return notifyWarning('Note-Written-Meanwhile');
    this.drop(tile);
    this.arrange();
  }

  /** Notes that tiles have found new places. */
  arrange(): void {
    this.changed = this.arranged = true;
  }

  /**
   * Saves the changes. Those that are made meanwhile, or that a failed save carried, go with the next. That waits for the
   * answer: until then nobody can tell what others have written from what is new here.
   */
  save(): void {
    this.saveFollows = this.changed && this.saving;
    if (!this.changed || this.saving) return;
    this.reading?.unsubscribe();
    const { arranged } = this;
    const changes = this.changes();
    const sent = structuredClone(this.tiles);
    this.unanswered.splice(1, 1, sent);
    this.changed = this.arranged = false;
    this.saving = true;
    this.send(changes)
      .subscribe({
        next: (answer) => {
          this.unanswered.length = 0;
          this.known = sent; // The answer holds these changes, so only later ones are still to be added.
          this.take(answer);
        },
        error: () => {
          this.changed = true;
          this.arranged ||= arranged;
        },
      })
      .add(() => {
        this.saving = false;
        if (this.saveFollows) this.save();
        else this.saved.next();
      });
  }

  /** Saves the changes, and answers when no save is under way any more. */
  async saveNow(): Promise<void> {
    this.save();
    if (this.saving) await firstValueFrom(this.saved);
  }

  private drop(tile: DashboardItem): void {
    this.tiles.splice(this.tiles.indexOf(tile), 1);
  }

  private textsSent(tile: DashboardItem): string[] {
    return this.unanswered.flatMap((tiles) => tiles.filter((one) => tileId(one) === tileId(tile)).map(textOf));
  }

  private changes(): TileChange[] {
    const ids = new Set(this.tiles.map(tileId));
    const removed = this.known.filter((tile) => !ids.has(tileId(tile)));
    return [
      ...removed.map((tile): TileChange => ({
        removed: true,
        textBefore: textOf(tile),
        textsSent: this.textsSent(tile),
        data: { settings: { id: tileId(tile) } },
      })),
      ...this.tiles.flatMap((tile): TileChange | [] => {
        const before = this.known.find((one) => tileId(one) === tileId(tile));
        if (!before) return tile;
        const { data, ...place } = tile;
        const moved = this.arranged ? newFields(place, before) : {};
        const known = before.data!.settings!;
        const settings = newFields(data!.settings!, known);
        const differs = Object.keys(moved).length + Object.keys(settings).length > 0;
        const text = 'text' in settings ? { textBefore: textOf(before), textsSent: this.textsSent(tile) } : {};
        return differs ? { ...moved, ...text, data: { settings: { ...settings, id: tileId(tile) } } } : [];
      }),
    ];
  }
}

/** The layout that was left last, its owner, and what ends its saving by itself. */
let left: { owner: string; layout: DashboardLayout; end: () => void } | null = null;

/**
 * Saves a layout whose page goes, until the server has it or the page is opened again. Meanwhile a closing tab asks, for
 * nobody else holds what was typed. `owner` tells the business and who is signed in: the next user has no part in it.
 */
export function leaveLayout(owner: () => string, layout: DashboardLayout): void {
  layout.save();
  if (!layout.unsaved) return;
  const own = owner();
  const waits = () => layout.unsaved && owner() === own;
  const saveNow = async () => waits() && layout.saveNow();
  const unwatch = watchWork({ savesItself: true, hasChangedDiscardTime: waits, saveNow });
  const end = () => {
    clearInterval(trying);
    unwatch();
  };
  const trying = setInterval(() => (layout.unsaved ? void saveNow() : end()), saveEvery);
  left = { owner: own, layout, end };
}

/** Gives the layout that the server has answered, with what could not be saved when its page was left. */
export function openLayout(owner: string, answer: unknown, send: Send): DashboardLayout {
  const before = left?.owner === owner ? left : null;
  before?.end();
  if (!before?.layout.unsaved) return new DashboardLayout(answer, send);
  const { layout } = before;
  layout.send = send;
  layout.take(answer);
  return layout;
}
