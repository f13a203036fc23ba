/*
 * Hands the shared list a configuration and a template for its rows. Member and year are read from
 * `list` for each row, and both are needed there for the link to the project's card.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { ProjectService } from '@core/api/project.service';
import { PageUrl } from '@core/page-url';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { ProjectListViewComponent } from './project-list-view.component';

/** The list of all projects of the business. */
@Component({
  selector: 'app-projects',
  imports: [ObjectListComplexComponent, ProjectListViewComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-project>
        <app-project-list-view
          [project]="project"
          [businessUser]="list.businessUser"
          [financialYear]="list.financialYear"
        />
      </ng-template>
    </app-object-list-complex>
  `,
})
export class ProjectsComponent {
  /**
   * Must be made in a field initializer or constructor, because of `inject`. A refused deletion is
   * explained by transactions; searching looks at the title, the one name a project has.
   */
  protected readonly list = entityList(inject(ProjectService), {
    title: 'Projects',
    detailUrl: PageUrl.Project,
    addPermission: Permission.Project_Save,
    viewPermission: Permission.Project_View,
    deletePermission: Permission.Project_Delete,
    alwaysShowList: true,
    listSearchColumns: ['title'],
    refusals: { 'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions' },
  });
}
