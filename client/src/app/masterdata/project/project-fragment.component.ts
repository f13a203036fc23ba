/*
 * Edits a project, of which the form has a single field of its own, the required title of at most
 * 100 characters. The frame, the head and the handling of the record are shared, and this
 * component passes itself to them as screen and editor.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { ProjectService } from '@core/api/project.service';
import { HttpService } from '@core/http.service';
import { Project } from '@core/models/project';
import { PageUrl } from '@core/page-url';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { EntityEditor, type EntityConfig } from '@shared/records/entity-editor';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EntityHeadComponent } from '@shared/records/entity-head.component';

/** The editor of a project. */
@Component({
  selector: 'app-project-fragment',
  imports: [EntityHeadComponent, FieldsComponent, RecordFrameComponent, TextBoxComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-entity-head [editor]="this" [picture]="picture" />
        <app-fields columns="4">
          <lg-text-box lgFirst class="half" label="Name" required [maxLength]="100" [(value)]="record.title" />
        </app-fields>
      </ng-template>
    </app-record-frame>
  `,
  styleUrl: '../../shared/records/entity-form.scss',
})
export class ProjectFragmentComponent extends EntityEditor<Project> {
  /**
   * Saving names its own permission, apart from the one for viewing.
   */
  protected readonly entity: EntityConfig<Project> = {
    title: 'Project-Info',
    api: inject(ProjectService),
    type: 'Project',
    listUrl: PageUrl.Projects,
    savePermission: Permission.Project_Save,
    saved: 'Project-Saved',
    // The title starts with `name`, which the project select passes in from its own editor. It is
    // read at the call, since inputs are not yet set when this field is made.
    create: () => new Project({ title: this.name }),
  };
  /**
   * Built with the server's address in front, as the rows of projects do it too.
   */
  protected readonly picture = `${HttpService.apiUrl}bdata/other/project.jpg`;
}
