import type { FastifyInstance, FastifyRequest } from 'fastify';
import { isLocal, type Settings } from '../settings';
import { Refusal } from './refusal';

declare module 'fastify' {
  interface FastifyInstance {
    /** Where outsiders open the client, as its page says; empty when it doesn't. */
    publicUrl: string;
  }
}

/**
 * Answers the address if it belongs to the client that calls, the public one or the phone's app, and refuses all
 * others: the server sends nobody to a foreign site.
 */
export function ownAddress(request: FastifyRequest, address: string): string {
  const { publicUrl } = request.server;
  const origins = [request.headers.origin ?? `${request.protocol}://${request.host}`];
  if (publicUrl) origins.push(new URL(publicUrl).origin);
  if (origins.some((origin) => address.startsWith(`${origin}/`)) || address.startsWith('ledgora://')) return address;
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
