import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { join } from 'node:path';
import type { FastifyRequest } from 'fastify';
import type { Database } from '../store/database';
import { keepSecret, storedSecret } from './kept-secret';
import { tokenOf } from './sessions';

function equal(a: string, b: string): boolean {
  const [x, y] = [Buffer.from(a), Buffer.from(b)];
  return x.length === y.length && timingSafeEqual(x, y);
}

/**
 * How programs of others reach one business: they send the login token as phones send theirs, and the key in the header
 * LEDGORA-API-KEY. Both can be shown again, but are stored nowhere: they are worked out from a secret of this server.
 */
export class ApiAccess {
  private readonly secret: Buffer;

  constructor(
    dataFolder: string,
    private readonly accounts: Database,
  ) {
    const file = join(dataFolder, 'api-secret');
    this.secret = storedSecret(file) ?? keepSecret(file, randomBytes(32));
  }

  keysOf(businessKey: string): { apiKey: string; loginToken: string } {
    // The first question opens the access; until then no key works.
    this.accounts.run('UPDATE business SET apiKeyNumber = 1 WHERE key = ? AND apiKeyNumber = 0', businessKey);
    return this.keys(businessKey)!;
  }

  /** The old key works no more. */
  reset(businessKey: string): { apiKey: string; loginToken: string } {
    this.accounts.run('UPDATE business SET apiKeyNumber = apiKeyNumber + 1 WHERE key = ?', businessKey);
    return this.keys(businessKey)!;
  }

  /** Whether the request may act for the owner of the business. */
  allows(request: FastifyRequest, businessKey: string): boolean {
    const keys = this.keys(businessKey);
    const { token = '', byHeader } = tokenOf(request);
    const apiKey = String(request.headers['ledgora-api-key'] ?? '');
    return !!keys && byHeader && equal(token, keys.loginToken) && equal(apiKey, keys.apiKey);
  }

  /** A secret of this server's for one purpose. */
  secretFor(purpose: string): string {
    return createHmac('sha256', this.secret).update(purpose).digest('base64url');
  }

  private keys(businessKey: string) {
    const sql = 'SELECT apiKeyNumber AS number FROM business WHERE key = ? AND apiKeyNumber > 0';
    const row = this.accounts.get<{ number: number }>(sql, businessKey);
    const code = (text: string) => this.secretFor(text);
    return row && { apiKey: code(`key ${businessKey} ${row.number}`), loginToken: code(`login ${businessKey}`) };
  }
}
