import type { AccessLimitationType } from '../../common/enums';
import { anyFilter, type Filter } from '../../common/filter';
import type { Permission } from '../../common/permission';
import type { Member } from '../http/calls';
import { renameInLimitations } from '../signin/member-rights';
import type { SaveScope } from './record-kind';

/** For members with the limiting permission: only the records whose field holds one of the codes set for them. */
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

/** At least one of the filters; without any, no record. */
export function oneOf(filters: Filter[]): Filter {
  return anyFilter(filters) ?? ['id', '=', null];
}

/** Limits and defaults name records by their codes, projects by their titles: saving one takes them along. */
export function followedBy<K extends string>(field: K, ...types: AccessLimitationType[]) {
  return (row: Record<K, string>, { accounts, business }: SaveScope, old: Record<K, string> | null): void => {
    if (!accounts || old?.[field] === row[field]) return;
    // Only one record has a code: what still names that of a new one was meant for one that is deleted.
    const former = old ? old[field] : field === 'code' ? row[field] : null;
    if (former === null) return;
    renameInLimitations(accounts, business.key, types, (code) => (code !== former ? code : old && row[field]));
  };
}
