import type { Call } from './describe';
import { dashboard } from './dashboard';
import { documents } from './documents';
import { installments } from './installments';
import { invoices } from './invoices';
import { masterdata } from './masterdata';
import { payroll } from './payroll';
import { printing } from './printing';
import { products } from './products';
import { quickInvoice } from './quick-invoice';
import { reports } from './reports';
import type { Given, Schema, Static } from './schema';
import { sms } from './sms';
import { taxOffice } from './tax-office';
import { treasury } from './treasury';
import { warehouse } from './warehouse';

/** The calls that client and server take from one description, by their path. */
export const described = {
  ...dashboard,
  ...documents,
  ...installments,
  ...invoices,
  ...masterdata,
  ...payroll,
  ...printing,
  ...products,
  ...quickInvoice,
  ...reports,
  ...sms,
  ...taxOffice,
  ...treasury,
  ...warehouse,
} satisfies Record<string, Call>;
type Described = typeof described;
export type Path = keyof Described;

/** What a body is checked against. */
export const schemaOf = <P extends Path>(path: P) => described[path].body as unknown as Schema<Body<P>>;

/** A call's body as the client gives it, and as the server reads it. */
export type Asked<P extends Path> = Described[P]['body'] extends infer B extends Schema ? Given<B> : null;
export type Body<P extends Path> = Described[P]['body'] extends infer B extends Schema ? Static<B> : null;
export type Answer<P extends Path> = Exclude<Described[P]['answer'], undefined>;
