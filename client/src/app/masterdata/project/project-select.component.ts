import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ProjectService } from '@core/api/project.service';
import { Project } from '@core/models/project';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { ProjectFragmentComponent } from './project-fragment.component';
import { ProjectListViewComponent } from './project-list-view.component';

/** A select for a project in use, in which a new one can be made. */
@Component({
  selector: 'app-project-select',
  imports: [EntitySelectComponent, ProjectFragmentComponent, ProjectListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-project>
        <app-project-list-view [project]="project" [compact]="!mobile" />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        @defer (on immediate) {
          <app-project-fragment popup [name]="editor.name" (close)="editor.close()" (saved)="editor.newItem($event)" />
        }
      </ng-template>
    </app-entity-select>
  `,
})
export class ProjectSelectComponent extends EntitySelect<Project> {
  /** Whether there is an entry with the id -1, for filters: it stands for the records without a project. */
  @Input({ transform: booleanAttribute }) showNoProject = false;

  /**
   * Injected here because `load` may run after construction, when `inject` is no longer allowed.
   */
  private readonly api = inject(ProjectService);
  /**
   * The cached list is shared by all project selects, so what differs between them must not go
   * into `load`.
   */
  readonly config: EntitySelectConfig<Project> = {
    cacheKey: SelectDataSourceBuilder.ProjectsDataSource,
    title: 'Select-Project',
    objectTitle: 'Project',
    searchFields: ['title'],
    mainSearchField: 'title',
    savePermission: Permission.Project_Save,
    // Takes the active list, so projects out of use are not offered.
    load: (business, year) => this.api.activeList(business, year),
    // A function, because `showNoProject` is not yet set when this field is made. Putting the
    // entry into the loaded list instead would show it in selects that do not want it.
    ownEntries: () =>
      this.showNoProject ? [new Project({ id: -1, title: translator().translate('No-Project') })] : [],
    display: (project) => project.displayName,
  };
}
