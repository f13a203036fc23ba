import type { FastifyRequest } from 'fastify';
import { Refusal } from './refusal';

/** An address of the client that calls, or of the phone's app: nobody is sent elsewhere on our word. */
export function ownAddress(request: FastifyRequest, address: string): string {
  const origin = request.headers.origin ?? `${request.protocol}://${request.host}`;
  if (address.startsWith(`${origin}/`) || address.startsWith('ledgora://')) return address;
  throw new Refusal('Invalid-Data');
}
