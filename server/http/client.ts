import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import type { Settings } from '../settings';
import { isHere } from './own-address';

/** What the client is told by its first page; the server hands on what it doesn't know. */
export interface Environment {
  api?: string;
  publicUrl?: string;
  films?: Record<string, string>;
  rateService?: string;
  messagesStay?: boolean;
  demoAccount?: { username: string; password: string };
}

const environmentText = /(<script id="environment" type="application\/json">)([^<]*)/;
/** Names of built files carry a hash of their content: chunk-aBcD_345.js. */
const hashedName = /-[\w-]{8}\.\w+$/;

const readPage = ({ clientFolder }: Pick<Settings, 'clientFolder'>) =>
  readFileSync(join(clientFolder, 'index.html'), 'utf8');

/**
 * The settings that the installation has written into the client's first page, and those of the data folder, which
 * outlive a new version of the page.
 */
export function pageEnvironment(settings: Settings): Environment {
  const page = existsSync(settings.clientFolder) ? environmentText.exec(readPage(settings))?.[2].trim() : '';
  const file = join(settings.dataFolder, 'settings.json');
  // Some editors write a mark of their own before the text.
  const own = existsSync(file) ? readFileSync(file, 'utf8').replace(/^\uFEFF/, '') : '{}';
  const environment: Environment = { ...JSON.parse(page || '{}'), ...JSON.parse(own) };
  const { publicUrl } = environment;
  if (publicUrl && !(/^https?:/.test(publicUrl) && URL.canParse(publicUrl))) {
    throw new SyntaxError(`"publicUrl" is "${publicUrl}", and has to be an address such as https://books.example/`);
  }
  // Without its last "/", the last folder of an address would be taken for a page.
  return publicUrl ? { ...environment, publicUrl: publicUrl.replace(/\/?$/, '/') } : environment;
}

/** Names the script that stands in the first page, so that browsers run that one and no other that comes within a page. */
export function pageScript({ clientFolder }: Settings): string[] {
  const page = existsSync(clientFolder) ? readPage({ clientFolder }) : '';
  const scripts = [...page.matchAll(/<script>([^]*?)<\/script>/g)];
  return scripts.map(([, text]) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);
}

function pageWith(settings: Settings, environment: Environment) {
  // "<" would end the script in which the text stands.
  const text = JSON.stringify(environment).replaceAll('<', '\\u003c');
  const page = readPage(settings).replace(environmentText, (_, tag) => tag + text);
  return { page, compressed: brotliCompressSync(page) };
}

/**
 * Serves the built client. It has addresses of its own: a reload of any of them begins with its first page. Whoever sits
 * at this machine is told more than others.
 */
export async function serveClient(
  app: FastifyInstance,
  settings: Settings,
  forAll: Environment,
  forHere = () => forAll,
) {
  const pages = new Map<Environment, ReturnType<typeof pageWith>>();

  await app.register(fastifyStatic, {
    root: settings.clientFolder,
    index: false,
    preCompressed: true,
    cacheControl: false,
    setHeaders: (response, path) => {
      const file = path.replace(/\.br$/, '');
      response.header('cache-control', hashedName.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache');
    },
  });
  const sendPage = (request: FastifyRequest, reply: FastifyReply) => {
    const environment = isHere(settings, request) ? forHere() : forAll;
    if (!pages.has(environment)) pages.set(environment, pageWith(settings, environment));
    const { page, compressed } = pages.get(environment)!;
    reply.type('text/html; charset=utf-8').header('cache-control', 'no-cache').header('vary', 'accept-encoding');
    const brotli = /\bbr\b/.test(request.headers['accept-encoding'] ?? '');
    return brotli ? reply.header('content-encoding', 'br').send(compressed) : reply.send(page);
  };
  app.get('/', sendPage);
  app.setNotFoundHandler((request, reply) => {
    // A missing file is answered with 404: the first page in place of a script would fail in a way hard to understand.
    const file = /\.\w+$/.test(request.url.split('?')[0]);
    // Mail programs look at a customer's link by HEAD before they show it.
    return !['GET', 'HEAD'].includes(request.method) || file ? reply.code(404).send() : sendPage(request, reply);
  });
}
