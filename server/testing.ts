import type { FastifyInstance, LightMyRequestResponse } from 'fastify';
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type AccessLimitationType, BusinessUserStatus, InventoryMethod } from '../common/enums';
import { packedType } from '../common/packed-type';
import type { Permission } from '../common/permission';
import { buildApp } from './app';
import { calls } from './http/calls';
import type { Services } from './http/services';
import { faults } from './ledger/faults';
import { openServices } from './services';
import type { Settings } from './settings';
import { emptyBusiness, type FirstYear } from './store/business';
import type { Database } from './store/database';

/** Somebody signed in, with a business open. After each POST and DELETE the books must be without `faults`. */
export interface TestClient {
  userId: number;
  business: string;
  year: string;
  headers: Record<string, string>;
  /** Calls with the year's key and answers the parsed JSON; a refusal fails the test with its text. */
  get(path: string): Promise<any>;
  post(path: string, body?: unknown): Promise<any>;
  delete(path: string): Promise<any>;
  /**
   * Calls and answers status and text, for refusals and files. What changes something is sent twice, see `askTwice`,
   * unless the path ends with "?": while a book is replaced, the second could find the other one.
   */
  send(method: 'GET' | 'POST' | 'DELETE', path: string, body?: unknown, headers?: object): Promise<Answer>;
  /** The same person with another year open. */
  inYear(key: string): TestClient;
}
type Answer = Pick<LightMyRequestResponse, 'statusCode' | 'body' | 'rawPayload' | 'headers'>;

export interface TestServer {
  app: FastifyInstance;
  services: Services;
  /** Owns a business in IRR with the year 2026-03-21 to 2027-03-20. */
  owner: TestClient;
  /** Owns another business; nothing of the first is his or hers. */
  stranger: TestClient;
  /** Another member of the owner's business, with the given rights only. */
  member(...permissions: Permission[]): TestClient;
  /** Sets which records a member with a limiting right may see: by their codes, categories by path, projects by title. */
  limit(member: TestClient, limits: Partial<Record<AccessLimitationType, string[]>>): void;
  /** The owner's business's own file. */
  db: Database;
  close(): Promise<void>;
}

/** A server over an empty data folder, without a port. Close it when the tests of the file are done. */
export async function testServer(settings: Partial<Settings> = {}): Promise<TestServer> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const defaults = { host: '127.0.0.1', port: 0, dataFolder, clientFolder: '', clientOrigins: [], forTests: true };
  const services = openServices({ ...defaults, ...settings });
  const app = await buildApp(services.settings, services);

  const newBusiness = (ownerId: number, name: string) =>
    services.businesses.create(ownerId, { ...emptyBusiness, name }, testYear, 'fa');
  const ownerId = addUser(services, 'owner@example.com');
  const strangerId = addUser(services, 'stranger@example.com');
  const business = newBusiness(ownerId, 'First');
  let members = 0;
  return {
    app,
    services,
    owner: client(app, services, ownerId, business),
    stranger: client(app, services, strangerId, newBusiness(strangerId, 'Second')),
    member: (...permissions) => {
      const address = `member${++members}@example.com`;
      const userId = addUser(services, address);
      services.accounts.run(
        'INSERT INTO membership (businessKey, userId, address, status, permissions) VALUES (?, ?, ?, ?, ?)',
        business,
        userId,
        address,
        BusinessUserStatus.Accepted,
        JSON.stringify(permissions),
      );
      return client(app, services, userId, business);
    },
    limit: ({ userId }, limits) => {
      const limitations = JSON.stringify(Object.entries(limits).map(([type, codes]) => ({ type, codes })));
      services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, userId);
    },
    db: services.businesses.open(business)!,
    close: async () => {
      await app.close();
      services.clock.now = () => new Date();
      rmSync(dataFolder, { recursive: true, force: true });
    },
  };
}

/** Without a password: tests of signing in set one. */
function addUser({ accounts, clock }: Services, email: string): number {
  const sql = 'INSERT INTO user (email, confirmedEmail, name, createdAt) VALUES (?1, ?1, ?2, ?3) RETURNING id';
  return accounts.get<{ id: number }>(sql, email, email.split('@')[0], clock.now().toISOString())!.id;
}

