import type { FastifyInstance, FastifyRequest } from 'fastify';
import { isLocal, type Settings } from '../settings';
import { Refusal } from './refusal';

declare module 'fastify' {
  interface FastifyInstance {
    /** Where outsiders open the client, as its page says; empty when it doesn't. */
    publicUrl: string;
  }
}

/** A call, as far as it tells where clients of this server are opened. */
type Call = { request: FastifyRequest; settings: Settings };

/** Where the client may be opened: at this server, at the sites that it answers, and at the public address. */
export function ownOrigins({ request, settings }: Call): string[] {
  const { publicUrl } = request.server;
  const { origin = '' } = request.headers;
  // A proxy may keep back that the page came by https, or the port. Any program can name the origin that it likes.
  const isOwn = URL.canParse(origin) && new URL(origin).hostname === request.hostname;
  return [
    `${request.protocol}://${request.host}`,
    ...(isOwn ? [origin] : []),
    ...settings.clientOrigins,
    ...(publicUrl ? [new URL(publicUrl).origin] : []),
  ];
}

/**
 * Answers the address if it belongs to a client of this server or to the phone's app, and refuses all others: the server
 * sends nobody to a foreign site.
 */
export function ownAddress(call: Call, address: string): string {
  const sites = ['ledgora://', ...ownOrigins(call).map((origin) => `${origin}/`)];
  // In a mail, another address could follow behind a space or a new line.
  if (sites.some((site) => address.startsWith(site)) && !/\s/.test(address)) return address;
  throw new Refusal('Invalid-Data');
}

/** The parts of a request that say where this server is reached. */
export type Origin = { server: Pick<FastifyInstance, 'publicUrl'>; protocol: string; host: string };

/** The address at which outsiders open one of the client's public pages. */
export function publicAddress(request: Origin, page: string): string {
  return new URL(page, request.server.publicUrl || `${request.protocol}://${request.host}`).href;
}

/**
 * Whether the request is of whoever sits at this machine: not of a site whose name was made to point here, and not of a
 * visitor who comes through another server.
 */
export function isHere(settings: Settings, request: FastifyRequest): boolean {
  const forwarded = ['forwarded', 'x-forwarded-for', 'x-real-ip', 'via'].some((name) => name in request.headers);
  return isLocal(settings) && ['127.0.0.1', 'localhost', '[::1]'].includes(request.hostname) && !forwarded;
}
