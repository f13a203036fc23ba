import { inject, Injectable } from '@angular/core';
import { HttpRequest } from '../http-request';
import { send } from '../http-send';
import { HttpService } from '../http.service';
import { ArchiveData, ArchiveFile, ArchiveInfo } from '../models/archive-file';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { toModel, toSaved } from './answers';
import { BusinessService } from './business.service';

/** The files that are attached to records. */
@Injectable({ providedIn: 'root' })
export class ArchiveService {
  private readonly http = inject(HttpService);

  info(business: Business, year: FinancialYear): HttpRequest<ArchiveInfo> {
    return this.http.get('archive/info', BusinessService.getHeader(business, year)).pipe(toModel(ArchiveInfo));
  }

  /** The files of one record. */
  list(business: Business, year: FinancialYear, type: string, id: number): HttpRequest<ArchiveData> {
    return this.send(business, year, 'list', { type, id }).pipe(toModel(ArchiveData));
  }

  /** The files of all records of a type; `type2` narrows it, to sales invoices for example. */
  listAll(business: Business, year: FinancialYear, type: string, type2: string): HttpRequest<ArchiveData> {
    return this.send(business, year, 'listAll', { type, type2 }).pipe(toModel(ArchiveData));
  }

  /** A picked file has a name of its own; `fileName` names content that has none. */
  upload(
    business: Business,
    year: FinancialYear,
    type: string,
    id: number,
    file: File | Blob,
    fileName: string,
    progress?: (part: number) => void,
  ): HttpRequest<ArchiveFile> {
    const form = new FormData();
    if (file instanceof File) form.append('file', file);
    else form.append('file', file, fileName);
    form.append('type', type);
    form.append('id', String(id));
    form.append('filename', fileName);
    const header = BusinessService.getHeader(business, year);
    return this.http.upload('archive/upload', form, header, progress).pipe(toSaved(ArchiveFile));
  }

  /** A file's content, as the browser itself would fetch it. */
  download({ url }: ArchiveFile): HttpRequest<Blob> {
    return new HttpRequest(send({ method: 'GET', url, headers: {} }, 'blob'), this.http.defaultErrorHandler);
  }

  /** One file of a record; or, with 0 as `id` and `fileId`, up to ten of a type. */
  delete(business: Business, year: FinancialYear, type: string, id: number, fileId: number, idList: number[]) {
    return this.send(business, year, 'delete', { type, id, fileId, idList });
  }

  private send(business: Business, year: FinancialYear, path: string, body: object): HttpRequest<any> {
    return this.http.post(`archive/${path}`, body, BusinessService.getHeader(business, year));
  }
}
