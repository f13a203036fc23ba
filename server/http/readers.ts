import type { FastifyReply } from 'fastify';
import { Readable } from 'node:stream';
import type { BusinessContext, Call, OpenContext } from './calls';
import { Refusal } from './refusal';

/** The reading calls that go through as much as a report does. */
export const longReads = [
  'contact/withoutTransactions',
  'documentAggregation/getAccounts',
  'exchange/getExchangeItems',
  'formDesigner/print',
  'installment/getInstallmentReport',
  'inventory/getInventoryBalanceItems',
  'paidCheck/list2',
  'product/getWithoutTransactionProducts',
  'public/contact/:key',
  'public/contactCheckPrint',
  'public/contactExcel',
  'public/contactPrint',
  'public/contactTransactions/:key/:accountId',
  'public/priceList/:key',
  'receivedCheck/list2',
  'sms/recipientsCount',
  'warehouse/allInventoryList',
  'warehouse/differenceList',
  'warehouse/inventoryList2',
];

/**
 * Whether a call is answered by a reader. Reports, exports, prints and searches may go through years of books, so they
 * are answered beside the process that saves, by readers that open the same files and can change nothing in them.
 */
export const isForReaders = ({ path, scope, changes, options }: Call): boolean =>
  (longReads.includes(path) || (/^(export|print|report|search)\//.test(path) && /business|year/.test(scope))) &&
  !changes &&
  !options.upload;

/** A request and its answer as plain data: they go from process to process. */
export interface Asked {
  method: 'GET' | 'POST';
  url: string;
  headers: Record<string, string | string[] | undefined>;
  payload?: string;
  remoteAddress?: string;
}
export interface Answered {
  statusCode: number;
  headers: Record<string, string>;
  /** The body in pieces, so that others get their turn while a long answer is handed on. */
  body: Uint8Array[];
  /** The reader has grown so large by this call that a new one costs less. */
  spent?: boolean;
}

/** A process that answers one call after the other. */
export interface Reader {
  answer(asked: Asked): Promise<Answered>;
  /** Ends the reader, also in the middle of a call; then it holds no file open. */
  end(): Promise<void>;
  /** Resolves when the reader has ended, also by itself. */
  ended?: Promise<unknown>;
}

/** Whoever may call without signing in, and the business that such a call is about: only its reader finds out which. */
const outsiders = 0;
const anyBusiness = '';

interface Job {
  asked: Asked;
  userId: number;
  businessKey: string;
  done(answer: Answered): void;
  fail(error: unknown): void;
}

/**
 * A reader with the call that it answers. It ends when it has had none for long, and keeps the files open that it has
 * read.
 */
interface Place {
  reader: Reader;
  businessKeys: Set<string>;
  job: Job | null;
  rest?: NodeJS.Timeout;
  /** The reader is too large, and ends as soon as another is there. */
  spent?: boolean;
  /** The reader was ended because it held a file open; its call begins anew in another. */
  left?: boolean;
}

/**
 * The milliseconds for which a call whose caller has gone may still run: ending a reader for a quick one isn't worth
 * it.
 */
const patience = 1000;
/** The milliseconds in which most calls end, sooner than another reader has started. */
const quick = 100;
const longestRest = 5 * 60_000;

/**
 * Hands the calls to readers. They are started when they are needed, up to a limit, and no single user gets them all.
 */
export class Readers {
  private places: Place[] = [];
  private waiting: Job[] = [];
  private starting = false;
  private closed = false;

  constructor(
    private readonly start: () => Promise<Reader>,
    private readonly most: number,
  ) {}

  /** Lets a reader answer the call, which is dropped when the caller has gone. */
  answer(
    asked: Asked,
    { user, business }: Pick<Partial<BusinessContext>, 'user' | 'business'>,
    gone: (then: () => void) => void,
  ): Promise<Answered> {
    return new Promise((done, fail) => {
      const [userId, businessKey] = [user?.id ?? outsiders, business?.key ?? anyBusiness];
      const job: Job = { asked, userId, businessKey, done, fail };
      this.waiting.push(job);
      gone(() => {
        this.waiting = this.waiting.filter((one) => one !== job);
        setTimeout(() => this.end((place) => place.job === job), patience).unref();
        fail(new Refusal('Canceled'));
      });
      this.next();
    });
  }

  /** Starts a reader when somebody begins to work in a business, so that the first report needn't wait for it. */
  standBy(): void {
    if (!this.starting && this.places.length === 0) void this.add();
  }

  /** Closes a business's file wherever it is open. Calls that were answered there begin anew. */
  async leave(businessKey: string): Promise<void> {
    const reads = ({ businessKeys }: Place) => businessKeys.has(businessKey) || businessKeys.has(anyBusiness);
    // A waiting call may open the file again meanwhile, so this is repeated.
    while (this.places.some(reads)) {
      this.places.filter(reads).forEach((place) => (place.left = true));
      await this.end(reads);
    }
  }

  async close(): Promise<void> {
    this.closed = true;
    this.waiting = [];
    await this.end(() => true);
  }

  private async end(which: (place: Place) => boolean): Promise<void> {
    const ending = this.places.filter(which);
    this.places = this.places.filter((place) => !ending.includes(place));
    await Promise.all(
      ending.map((place) => {
        clearTimeout(place.rest);
        return place.reader.end();
      }),
    );
  }

  private async add(): Promise<void> {
    this.starting = true;
    try {
      const place: Place = { reader: await this.start(), businessKeys: new Set(), job: null };
      this.places.push(place);
      this.letRest(place);
      void this.end(({ spent, job }) => !!spent && !job);
      void place.reader.ended?.then(() => this.end((one) => one === place));
      if (this.closed) await this.end(() => true);
    } catch (error) {
      this.waiting.splice(0).forEach(({ fail }) => fail(error));
    }
    this.starting = false;
    this.next();
  }

  private letRest(place: Place): void {
    place.job = null;
    place.rest = setTimeout(() => this.end((one) => one === place), longestRest).unref();
  }

  /** Starts a reader in place of one that has grown too large, which serves until the new one is there. */
  private replace(place: Place): void {
    place.spent = true;
    if (this.places.some(({ spent }) => !spent)) void this.end((one) => one === place);
    else if (!this.starting) void this.add();
  }

  /** The next call that may begin, in the order in which they came. */
  private nextJob(): Job | undefined {
    const working = (userId: number) => this.places.filter(({ job }) => job?.userId === userId).length;
    return this.waiting.find(({ userId }) => working(userId) < this.most - 1);
  }

  private next(): void {
    for (const place of this.places.filter(({ job }) => !job)) {
      const job = this.nextJob();
      if (job) void this.run(place, job);
    }
    if (!this.nextJob() || this.starting || this.places.length === this.most) return;
    this.starting = true;
    setTimeout(
      () => {
        if (this.nextJob()) return void this.add();
        this.starting = false;
      },
      this.places.length > 0 ? quick : 0,
    );
  }

  private async run(place: Place, job: Job): Promise<void> {
    this.waiting = this.waiting.filter((one) => one !== job);
    clearTimeout(place.rest);
    place.job = job;
    place.businessKeys.add(job.businessKey);
    try {
      const answer = await place.reader.answer(job.asked);
      job.done(answer);
      this.letRest(place);
      if (answer.spent) this.replace(place);
    } catch (error) {
      if (place.left) this.waiting.push(job);
      else job.fail(error);
      void this.end((one) => one === place);
    }
    this.next();
  }
}

/** Headers that belong to one connection, or to a body that is written anew. */
const ofConnection = ['connection', 'content-length', 'date', 'keep-alive', 'transfer-encoding'];
export const withoutConnection = <T>(headers: Record<string, T>) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !ofConnection.includes(name)));

/** Lets a reader answer; the caller sees no difference. */
export async function answerAside(
  readers: Readers,
  context: OpenContext & Partial<BusinessContext>,
  sent: unknown,
): Promise<FastifyReply> {
  const { request, reply } = context;
  const asked = {
    method: request.method as Asked['method'],
    url: request.url,
    headers: withoutConnection(request.headers),
    payload: sent === null ? undefined : JSON.stringify(sent),
    remoteAddress: request.socket.remoteAddress,
  };
  const gone = (then: () => void) => reply.raw.once('close', () => reply.raw.writableFinished || then());
  const { statusCode, headers, body } = await readers.answer(asked, context, gone);
  const isDamaged = statusCode === 400 && Buffer.concat(body).toString() === 'Business-Is-Damaged';
  if (isDamaged && context.business) context.businesses.noteDamage(context.business.key, true);
  const length = body.reduce((sum, piece) => sum + piece.length, 0);
  return reply
    .code(statusCode)
    .headers({ ...headers, 'content-length': length })
    .send(Readable.from(body));
}
