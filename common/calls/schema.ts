declare const read: unique symbol;
declare const given: unique symbol;
const optional = Symbol('optional');

/**
 * Describes what a body holds, as JSON Schema. For the compiler it stands for what the server reads, and for what the
 * client gives: that is the same but for days.
 */
export interface Schema<Read = unknown, Given = Read> {
  readonly [read]: Read;
  readonly [given]: Given;
}
export type Members = Record<string, Schema>;
export type Static<S extends Schema> = S[typeof read];
export type Given<S extends Schema> = S[typeof given];

export interface Optional {
  readonly [optional]: true;
}
type Flat<T> = { [K in keyof T]: T[K] };
export type BodyOf<M extends Members> = Flat<
  { -readonly [K in keyof M as M[K] extends Optional ? never : K]: Static<M[K]> } & {
    -readonly [K in keyof M as M[K] extends Optional ? K : never]?: Static<M[K]>;
  }
>;
type GivenOf<M extends Members> = Flat<
  { -readonly [K in keyof M as undefined extends Given<M[K]> ? never : K]: Given<M[K]> } & {
    -readonly [K in keyof M as undefined extends Given<M[K]> ? K : never]?: Given<M[K]>;
  }
>;

const schema = <Read, Given = Read>(description: object) => description as Schema<Read, Given>;
const plain =
  <T>(type: string) =>
  (options?: object) =>
    schema<T>({ type, ...options });

/** One description gives the check and the type. */
export const Type = {
  Any: () => schema<any>({}),
  Array: <Read, Given>(items: Schema<Read, Given>, options?: object) =>
    schema<Read[], Given[]>({ type: 'array', items, ...options }),
  Boolean: plain<boolean>('boolean'),
  // The compiler writes the names of numbers into an enum as well.
  Enum: <E extends Record<string, string | number>>(values: E) =>
    schema<E[keyof E]>({
      enum: Object.entries(values).flatMap(([name, value]) => (isNaN(Number(name)) ? [value] : [])),
    }),
  Integer: plain<number>('integer'),
  Literal: <const T>(value: T) => schema<T>({ const: value }),
  Null: plain<null>('null'),
  Number: plain<number>('number'),
  Object: <M extends Members>(properties: M, options?: object) =>
    ({
      type: 'object',
      properties,
      required: Object.keys(properties).filter((name) => !(optional in properties[name])),
      ...options,
    }) as unknown as Schema<BodyOf<M>, GivenOf<M>> & { properties: M },
  Optional: <Read, Given>(one: Schema<Read, Given>) =>
    ({ ...one, [optional]: true }) as unknown as Schema<Read, Given | undefined> & Optional,
  Record: <T>(_: Schema<string>, additionalProperties: Schema<T>) =>
    schema<Record<string, T>>({ type: 'object', additionalProperties }),
  String: plain<string>('string'),
  Union: <S extends Schema>(anyOf: S[]) => schema<Static<S>, Given<S>>({ anyOf }),
  Unknown: () => schema<unknown>({}),
};
