import type { Type as Builder } from 'typebox';

export type { Static, TSchema } from 'typebox';

type Used = Pick<
  typeof Builder,
  | 'Any'
  | 'Array'
  | 'Boolean'
  | 'Enum'
  | 'Integer'
  | 'Intersect'
  | 'Literal'
  | 'Null'
  | 'Number'
  | 'Object'
  | 'Optional'
  | 'Record'
  | 'String'
  | 'Union'
  | 'Unknown'
>;

type Schema = Record<string | symbol, unknown>;
const optional = Symbol('optional');
const plain = (type: string) => (options?: Schema) => ({ type, ...options });

/**
 * Describes the bodies of calls: one description gives the check and the type. The types are typebox's; its 700 files
 * would take half of the server's start, and what they make of a description is no more than this.
 */
export const Type = {
  Any: () => ({}),
  Array: (items: Schema, options?: Schema) => ({ type: 'array', items, ...options }),
  Boolean: plain('boolean'),
  // The compiler writes the names of numbers into an enum as well.
  Enum: (values: Record<string, unknown>) => ({
    enum: Object.entries(values).flatMap(([name, value]) => (isNaN(Number(name)) ? [value] : [])),
  }),
  Integer: plain('integer'),
  Intersect: (allOf: Schema[]) => ({ allOf }),
  Literal: (value: unknown) => ({ const: value }),
  Null: plain('null'),
  Number: plain('number'),
  Object: (properties: Record<string, Schema>, options?: Schema) => ({
    type: 'object',
    properties,
    required: Object.keys(properties).filter((name) => !(optional in properties[name])),
    ...options,
  }),
  Optional: (schema: Schema) => ({ ...schema, [optional]: true }),
  Record: (_: Schema, additionalProperties: Schema) => ({ type: 'object', additionalProperties }),
  String: plain('string'),
  Union: (anyOf: Schema[]) => ({ anyOf }),
  Unknown: () => ({}),
} as unknown as Used;
