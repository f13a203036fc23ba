import { Type } from '../../../common/calls/schema';
import { type DashboardItem, mergeTiles, type TileChange } from '../../../common/dashboard';
import { DocumentType } from '../../../common/enums';
import { mayChangeShared } from '../../../common/rights';
import { businessAction, businessRead } from '../../http/calls';
import { notAllowed, refuse } from '../../http/refusal';
import { inClosedYear } from '../../records/define-record';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';

/** A business has one layout for all members and years. The server doesn't read what the tiles hold. */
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

const mostTiles = 200;

businessRead('dashboard/get', null, ({ db }) => readDashboard(db));
/** Takes the changes of one page into the stored tiles, and answers the tiles as they are then. */
businessAction(
  'dashboard/save',
  null,
  Type.Array(Type.Object({}), { maxItems: mostTiles }),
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
