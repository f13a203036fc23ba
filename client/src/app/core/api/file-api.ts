import { inject } from '@angular/core';
import type { Asked, Path } from '@common/calls/described';
import type { ExportOptions } from '@common/list-export';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';
import type { Members, Year } from './caller';

/** A file that the server makes; null when there is nothing to print. `deliver` hands it to the user. */
export type FileRequest = HttpRequest<Blob | null>;

/** The filters and order of a report's grid, as `getGridLoadOptions` tells them. */
export type Grid = Partial<ExportOptions> | null;

type Named<P extends Path> = P extends `export/${infer Name}` ? (`print/${Name}` extends Path ? Name : never) : never;
/**
 * The reports that are printed and exported under one name, and the members that both calls are sent beside the state
 * of the grid. `report` asks for a new one by this name alone; the operations with names of their own stay, for their
 * callers know them.
 */
export type FurtherReport = Named<Path>;
export type ReportQuestion<Name extends FurtherReport> = Omit<Asked<`export/${Name}`>, 'gridOptions'>;

export const toFile = map((file: Blob | null) => (file?.size ? file : null));

/** The base of the services that ask the server for files. */
export abstract class FileApi {
  protected readonly http = inject(HttpService);

  /** An operation that is given the members which `common/calls/` names for the path. */
  protected file<P extends Path>(path: P) {
    return (business: Business, year: Year, ...asked: Members<P>) => this.send(business, year, path, asked[0] ?? {});
  }

  protected read(business: Business, year: Year, path: string): FileRequest {
    return this.http.download(path, BusinessService.getHeader(business, year)).pipe(toFile);
  }

  protected send(business: Business, year: Year, path: Path, asked: unknown): FileRequest {
    // A record that was deleted meanwhile keeps nobody from printing the others.
    const body = Array.isArray(asked) ? asked : { ...(asked as object), asksFirst: true };
    return this.http.downloadPost(path, body, BusinessService.getHeader(business, year)).pipe(toFile);
  }
}
