import type { Page } from '@common/filter';
import { type PackedRows, unpackRows } from '@common/reports/packed-rows';
import { map } from 'rxjs';
import { HttpFailure } from '../http-request';
import type { Json, Model } from '../models/model';

/** Gives an answer that needs no model its type. */
export const as = <T>() => map((json: any): T => json);

/** Makes a model of an answer before anybody else sees it. */
export const toModel = <T>(model: Model<T>) => map((json: any) => new model(json));

/** Refuses an answer that comes from elsewhere, such as a proxy's own page: it must not pass for a saved record. */
function saved(json: any) {
  if (json?.id === undefined) throw new HttpFailure(0, '');
  return json;
}

export const toSaved = <T>(model: Model<T>) => map((json: any) => new model(saved(json)));
export const withId = map(saved);

export const toList = <T>(model: Model<T>) => map((rows: any[] | null) => (rows ?? []).map((json) => new model(json)));

/** Makes models of packed rows. The records to which many of them link become models once, and are shared. */
export const toRows = <T>(model: Model<T>, links: Record<string, Model> = {}) =>
  map((packed: PackedRows) => unpackRows<Json>(packed, links).map((row) => new model(row)));

/** Makes models of a page's rows. Whatever else a page carries, such as sums, is handed on. */
export const toPage = <T>(model: Model<T>) =>
  map((page: any): Page<T> & Record<string, any> => ({
    ...page,
    data: page.data.map((json: any) => new model(json)),
  }));
