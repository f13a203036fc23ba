/*
 * Reads the share holders and divides a number of whole units among them by percent, one entry for
 * each holder in the order of their ids.
 */
import { spread } from '../../../common/money';
import { refuse } from '../../http/refusal';
import type { Database } from '../../store/database';
import '../masterdata/share-holder';

export const shareHolders = (db: Database) =>
  db.all<{ contactId: number; sharePercent: number }>('SELECT contactId, sharePercent FROM shareHolder ORDER BY id');

/** Whole units divided among the share holders by their percent, with nothing left over. */
export function sharesOf(db: Database, units: number): { contactId: number; units: number }[] {
  // A gap of zero needs no holders, so it isn't refused while none are defined.
  if (units === 0) return [];
  const holders = shareHolders(db);
  refuse(holders.length === 0 && 'No-Share-Holder-Defined');
  const shares = spread(
    units,
    holders.map(({ sharePercent }) => sharePercent),
  );
  return holders.map(({ contactId }, place) => ({ contactId, units: shares[place] }));
}
