import { inject } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { ActionLog } from '../models/action-log';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import type { Model } from '../models/model';
import { toList, toModel, toPage, toSaved } from './answers';
import { businessHeader, caller, type Year } from './caller';

/** A year's calls about one kind of record. */
export abstract class YearApi<T> {
  protected readonly http = inject(HttpService);
  protected readonly call = caller();
  /** The first part of the calls' paths, with the "/" that follows it. */
  protected abstract readonly area: string;
  protected abstract readonly model: Model<T>;

  get(business: Business, year: Year, id: number): HttpRequest<T> {
    return this.read(business, year, `get/${id}`).pipe(toModel(this.model));
  }

  protected read(business: Business, year: Year, path: string): HttpRequest<any> {
    return this.http.get(this.area + path, businessHeader(business, year));
  }

  protected send(business: Business, year: FinancialYear, path: string, body: unknown): HttpRequest<any> {
    return this.http.post2(this.area + path, body, businessHeader(business, year));
  }

  protected one(business: Business, year: FinancialYear, path: string, by: object): HttpRequest<T> {
    return this.send(business, year, path, by).pipe(toModel(this.model));
  }

  /** Asks for a page of rows, for the data sources of lists. */
  protected page<R>(business: Business, year: FinancialYear, path: string, options: object, model: Model<R>) {
    return this.send(business, year, path, options).pipe(toPage(model)).toPromise() as Promise<Page<R>>;
  }
}

/** Records that are saved by themselves, with a history. */
export abstract class EntityApi<T> extends YearApi<T> {
  save(business: Business, year: FinancialYear, record: object): HttpRequest<T> {
    return this.send(business, year, 'save', record).pipe(toSaved(this.model));
  }

  history(business: Business, year: FinancialYear, id: number): HttpRequest<ActionLog[]> {
    return this.read(business, year, `history/${id}`).pipe(toList(ActionLog));
  }
}

/** Master data: records that others refer to. */
export abstract class MasterDataApi<T> extends EntityApi<T> {
  delete(business: Business, year: FinancialYear, id: number): HttpRequest<unknown> {
    return this.http.delete(`${this.area}delete/${id}`, businessHeader(business, year));
  }
}

/** Master data of which a business has few: a list is all of them. */
export abstract class ShortListApi<T> extends MasterDataApi<T> {
  list(business: Business, year: FinancialYear): HttpRequest<T[]> {
    return this.read(business, year, 'list').pipe(toList(this.model));
  }
}

/** Master data with a code, which can be put out of use. */
export abstract class ActiveListApi<T> extends ShortListApi<T> {
  activeList(business: Business, year: FinancialYear): HttpRequest<T[]> {
    return this.read(business, year, 'activeList').pipe(toList(this.model));
  }

  findByCode(business: Business, year: FinancialYear, code: string): HttpRequest<T> {
    return this.one(business, year, 'findByCode', { code });
  }
}

/** Master data of which a business may have thousands: the server gives them by pages. */
export abstract class PagedListApi<T> extends MasterDataApi<T> {
  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<T>> {
    return this.page(business, year, 'list', options, this.model);
  }

  activeList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<T>> {
    return this.page(business, year, 'activeList', options, this.model);
  }

  findByCode(business: Business, year: FinancialYear, code: string): HttpRequest<T> {
    return this.one(business, year, 'findByCode', { code });
  }

  deleteList(business: Business, year: FinancialYear, ids: number[]): HttpRequest<unknown> {
    return this.send(business, year, 'delete', ids);
  }
}

/** Records that are written in the course of a year. */
export abstract class RecordApi<T> extends EntityApi<T> {
  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<T>> {
    return this.page(business, year, 'list', options, this.model);
  }

  delete(business: Business, year: FinancialYear, ids: number[]): HttpRequest<unknown> {
    return this.send(business, year, 'delete', ids);
  }
}

/** Records that are looked up by their numbers: `N` is their type, for those of invoices are texts. */
export abstract class NumberedApi<T, N = number> extends RecordApi<T> {
  findByNumber(business: Business, year: FinancialYear, number: N): HttpRequest<T> {
    return this.one(business, year, 'findByNumber', { number });
  }
}
