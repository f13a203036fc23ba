import type { AccessLimitationType } from '../../common/enums';
import { anyFilter, type Filter } from '../../common/filter';
import type { Permission } from '../../common/permission';
import type { Member } from '../http/calls';
import { renameInLimitations } from '../signin/member-rights';
import type { SaveScope } from './saving';

/**
 * The limit for members with the limiting permission: they see only the records whose field holds one of the codes set
 * for them.
 */
export function limitedTo(type: AccessLimitationType, permission: Permission, field: string) {
  return (member: Member): Filter | null => {
    const codes = limitCodes(member, type, permission);
    return codes && oneOf(codes.map((code) => [field, '=', code]));
  };
}

/** The codes that a member is limited to; null when everything may be seen. */
export function limitCodes(member: Member, type: AccessLimitationType, permission: Permission): string[] | null {
  if (member.owner || !member.permissions.has(permission)) return null;
  return member.limitations.find((limitation) => limitation.type === type)?.codes ?? [];
}

/** A filter that passes what at least one of the filters passes; without any, it passes no record. */
export function oneOf(filters: Filter[]): Filter {
  return anyFilter(filters) ?? ['id', '=', null];
}

/**
 * Keeps the limits and defaults of members in step with a kind's records. They name records by their codes, projects by
 * their titles, so saving a record with another code or title changes them too.
 */
export function followedBy<K extends string>(field: K, ...types: AccessLimitationType[]) {
  return (row: Record<K, string>, { accounts, business }: SaveScope, old: Record<K, string> | null): void => {
    if (!accounts || old?.[field] === row[field]) return;
    // A code belongs to one record: what still names that of a new one was meant for a record that is deleted.
    const former = old ? old[field] : field === 'code' ? row[field] : null;
    if (former === null) return;
    renameInLimitations(accounts, business.key, types, (code) => (code !== former ? code : old && row[field]));
  };
}
