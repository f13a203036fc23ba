import { inject, Injectable } from '@angular/core';
import type { PrintFormType } from '@common/print/form-type';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';

export interface TemplateName {
  id: number;
  name: string;
}

/** The print templates that a business has designed. */
@Injectable({ providedIn: 'root' })
export class FormDesignerService {
  private readonly http = inject(HttpService);

  list(business: Business, type: PrintFormType): HttpRequest<TemplateName[]> {
    return this.http.post('formDesigner/list', { type }, BusinessService.getHeader(business));
  }
}
