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
/** For a body that is no object. */
export const postAs = <Body extends Schema, Answer = any>(body: Body, answer?: Answer): Call<Body, Answer> => ({
  body,
  answer,
});
