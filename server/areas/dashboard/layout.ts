import { randomUUID } from 'node:crypto';
import { Type } from '../../../common/calls/schema';
import { type DashboardItem, mergeTiles, type TileChange } from '../../../common/dashboard';
import { AccessLimitationType, DocumentType } from '../../../common/enums';
import { mayChangeShared } from '../../../common/rights';
import { businessAction, businessRead } from '../../http/calls';
import { notAllowed, refuse } from '../../http/refusal';
import { inClosedYear } from '../../records/define-record';
import { namesChanged } from '../../records/limits';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';

/** A business has one layout for all members and years. The server only reads which records the tiles name. */
bookTables('CREATE TABLE IF NOT EXISTS dashboard (id INTEGER PRIMARY KEY CHECK (id = 1), tiles TEXT NOT NULL) STRICT');

export function writeDashboard(db: Database, tiles: Partial<DashboardItem>[]): void {
  db.run('INSERT OR REPLACE INTO dashboard VALUES (1, ?)', JSON.stringify(tiles));
}

/** The tiles of older layouts have no ids: until the next save, their places stand for these. */
function readDashboard(db: Database): DashboardItem[] {
  const tiles = JSON.parse(db.get<{ tiles: string }>('SELECT tiles FROM dashboard')?.tiles ?? '[]') as DashboardItem[];
  return tiles.map((tile, place) => {
    const settings = { ...tile.data?.settings, id: tile.data?.settings?.id || `tile${place}` };
    return { ...tile, data: { ...tile.data!, settings } };
  });
}

/**
 * Gives the tiles of a copied business ids of their own. Devices remember under them what somebody has chosen, such as a
 * tile's period, and would change it in both businesses at once.
 */
export function renewTileIds(db: Database): void {
  const tiles = readDashboard(db);
  for (const { data } of tiles) data!.settings!.id = randomUUID();
  writeDashboard(db, tiles);
}

type Named = 'accounts' | 'banks' | 'cashes' | 'pettyCashes';

/** Tiles name accounts by their paths and others by their codes, and go on to show them when these change. */
export function renameInTiles(db: Database, list: Named, rename: (name: string) => string | null): void {
  const tiles = readDashboard(db);
  const before = JSON.stringify(tiles);
  for (const { data } of tiles) {
    const names = data?.settings?.[list];
    if (Array.isArray(names)) data!.settings![list] = [...new Set(names.flatMap((name: string) => rename(name) ?? []))];
  }
  if (JSON.stringify(tiles) !== before) writeDashboard(db, tiles);
}

const holders: Partial<Record<AccessLimitationType, Named>> = {
  [AccessLimitationType.Bank]: 'banks',
  [AccessLimitationType.Cash]: 'cashes',
  [AccessLimitationType.PettyCash]: 'pettyCashes',
};
namesChanged.push((db, type, rename) => holders[type] && renameInTiles(db, holders[type], rename));

const mostTiles = 200;

businessRead('dashboard/get', null, ({ db }) => readDashboard(db));
/** Takes the changes of one page into the stored tiles, and answers the tiles as they are then. */
businessAction(
  'dashboard/save',
  null,
  Type.Array(Type.Object({ textsSent: Type.Optional(Type.Array(Type.String())) }), { maxItems: mostTiles }),
  ({ db, member }, changes) => {
    if (!mayChangeShared(member)) throw notAllowed();
    const tiles = mergeTiles(readDashboard(db), changes as TileChange[]);
    refuse(tiles.length > mostTiles && 'Invalid-Data');
    writeDashboard(db, tiles);
    return readDashboard(db);
  },
  inClosedYear,
);

/** Tells the guide for new businesses which first records there are. */
businessRead('dashboard/wizardData', null, ({ db }) => {
  const any = (rows: string) => !!db.get(`SELECT 1 FROM ${rows} LIMIT 1`);
  return {
    contact: any('contact'),
    shareHolder: any('shareHolder'),
    product: any('product'),
    bank: any('bank') || any('cash'),
    openingBalance: any(
      `document JOIN journalLine ON documentId = document.id AND document.type = ${DocumentType.Opening}`,
    ),
  };
});
