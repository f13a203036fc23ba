/*
 * Keeps print templates at the server and prints by them. A template is read with its marks,
 * edited, and sent back with them by `save`, whose answer brings the id and marks to go on with.
 * The calls that store templates name only the business in their header; `print` names the year
 * too, since it works on a record's data.
 */
import { inject, Injectable } from '@angular/core';
import type { PrintFormType } from '@common/print/form-type';
import type { PrintTemplate } from '@common/print/template';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { withId } from './answers';
import { BusinessService } from './business.service';
import { type FileRequest, toFile } from './file-api';

/** The marks that travel beside a form. */
interface Marked {
  /**
   * Both are optional, so a template that was never stored can be saved without them.
   */
  requestMark?: string;
  stateMark?: string;
}

/**
 * Enough to offer a choice; the template itself is then read by `get`.
 */
export type TemplateName = Pick<PrintTemplate, 'id' | 'name'>;

/** The print templates that a business has designed. */
@Injectable({ providedIn: 'root' })
export class FormDesignerService {
  private readonly http = inject(HttpService);

  get(business: Business, id: number): HttpRequest<PrintTemplate & Marked> {
    return this.http.get(`formDesigner/get/${id}`, BusinessService.getHeader(business));
  }

  list(business: Business, type: PrintFormType): HttpRequest<TemplateName[]> {
    return this.http.post('formDesigner/list', { type }, BusinessService.getHeader(business));
  }

  /**
   * The answer is typed without the template, so the caller keeps its own copy and takes over the
   * id and marks.
   */
  save(business: Business, template: PrintTemplate & Marked): HttpRequest<{ id: number } & Marked> {
    return this.http.post('formDesigner/save', template, BusinessService.getHeader(business)).pipe(withId);
  }

  delete(business: Business, id: number): HttpRequest<unknown> {
    return this.http.delete(`formDesigner/delete/${id}`, BusinessService.getHeader(business));
  }

  /** Prints a form, stored or not, with the data of one record. */
  print(business: Business, year: FinancialYear, form: PrintTemplate, objectId: number): FileRequest {
    // The whole form travels in the body and not just its id, which is what lets an unsaved one be
    // printed. `toFile` turns an empty file into null.
    return this.http
      .downloadPost('formDesigner/print', { form, objectId }, BusinessService.getHeader(business, year))
      .pipe(toFile);
  }
}
