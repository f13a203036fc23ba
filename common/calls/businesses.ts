import { AccessLimitationType, AccountingMethod, BackupType, BusinessType, InventoryMethod, UserType } from '../enums';
import { Permission } from '../permission';
import { answer, get, post } from './describe';
import { asDay, line, optional, password, stateMark } from './parts';
import { Type } from './schema';

const calendar = Type.Union([Type.Literal('Persian'), Type.Literal('Gregorian')]);
const taxRate = Type.Number({ minimum: 0, maximum: 100 });
const otherCurrencies = Type.String({ pattern: '^([A-Z]{3}(,[A-Z]{3})*)?$', maxLength: 1000 });

/** What the form of a business holds. */
export const businessData = {
  name: line(60, 1),
  legalName: line(60, 1),
  businessType: Type.Enum(BusinessType),
  businessLine: line(30),
  nationalCode: line(20),
  economicCode: line(20),
  registrationNumber: line(20),
  country: line(50),
  state: line(50),
  city: line(50),
  postalCode: line(10),
  // Foreign numbers are written with their signs and spaces.
  phone: line(20),
  fax: line(20),
  address: line(150),
  website: line(200),
  email: line(100),
};
/** What a new business has besides. */
export const basis = {
  currency: Type.String({ pattern: '^[A-Z]{3}$' }),
  calendar,
  taxRate,
  accountingMethod: Type.Enum(AccountingMethod),
  supportMultiCurrency: Type.Boolean(),
  otherCurrencies,
};

export interface BusinessBackup {
  key: string;
  type: BackupType;
  dateTime: string;
}
const backup = { backupKey: line(50), type: Type.Enum(BackupType) };

const loginDay = asDay(Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\dT', maxLength: 30 }));
/** The hours, weekdays and dates in which a member may enter the business. */
export const loginTime = Type.Object({
  enable: Type.Boolean(),
  enableHour: Type.Boolean(),
  fromHour: Type.Integer({ minimum: 0, maximum: 23 }),
  fromMinute: Type.Integer({ minimum: 0, maximum: 59 }),
  toHour: Type.Integer({ minimum: 0, maximum: 23 }),
  toMinute: Type.Integer({ minimum: 0, maximum: 59 }),
  enableWeekday: Type.Boolean(),
  weekdays: Type.Array(Type.String(), { maxItems: 7 }),
  enableDateRange: Type.Boolean(),
  from: loginDay,
  to: loginDay,
  /** Minutes in which the member may still change what he or she recorded; 0 or -1: as the business has it. */
  editTime: Type.Integer({ minimum: -1, maximum: 100_000 }),
});

const emailOrPhone = line(200, 1);
/** A member, as a list showed him or her: the address may have passed on to somebody else since. */
const listed = { emailOrPhone, userId: optional(Type.Integer()) };
const codes = Type.Array(Type.String({ maxLength: 1000 }), { maxItems: 5000 });
const member = {
  emailOrPhone,
  userType: Type.Enum(UserType),
  permissions: Type.Array(Type.Enum(Permission), { maxItems: 500 }),
  limitations: Type.Array(Type.Object({ type: Type.Enum(AccessLimitationType), codes }), { maxItems: 50 }),
  salesmanCode: line(50),
  disabled: Type.Optional(Type.Boolean()),
  loginTime,
};

export const businesses = {
  'business/list': get(),
  'business/loadBusinessAndYears': get(),
  /** Tells the server that the user has entered the business. */
  'business/loginToBusiness': get(answer<void>()),
  'business/create': post({
    business: Type.Object({ ...businessData, ...basis }),
    financialYear: Type.Object({
      name: line(40, 1),
      startDate: asDay(line(30)),
      endDate: asDay(line(30)),
      useInventorySystem: Type.Boolean(),
      inventoryMethod: Type.Enum(InventoryMethod),
    }),
    defaultLanguage: Type.Union([Type.Literal('fa'), Type.Literal('en')]),
  }),
  'business/update': post({ ...businessData, stateMark }),
  'business/updateLogo': post({ image: line(3_000_000) }),
  'business/updateSetting': post({
    calendar,
    tax: taxRate,
    /** Whether the products that have the old tax rate get the new one too: that which the user was asked about. */
    taxProducts: optional(Type.Boolean()),
    formerTax: optional(taxRate),
    useInventorySystem: Type.Boolean(),
    supportMultiCurrency: Type.Boolean(),
    otherCurrencies,
    inventoryMethod: Type.Enum(InventoryMethod),
    accountingMethod: Type.Enum(AccountingMethod),
    stateMark,
  }),

  'business/users': get(answer<any[]>()),
  'business/inviteUser': post(member),
  'business/updateUser': post({ ...member, ...listed, stateMark }),
  'business/removeUser': post(listed),
  'business/changeOwnership': post({ ...listed, password }),
  'business/setInvitationResult': post({ accepted: Type.Boolean() }),

  // Where it cannot be undone, the owner's password is asked again.
  'business/backupList': get(answer<BusinessBackup[]>()),
  'business/deleteBackup': post({ ...backup, type: Type.Literal(BackupType.Manual) }),
  'business/restore': post({ ...backup, password }),
  'business/delete': post({ password }),
  'business/makeCopy': post({ name: line(60, 1), password, copyUsers: Type.Boolean() }),

  'wallet/get': get(),
  'wallet/changeLockStatus': post({ locked: Type.Boolean() }),
  /** The amounts of the wallet are tomans. */
  'wallet/transfer': post({ address: line(100), amount: Type.Integer({ minimum: 1000 }), note: line(500) }),
  /** Answers the page on which the payer goes on. */
  'wallet/startPay': post(
    { amount: Type.Integer({ minimum: 10_000, maximum: 500_000 }), successUrl: line(500), failUrl: line(500) },
    answer<{ url: string }>(),
  ),
};
