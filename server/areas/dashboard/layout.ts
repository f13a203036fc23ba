import type { DashboardItem } from '../../../common/dashboard';
import { DocumentType } from '../../../common/enums';
import { businessAction, businessRead } from '../../http/calls';
import { Type } from '../../http/schema';
import { inClosedYear } from '../../records/define-record';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';

/** One layout for all members and years. What its tiles hold is the client's matter. */
bookTables('CREATE TABLE IF NOT EXISTS dashboard (id INTEGER PRIMARY KEY CHECK (id = 1), tiles TEXT NOT NULL) STRICT');

export function writeDashboard(db: Database, tiles: Partial<DashboardItem>[]): void {
  db.run('INSERT OR REPLACE INTO dashboard VALUES (1, ?)', JSON.stringify(tiles));
}

businessRead('dashboard/get', null, ({ db }) =>
  JSON.parse(db.get<{ tiles: string }>('SELECT tiles FROM dashboard')?.tiles ?? '[]'),
);
businessAction(
  'dashboard/save',
  null,
  Type.Array(Type.Object({}), { maxItems: 200 }),
  ({ db }, tiles) => writeDashboard(db, tiles),
  inClosedYear,
);

/** Which of its first records a business has. */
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
