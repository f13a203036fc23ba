import type { FastifyError, FastifyRequest } from 'fastify';
import type { OpenContext } from './calls';
import { Refusal } from './refusal';

interface Upload {
  name: string;
  content: Buffer;
  /** The form's other fields. */
  fields: Record<string, string>;
}

const uploads = new WeakMap<FastifyRequest, Promise<Upload>>();

/**
 * Reads the file of a multipart request, which may have as many bytes as its call allows. It is complete before the
 * handler begins.
 */
export function readUpload({ request }: Pick<OpenContext, 'request'>): Promise<Upload> {
  if (!uploads.has(request)) uploads.set(request, receive(request));
  return uploads.get(request)!;
}

async function receive(request: FastifyRequest): Promise<Upload> {
  const fields: Record<string, string> = {};
  let file: { name: string; content: Buffer } | undefined;
  try {
    // The form is read to its end, for fields may stand behind the file.
    for await (const part of request.parts({ limits: { fileSize: request.routeOptions.bodyLimit } })) {
      if (part.type === 'field') fields[part.fieldname] = String(part.value);
      else file = { name: part.filename ?? '', content: await part.toBuffer() };
    }
  } catch (error) {
    // The upload is too large, cut short, or no form at all.
    throw new Refusal((error as FastifyError).statusCode === 413 ? 'File-Is-Too-Large' : 'Invalid-Data');
  }
  if (!file) throw new Refusal('Invalid-Data');
  return { ...file, fields };
}
