/** What a call's description asks for, about one record. */
export function bodyFor(schema: any, id: number, name = ''): unknown {
  if ('const' in schema) return schema.const;
  if (schema.enum) return schema.enum[0];
  if (schema.anyOf) {
    // A choice that allows null is answered with null; otherwise its first form is followed.
    return schema.anyOf.some(({ type }: any) => type === 'null') ? null : bodyFor(schema.anyOf[0], id, name);
  }
  if (schema.allOf) return Object.assign({}, ...schema.allOf.map((one: any) => bodyFor(one, id)));
  switch (schema.type) {
    case 'object': {
      const members = Object.entries(schema.properties ?? {});
      return Object.fromEntries(members.map(([member, one]) => [member, bodyFor(one, id, member)]));
    }
    case 'array':
      return [];
    case 'string':
      return { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', currency: 'IRR' }[name] ?? '';
    case 'boolean':
      return true;
    default:
      // A number named contactId gets the record's id. Others, projectId among them, get their
      // minimum but nothing below 0: a minimum of 1 gives 1, and one of -5 gives 0.
      return /id$/i.test(name) && name !== 'projectId' ? id : Math.max(schema.minimum ?? 0, 0);
  }
}
