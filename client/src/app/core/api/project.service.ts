/*
 * Reads projects as Project models for a business and year. `activeList` goes through the
 * inherited `read` with a bare method name, whereas `get2` names its whole path and has the id
 * filled into it.
 */
import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Project } from '../models/project';
import { toList, toModel } from './answers';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class ProjectService extends ShortListApi<Project> {
  protected readonly area = 'project/';
  protected readonly model = Project;

  activeList(business: Business, year: FinancialYear): HttpRequest<Project[]> {
    return this.read(business, year, 'activeList').pipe(toList(Project));
  }

  readonly get2 = this.call.get('project/get2/:id', toModel(Project));
}
