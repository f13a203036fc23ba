import { inject } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ProjectService } from '@core/api/project.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Project } from '@core/models/project';
import type { Column } from '@kit/types';

/** A grid's column of projects, filtered by those in use. It is called where the page is made. */
export function projectColumn(dataField: string, business: Business, year: FinancialYear): Column {
  const projectService = inject(ProjectService);
  const load = async () => {
    const projects: Project[] = await projectService.activeList(business, year).toPromise();
    return projects.map(({ title }) => ({ text: translator().convertDigits(title), value: title }));
  };
  return { dataField, caption: 'Project', width: 120, headerFilter: { dataSource: { load } } };
}
