import { Refusal } from './refusal';
import type { OpenContext } from './calls';

/** The file of a multipart request, held to the bytes that its call allows, with the form's other fields. */
export async function readUpload({ request }: OpenContext) {
  const part = await request.file({ limits: { fileSize: request.routeOptions.bodyLimit } });
  if (!part) throw new Refusal('Invalid-Data');
  const content = await part.toBuffer();
  const fields = Object.entries(part.fields).flatMap(([name, field]) =>
    field && !Array.isArray(field) && field.type === 'field' ? [[name, String(field.value)]] : [],
  );
  return { name: part.filename, content, fields: Object.fromEntries(fields) as Record<string, string> };
}
