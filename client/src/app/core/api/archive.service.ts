import { inject, Injectable } from '@angular/core';
import { HttpRequest } from '../http-request';
import { send } from '../http-send';
import { HttpService } from '../http.service';
import { ArchiveData, ArchiveFile, ArchiveInfo } from '../models/archive-file';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { toModel, toSaved } from './answers';
import { businessHeader, caller } from './caller';

/** The files that are attached to records. */
@Injectable({ providedIn: 'root' })
export class ArchiveService {
  private readonly http = inject(HttpService);
  private readonly call = caller();

  readonly info = this.call.get('archive/info', toModel(ArchiveInfo));
  readonly list = this.call('archive/list', toModel(ArchiveData));
  readonly listAll = this.call('archive/listAll', toModel(ArchiveData));
  readonly delete = this.call('archive/delete');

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
    const header = businessHeader(business, year);
    return this.http.upload('archive/upload', form, header, progress).pipe(toSaved(ArchiveFile));
  }

  /** A file's content, as the browser itself would fetch it, but for the language of a refusal. */
  download({ url }: ArchiveFile): HttpRequest<Blob> {
    const { Language } = this.http.getOptions().headers;
    return new HttpRequest(send({ method: 'GET', url, headers: { Language } }, 'blob'), this.http.defaultErrorHandler);
  }
}
