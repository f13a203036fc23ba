import type { FastifyReply, FastifyRequest } from 'fastify';
import { type Answer, type Body, described, type Path } from '../../common/calls/described';
import type { Schema, Static } from '../../common/calls/schema';
import type { AccessLimitationType, ActionType, UserType } from '../../common/enums';
import type { Permission } from '../../common/permission';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { LoginTime } from '../signin/login-time';
import type { Database } from '../store/database';
import type { Services } from './services';

/**
 * The register of all calls. An area's file says path, right, body and handler; `server/app.ts` puts the calls on the
 * wire and checks for every one of them, in this order: session, business key, membership, login hours, right,
 * access limits of the member, closed year, shape of the body. A handler sees only what has passed. What may take long
 * runs beside the process that saves (`readers.ts`), where nothing can be changed and the books stand still.
 */

export type Language = 'fa' | 'en';

/** What a call without sign-in is given. */
export interface OpenContext extends Services {
  language: Language;
  request: FastifyRequest;
  reply: FastifyReply;
  /** The path's parameters: "bank/get/:id" gives `params.id`. */
  params: Record<string, string>;
  query: Record<string, string | undefined>;
}

export interface UserContext extends OpenContext {
  user: { id: number; name: string };
  session: { id: number };
}

/**
 * What a call is given with which the owner handles a business as a whole. The business's file may be damaged, and is
 * not opened.
 */
export interface OwnerContext extends UserContext {
  businessKey: string;
}

export interface Member {
  userId: number;
  owner: boolean;
  userType: UserType;
  permissions: ReadonlySet<Permission>;
  limitations: { type: AccessLimitationType; codes: string[] }[];
  salesmanCode: string;
  /** When the member may enter, and the minutes in which he or she may change an approved invoice. */
  loginTime: Partial<LoginTime>;
}

export interface BusinessContext extends UserContext {
  /** The business's own file. */
  db: Database;
  business: BusinessInfo;
  /**
   * Set when the header names a year. Master data can be asked for with a business or a year, but its balances are
   * those of a year.
   */
  year: YearInfo | null;
  member: Member;
  /** Whether the member has all these rights. The owner has every right. */
  can(...rights: Permission[]): boolean;
  /** Writes to the action log, inside the transaction that changes the record. */
  log(action: ActionType, recordId: number, description: string): void;
}

export interface YearContext extends BusinessContext {
  year: YearInfo;
}

/**
 * Who may make a call. null: any member. "owner": only the owner. "admin": the owner and members of the type Admin; the
 * settings of the business have no right of their own. Several rights: all are needed.
 */
export type Right = Permission | Permission[] | 'owner' | 'admin' | null;

export interface CallOptions {
  /**
   * Whether the call is allowed while a closed year is open: master data and settings may change then, what is booked
   * may not.
   */
  inClosedYear?: boolean;
  /** Whether the call is closed to programs, whatever they may do by its right. */
  forPeopleOnly?: boolean;
  /** Whether each request adds to what the one before has done, so that one in place of a lost one must ask first. */
  adds?: boolean | ((body: any) => boolean);
  /** A request in place of a lost one, with the state in which that has left what both are about. */
  follow?: (body: any, lost: any) => unknown;
  /**
   * The ids under which the log has the records that a request names, where those aren't their own, or where it means all
   * of a list and names none. None are answered where it doesn't matter what has become of them since they were read.
   */
  loggedAs?: (context: any, ids: number[]) => number[];
  /** What must be written before a call is answered by a reader, which can't write. */
  before?: (context: any, body: any) => void;
  /** Requests allowed in a minute by one address, where the common limit is too wide. */
  perMinute?: number;
  /** A multipart upload of at most this many bytes; the handler reads it from the request. */
  upload?: number;
}

export interface Call {
  method: 'GET' | 'POST' | 'DELETE';
  path: string;
  scope: 'open' | 'user' | 'owner' | 'business' | 'year';
  right: Right;
  /** Whether the call changes something: then it is refused in a closed year unless `inClosedYear`. */
  changes: boolean;
  body: Schema | null;
  options: CallOptions;
  handler: (context: any, body: any) => unknown;
}

export const calls: Call[] = [];

/**
 * Every call that changes a business does its work within these. Areas enter here what must be asked of all that was
 * done, whichever call has done it; a refusal takes the work back.
 */
export const aroundChanges: (<R>(context: BusinessContext, body: unknown, work: () => R) => R)[] = [];

function declare(call: Call): void {
  if (calls.some(({ method, path }) => method === call.method && path === call.path)) {
    throw new Error(`${call.method} ${call.path} is declared twice`);
  }
  calls.push(call);
}

/** One that changes something and has to wait first answers the work that writes, see `answer-once.ts`. */
type Answered<A, Changes> = A | Promise<Changes extends true ? () => A : A>;
type Handler<C, B extends Schema | null> = (context: C, body: B extends Schema ? Static<B> : null) => unknown;
type DescribedHandler<C, P extends Path, Changes> = (context: C, body: Body<P>) => Answered<Answer<P>, Changes>;

/**
 * The calls of one scope: read = GET, query = POST that only reads, action = POST that changes, remove = DELETE.
 * A call that `common/calls/` describes names its path and no body.
 */
function callsOf<C>(scope: Call['scope']) {
  const make = <Changes extends boolean>(method: Call['method'], changes: Changes) => {
    function call<P extends Path>(
      path: P,
      right: Right,
      handler: DescribedHandler<C, P, Changes>,
      options?: CallOptions,
    ): void;
    function call<B extends Schema | null>(
      path: string,
      right: Right,
      body: B,
      handler: Handler<C, B>,
      options?: CallOptions,
    ): void;
    function call(path: string, right: Right, ...more: any[]): void {
      const [body, handler, options = {}] =
        more[0] instanceof Function ? [described[path as Path].body, ...more] : more;
      declare({ method, path, scope, right, changes, body, options, handler });
    }
    return call;
  };
  const withoutBody = <Changes extends boolean>(method: Call['method'], changes: Changes) => {
    const call = make(method, changes);
    return <P extends string>(
      path: P,
      right: Right,
      handler: P extends Path ? DescribedHandler<C, P, Changes> : Handler<C, null>,
      options?: CallOptions,
    ) => call(path, right, null, handler as Handler<C, null>, options);
  };
  return {
    read: withoutBody('GET', false),
    query: make('POST', false),
    action: make('POST', true),
    remove: withoutBody('DELETE', true),
  };
}

/** Calls for which nobody needs to be signed in; their `right` is null. */
export const { read: openRead, query: openQuery, action: openAction } = callsOf<OpenContext>('open');
/** Calls for which somebody is signed in; their `right` is null. */
export const {
  read: userRead,
  query: userQuery,
  action: userAction,
  remove: userRemove,
} = callsOf<UserContext>('user');
/** Calls by which an owner handles a business that the header names; their `right` is "owner". */
export const { read: ownerRead, action: ownerAction } = callsOf<OwnerContext>('owner');
/** Calls for which the header, or ":business" in the path, names a business or one of its years. */
export const {
  read: businessRead,
  query: businessQuery,
  action: businessAction,
  remove: businessRemove,
} = callsOf<BusinessContext>('business');
/** Calls for which the header names a financial year. */
export const {
  read: yearRead,
  query: yearQuery,
  action: yearAction,
  remove: yearRemove,
} = callsOf<YearContext>('year');
