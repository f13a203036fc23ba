import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import type { Settings } from '../settings';

/** What the client is told by its first page. */
export interface Environment {
  api: string;
  demoAccount?: { username: string; password: string };
}

const environmentText = /(<script id="environment" type="application\/json">)[^<]*/;
/** Names of built files carry a hash of their content: chunk-aBcD_345.js. */
const hashedName = /-[\w-]{8}\.\w+$/;

/** Serves the built client. It has addresses of its own: a reload of any of them begins with its first page. */
export async function serveClient(app: FastifyInstance, { clientFolder }: Settings, environment: Environment) {
  // "<" would end the script in which the text stands.
  const text = JSON.stringify(environment).replaceAll('<', '\\u003c');
  const page = readFileSync(join(clientFolder, 'index.html'), 'utf8').replace(environmentText, (_, tag) => tag + text);
  const compressed = brotliCompressSync(page);

  await app.register(fastifyStatic, {
    root: clientFolder,
    index: false,
    preCompressed: true,
    cacheControl: false,
    setHeaders: (response, path) => {
      const file = path.replace(/\.br$/, '');
      response.header('cache-control', hashedName.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache');
    },
  });
  const sendPage = (request: FastifyRequest, reply: FastifyReply) => {
    reply.type('text/html; charset=utf-8').header('cache-control', 'no-cache').header('vary', 'accept-encoding');
    const brotli = /\bbr\b/.test(request.headers['accept-encoding'] ?? '');
    return brotli ? reply.header('content-encoding', 'br').send(compressed) : reply.send(page);
  };
  app.get('/', sendPage);
  app.setNotFoundHandler((request, reply) => {
    // A missing file is told as such: the first page in place of a script would fail in a way hard to understand.
    const file = /\.\w+$/.test(request.url.split('?')[0]);
    return request.method !== 'GET' || file ? reply.code(404).send() : sendPage(request, reply);
  });
}
