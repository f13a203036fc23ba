import type { AccessLimitationType } from '../../common/enums';
import { anyFilter, type Filter } from '../../common/filter';
import type { Permission } from '../../common/permission';
import type { Member } from '../http/calls';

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
