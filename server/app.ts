import fastifyCookie from '@fastify/cookie';
import fastifyHelmet from '@fastify/helmet';
import fastify, { type FastifyInstance } from 'fastify';
import { existsSync, readdirSync } from 'node:fs';
import { setImmediate } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { demoAccount, watchPassword } from './demo/account';
import { type Environment, pageEnvironment, pageScript, serveClient } from './http/client';
import { type Answered, type Asked, type Reader, Readers, withoutConnection } from './http/readers';
import type { Services } from './http/services';
import { startTimers } from './http/timers';
import { answerError, callsOnTheWire } from './http/wire';
import { closeServices, openServices } from './services';
import { isLocal, type Settings } from './settings';
import { backUpAccounts } from './store/accounts-backup';

/** The whole server, not yet listening. Unless it is given readers in processes of their own, they work in this one. */
export async function buildApp(
  settings: Settings,
  services = openServices(settings),
  readers = new Readers(() => openReader(services), 2),
): Promise<FastifyInstance> {
  const { app, environment } = await emptyApp(settings);
  const originOf = (address = '') => (URL.canParse(address) ? [new URL(address).origin] : []);
  const filmHosts = Object.values(environment.films ?? {}).flatMap((film) => originOf(film));
  app.addHook('onClose', async () => {
    await readers.close();
    closeServices(services);
  });
  services.businesses.endReaders = (key) => readers.leave(key);
  app.addHook('onListen', () => keepBackups(app, services));
  app.addHook('onListen', async () => startTimers(app, services));
  await app.register(fastifyHelmet, {
    // A proxy that speaks https says so itself, and for which of its names.
    strictTransportSecurity: false,
    // Clients that were loaded from elsewhere show this server's pictures.
    crossOriginResourcePolicy: { policy: settings.clientOrigins.length > 0 ? 'cross-origin' : 'same-origin' },
    contentSecurityPolicy: {
      useDefaults: false,
      directives: {
        'default-src': ["'self'"],
        'script-src': ["'self'", ...pageScript(settings)],
        'img-src': ["'self'", 'data:', 'blob:'],
        'connect-src': ["'self'", ...originOf(environment.rateService)],
        'media-src': ["'self'", 'data:', 'blob:', ...originOf(environment.films?.['setup'])],
        'frame-src': ["'self'", 'blob:', ...filmHosts],
        // Large workbooks and archives are packed beside the page.
        'worker-src': ["'self'", 'blob:'],
        // Components bring their styles along, inline.
        'style-src': ["'self'", "'unsafe-inline'"],
        'object-src': ["'none'"],
        'base-uri': ["'self'"],
        'frame-ancestors': ["'self'"],
      },
    },
  });
  await app.register(callsOnTheWire(services, readers), { prefix: '/api' });
  if (existsSync(settings.clientFolder)) {
    const messagesStay = !isLocal(settings);
    const forAll = { rateService: '/api/rates/', messagesStay, ...environment, api: '/api/' };
    // Only whoever sits at this machine is told of the demo account: strangers would share it.
    const forHere = isLocal(settings) && !forAll.demoAccount ? await withDemo(services, forAll) : undefined;
    await serveClient(app, settings, forAll, forHere);
  }
  return app;
}

/** What the page is told at this machine: it names the demo account too, for as long as that has its first password. */
async function withDemo(services: Services, forAll: Environment): Promise<() => Environment> {
  const forHere = { ...forAll, demoAccount: await demoAccount(services) };
  const holds = await watchPassword(services, forHere.demoAccount);
  return () => (holds() ? forHere : forAll);
}

async function emptyApp(settings: Settings) {
  await loadAreas();
  const environment = pageEnvironment(settings);
  // Bodies are taken as they come: "10" is no number, and what is not known is not looked at.
  const app: FastifyInstance = fastify({
    // The proxy says who calls: else all visitors would share its address, and with it the limits on attempts.
    trustProxy: settings.behindProxy ? 'loopback' : false,
    ajv: { customOptions: { coerceTypes: false, removeAdditional: false, useDefaults: false } },
    // An address that can't be read reaches no route, and so no route's handler of errors.
    frameworkErrors: answerError,
  });
  app.decorate('publicUrl', environment.publicUrl ?? '');
  await app.register(fastifyCookie);
  return { app, environment };
}

/** A reader in this process. It has the given services, but can change nothing in the books and accounts. */
export async function openReader(services: Partial<Services> & Pick<Services, 'settings'>): Promise<Reader> {
  const own = openServices(services.settings, true);
  const { accounts, businesses } = own;
  const { app } = await emptyApp(services.settings);
  await app.register(callsOnTheWire({ ...own, ...services, accounts, businesses }), { prefix: '/api' });
  let last: Promise<unknown> | undefined;
  let ended: Promise<void> | undefined;

  async function answer(asked: Asked): Promise<Answered> {
    // As a stream: else the whole answer would be read as a text as well.
    const response = await app.inject({ ...asked, payloadAsStream: true });
    const body = await response.stream().toArray();
    businesses.holdStill();
    if (ended) throw new Error('The reader was ended');
    const headers = withoutConnection(response.headers) as Answered['headers'];
    return { statusCode: response.statusCode, headers, body };
  }
  async function end(): Promise<void> {
    await last?.catch(() => null);
    closeServices(own);
    await collectGarbage();
  }
  return {
    answer: (asked) => (last = answer(asked)) as Promise<Answered>,
    end: () => (ended ??= end()),
  };
}

/** The driver keeps a closed file locked until the statements are collected that once read it. */
async function collectGarbage(): Promise<void> {
  setFlagsFromString('--expose-gc');
  (runInNewContext('gc') as () => void)();
  await setImmediate();
}

/**
 * Looks every ten minutes whether the accounts or a business are due for their daily backup, and once soon after the start:
 * some run the server for minutes only.
 */
async function keepBackups(app: FastifyInstance, { accounts, businesses, settings }: Services): Promise<void> {
  const backUp = () =>
    Promise.all([backUpAccounts(accounts, settings.dataFolder), businesses.backUpDaily()]).catch((error) =>
      console.error('The daily backup failed', error),
    );
  const timers = [setTimeout(backUp, 60 * 1000), setInterval(backUp, 10 * 60 * 1000)];
  app.server.on('close', () => timers.forEach(clearInterval));
}

/**
 * Every file below the folder, tests and their helpers (`…testing.ts`) aside, declares its calls when it is loaded. The
 * records of `kinds/` come along with those that name them.
 */
export async function loadAreas(): Promise<void> {
  const folder = new URL('./areas/', import.meta.url);
  // In a build the areas are compiled, and end in ".js".
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /(?<!\.spec|testing)\.[jt]s$/.test(name),
  );
  // One after the other: what they register for new businesses then has one order.
  for (const name of files.sort()) await import(/* @vite-ignore */ new URL(name, folder).href);
}
