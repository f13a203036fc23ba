import fastifyCors from '@fastify/cors';
import fastifyMultipart from '@fastify/multipart';
import fastifyRateLimit from '@fastify/rate-limit';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { FastifyError, FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { InvoiceType } from '../../common/enums';
import { maySeeSalesPrices, mayUseCosts, seesAllInvoices } from '../../common/rights';
import { lastEntry } from '../store/action-log';
import { type Database, fileFault, told } from '../store/database';
import { translators } from '../texts';
import { answerOnce } from './answer-once';
import { type BusinessContext, calls, type Call, type Member, type OpenContext } from './calls';
import { contextOf, languageOf } from './context';
import { FileAnswer, PackedAnswer } from './file-answer';
import { html, pageAnswer } from './html';
import { answerAside, isForReaders, type Readers } from './readers';
import { notAllowed, Refusal } from './refusal';
import type { Services } from './services';
import { readUpload } from './upload';

/** Requests allowed in a minute by one address: far above what screens need, far below what guessing needs. */
const commonLimit = 3000;
const kilobyte = 1024;

/** Tells with each answer up to which entry of the log it takes account of what was done; see `changed-since.ts`. */
const entryHeader = 'ledgora-last-entry';

/**
 * Puts every declared call on the wire: all of them pass the same checks in the same order. Without `readers` this
 * process is a reader itself: it has only the calls that are for readers, and the process that hands them on has
 * counted them.
 */
export function callsOnTheWire(services: Services, readers?: Readers) {
  return async (api: FastifyInstance) => {
    api.setErrorHandler(answerError);
    // Forms of other sites can send plain text without asking first; JSON they can't. A POST without a body is fine.
    api.removeContentTypeParser(['application/json', 'text/plain']);
    const parseJson = api.getDefaultJsonParser('error', 'error');
    api.addContentTypeParser<string>('application/json', { parseAs: 'string' }, (request, text, done) =>
      text === '' ? done(null, null) : parseJson(request, text, done),
    );
    // The buttons of the server's own pages post a form without fields: their address says all.
    api.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_, __, done) =>
      done(null, null),
    );
    const { clientOrigins, forTests } = services.settings;
    if (clientOrigins.length > 0) {
      const methods = ['GET', 'POST', 'DELETE'];
      const exposedHeaders = [entryHeader];
      await api.register(fastifyCors, { origin: clientOrigins, credentials: true, methods, exposedHeaders });
    }
    await api.register(fastifyMultipart, { limits: { files: 1, fields: 20, fieldSize: 100 * kilobyte } });
    if (!forTests && readers) {
      await api.register(fastifyRateLimit, {
        max: commonLimit,
        timeWindow: 60_000,
        errorResponseBuilder: () => new Refusal('Too-Many-Request', 499),
      });
    }
    for (const call of readers ? calls : calls.filter(isForReaders)) {
      const { perMinute, upload } = call.options;
      api.route({
        method: call.method,
        url: `/${call.path}`,
        exposeHeadRoute: false,
        config: perMinute ? { rateLimit: { max: perMinute, timeWindow: 60_000 } } : {},
        // Strangers send little, so their limit is low; the largest documents and pictures stay below the other.
        bodyLimit: upload ?? (call.scope === 'open' ? 64 : 8 * 1024) * kilobyte,
        // The right is checked before the body is read: who may not call need not send it.
        preParsing: async (request, reply) => {
          if (call.method !== 'GET') contextOf(call, services, request, reply);
        },
        handler: async (request, reply) => {
          refuseOtherBodies(call, request);
          if (upload !== undefined) await readUpload({ request });
          // The right is checked again now that the body is there: a caller can hold it back until long after the right
          // was taken away.
          const context = contextOf(call, services, request, reply);
          const hidden = 'member' in context ? pricesHiddenFrom(context.member as Member) : [];
          if ('answer' in context) return sendAnswer(reply, context.answer, hidden);
          const body = checkedBody(call, request);
          // To filter or sort by a price would give away what the rows don't tell.
          if (hidden.length && !call.changes && asksFor(hidden, body)) throw notAllowed();
          if ('business' in context) readers?.standBy();
          if (readers && isForReaders(call)) {
            call.options.before?.(context, body);
            return answerAside(readers, context, body);
          }
          const answer = await noting(readers && context, async () => answerOnce(call, context, body));
          if (reply.sent) return reply;
          if ('db' in context) reply.header(entryHeader, lastEntry(context.db as Database));
          return sendAnswer(reply, answer, hidden);
        },
      });
    }
    api.all('/*', () => {
      throw new Refusal('Page-Not-Found', 404);
    });
  };
}

/** Does something, and lets the list of businesses tell at once of a damaged file that is met by that. */
async function noting<T>(context: OpenContext | BusinessContext | undefined, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    const isDamaged = fileFault(error) === 'damaged';
    if (isDamaged && context && 'business' in context) context.businesses.noteDamage(context.business.key, true);
    throw error;
  }
}

function refuseOtherBodies(call: Call, request: FastifyRequest): void {
  if (request.isMultipart() !== (call.options.upload !== undefined)) throw new Refusal('Invalid-Data');
}

function checkedBody(call: Call, request: FastifyRequest): unknown {
  if (!call.body) return null;
  if (isTrap(request.body)) throw new Refusal('Invalid-Data');
  // The check is compiled at the call's first use: hundreds of them would delay the start.
  const check = request.compileValidationSchema(call.body);
  if (check(request.body)) return request.body;
  const [{ instancePath, message }] = check.errors!;
  // This is written to the console for whoever writes a client; the user can't do anything with it.
  console.warn(`${call.method} ${call.path}: ${instancePath.slice(1).replaceAll('/', '.')} ${message}`);
  throw new Refusal('Invalid-Data');
}

