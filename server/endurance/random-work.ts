import { EntryType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { type OpeningBalanceItemType, sectionOf } from '../../common/opening-balance';
import { numberedPieces } from '../../common/quantities';
import { Random } from '../demo/random';
import { readChart } from '../kinds/account';
import { addDays } from '../ledger/periods';
import { detailKinds } from '../ledger/rules';
import { MoveKind } from '../stock/moves';
import { serialsInStock } from '../stock/serials';
import { readBusiness, readYears } from '../store/business';
import type { TestClient, TestServer } from '../testing';

export type Linked = { id: number };
export type Body = Record<string, unknown>;
/** A call that changes something; without a body it is a DELETE. It goes to the newest year, unless a client is named. */
export type Call = [path: string, body?: unknown, client?: TestClient];
export type Task = (work: RandomWork) => Call | null | Promise<Call | null>;

/** Somebody who does all that an owner can do in a business, in any order and often wrongly; the same for a seed. */
export class RandomWork {
  readonly random: Random;
  /** What was asked and answered, the latest last. */
  readonly told: string[] = [];
  /** The latest body that each call has taken. */
  readonly accepted = new Map<string, unknown>();
  private names = 0;

  constructor(
    readonly server: TestServer,
    /** Each with how often it is done. */
    private readonly tasks: [name: string, weight: number, task: Task][],
    seed: number,
  ) {
    this.random = new Random(seed);
  }

  /** The business's file, which a restored backup replaces. */
  get db() {
    const { services, owner } = this.server;
    return services.businesses.open(owner.business)!;
  }
  get years() {
    return readYears(this.db, this.server.owner.business);
  }
  get business() {
    return readBusiness(this.db, this.server.owner.business);
  }
  get newest(): TestClient {
    return this.server.owner.inYear(this.years[0].key);
  }
  /** Works in the newest year, but for a few slips. */
  get client(): TestClient {
    const { newest, random, server, years } = this;
    return random.chance(2) ? server.owner.inYear(random.one(years).key) : newest;
  }

  /** Does one thing. A refusal is fine; a failure of the server, or books that don't hold, are not. */
  async step(): Promise<void> {
    let place = this.random.next() * this.tasks.reduce((sum, [, weight]) => sum + weight, 0);
    const [name, , task] = this.tasks.find(([, weight]) => (place -= weight) < 0)!;
    // Now and then a window that was left open sends what it held long ago.
    const old = this.random.chance(4) && this.random.one([...this.accepted]);
    const asked = old || (await task(this));
    if (!asked) return;
    const call = this.marked(asked);
    const { statusCode } = await this.send(call, name);
    if (statusCode === 200 && this.random.chance(10)) await this.repeat(call, name);
    this.checkSerials();
  }

  /** There are never more serial numbers in stock than pieces that came and weren't missed in a count. */
  private checkSerials(): void {
    const year = this.years[0].number;
    const numbers = groupBy(serialsInStock(this.db, year), ({ productId }) => productId);
    for (const [productId, own] of numbers) {
      const moves = this.db.all<{ quantity: number }>(
        'SELECT quantity FROM stockMove WHERE year = ? AND productId = ? AND warehouseId = 0 AND (quantity > 0 OR kind = ?)',
        year,
        productId,
        MoveKind.Shortage,
      );
      // A product's second unit may have had another size when they came; twelve is the most that there is.
      const pieces = moves.reduce((sum, { quantity }) => sum + numberedPieces(quantity, 12), 0);
      if (own.length > pieces) throw new Error(`product ${productId} has ${own.length} numbers for ${pieces} pieces`);
    }
  }

  /** Gives a save a mark of its own, as editors do. */
  private marked([path, body, ...by]: Call): Call {
    if (!/save|quick$/i.test(path) || Array.isArray(body)) return [path, body, ...by];
    return [path, { ...(body as Body), requestMark: this.name() }, ...by];
  }

  /** Sends a call once more, as whoever never saw its answer does. Only what has no mark happens again. */
  private async repeat(call: Call, name: string): Promise<void> {
    if (!/create$|close$|deleteYear/i.test(call[0])) await this.changesNothing(call, `${name} again`);
  }

  async changesNothing(call: Call, name: string): Promise<void> {
    const before = this.figures();
    await this.send(call, name);
    const after = this.figures();
    const changed = [...before.filter((one) => !after.includes(one)), ...after.filter((one) => !before.includes(one))];
    if (changed.length > 0) throw new Error(`${name} changed what is booked:\n${changed.join('\n')}`);
  }

  /** What the books come to. */
  private figures(): string[] {
    const sums = 'SELECT year, accountId, projectId, sum(debit) - sum(credit) AS sum FROM accountSum';
    const balances = `SELECT year, detailId, accountId, balance, currencyBalance FROM recordBalance
      WHERE balance <> 0 OR currencyBalance <> 0`;
    const stock = 'SELECT year, warehouseId, productId, round(quantity, 4) AS quantity, value FROM stockSum';
    const serials = 'SELECT year, productId, serial, sum(change) AS there FROM stockSerial GROUP BY 1, 2, 3';
    return [`${sums} GROUP BY 1, 2, 3 HAVING sum <> 0`, balances, stock, serials].flatMap((sql) =>
      this.db.all(sql).map((row) => JSON.stringify(row)),
    );
  }

  async send([path, body, client = this.client]: Call, name = path): Promise<{ statusCode: number; body: string }> {
    const method = body === undefined ? 'DELETE' : 'POST';
    this.told.push(`${name}: ${method} ${path} ${JSON.stringify(body)}`);
    const answer = await client.send(method, path, body as object, { language: 'en' });
    this.told.push(`  ${answer.statusCode} ${answer.body.slice(0, 200)}`);
    if (![200, 400, 404].includes(answer.statusCode)) throw new Error(`${path}: ${answer.statusCode} ${answer.body}`);
    if (answer.statusCode === 200) this.accepted.set(path, body);
    return answer;
  }

  /** Some record of a table, if there is one. */
  some(table: string, where = '1'): Linked | null {
    const rows = this.db.all<Linked>(`SELECT id FROM "${table}" WHERE ${where} ORDER BY id`);
    return rows.length > 0 ? { id: this.random.one(rows).id } : null;
  }

  /** The same of those that were booked in the newest year. */
  booked(table: string, where = '1'): Linked | null {
    return this.some(table, `year = ${this.years[0].number} AND ${where}`);
  }

  /** Works in the year in which a record was booked. */
  inYearOf(table: string, { id }: Linked): TestClient {
    const { year } = this.db.get<{ year: number }>(`SELECT year FROM "${table}" WHERE id = ?`, id)!;
    return this.server.owner.inYear(this.years.find(({ number }) => number === year)!.key);
  }

  perhaps<T>(value: T, percent = 30): T | null {
    return this.random.chance(percent) ? value : null;
  }

  name(): string {
    return `Name ${++this.names}`;
  }

  amount(): number {
    const { random } = this;
    return random.one([
      () => random.whole(1, 20) * 100,
      () => random.whole(1, 20) * 100,
      () => random.whole(1, 99_999),
      () => random.whole(1, 99_999) / 100,
      () => random.whole(1, 9) / 3,
      () => (random.chance(30) ? random.one([0, -5, 0.004, 1e9]) : 50),
    ])();
  }

  quantity(): number {
    return this.random.chance(3) ? this.random.one([0, -1, 1e12]) : this.random.one([1, 1, 2, 3, 5, 7, 12, 0.5, 1 / 3]);
  }

  /** Mostly of the year's first weeks, so that much falls on one day. */
  day(): string {
    const { startDate, endDate } = this.years[0];
    const { random } = this;
    const day = random.chance(3)
      ? random.one([endDate, addDays(startDate, -1)])
      : addDays(startDate, random.whole(0, 30));
    return `${day}T00:00:00`;
  }

  money() {
    const { currency, otherCurrencies } = this.business;
    const chosen = this.random.chance(80) ? currency : this.random.one(otherCurrencies.split(','));
    return { currency: chosen, currencyRate: this.random.one([1, 42.5, 0.013, 700, 1 / 3]) };
  }

  /** An account that takes entries, with what it asks for. */
  account(section: OpeningBalanceItemType | null = null): Body {
    const chart = readChart(this.db).filter(
      (one) => one.entryType !== EntryType.None && one.parentId !== 0 && (!section || sectionOf(one) === section),
    );
    const account = this.random.one(chart);
    const kind = detailKinds.find(({ detailType }) => detailType === account?.detailType);
    return { account, ...(kind && { [kind.member]: this.some(kind.member) }) };
  }

  /** A stored record, some of whose members are new; those that belong together are changed together. */
  async edited(path: string, record: Linked | null, fresh: Body, together: string[] = []): Promise<Body> {
    if (!record || this.random.chance(50)) return fresh;
    const { statusCode, body } = await this.client.send('GET', `${path}/${record.id}`);
    if (statusCode !== 200) return { ...fresh, ...record };
    const stored = JSON.parse(body) as Body;
    // Some callers overwrite whatever others have saved meanwhile.
    if (this.random.chance(50)) delete stored['stateMark'];
    const withAll = this.random.chance(50);
    const changed = Object.entries(fresh).filter(([key]) =>
      together.includes(key) ? withAll : this.random.chance(40),
    );
    return { ...stored, ...Object.fromEntries(changed) };
  }
}
