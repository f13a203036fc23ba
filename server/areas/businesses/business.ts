import '../../../common/localization/locale';
import { basis, businessData } from '../../../common/calls/businesses';
import { AccessLimitationType, ActionType, BusinessUserStatus, UserType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { chosenFor, type ChoosingLimit } from '../../../common/rights';
import { toWireDateTime } from '../../../common/wire-date';
import {
  businessAction,
  type BusinessContext,
  businessRead,
  openRead,
  userAction,
  userRead,
  yearAction,
} from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { readJpeg } from '../../http/jpeg';
import { notFound, refuse } from '../../http/refusal';
import { product } from '../../kinds/product';
import { currencyTable } from '../../kinds/settings';
import { keptWhole } from '../../records/kept-whole';
import { titleOf } from '../../records/record-kind';
import { bookingMethodChanged, warehousesStarted } from '../../records/year-events';
import { currenciesOf } from '../../ledger/document-lines';
import { invitationsOf } from '../../signin/members';
import { confirmedAddresses, readUser } from '../../signin/users';
import { recostYear } from '../../stock/stock';
import { logged, writeLog } from '../../store/action-log';
import {
  emptyBusiness,
  readBusiness,
  readLogo,
  readYears,
  updateBusiness,
  updateYear,
  writeLogo,
} from '../../store/business';
import { clock } from '../../store/clock';
import { type Database, noteIfPossible } from '../../store/database';
import { translators } from '../../texts';
import { salesmanByCode } from '../masterdata/salesman';
import { markedYears, readYearDays } from '../settings/financial-year';
import { undeliveredInvoices } from '../warehouse/invoice-goods';
import { askIfMade } from './made-already';

interface MembershipRow {
  businessKey: string;
  status: BusinessUserStatus;
  owner: number;
  userType: UserType;
  permissions: string;
  limitations: string;
  isDisabled: number;
}

userRead('business/list', null, ({ accounts, businesses, user }) => {
  const rows = accounts.all<MembershipRow>(
    `SELECT businessKey, status, owner, userType, permissions, limitations, isDisabled FROM membership
      WHERE userId = ? AND status = ? ORDER BY id`,
    user.id,
    BusinessUserStatus.Accepted,
  );
  return [
    ...invitationsOf(accounts, user.id).map(({ businessKey, userType }) => {
      const { key, name } = businesses.describe(businessKey).business;
      return { business: { key, name }, status: BusinessUserStatus.Invited, userType };
    }),
    ...rows.map((row) => ({ ...businesses.describe(row.businessKey), ...membership(row) })),
  ];
});

const keysOf = <T extends object>(members: T) => Object.keys(members) as (keyof T)[];

/** The named members of a body, without anything else that it holds. */
function pick<T extends object, K extends keyof T>(body: T, keys: readonly K[]): Pick<T, K> {
  return Object.fromEntries(keys.map((key) => [key, body[key]])) as Pick<T, K>;
}

type Scope = Pick<BusinessContext, 'db' | 'business'>;

const information = keptWhole(
  ({ db, business }: Scope) => pick(readBusiness(db, business.key), keysOf(businessData)),
  () => logged.business,
);

/** How the books are kept: by the business, and by its years. */
const basisOfBooks = keptWhole(
  ({ db, business }: Scope) => [
    pick(readBusiness(db, business.key), keysOf(basis)),
    readYears(db, business.key).map((year) => pick(year, ['number', 'useInventorySystem', 'inventoryMethod'])),
  ],
  () => logged.basis,
);

businessRead('business/loadBusinessAndYears', null, (context) => {
  const { accounts, business, member } = context;
  const row = accounts.get<MembershipRow>(
    `SELECT status, owner, userType, permissions, limitations, isDisabled FROM membership
      WHERE businessKey = ? AND userId = ?`,
    business.key,
    member.userId,
  )!;
  return {
    business: {
      ...business,
      currencyConversionTable: currencyTable.answer(context),
      stateMark: information.mark(context),
    },
    basisMark: basisOfBooks.mark(context),
    ...membership(row),
    salesman: salesmanByCode(context, member.salesmanCode),
    financialYears: markedYears(context),
  };
});

/** Where money and goods lie, with the limits that keep members to some of these places. */
const places = [
  ['bank', Permission.Bank_Limit],
  ['cash', Permission.Cash_Limit],
  ['pettyCash', Permission.PettyCash_Limit],
  ['warehouse', Permission.Warehouse_Limit],
] as const;

/** A membership as its own user is answered it. */
function membership(row: Omit<MembershipRow, 'businessKey'>) {
  const limitations = JSON.parse(row.limitations) as { type: AccessLimitationType; codes: string[] }[];
  const codesOf = (type: AccessLimitationType) => limitations.find((one) => one.type === type)?.codes ?? [];
  const permissions = JSON.parse(row.permissions) as Permission[];
  const isLimited = (right: Permission) => !row.owner && permissions.includes(right);
  /** A default that is closed to the member by now is none, and its name isn't told. */
  const preset = (type: AccessLimitationType, right?: ChoosingLimit) => {
    const [name = ''] = codesOf(type);
    return right && isLimited(right) && !codesOf(chosenFor[right]).includes(name) ? '' : name;
  };
  return {
    status: row.status,
    owner: row.owner === 1,
    userType: row.userType,
    permissions,
    isDisabled: row.isDisabled === 1,
    places: Object.fromEntries(
      places.flatMap(([kind, right]) => (isLimited(right) ? [[kind, codesOf(chosenFor[right]).length]] : [])),
    ),
    defaults: {
      bank: preset(AccessLimitationType.DefaultBank, Permission.Bank_Limit),
      cash: preset(AccessLimitationType.DefaultCash, Permission.Cash_Limit),
      pettyCash: preset(AccessLimitationType.DefaultPettyCash, Permission.PettyCash_Limit),
      project: preset(AccessLimitationType.DefaultProject, Permission.Project_Limit),
      salesman: preset(AccessLimitationType.DefaultSalesman),
      warehouse: preset(AccessLimitationType.DefaultWarehouse, Permission.Warehouse_Limit),
    },
  };
}

/** The minutes in which a business that a session opens again, as by a reload, is no new entry. */
const sameVisit = 10;
/** When each session has entered a business, the oldest first. */
const visits = new Map<string, number>();

function isNewVisit(visit: string, time: number): boolean {
  for (const [key, entered] of visits) {
    if (Math.abs(time - entered) <= sameVisit * 60_000) break;
    visits.delete(key);
  }
  return !visits.has(visit) && !!visits.set(visit, time);
}

/** The client reports here that a business was opened. */
businessRead('business/loginToBusiness', null, ({ accounts, business, member, log, session }) => {
  const now = clock.now();
  if (!isNewVisit(`${session.id} ${business.key}`, now.getTime())) return;
  const sql = 'UPDATE membership SET lastLoginAt = ? WHERE businessKey = ? AND userId = ?';
  noteIfPossible(() => {
    accounts.run(sql, toWireDateTime(now), business.key, member.userId);
    log(ActionType.Login, 0, '');
  });
});

userAction(
  'business/create',
  null,
  (context, { business, financialYear, defaultLanguage }) => {
    const { accounts, businesses, user } = context;
    // Without a confirmed address, the holder of a mistyped number could ask for a new password and own the business.
    refuse(confirmedAddresses(readUser(accounts, user.id)).length === 0 && 'Confirm-Address-First');
    const days = readYearDays(context, financialYear);
    askIfMade(context, business.name);
    const key = businesses.create(
      user.id,
      {
        ...emptyBusiness,
        ...pick(business, keysOf({ ...businessData, ...basis })),
        otherCurrencies: othersIn(business.otherCurrencies, business.currency),
      },
      { ...pick(financialYear, ['name', 'useInventorySystem', 'inventoryMethod']), ...days },
      defaultLanguage,
    );
    const db = businesses.open(key)!;
    writeLog(db, user, ActionType.CreateBusiness, 0, '');
    return readBusiness(db, key);
  },
  { adds: true },
);

/** The request holds the whole record, but currency, calendar and methods are changed by another call. */
businessAction(
  'business/update',
  'admin',
  (context, body) =>
    information.save(context, body.stateMark, () => {
      const { db, business, log } = context;
      updateBusiness(db, pick(body, keysOf(businessData)));
      log(ActionType.BusinessSetting, logged.business, '');
      return readBusiness(db, business.key);
    }),
  { inClosedYear: true },
);

businessAction(
  'business/updateLogo',
  'admin',
  ({ db }, { image }) => writeLogo(db, image ? readJpeg(image, 2_000_000) : null),
  { inClosedYear: true },
);

/**
 * Image tags ask for this address, with a number behind it that changes with the logo. It also heads the pages for
 * outsiders, so everybody may see it.
 */
openRead('bdata/:business/logo', null, ({ businesses, params }) => {
  const db = businesses.open(params['business']);
  const logo = db && readLogo(db);
  if (!logo) throw notFound('Page-Not-Found');
  return new FileAnswer(Buffer.from(logo), 'image/jpeg');
});

yearAction(
  'business/updateSetting',
  'admin',
  (context, { tax, taxProducts, useInventorySystem, inventoryMethod, accountingMethod, stateMark, ...settings }) => {
    const { db, business, year, log } = context;
    // Products may go by the rate that the user's page knows, or by that of a change of which it has heard nothing.
    const formerTaxes = new Set([settings.formerTax ?? business.taxRate, business.taxRate]);
    formerTaxes.delete(tax);
    const otherCurrencies = othersIn(settings.otherCurrencies, business.currency);
    // What is booked was valued by these methods, so they can be changed only while there is one year.
    const methodsChange = inventoryMethod !== year.inventoryMethod || accountingMethod !== business.accountingMethod;
    refuse(methodsChange && (!year.firstYear || year.closed) && 'Invalid-Data');
    // The next year has taken over the goods as they lay, so nothing can be made up here any more.
    refuse(year.closed && useInventorySystem !== year.useInventorySystem && 'Financial-Year-Is-Closed');
    const kept = currenciesOf({ ...business, ...settings, otherCurrencies });
    const dropped = currenciesOf(business).filter((one) => !kept.includes(one));
    refuse(dropped.some((currency) => isCurrencyUsed(db, currency)) && 'Currency-In-Use');
    return basisOfBooks.save(context, stateMark, () => {
      updateBusiness(db, {
        ...pick(settings, ['calendar', 'supportMultiCurrency']),
        otherCurrencies,
        taxRate: tax,
        accountingMethod,
      });
      if (taxProducts && formerTaxes.size) changeProductTax(context, [...formerTaxes], tax);
      updateYear(db, year.number, { useInventorySystem, inventoryMethod });
      const changed = readBusiness(db, business.key);
      if (methodsChange) {
        const books = { ...context, business: changed, year: { ...year, useInventorySystem, inventoryMethod } };
        recostYear(books);
        if (accountingMethod !== business.accountingMethod) bookingMethodChanged.tell(books);
      }
      const startsWarehouses = useInventorySystem && !year.useInventorySystem;
      if (startsWarehouses)
        warehousesStarted.tell({ ...context, business: changed, year: { ...year, useInventorySystem } });
      log(ActionType.FinancialSetting, logged.basis, '');
      // The first warehouse takes over all goods by itself. Later, nobody knows what was delivered meanwhile.
      const hasMissed = startsWarehouses && !!db.get('SELECT 1 FROM warehouse');
      const missed = hasMissed ? undeliveredInvoices({ ...context, year: { ...year, useInventorySystem } }) : [];
      return { ...changed, undelivered: missed.reduce((sum, { count }) => sum + count, 0) };
    });
  },
  { inClosedYear: true },
);

/** Lets the products that bear the business's former tax rate follow to the new one. */
function changeProductTax(context: BusinessContext, formers: number[], to: number): void {
  const { db, log } = context;
  const columns = ['salesTax', 'purchaseTax'];
  // Once nobody bears a tax, only a rate that goes unused tells the products that bore none before.
  if (!to)
    for (const one of columns) db.run(`UPDATE product SET ${one} = ?, ${one}able = 0 WHERE ${one} = 0`, formers[0]);
  const follows = (column: string) => `${column} = ?1${to ? '' : ` AND ${column}able = 1`}`;
  for (const from of formers) {
    const changed = db.all<{ id: number }>(`SELECT id FROM product WHERE ${columns.map(follows).join(' OR ')}`, from);
    const ids = changed.map(({ id }) => id);
    for (const row of product.briefs(context, ids, ['code', 'name']).values())
      log(ActionType.ProductTaxRate, row.id, titleOf(row));
    for (const column of columns) {
      // Without any tax, the editor has left new products untaxed.
      const taxable = from ? '' : `, ${column}able = 1`;
      db.run(`UPDATE product SET ${column} = ?2${taxable} WHERE ${follows(column)}`, from, to);
    }
  }
}

/** The codes of a list that can be a business's other currencies, each once. */
function othersIn(list: string, home: string): string {
  const codes = new Set(list.split(',').filter((code) => code && code !== home));
  const known = translators.en.formats.currencies.map(({ symbol }) => symbol);
  refuse(![...codes].every((code) => known.includes(code)) && 'Invalid-Data');
  return [...codes].join(',');
}

/** Whether something is kept in a currency. A draft invoice stands in no document yet. */
function isCurrencyUsed(db: Database, currency: string): boolean {
  const tables = ['bank', 'cash', 'pettyCash', 'invoice', 'journalLine'];
  return tables.some((table) => db.get(`SELECT 1 FROM ${table} WHERE currency = ? LIMIT 1`, currency));
}
