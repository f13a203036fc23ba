import { Type } from '../../../common/calls/schema';
import { ActionType, DetailType, type MainAccountType } from '../../../common/enums';
import { fold } from '../../../common/fold';
import { Permission } from '../../../common/permission';
import { type YearContext, yearAction, yearRead, yearRemove } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { type Account, account, arrange, mergedAccounts, pathOf, readChart, seedAccounts } from '../../kinds/account';
import { namedIn, refuseClosedLines } from '../../ledger/document-lines';
import { accountFault, accountMergeFault, accountRemovalFault } from '../../ledger/rules';
import { keepBeforeAccountMerger } from '../../ledger/keep-entered';
import { moveAccountSums, sumOwnBalances } from '../../ledger/sums';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { renamePath } from '../../records/limits';
import { isUsed } from '../../records/references';
import { balanceGroups, resultGroups } from '../../stock/statements';
import { seedBook } from '../../store/business';
import type { Database } from '../../store/database';
import { Stage } from '../../store/stage';
import { renameInTiles } from '../dashboard/layout';

seedBook((db, { language }) => seedAccounts(db, language));

/** Finds an account or refuses the call. */
const find = (context: YearContext, id: number) => account.get(context, id);
const idOf = ({ params }: YearContext) => Number(params['id']);

/** The ids of an account and of all that it stands below. */
function pathTo(context: YearContext, id: number): number[] {
  const path: number[] = [];
  for (; id !== 0; id = find(context, id).parentId) path.push(id);
  return path;
}

/** Whether entries, records or settings name an account. */
const isInUse = (db: Database, id: number) => isUsed(db, 'account', id, 'account');

/** The stage at which a year closes the accounts of a main group; control accounts have come to zero before. */
function closingStage(group: MainAccountType): Stage {
  if (resultGroups.includes(group)) return Stage.ClosingTemporaryAccounts;
  return balanceGroups.includes(group) ? Stage.ClosingPermanentAccounts : Stage.Ordinary;
}

/**
 * An account takes all that it stands below to another main group. The system looks for its own accounts in theirs. What
 * a closed year or an opening balance holds stays in its statement, or goes back to the one with which it was closed.
 */
function refuseOtherGroup({ db, language }: YearContext, { id, mainAccountType }: Account, parent: Account): void {
  const group = parent.mainAccountType;
  if (group === mainAccountType) return;
  const moved = `WITH RECURSIVE moved (id) AS (
    SELECT ?1 UNION SELECT account.id FROM account JOIN moved ON parentId = moved.id)`;
  const isSystem = db.get(`${moved} SELECT 1 FROM account WHERE id IN moved AND accountType > 0`, id);
  refuse(!!isSystem && 'Account-Group-Is-Fixed');

  const stage = closingStage(group);
  if (stage === closingStage(mainAccountType)) return;
  const held = db.get<{ name: string }>(
    `${moved} SELECT account.name FROM account JOIN accountSum ON accountId = account.id JOIN financialYear ON number = year
     WHERE account.id IN moved AND debit + credit <> 0 GROUP BY accountId, year
     HAVING iif(closed, max(stage) <> ?2, min(stage) = ${Stage.Opening} AND ?2 <> ${Stage.ClosingPermanentAccounts})`,
    id,
    stage,
  );
  refuse(held && textOf(language, 'Account-Statement-Is-Fixed', held.name));
}

/** Nobody could tell two accounts of one name below the same parent apart. Those that are there already may stay. */
function refuseNamesake(db: Database, { id, name, parentId }: Account, old: Account | null): void {
  if (old?.name === name && old.parentId === parentId) return;
  const sql = 'SELECT 1 FROM account WHERE parentId = ? AND nameFolded = ? AND id <> ?';
  refuse(!!db.get(sql, parentId, fold(name), id) && 'Account-Exists');
}

/** Nor two that come to stand below one parent, because those above them are merged. */
function refuseNamesakesBelow({ db, language }: YearContext, merged: Account, main: Account): void {
  const twin = db.get<{ name: string }>(
    `SELECT moved.name FROM account AS moved JOIN account AS own ON own.nameFolded = moved.nameFolded
     WHERE moved.parentId = ?1 AND own.parentId = ?2 AND own.id <> ?1`,
    merged.id,
    main.id,
  );
  refuse(twin && textOf(language, 'Account-Merge-Namesakes', twin.name));
}

/** An account with the mark of its state. */
const marked = (context: YearContext, id: number) => ({
  ...find(context, id),
  stateMark: account.get(context, id).stateMark,
});

// Every screen that books has an account picker, whatever its member may do with accounts.
yearRead('account/list', null, ({ db }) => readChart(db));
yearRead('account/get/:id', null, (context) => marked(context, idOf(context)));
yearRead('account/history/:id', null, (context) => account.history(context, idOf(context)));

const accountBody = Type.Object({
  id: Type.Integer(),
  parentId: Type.Integer(),
  detailType: Type.Integer(),
  entryType: Type.Optional(Type.Integer()),
});

// Accounts are no part of a year: the chart may change while a closed one is open.
yearAction(
  'account/save',
  Permission.Accounts_Save,
  accountBody,
  (context, { id, ...body }) => {
    const { db } = context;
    const old = id > 0 ? account.unmerged(context, id) : null;
    refuse(accountFault(old, body, pathTo(context, body.parentId), !!old && isInUse(db, old.id)));
    if (old?.parentId) refuseOtherGroup(context, old, find(context, body.parentId));
    return db.transaction(() => {
      const saved = account.save(context, { id, ...body });
      refuseNamesake(db, saved, old);
      arrange(db);
      // Below another main group it may count in the records' own balances, or no longer.
      if (old && find(context, old.id).mainAccountType !== old.mainAccountType) sumOwnBalances(db);
      if (old) renameInTiles(db, 'accounts', renamePath(pathOf(old), pathOf(find(context, old.id))));
      return marked(context, saved.id);
    });
  },
  inClosedYear,
);

yearRemove(
  'account/delete/:id',
  Permission.Accounts_Delete,
  (context) => {
    const { db } = context;
    const { id, ...row } = find(context, idOf(context));
    refuse(accountRemovalFault(row));
    refuse(db.get('SELECT 1 FROM account WHERE parentId = ?', id) !== undefined && 'Account-Has-Children');
    refuse(isUsed(db, account.name, id) && 'Account-In-Use');
    account.remove(context, [id]);
  },
  inClosedYear,
);

yearAction(
  'account/merge',
  [Permission.Accounts_Save, Permission.Accounts_Delete],
  (context, { mainId, accountId }) => {
    const [main, merged] = [find(context, mainId), find(context, accountId)];
    refuse(accountMergeFault(merged, main, pathTo(context, mainId), isInUse(context.db, accountId)));
    refuseOtherGroup(context, merged, main);
    refuseNamesakesBelow(context, merged, main);
    refuseClosedLines(context, namedIn(context.db, 'accountId', [merged.id]));
    context.db.transaction(() => {
      if (merged.detailType === DetailType.Contact) keepBeforeAccountMerger(context.db, merged.id, main.id);
      moveAccountSums(context.db, merged, main);
      mergedAccounts.moveTo(context, [accountId], mainId);
      renameInTiles(context.db, 'accounts', renamePath(pathOf(merged), pathOf(main)));
      context.db.run('DELETE FROM account WHERE id = ?', accountId);
      arrange(context.db);
      context.log(ActionType.AccountMerge, mainId, textOf(context.language, 'Merged-x-Into-y', merged.name, main.name));
    });
  },
  inClosedYear,
);
