import { BackupType } from '../../../common/enums';
import { businessAction, ownerAction, ownerRead, type OwnerContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { taxCollectSetting } from '../../kinds/settings';
import { textOf } from '../../records/faults';
import { leadLimits } from '../../records/limits';
import { checkPassword } from '../../signin/users';
import { keepTokens, leaveTokens } from '../../store/business';
import type { Backup } from '../../store/businesses';
import { fileFault } from '../../store/database';
import { renewTileIds } from '../dashboard/layout';
import { outliveRestore } from '../public/payment-orders';
import { keepGateway, leaveGateway } from '../settings/pay-ping';
import { stopNotices } from '../sms/automatic';
import { keepDeclared } from '../tax-office/serials';
import { askIfMade } from './made-already';

// What the owner does with a business as a whole. Where it cannot be undone, the password is asked again.

const anyTime = { inClosedYear: true };

/** What is left to do once whole files are in their place. */
const done = () => {};

function findBackup({ businesses, businessKey }: OwnerContext, key: string, type: BackupType): Backup {
  const found = businesses.backups(businessKey).find((entry) => entry.key === key && entry.type === type);
  if (!found) throw notFound('Backup-Not-Found');
  return found;
}

businessAction(
  'business/backup',
  'owner',
  null,
  async ({ businesses, business }) => {
    await businesses.backUp(business.key, BackupType.Manual);
    return done;
  },
  anyTime,
);

ownerRead('business/backupList', 'owner', ({ businesses, businessKey }) => businesses.backups(businessKey));

ownerAction('business/deleteBackup', 'owner', (context, { backupKey, type }) =>
  context.businesses.deleteBackup(context.businessKey, findBackup(context, backupKey, type)),
);

ownerAction('business/restore', 'owner', async (context, { password, backupKey, type }) => {
  await checkPassword(context, password);
  const { accounts, businesses, businessKey, language, user } = context;
  const title = textOf(language, 'Restore-Backup');
  const found = findBackup(context, backupKey, type);
  const restored = businesses.restore(businessKey, found, user, title, (former) => {
    const parts = [
      outliveRestore(context, businessKey)(former),
      leadLimits(accounts, businessKey, former),
      keepGateway(businessKey, former),
      keepDeclared(former),
      keepTokens(former),
    ];
    return (book) => parts.forEach((handOn) => handOn(book));
  });
  await restored.catch((error: unknown) => {
    // The business's own file is only put aside, so it is the backup that can't be read.
    refuse(fileFault(error) === 'damaged' && 'Backup-Is-Damaged');
    throw error;
  });
  return done;
});

ownerAction('business/delete', 'owner', async (context, { password }) => {
  await checkPassword(context, password);
  await context.businesses.delete(context.businessKey);
  return done;
});

businessAction(
  'business/makeCopy',
  'owner',
  async (context, { name, password, copyUsers }) => {
    await checkPassword(context, password);
    askIfMade(context, name);
    const { accounts, businesses, business, user } = context;
    await businesses.copy(business.key, name, user.id, (copy, db) => {
      stopNotices({ db, business });
      leaveGateway({ db, business });
      leaveTokens(db);
      // The tax office would get the original's serial numbers from both.
      taxCollectSetting.set({ db, business }, { memoryId: '' });
      renewTileIds(db);
      if (!copyUsers) return;
      // The owner comes along too, under the address that is known here: the present one may be another member's.
      accounts.run('DELETE FROM membership WHERE businessKey = ?', copy);
      accounts.run(
        `INSERT INTO membership (businessKey, userId, address, status, owner, userType, permissions, limitations,
            salesmanCode, loginTime, isDisabled)
          SELECT ?, userId, address, status, owner, userType, permissions, limitations, salesmanCode, loginTime, isDisabled
            FROM membership WHERE businessKey = ? AND userId IS NOT NULL ORDER BY id`,
        copy,
        business.key,
      );
    });
    return done;
  },
  { ...anyTime, adds: true },
);
