/*
 * Waits with a loading sign until the base class has finished initializing, then creates the
 * project editor with the record, the member and the year. The page passes itself as
 * `formDataChange`, and cancelling closes it.
 */
import { Component, inject } from '@angular/core';
import { ProjectService } from '@core/api/project.service';
import type { Project } from '@core/models/project';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { ProjectFragmentComponent } from './project-fragment.component';

/** Opens a project by its id. */
@Component({
  selector: 'app-project-page',
  imports: [ProjectFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-project-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [project]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class ProjectPageComponent extends EntityPage<Project> {
  /**
   * Passes the base the service for projects and the address of their list.
   */
  constructor() {
    super(inject(ProjectService), PageUrl.Projects);
  }
}
