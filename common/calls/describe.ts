import { type Members, type Schema, Type } from './schema';

/** A call's body, null for a GET, and what it answers: that is known to the compiler alone. */
export interface Call<Body extends Schema | null = Schema | null, Answer = unknown> {
  body: Body;
  answer?: Answer;
}

/** Without an answer a call gives records, which a model of the client takes over, or a file. */
export const answer = <Answer>() => undefined as Answer | undefined;

export const get = <Answer>(answer?: Answer): Call<null, Answer> => ({ body: null, answer });
export const post = <M extends Members, Answer = any>(members: M, answer?: Answer) =>
  postAs(Type.Object(members), answer);
/** A post that is told nothing: what its body holds is not looked at. */
export const postEmpty = <Answer = any>(answer?: Answer) => postAs(Type.Unknown() as Schema<unknown, null>, answer);
/** Calls that are alike in several areas. */
export const inAreas = <Area extends string, Calls extends Record<string, Call>>(areas: Area[], calls: Calls) =>
  Object.fromEntries(
    areas.flatMap((area) => Object.entries(calls).map(([name, call]) => [`${area}/${name}`, call])),
  ) as { [P in `${Area}/${keyof Calls & string}`]: P extends `${Area}/${infer Name}` ? Calls[Name] : never };
/** For a body that is no object. */
export const postAs = <Body extends Schema, Answer = any>(body: Body, answer?: Answer): Call<Body, Answer> => ({
  body,
  answer,
});
