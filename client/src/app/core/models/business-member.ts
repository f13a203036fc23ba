import { AccessLimitationType as Limit, BusinessUserStatus, UserType } from '@common/enums';
import type { Permission } from '@common/permission';
import { givenRights } from '@common/permission-catalogue';
import { readPermissions } from './business-user';
import { Contact } from './contact';
import { LoginTime } from './login-time';
import { fill, type Json } from './model';
import { Salesman } from './salesman';

/** What a member may see of one kind of record, or what is preset for the member. */
export class AccessLimitation {
  type = Limit.Bank;
  /** The names of the records: a project goes by its title, a category by its path, others by their codes. */
  codes: string[] = [];

  constructor(json?: Json) {
    fill(this, json);
    this.codes ??= [];
  }
}

/** Rights that the users page offers under one heading. */
export interface PermissionGroup {
  permissions: Permission[];
  requiredPermissions: Permission[];
}

type Entity = { title?: string; fullPath?: string; code?: string | number };

/** The text by which a limitation names a record. */
function nameOf(entity: Entity, type: Limit): string {
  switch (type) {
    case Limit.Project:
    case Limit.DefaultProject:
      return entity.title ?? '';
    case Limit.Category:
      return entity.fullPath ?? '';
    default:
      return String(entity.code ?? '');
  }
}

/** A user of the business as those see it who manage the members. */
export class BusinessMember {
  /** Tells the person from others who have the address later; null until the invitation is accepted. */
  userId: number | null = null;
  /** Whether that is who asks. */
  self = false;
  emailOrPhone = '';
  name = '';
  email = '';
  phone = '';
  image = '';
  /** The status is unknown until the member is invited. */
  status = BusinessUserStatus.Unknown;
  userType = UserType.ReadOnly;
  owner = false;
  isDisabled = false;
  permissions: Permission[] = [];
  lastLoginDate: Date | null = null;
  limitations: AccessLimitation[] = [];
  salesman: Salesman | null = null;
  loginTime = new LoginTime();
  /** The mark of what was read, which travels back when it is written. */
  stateMark?: string;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['lastLoginDate'],
      links: { salesman: Salesman, loginTime: LoginTime },
      lists: { limitations: AccessLimitation },
    });
    this.permissions = readPermissions(this.permissions);
    this.limitations ??= [];
    this.loginTime ??= new LoginTime();
  }

  /** Whether the right is ticked: the owner's place doesn't count here. */
  hasPermission(permission: Permission): boolean {
    return this.permissions.includes(permission);
  }

  /** Ticks or unticks a right. Unticking takes along all that need it: no right is held whose box is empty. */
  setPermissions(permission: Permission, on: boolean): void {
    if (this.hasPermission(permission) === on) return;
    this.permissions = on
      ? [...this.permissions, permission]
      : givenRights(this.permissions.filter((held) => held !== permission));
  }

  isChecked({ permissions, requiredPermissions }: PermissionGroup): boolean {
    return [...permissions, ...requiredPermissions].every((permission) => this.hasPermission(permission));
  }

  /** Ticks or unticks a group. Ticking takes along the rights that it needs. */
  setCheck({ permissions, requiredPermissions }: PermissionGroup, on: boolean): void {
    for (const permission of [...permissions, ...(on ? requiredPermissions : [])]) this.setPermissions(permission, on);
  }

  /** The member's type as a message key. The owner may do all, whatever type is stored. */
  get userTypeName(): string {
    return this.owner ? 'Owner' : UserType[this.userType];
  }

  get active(): boolean {
    return !this.isDisabled;
  }
  set active(active: boolean) {
    this.isDisabled = !active;
  }

  get isAdminOrOwner(): boolean {
    return this.owner || this.userType === UserType.Admin;
  }

  getEntityLimit(type: Limit): AccessLimitation | null {
    return this.limitations.find((limitation) => limitation.type === type) ?? null;
  }

  /** The records to which the member is limited. Of those that are not among `entities`, `unknown` makes one of the name. */
  getLimitedEntities<T extends Entity>(entities: T[], type: Limit, unknown?: (name: string) => T): T[] {
    const codes = this.getEntityLimit(type)?.codes ?? [];
    const names = new Set(entities.map((entity) => nameOf(entity, type)));
    const known = entities.filter((entity) => codes.includes(nameOf(entity, type)));
    return unknown ? [...known, ...codes.filter((code) => !names.has(code)).map(unknown)] : known;
  }

  setLimitedEntities(entities: Entity[], type: Limit): void {
    this.setCodes(
      entities.map((entity) => nameOf(entity, type)),
      type,
    );
  }

  /** The default contact is kept whole, since contacts are too many to be listed here. */
  getDefaultEntity<T extends Entity>(entities: T[], type: Limit): T | Contact | null {
    const codes = this.getEntityLimit(type)?.codes ?? [];
    if (type === Limit.DefaultContact) return codes[0] ? new Contact(JSON.parse(codes[0])) : null;
    return entities.find((entity) => codes.includes(nameOf(entity, type))) ?? null;
  }

  setDefaultEntity(entity: (Entity & { id?: number; displayName?: string }) | null, type: Limit): void {
    const whole = (contact: NonNullable<typeof entity>) =>
      JSON.stringify({ id: contact.id, code: contact.code, displayName: contact.displayName });
    const code = !entity ? '' : type === Limit.DefaultContact ? whole(entity) : nameOf(entity, type);
    this.setCodes([code], type);
  }

  private setCodes(codes: string[], type: Limit): void {
    const limitation = this.getEntityLimit(type);
    if (limitation) limitation.codes = codes;
    else this.limitations.push(new AccessLimitation({ type, codes }));
  }
}
