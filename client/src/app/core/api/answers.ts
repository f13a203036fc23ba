import type { Page } from '@common/filter';
import { map } from 'rxjs';

export type Model<T> = new (json?: any) => T;

/** What an answer becomes before anybody else sees it. */
export const toModel = <T>(model: Model<T>) => map((json: any) => new model(json));

export const toList = <T>(model: Model<T>) => map((rows: any[] | null) => (rows ?? []).map((json) => new model(json)));

/** Whatever else a page carries, such as sums, is handed on. */
export const toPage = <T>(model: Model<T>) =>
  map((page: any): Page<T> & Record<string, any> => ({
    ...page,
    data: page.data.map((json: any) => new model(json)),
  }));
