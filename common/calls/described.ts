/*
 * Merges the call descriptions of each area into one table and derives the types of both sides
 * from it. A call's `body` schema settles its method, what the client gives and what the server
 * reads, while `schemaOf` hands out that same schema at run time. A path that two areas share
 * would silently take the later spread.
 */
import type { Call } from './describe';
import { account } from './account';
import { archive } from './archive';
import { banking } from './banking';
import { businesses } from './businesses';
import { dashboard } from './dashboard';
import { documents } from './documents';
import { installments } from './installments';
import { invoices } from './invoices';
import { masterdata } from './masterdata';
import { notes } from './notes';
import { payroll } from './payroll';
import { printing } from './printing';
import { products } from './products';
import { forOutsiders } from './public';
import { quickInvoice } from './quick-invoice';
import { reports } from './reports';
import type { Given, Schema, Static } from './schema';
import { settings } from './settings';
import { sms } from './sms';
import { taxOffice } from './tax-office';
import { treasury } from './treasury';
import { warehouse } from './warehouse';
import { yearEnd } from './year-end';

/** The calls that client and server take from one description, by their path. */
export const described = {
  ...account,
  ...archive,
  ...banking,
  ...businesses,
  ...dashboard,
  ...documents,
  ...installments,
  ...invoices,
  ...masterdata,
  ...notes,
  ...payroll,
  ...printing,
  ...products,
  ...forOutsiders,
  ...quickInvoice,
  ...reports,
  ...settings,
  ...sms,
  ...taxOffice,
  ...treasury,
  ...warehouse,
  ...yearEnd,
} satisfies Record<string, Call>;
type Described = typeof described;
export type Path = keyof Described;

/**
 * Each path maps to itself or to `never`, and indexing by `Path` leaves the union of those that
 * fit. Only a null body makes a GET, so `document/sortDocuments` counts as a POST.
 */
export type PathOf<Method extends 'GET' | 'POST'> = {
  [P in Path]: Described[P]['body'] extends null
    ? Method extends 'GET'
      ? P
      : never
    : Method extends 'POST'
      ? P
      : never;
}[Path];

/** What a body is checked against. */
export const schemaOf = <P extends Path>(path: P) => described[path].body as unknown as Schema<Body<P>>;

/**
 * The pattern with a slash must come first: `a/:x/:y` gives `x`, then `y` from the rest, where the
 * second pattern alone would take `x/:y` as one name.
 */
type Parameters<P> = P extends `${string}:${infer Name}/${infer Rest}`
  ? Name | Parameters<Rest>
  : P extends `${string}:${infer Name}`
    ? Name
    : never;
/** What the client gives, a call's body or the parameters of its path, and the body as the server reads it. */
export type Asked<P extends Path> = Described[P]['body'] extends infer B extends Schema
  ? Given<B>
  : [Parameters<P>] extends [never]
    ? null
    : Record<Parameters<P>, string | number>;
/**
 * A `day` is a Date in `Asked` but a string here.
 */
export type Body<P extends Path> = Described[P]['body'] extends infer B extends Schema ? Static<B> : null;
/**
 * Drops the `undefined` that the optional member adds; a null answer stays.
 */
export type Answer<P extends Path> = Exclude<Described[P]['answer'], undefined>;
