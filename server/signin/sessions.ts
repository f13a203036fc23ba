import { createHash, randomBytes, randomInt } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { clock } from '../store/clock';
import { type Database, noteIfPossible } from '../store/database';

const sessionCookie = 'ledgora-session';
const xsrfCookie = 'XSRF-TOKEN';
const codeCookie = 'ledgora-code';
const day = 24 * 60 * 60 * 1000;
/** A session ends when it was not used for so long. */
const lifetime = 14 * day;
/** For so long after a sign-in, or after the password was shown again, we believe that the user still sits there. */
const freshTime = 15 * 60 * 1000;

const newToken = () => randomBytes(32).toString('base64url');
const hash = (text: string) => createHash('sha256').update(text).digest('base64url');
/** Scripts of other sites can make a browser send its cookies, but can't read them and so can't send this along. */
const xsrfToken = (token: string) => hash(`xsrf ${token}`);

/** How a session was opened. */
export enum OpenedBy {
  /** By a password, with a code or without. Sessions of earlier versions have 1 where a code was asked for. */
  SignIn,
  /** The account was made in this session, so nobody else can know its password yet. */
  SignUp = 2,
}

/** Browsers show their session by a cookie that no script can read, phones by a header. */
export class Sessions {
  constructor(private readonly accounts: Database) {}

  /** Signs the user in; the answer is what the client keeps. */
  start(userId: number, request: FastifyRequest, reply: FastifyReply, openedBy: OpenedBy): { token?: string } {
    const token = this.create(userId, openedBy);
    this.keepInBrowser(token, request, reply);
    return isOwnPage(request) ? {} : { token };
  }

  /**
   * Gives the session of a browser another token, for somebody may have copied its cookies. Who shows the token by a header
   * would not hear of a new one, and keeps it.
   */
  renew(id: number, request: FastifyRequest, reply: FastifyReply): void {
    if (tokenOf(request).byHeader) return;
    this.noteEnd('id = ?', id);
    const token = newToken();
    this.accounts.run('UPDATE session SET tokenHash = ? WHERE id = ?', hash(token), id);
    this.keepInBrowser(token, request, reply);
  }

  /** A new session's token. */
  create(userId: number, openedBy = OpenedBy.SignIn): string {
    const token = newToken();
    const now = clock.time();
    this.accounts.run('DELETE FROM session WHERE usedAt < ?', now - lifetime);
    this.accounts.run('DELETE FROM endedToken WHERE endedAt < ?', now - lifetime);
    // By chance, for what an ended session was allowed must not pass on to the next one.
    const id = randomInt(2 ** 47);
    const sql = 'INSERT INTO session (id, userId, tokenHash, usedAt, startedAt, openedBy) VALUES (?, ?, ?, ?, ?, ?)';
    this.accounts.run(sql, id, userId, hash(token), now, now, openedBy);
    return token;
  }

  /**
   * Who is signed in. The session lasts for as long as somebody comes back in time, and so do the cookies. Null when nobody
   * is, or when a change comes without the proof that our page sent it.
   */
  find(request: FastifyRequest, reply: FastifyReply): { id: number; userId: number; userName: string } | null {
    const { token, byHeader } = tokenOf(request);
    if (!token) return null;
    // A page of another address, which can't give that proof, would only read, and change nothing: it signs in for itself.
    const { method, headers } = request;
    const isProven =
      method === 'GET' ? !headers.origin || isOwnPage(request) : headers['x-xsrf-token'] === xsrfToken(token);
    if (!byHeader && !isProven) return null;

    const found = this.accounts.get<{ id: number; userId: number; userName: string; usedAt: number }>(
      `SELECT session.id, userId, user.name AS userName, usedAt FROM session JOIN user ON user.id = userId
        WHERE tokenHash = ?`,
      hash(token),
    );
    const now = clock.time();
    if (!found || found.usedAt < now - lifetime) return null;
    const isOld = found.usedAt < now - day / 24;
    if (isOld && !this.accounts.readOnly) {
      noteIfPossible(() => {
        this.accounts.run('UPDATE session SET usedAt = ? WHERE id = ?', now, found.id);
        if (!byHeader) this.keepInBrowser(token, request, reply);
      });
    }
    return found;
  }

