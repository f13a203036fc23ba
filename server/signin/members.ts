import { BusinessUserStatus, type UserType } from '../../common/enums';
import type { Database } from '../store/database';

export interface Invitation {
  id: number;
  businessKey: string;
  userType: UserType;
}

/**
 * Open invitations to an address that the user has confirmed: anybody can write down any address. A business of which
 * the user is already a member invites nobody twice.
 */
export function invitationsOf(accounts: Database, userId: number): Invitation[] {
  return accounts.all(
    `SELECT invited.id, businessKey, userType FROM membership AS invited JOIN user
        ON (address = email AND emailConfirmed) OR (address = phone AND phoneConfirmed)
      WHERE user.id = ?1 AND status = ?2 AND userId IS NULL
        AND businessKey NOT IN (SELECT businessKey FROM membership WHERE userId = ?1)
      GROUP BY businessKey ORDER BY invited.id`,
    userId,
    BusinessUserStatus.Invited,
  );
}

/** With a membership go the invitations to the member's other addresses: they would be a way back in. */
export function endMembership(accounts: Database, id: number): void {
  accounts.transaction(() => {
    accounts.run(
      `DELETE FROM membership WHERE userId IS NULL AND EXISTS (
        SELECT 1 FROM membership AS ended JOIN user ON user.id = ended.userId
          WHERE ended.id = ? AND ended.businessKey = membership.businessKey AND membership.address IN (email, phone))`,
      id,
    );
    accounts.run('DELETE FROM membership WHERE id = ?', id);
  });
}
