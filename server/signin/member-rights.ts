import { isWithin } from '../../common/discount-scope';
import { AccessLimitationType as Limit, type UserType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { givenRights } from '../../common/permission-catalogue';
import { chosenFor, type ChoosingLimit, isLimit } from '../../common/rights';
import type { Member } from '../http/calls';
import type { Database } from '../store/database';

type Giver = Pick<Member, 'owner' | 'userType' | 'permissions' | 'limitations'>;

export interface Granted {
  userType: UserType;
  permissions: Permission[];
  limitations: Member['limitations'];
}

/** The rights that a member would give another though neither of them has had them. */
export function findNewRights(giver: Giver, after: Granted, before: Granted | null): Permission[] {
  if (giver.owner) return [];
  const isNew = (right: Permission) => !giver.permissions.has(right) && !before?.permissions.includes(right);
  return after.permissions.filter((right) => !isLimit(right) && isNew(right));
}

/** The limits without which a member would open to another what neither of them has seen. */
export function findMissingLimits(giver: Giver, after: Granted, before: Granted | null): Permission[] {
  if (giver.owner) return [];
  // What somebody has seen so far without a limit, he or she sees on. A new right, or a limit less, would open more.
  const opensNothing = (was: Granted) =>
    after.permissions.every((right) => isLimit(right) || was.permissions.includes(right)) &&
    was.permissions.every((right) => !isLimit(right) || after.permissions.includes(right));
  const hadAll = before && opensNothing(before) ? before : null;
  return [...giver.permissions].filter(isLimit).filter((limit) => {
    if (hadAll && !hadAll.permissions.includes(limit)) return false;
    const codes = (of: Pick<Granted, 'limitations'> | null) =>
      of?.limitations.find(({ type }) => type === chosenFor[limit as ChoosingLimit])?.codes ?? [];
    const known = [...codes(giver), ...codes(before)];
    // Who is limited to a category sees those below it too.
    const isTree = limit === Permission.Contact_Category_Limit;
    const isKnown = (code: string) => known.some((one) => (isTree ? isWithin(code, one) : code === one));
    return !after.permissions.includes(limit) || !codes(after).every(isKnown);
  });
}

/** Whether a member gets more than before: what he or she could not have given to others. */
export function opensMore(after: Granted, before: Granted): boolean {
  const giver = { ...before, owner: false, permissions: new Set(before.permissions) };
  return (
    after.userType > before.userType ||
    findNewRights(giver, after, null).length > 0 ||
    findMissingLimits(giver, after, null).length > 0
  );
}

/** Takes from stored members the rights that miss what they need, as saving a member does. */
export function dropUnmetRights(accounts: Database): void {
  for (const { id, permissions } of accounts.all<{ id: number; permissions: string }>(
    `SELECT id, permissions FROM membership WHERE permissions <> '[]' AND NOT owner`,
  )) {
    const given = JSON.stringify(givenRights(JSON.parse(permissions) as Permission[]));
    if (given !== permissions) accounts.run('UPDATE membership SET permissions = ? WHERE id = ?', given, id);
  }
}

/** The limitations with other names in those of some types; one that turns into null is dropped. */
export const renamedLimits = (
  limitations: Member['limitations'],
  types: Limit[],
  rename: (code: string) => string | null,
): Member['limitations'] =>
  limitations.map(({ type, codes }) => ({
    type,
    codes: types.includes(type) ? codes.flatMap((code) => rename(code) ?? []) : codes,
  }));

/** Renames what the limits and defaults of all members name, and the salesmen that members are. */
export function renameInLimitations(
  accounts: Database,
  businessKey: string,
  types: Limit[],
  rename: (code: string) => string | null,
): void {
  const sql = 'SELECT id, limitations, salesmanCode FROM membership WHERE businessKey = ?';
  const members = accounts.all<{ id: number; limitations: string; salesmanCode: string }>(sql, businessKey);
  for (const { id, limitations, salesmanCode } of members) {
    const renamed = renamedLimits(JSON.parse(limitations) as Member['limitations'], types, rename);
    const isSalesman = salesmanCode && types.includes(Limit.DefaultSalesman);
    const salesman = isSalesman ? (rename(salesmanCode) ?? '') : salesmanCode;
    const update = 'UPDATE membership SET limitations = ?, salesmanCode = ? WHERE id = ?';
    accounts.run(update, JSON.stringify(renamed), salesman, id);
  }
}

/** Writes the limitations of one member as they stand in a request. */
export function writeLimitations(accounts: Database, businessKey: string, { userId, limitations }: Member): void {
  const sql = 'UPDATE membership SET limitations = ? WHERE businessKey = ? AND userId = ?';
  accounts.run(sql, JSON.stringify(limitations), businessKey, userId);
}