  /** A browser that got the cookies of a session that couldn't be stored would be signed out. */
  private keepInBrowser(token: string, request: FastifyRequest, reply: FastifyReply): void {
    const cookie = {
      path: '/',
      sameSite: 'lax',
      secure: request.protocol === 'https',
      maxAge: lifetime / 1000,
    } as const;
    this.accounts.afterwards(() => {
      reply.setCookie(sessionCookie, token, { ...cookie, httpOnly: true });
      reply.setCookie(xsrfCookie, xsrfToken(token), cookie);
    });
  }

  isFresh(id: number): boolean {
    return !!this.accounts.get('SELECT 1 FROM session WHERE id = ? AND startedAt > ?', id, clock.time() - freshTime);
  }

  /** Believes anew that the user sits there, who has shown the password. */
  refresh(id: number): void {
    const sql = 'UPDATE session SET startedAt = ?, openedBy = ? WHERE id = ?';
    this.accounts.run(sql, clock.time(), OpenedBy.SignIn, id);
  }

  openedBy(id: number): OpenedBy {
    return this.accounts.get<{ openedBy: OpenedBy }>('SELECT openedBy FROM session WHERE id = ?', id)!.openedBy;
  }

  /** Notes that the user has added an address in the session, by the time until which it waits. */
  noteAddress(id: number, trustedFrom: number): void {
    this.accounts.run('UPDATE session SET addressFrom = ? WHERE id = ?', trustedFrom, id);
  }

  /** The time until which the address waits that was added in the session; 0 without one. */
  notedAddress(id: number): number {
    return this.accounts.get<{ addressFrom: number }>('SELECT addressFrom FROM session WHERE id = ?', id)!.addressFrom;
  }

  end(id: number, reply: FastifyReply): void {
    this.accounts.run('DELETE FROM session WHERE id = ?', id);
    this.accounts.afterwards(() =>
      [sessionCookie, xsrfCookie].forEach((cookie) => reply.clearCookie(cookie, { path: '/' })),
    );
  }

  /** Signs the user out everywhere else, for there is a new password. */
  endOthers(userId: number, keptId: number | null): void {
    this.noteEnd('userId = ? AND id IS NOT ?', userId, keptId);
    this.accounts.run('DELETE FROM session WHERE userId = ? AND id IS NOT ?', userId, keptId);
  }

  /**
   * Whether the request shows a token that a new password has put out. So does the very browser in which it was set, if the
   * answer with the next token was lost on the way.
   */
  endedByPassword(request: FastifyRequest): boolean {
    const { token } = tokenOf(request);
    return !!token && !!this.accounts.get('SELECT 1 FROM endedToken WHERE tokenHash = ?', hash(token));
  }

  private noteEnd(which: string, ...values: (number | null)[]): void {
    const sql = `INSERT INTO endedToken (tokenHash, endedAt) SELECT tokenHash, ? FROM session WHERE ${which}`;
    this.accounts.run(sql, clock.time(), ...values);
  }
}

/** The token that a request shows, if any. */
export function tokenOf({ headers, cookies }: FastifyRequest): { token: string | undefined; byHeader: boolean } {
  const [scheme, header] = headers.authorization?.split(' ') ?? [];
  const byHeader = scheme?.toLowerCase() === 'basic' && !!header;
  return { token: byHeader ? header : cookies[sessionCookie], byHeader };
}

/**
 * Lets the browser of our own page keep the key of the code that it awaits, for the page may be loaded anew meanwhile. No
 * script can read it there. Answers whether it does.
 */
export function keepCodeKey(key: string, seconds: number, request: FastifyRequest, reply: FastifyReply): boolean {
  if (!isOwnPage(request)) return false;
  const cookie = { path: '/', sameSite: 'strict', secure: request.protocol === 'https', httpOnly: true } as const;
  reply.setCookie(codeCookie, key, { ...cookie, maxAge: seconds });
  return true;
}
export const keptCodeKey = ({ cookies }: FastifyRequest): string => cookies[codeCookie] ?? '';

/** The page that this server sent: its browser keeps the cookies, so the token need not reach a script. */
function isOwnPage({ headers }: FastifyRequest): boolean {
  return headers.origin !== undefined && headers.origin.replace(/^https?:\/\//, '') === headers.host;
}
