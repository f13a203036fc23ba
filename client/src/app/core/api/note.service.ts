import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Note } from '../models/note';
import { toList, toSaved } from './answers';
import { BusinessService } from './business.service';

/** Notes on records; their keys name kind and code or id: "bank-0012", "document-97". */
@Injectable({ providedIn: 'root' })
export class NoteService {
  private readonly http = inject(HttpService);

  save(business: Business, key: string, text: string): HttpRequest<Note> {
    return this.send(business, 'save', { key, text }).pipe(toSaved(Note));
  }

  get(business: Business, key: string): HttpRequest<Note[]> {
    const header = BusinessService.getHeader(business);
    return this.http.get(`note/get/${encodeURIComponent(key)}`, header).pipe(toList(Note));
  }

  delete(business: Business, key: string, id: number) {
    return this.send(business, 'delete', { key, id });
  }

  changePrivacy(business: Business, key: string, id: number, isPrivate: boolean) {
    return this.send(business, 'changePrivacy', { key, id, isPrivate });
  }

  private send(business: Business, path: string, body: object): HttpRequest<any> {
    return this.http.post(`note/${path}`, body, BusinessService.getHeader(business));
  }
}