/** The deepest nesting that a body may have; no record or filter comes near it. */
const mostLevels = 200;

/** Whether handlers would stumble over a value: it has no form as a text, or is too deep to go down. */
function isTrap(value: unknown, level = 0): boolean {
  if (typeof value !== 'object' || value === null) return false;
  if (level > mostLevels || Object.hasOwn(value, 'toString') || Object.hasOwn(value, 'valueOf')) return true;
  return Object.values(value).some((one) => isTrap(one, level + 1));
}

/**
 * The members of a product that somebody may not see: what it costs to buy, at what price it was sold, and the last prices
 * where they may come from an invoice that is closed to him or her. Many records contain products, so this is taken out
 * here, for all of them.
 */
const pricesHiddenFrom = (member: Member): string[] => [
  ...(mayUseCosts(member) ? [] : ['purchaseCost', 'lastPurchaseCost']),
  ...(seesAllInvoices(member, InvoiceType.Bill) ? [] : ['lastPurchaseCost']),
  ...(maySeeSalesPrices(member) && seesAllInvoices(member, InvoiceType.Sales) ? [] : ['lastSalesPrice']),
];

/** Whether one of the names stands in a request as a value, not as the name of a member. */
const asksFor = (names: string[], body: unknown) =>
  new RegExp(`"([\\w.]+\\.)?(${names.join('|')})"(?!:)`, 'i').test(JSON.stringify(body));

/** The length from which answers are packed: shorter ones are sent sooner than packed. */
const worthPacking = 10_000;
/** This level of packing is faster than any line, and nearly as small as can be; the process goes on meanwhile. */
const packed = {
  br: (text: Buffer) => promisify(brotliCompress)(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }),
  gzip: (text: Buffer) => promisify(gzip)(text, { level: 3 }),
};

async function sendAnswer(reply: FastifyReply, answer: unknown, hidden: string[]): Promise<FastifyReply> {
  // What is in the books stays out of caches, unless the handler says otherwise.
  if (!reply.hasHeader('cache-control')) reply.header('cache-control', 'no-store');
  if (answer instanceof FileAnswer) {
    const { content, type, name } = answer;
    if (name) reply.header('content-disposition', `attachment; filename*=UTF-8''${encodeURIComponent(name)}`);
    return reply.type(type).send(content);
  }
  reply.type('application/json; charset=utf-8');
  const content = answer instanceof PackedAnswer ? answer.for(reply.request.headers.accept) : answer;
  const withoutHidden = (name: string, value: unknown) => (hidden.includes(name) ? 0 : value);
  const text = Buffer.isBuffer(content)
    ? content
    : JSON.stringify(content ?? null, hidden.length ? withoutHidden : undefined);
  const accepted = String(reply.request.headers['accept-encoding']);
  const encoding = (['br', 'gzip'] as const).find((name) => accepted.includes(name));
  if (text.length < worthPacking) return reply.send(text);
  // The bytes are made once: counting, packing and sending would each make them from the text again.
  const bytes = typeof text === 'string' ? Buffer.from(text) : text;
  if (!encoding) return reply.send(bytes);
  reply.header('content-encoding', encoding).header('vary', 'accept-encoding');
  return reply.send(await packed[encoding](bytes));
}

/** All browsers ask so for the pages that they open, and no program does. */
const isPageVisit = /^text\/html,application\/xhtml\+xml/;

/**
 * Answers everything that goes wrong, in the statuses and plain texts that clients know. Whoever has opened an address in
 * the browser, or pressed a button on one of the server's own pages, reads the text on a page.
 */
export function answerError(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
  const { status, text } = error instanceof Refusal ? error : refusalFor(error, request);
  if (status === 500 || fileFault(error)) console.error(`${request.method} ${request.routeOptions.url}`, told(error));
  reply.code(status);
  if (!isPageVisit.test(request.headers.accept ?? '')) return reply.type('text/plain; charset=utf-8').send(text);
  const language = languageOf(request);
  const [title, sentence, back] = ['Error', text, 'Back'].map((one) => translators[language].translate(one));
  // A button's address lies below that of its page, on which it can be pressed once more.
  const page = request.url.replace(/\/[^/?]*(?=\?|$)/, '');
  const way = request.method === 'POST' ? html`<p><a href="${page}">${back}</a></p>` : '';
  const { type, content } = pageAnswer(
    language,
    title,
    html`<main>
      <p>${sentence}</p>
      ${way}
    </main>`,
  );
  return reply.type(type).send(content);
}

/** The faults of a file about which people can do more than try again. */
const fileFaults = {
  damaged: 'Business-Is-Damaged',
  newer: 'Business-Is-Newer',
  full: 'Disk-Is-Full',
  closed: 'File-Is-Closed',
  missing: 'File-Is-Missing',
  locked: null,
};

function refusalFor(error: FastifyError, { headers }: FastifyRequest): { status: number; text: string } {
  const fault = fileFault(error);
  const text = fault && fileFaults[fault];
  // The status is not 500, whose text clients don't show.
  if (text) return { status: 400, text };
  const { statusCode = 500 } = error;
  if (statusCode >= 500) return { status: 500, text: 'Internal-Server-Error' };
  if (statusCode !== 413) return { status: 400, text: 'Invalid-Data' };
  return {
    status: 400,
    text: headers['content-type']?.startsWith('multipart/') ? 'File-Is-Too-Large' : 'Data-Too-Large',
  };
}
