import fastifyStatic from '@fastify/static';
import fastify, { type FastifyInstance } from 'fastify';
import { existsSync } from 'node:fs';
import type { Settings } from './settings';

/** The whole server, not yet listening. */
export async function buildApp(settings: Settings): Promise<FastifyInstance> {
  const app = fastify();
  if (existsSync(settings.clientFolder)) {
    await app.register(fastifyStatic, { root: settings.clientFolder });
    // The client has its own addresses: a reload of any of them begins with its first page.
    app.setNotFoundHandler((request, reply) =>
      request.url.startsWith('/api/')
        ? reply.code(404).type('text/plain').send('Not-Found')
        : reply.sendFile('index.html'),
    );
  }
  return app;
}
