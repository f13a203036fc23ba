import { BusinessUserStatus, type UserType } from '../../common/enums';
import type { Database } from '../store/database';

export interface Invitation {
  id: number;
  businessKey: string;
  userType: UserType;
}

/**
 * Open invitations to an address that the user has confirmed: anybody can write down any address. A business of which
 * the user is already a member invites nobody twice. Of several by one business, to both addresses, the last one counts.
 */
export function invitationsOf(accounts: Database, userId: number): Invitation[] {
  return accounts.all(
    `SELECT max(invited.id) AS id, businessKey, userType FROM membership AS invited JOIN user
        ON address IN (confirmedEmail, confirmedPhone)
      WHERE user.id = ?1 AND status = ?2 AND userId IS NULL
        AND businessKey NOT IN (SELECT businessKey FROM membership WHERE userId = ?1)
      GROUP BY businessKey ORDER BY invited.id`,
    userId,
    BusinessUserStatus.Invited,
  );
}

/** Refuses all that `invitationsOf` shows as one. */
export function refuseInvitation(accounts: Database, businessKey: string, userId: number): void {
  accounts.run(
    `UPDATE membership SET status = ? WHERE businessKey = ? AND userId IS NULL
      AND address IN (SELECT confirmedEmail FROM user WHERE id = ?3 UNION SELECT confirmedPhone FROM user WHERE id = ?3)`,
    BusinessUserStatus.Rejected,
    businessKey,
    userId,
  );
}

/** Takes back the business's invitations to those addresses of a member: they would be a way back in. */
function dropInvitations(accounts: Database, businessKey: string, userId: number, addresses: string): void {
  accounts.run(
    `DELETE FROM membership WHERE businessKey = ? AND userId IS NULL AND EXISTS
      (SELECT 1 FROM user WHERE id = ? AND address IN (${addresses}))`,
    businessKey,
    userId,
  );
}

/** Whether the address is a member's, under whichever one the business knows him or her. */
export function isMember(accounts: Database, businessKey: string, address: string): boolean {
  const sql = `SELECT 1 FROM membership JOIN user ON user.id = userId
    WHERE businessKey = ? AND ? IN (confirmedEmail, confirmedPhone)`;
  return accounts.get(sql, businessKey, address) !== undefined;
}

/**
 * Makes the user a member. The other invitations go now, for later they may be to an address that was changed. One that
 * isn't confirmed may be somebody else's, and so the invitation.
 */
export function acceptInvitation(accounts: Database, { id, businessKey }: Invitation, userId: number): void {
  accounts.transaction(() => {
    const sql = 'UPDATE membership SET status = ?, userId = ? WHERE id = ?';
    accounts.run(sql, BusinessUserStatus.Accepted, userId, id);
    dropInvitations(accounts, businessKey, userId, 'confirmedEmail, confirmedPhone');
  });
}

/**
 * Lets businesses know a member, or all members, by an address that is still his or hers. One that was `givenUp` may be a
 * successor's by now, who can be invited by it.
 */
export function renewAddresses(accounts: Database, userId: number | null = null, givenUp: string | null = null): void {
  // Nor may whoever has stolen its phone join by what was open there: the business can invite the user anew.
  const close = 'UPDATE membership SET status = ? WHERE address = ? AND userId IS NULL AND status = ?';
  if (givenUp) accounts.run(close, BusinessUserStatus.Rejected, givenUp, BusinessUserStatus.Invited);
  // A member may have been invited by a second address, which is confirmed only now.
  accounts.run(
    `DELETE FROM membership WHERE userId IS NULL AND EXISTS (SELECT 1 FROM membership AS own JOIN user ON user.id = own.userId
      WHERE own.businessKey = membership.businessKey AND own.userId = coalesce(?, own.userId)
        AND membership.address IN (confirmedEmail, confirmedPhone))`,
    userId,
  );
  const renewed = accounts.all<{ id: number; address: string }>(
    `SELECT membership.id, iif(address LIKE '%@%', coalesce(confirmedEmail, confirmedPhone),
        coalesce(confirmedPhone, confirmedEmail)) AS address
      FROM membership JOIN user ON user.id = userId
      WHERE userId = coalesce(?, userId) AND coalesce(confirmedEmail, confirmedPhone) IS NOT NULL
        AND address NOT IN (ifnull(email, ''), ifnull(phone, ''), ifnull(confirmedEmail, ''), ifnull(confirmedPhone, ''))`,
    userId,
  );
  for (const { id, address } of renewed)
    accounts.run('UPDATE OR IGNORE membership SET address = ? WHERE id = ?', address, id);
}

export function endMembership(accounts: Database, id: number): void {
  accounts.transaction(() => {
    const sql = 'DELETE FROM membership WHERE id = ? RETURNING businessKey, userId';
    const { businessKey, userId } = accounts.get<{ businessKey: string; userId: number | null }>(sql, id)!;
    if (userId) dropInvitations(accounts, businessKey, userId, 'email, phone, confirmedEmail, confirmedPhone');
  });
}
