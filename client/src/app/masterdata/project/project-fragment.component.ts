import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { ProjectService } from '@core/api/project.service';
import { HttpService } from '@core/http.service';
import { Project } from '@core/models/project';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { EntityEditor, type EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { FieldsComponent } from '@shared/records/fields.component';

/** The editor of a project. */
@Component({
  selector: 'app-project-fragment',
  imports: [CheckBoxComponent, EntityEditorComponent, FieldsComponent, SwitchComponent, TextBoxComponent],
  template: `
    <app-entity-editor [editor]="this">
      <div class="head">
        <img alt="" [src]="picture" />
        <div class="flags">
          <lg-check-box label="Active" [(value)]="record.active" />
          <lg-switch label="Default" [(value)]="record.isDefault" />
        </div>
      </div>
      <app-fields columns="4">
        <lg-text-box lgFirst class="half" label="Name" required [maxLength]="100" [(value)]="record.title" />
      </app-fields>
    </app-entity-editor>
  `,
  styleUrl: '../../shared/entity-editor/entity-form.scss',
})
export class ProjectFragmentComponent extends EntityEditor<Project> {
  @Input() set project(project: Project | null) {
    this.open(project);
  }

  readonly config: EntityEditorConfig<Project> = {
    title: 'Project-Info',
    api: inject(ProjectService),
    objectType: 'Project',
    savePermission: Permission.Project_Save,
    saved: 'Project-Saved',
    create: () => new Project(),
  };
  protected readonly picture = `${HttpService.apiUrl}bdata/other/project.jpg`;
}