/** How many rows each book had changed when it was last found sound. */
const soundAt = new WeakMap<Database, number>();

/** Fails the test whose call left the books broken. */
function expectSound(db: Database | undefined, call: string): void {
  const changes = () => db!.get<{ rows: number }>('SELECT total_changes() AS rows')!.rows;
  if (!db || soundAt.get(db) === changes()) return;
  const found = faults(db);
  if (found.length > 0) throw new Error(`After ${call} the books don't hold:\n${found.slice(0, 10).join('\n')}`);
  soundAt.set(db, changes());
}

const isChange = (method: string, path: string) =>
  calls.some(
    (call) =>
      call.changes && call.method === method && path.match(`^${call.path.replace(/:\\w+/g, '[^/?]+')}(\\?.+)?$`),
  );

/**
 * Sends a request that changes something twice, as if its answer was lost, and fails the test if it is done twice. Rows
 * that change at the same time may be those of others, so the request then goes once more.
 */
async function askTwice(
  ask: () => Promise<Answer>,
  files: () => (Database | undefined)[],
  call: string,
): Promise<Answer> {
  const changes = () => files().map((db) => db?.get<{ rows: number }>('SELECT total_changes() AS rows')!.rows);
  const answer = await ask();
  if (answer.statusCode !== 200) return answer;
  for (let tries = 0; tries < 10; tries++) {
    const before = changes();
    const again = await ask();
    if (again.body !== answer.body) throw new Error(`${call} is answered anew when it comes again: ${again.body}`);
    if (String(changes()) === String(before)) return answer;
  }
  throw new Error(`${call} is done again each time when it comes again`);
}

function client(
  app: FastifyInstance,
  services: Services,
  userId: number,
  business: string,
  year = `${business}y1`,
): TestClient {
  const { sessions, businesses } = services;
  const authorization = `basic ${sessions.create(userId)}`;
  const headers = { authorization, accept: packedType, 'ledgora-business-key': year };
  const send: TestClient['send'] = async (method, path, body, extra) => {
    const sent = { ...headers, ...extra };
    const key = sent['ledgora-business-key'].split('y')[0];
    // A test that marks its request itself tries what comes after a lost answer.
    const isOurs = isChange(method, path) && !path.includes('requestMark=');
    const mark = isOurs ? `${path.includes('?') ? '&' : '?'}requestMark=${randomUUID()}` : '';
    const ask = () => app.inject({ method, url: `/api/${path}${mark}`, headers: sent, payload: body as object });
    const answer = await (mark ? askTwice(ask, () => [services.accounts, businesses.open(key)], path) : ask());
    if (method !== 'GET') expectSound(businesses.open(key), path);
    return answer;
  };
  const json = async (method: 'GET' | 'POST' | 'DELETE', path: string, body?: unknown) => {
    const answer = await send(method, path, body);
    if (answer.statusCode !== 200) throw new Error(`${method} ${path}: ${answer.statusCode} ${answer.body}`);
    return JSON.parse(answer.body) as unknown;
  };
  return {
    userId,
    business,
    year,
    headers,
    get: (path) => json('GET', path),
    post: (path, body) => json('POST', path, body),
    delete: (path) => json('DELETE', path),
    send,
    inYear: (key) => client(app, services, userId, business, key),
  };
}

/** The times at which an invited member may come in: always. */
export const anyTime = {
  enable: false,
  enableHour: false,
  fromHour: 0,
  fromMinute: 0,
  toHour: 0,
  toMinute: 0,
  enableWeekday: false,
  weekdays: [],
  enableDateRange: false,
  from: '2026-04-01T00:00:00',
  to: '2026-04-01T00:00:00',
  editTime: 0,
};

export const testYear: FirstYear = {
  name: '1405',
  startDate: '2026-03-21',
  endDate: '2027-03-20',
  useInventorySystem: true,
  inventoryMethod: InventoryMethod.FIFO,
};
