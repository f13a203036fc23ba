import type { OpenContext } from './calls';
import { Refusal } from './refusal';

/** The file of a multipart request, held to the bytes that its call allows, with the form's other fields. */
export async function readUpload({ request }: OpenContext) {
  const fields: Record<string, string> = {};
  let file: { name: string; content: Buffer } | undefined;
  // To the end: the fields may stand behind the file.
  for await (const part of request.parts({ limits: { fileSize: request.routeOptions.bodyLimit } })) {
    if (part.type === 'field') fields[part.fieldname] = String(part.value);
    else file = { name: part.filename ?? '', content: await part.toBuffer() };
  }
  if (!file) throw new Refusal('Invalid-Data');
  return { ...file, fields };
}
