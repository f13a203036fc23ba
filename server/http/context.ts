import type { FastifyReply, FastifyRequest } from 'fastify';
import { BusinessUserStatus, UserType, type AccessLimitationType } from '../../common/enums';
import { madeText } from '../../common/localization/message';
import { Translator } from '../../common/localization/translator';
import { Permission } from '../../common/permission';
import { entryTimes, mayEnter, type LoginTime } from '../signin/login-time';
import { writeLog } from '../store/action-log';
import { readBusiness, readYears } from '../store/business';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { givenBefore } from './answer-once';
import type { BusinessContext, Call, Language, Member, OpenContext, OwnerContext, Right, UserContext } from './calls';
import { notAllowed, notFound, Refusal } from './refusal';
import type { Services } from './services';

/** Pages that the browser opens by itself have the language in their address. */
export const languageOf = ({ headers, query }: FastifyRequest): Language =>
  (headers['language'] ?? (query as Record<string, unknown>)['language']) === 'en' ? 'en' : 'fa';

/**
 * Checks who calls and whether he or she may, and answers what the handler works with. Who has closed or deleted a year,
 * or given a business away, may not do so again: the same request gets the answer that it was given before.
 */
export function contextOf(call: Call, services: Services, request: FastifyRequest, reply: FastifyReply) {
  const query = request.query as Record<string, string | undefined>;
  const open: OpenContext = {
    ...services,
    language: languageOf(request),
    request,
    reply,
    params: request.params as Record<string, string>,
    query,
  };
  if (call.scope === 'open') return open;

  // Images and attachments are fetched without headers: their addresses name the business.
  const key = open.params['business'] ?? businessHeader(request);
  const person = services.sessions.find(request, reply);
  const session = person ?? programOf(open, key);
  if (!session) {
    const why = services.sessions.endedByPassword(request) ? 'Password-Was-Changed' : madeText('Not-Signed-In');
    throw new Refusal(why, 401);
  }
  // A browser has one session for all its tabs, and one of them may still show the work of who was signed in before.
  if (query['pageOf'] && query['pageOf'] !== String(session.userId)) {
    throw new Refusal('Signed-In-As-Other', 401);
  }
  if (!person && forPeopleOnly(call)) throw notAllowed();
  const user: UserContext = {
    ...open,
    user: { id: session.userId, name: session.userName },
    session: { id: session.id },
  };
  const given = givenBefore(call, user, user.accounts);
  if (given) return given;
  if (call.scope === 'user') return user;

  const membership = membershipIn(user, key.split('y')[0]);
  if (call.scope === 'owner') {
    if (!membership.owner) throw notAllowed();
    return { ...user, businessKey: membership.businessKey } satisfies OwnerContext;
  }

  const db = services.businesses.open(membership.businessKey)!;
  const member = memberOf(session.userId, membership);
  const givenInBusiness = givenBefore(call, user, db);
  if (givenInBusiness) return { ...givenInBusiness, member };
  const business = enter({ ...user, db, member }, key);
  if (!holds(member, call.right)) throw notAllowed();
  if (call.scope === 'year' && !business.year) throw notAllowed();
  if (call.changes && !call.options.inClosedYear && business.year?.closed) {
    throw new Refusal('Financial-Year-Is-Closed');
  }
  return business;
}

const rightsOfPeople: Right[] = [
  'owner',
  Permission.Setting_Users,
  Permission.Wallet,
  Permission.Wallet_Transactions,
  Permission.Banking_Transfer,
  Permission.Banking_Paya,
  Permission.Banking_Satna,
  Permission.Banking_Bill_Pay,
];

/**
 * Whether a call is closed to programs. They work with the books; who gets in, the wallet, the money at the bank and whole
 * years are a matter of people who are signed in.
 */
const forPeopleOnly = ({ scope, right, options }: Call): boolean =>
  scope === 'user' || rightsOfPeople.includes(right) || !!options.forPeopleOnly;

/** Signs in a program by its keys. It acts for the owner of the one business to which they belong. */
function programOf({ accounts, api, request }: OpenContext, header: string) {
  const [key] = header.split('y');
  if (!api.allows(request, key)) return null;
  const sql = `SELECT 0 AS id, userId, user.name || ' (API)' AS userName FROM membership JOIN user ON user.id = userId
    WHERE businessKey = ? AND owner = 1`;
  return accounts.get<{ id: number; userId: number; userName: string }>(sql, key)!;
}

export const businessHeader = ({ headers }: FastifyRequest): string => String(headers['ledgora-business-key'] ?? '');

interface MembershipRow {
  businessKey: string;
  owner: number;
  userType: UserType;
  permissions: string;
  limitations: string;
  salesmanCode: string;
  loginTime: string;
}

function findMembership(accounts: Database, userId: number, businessKey: string): MembershipRow | undefined {
  return accounts.get(
    `SELECT businessKey, owner, userType, permissions, limitations, salesmanCode, loginTime FROM membership
      WHERE businessKey = ? AND userId = ? AND status = ? AND isDisabled = 0`,
    businessKey,
    userId,
    BusinessUserStatus.Accepted,
  );
}

function membershipIn({ accounts, businesses, user, language }: UserContext, businessKey: string): MembershipRow {
  const row = findMembership(accounts, user.id, businessKey);
  // The answer is the same whether the business is another's or does not exist.
  if (!row) throw notAllowed();
  const time = JSON.parse(row.loginTime) as Partial<LoginTime>;
  if (!row.owner && !mayEnter(time, clock.now())) {
    const { calendar } = readBusiness(businesses.open(businessKey)!, businessKey);
    throw new Refusal(madeText(entryTimes(time, new Translator(language, calendar))));
  }
  return row;
}

/** What somebody may do in a business today; null for who is no member any more, or is shut out. */
export function findMember(accounts: Database, userId: number, businessKey: string): Member | null {
  const row = findMembership(accounts, userId, businessKey);
  return row ? memberOf(userId, row) : null;
}

/** The business, or the year, that a key names, as a member enters it. */
function enter(context: UserContext & Pick<BusinessContext, 'db' | 'member'>, header: string): BusinessContext {
  const { db, member } = context;
  const [key, yearNumber] = header.split('y', 2);
  const year = yearNumber === undefined ? null : readYears(db, key).find((one) => one.key === header);
  // A tab may still show a year that was deleted.
  if (year === undefined) throw notFound('Financial-Year-Not-Found');

  return {
    ...context,
    business: readBusiness(db, key),
    year,
    can: (...rights) => holds(member, rights),
    log: (action, recordId, description) => writeLog(db, context.user, action, recordId, description),
  };
}

function memberOf(userId: number, row: MembershipRow): Member {
  return {
    userId,
    owner: row.owner === 1,
    userType: row.userType,
    permissions: new Set(JSON.parse(row.permissions) as Permission[]),
    limitations: JSON.parse(row.limitations) as { type: AccessLimitationType; codes: string[] }[],
    salesmanCode: row.salesmanCode,
    loginTime: JSON.parse(row.loginTime) as Partial<LoginTime>,
  };
}

export function holds({ owner, userType, permissions }: Member, right: Right): boolean {
  if (owner || right === null) return true;
  if (right === 'owner') return false;
  if (right === 'admin') return userType === UserType.Admin;
  return [right].flat().every((one) => permissions.has(one));
}
