import { Type } from '../../../common/calls/schema';
import { ActionType, MainAccountType } from '../../../common/enums';
import { round } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { businessAction, businessRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { readChart } from '../../kinds/account';
import { contact } from '../../kinds/contact';
import { inClosedYear } from '../../records/define-record';
import { fieldFault, textOf } from '../../records/faults';
import { link, number, type ReadScope } from '../../records/fields';
import { keptWhole } from '../../records/kept-whole';
import { readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { sharesChanged } from '../../records/year-events';
import { logged } from '../../store/action-log';
import { nextId } from '../../store/book';
import { readYears } from '../../store/business';

/** The owners of the business and what part of it is theirs. */
export const shareHolder = new RecordKind('shareHolder', {
  rights: { view: null, save: Permission.ShareHolders_Save, delete: Permission.ShareHolders_Save },
  notFound: 'Contact-Not-Found',
  fields: {
    contact: link(contact, { required: true, label: 'Share-Holder' }),
    sharePercent: number(1, { range: [0.01, 100], label: 'Percent' }),
  },
});

// When share holders are merged, their shares become one.
addReference({
  targets: ['contact'],
  table: 'shareHolder',
  column: 'contactId',
  move: (db, from, to) => {
    const held = db.all<{ id: number; sharePercent: number }>(
      'SELECT id, sharePercent FROM shareHolder WHERE contactId IN (SELECT value FROM json_each(?)) ORDER BY id',
      JSON.stringify([to, ...from]),
    );
    if (held.length === 0) return;
    const [first, ...others] = held;
    others.forEach(({ id }) => db.run('DELETE FROM shareHolder WHERE id = ?', id));
    const total = round(
      held.reduce((sum, { sharePercent }) => sum + sharePercent, 0),
      2,
    );
    db.run('UPDATE shareHolder SET contactId = ?, sharePercent = ? WHERE id = ?', to, total, first.id);
    db.run('UPDATE contact SET isShareHolder = 1 WHERE id = ?', to);
  },
});

const keptShares = keptWhole(
  ({ db }: ReadScope) => {
    const shares = db.all('SELECT contactId, sharePercent FROM shareHolder ORDER BY id');
    return shares.length > 0 ? shares : null;
  },
  () => logged.shareHolders,
);

/** The list is bare, so each of its rows bears the mark of them all. */
businessRead('shareHolder/list', null, (context) => {
  const stateMark = keptShares.mark(context);
  return shareHolder.all(context, null, [{ selector: 'id' }]).map((row) => ({ ...row, stateMark }));
});

businessAction(
  'shareHolder/save',
  Permission.ShareHolders_Save,
  Type.Array(Type.Record(Type.String(), Type.Unknown()), { maxItems: 10_000 }),
  (context, body) =>
    keptShares.save(context, body.at(0)?.['stateMark'], () => {
      const { db } = context;
      // They are replaced as a whole, so whoever sees a part of them would take the shares of the others.
      const { count } = db.get<{ count: number }>('SELECT count(*) AS count FROM shareHolder')!;
      refuse(shareHolder.all(context).length < count && 'Record-Partly-Closed');
      const rows = readFields(shareHolder.fields, body, context, null, true);
      rows.forEach((row) => (row.sharePercent = round(row.sharePercent, 2)));
      const total = rows.reduce((sum, { sharePercent }) => sum + Math.round(sharePercent * 100), 0);
      if (total !== 100_00) throw fieldFault(context.language, 'Validation-Custom', 'Percent');
      // Two that were merged since the page was opened are the same one, too.
      const ids = rows.map(({ contact }) => contact!.id);
      const twice = rows.find(({ contact }, place) => ids.indexOf(contact!.id) < place);
      refuse(twice && textOf(context.language, 'Share-Holder-Twice', twice.contact!.displayName));

      const former = db.all<{ contactId: number }>('SELECT contactId FROM shareHolder');
      db.run('DELETE FROM shareHolder');
      rows.forEach((row) => shareHolder.write(db, { id: nextId(db), ...row }));
      db.run('UPDATE contact SET isShareHolder = 1 WHERE id IN (SELECT contactId FROM shareHolder)');
      context.log(ActionType.ShareholdersSave, logged.shareHolders, '');
      const [year] = readYears(db, context.business.key);
      sharesChanged.tell({ ...context, year });
      // Who leaves keeps the mark as long as a part of the equity is booked on him or her: only who bears it is offered there.
      const equity = readChart(db).filter(({ mainAccountType }) => mainAccountType === MainAccountType.Equity);
      db.run(
        `UPDATE contact SET isShareHolder = 0
         WHERE id IN (SELECT value FROM json_each(?)) AND id NOT IN (SELECT contactId FROM shareHolder)
           AND id NOT IN (SELECT detailId FROM recordBalance
             WHERE year = ? AND balance <> 0 AND accountId IN (SELECT value FROM json_each(?)))`,
        JSON.stringify(former.map(({ contactId }) => contactId)),
        year.number,
        JSON.stringify(equity.map(({ id }) => id)),
      );
    }),
  inClosedYear,
);
