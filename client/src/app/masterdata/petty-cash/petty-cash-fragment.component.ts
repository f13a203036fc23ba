import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { PettyCashService } from '@core/api/petty-cash.service';
import { PettyCash } from '@core/models/petty-cash';
import { EntityEditor, type EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { buildPettyCash } from '@shared/tours/tours';
import { HolderFormComponent } from '../holder/holder-form.component';

/** The editor of a petty cash. */
@Component({
  selector: 'app-petty-cash-fragment',
  imports: [EntityEditorComponent, HolderFormComponent],
  template: `
    <app-entity-editor [editor]="this">
      <app-holder-form picture="bdata/other/petty-cash.jpg" [editor]="this" />
    </app-entity-editor>
  `,
})
export class PettyCashFragmentComponent extends EntityEditor<PettyCash> {
  @Input() set pettyCash(pettyCash: PettyCash | null) {
    this.open(pettyCash);
  }

  readonly config: EntityEditorConfig<PettyCash> = {
    title: 'Petty-Cash-Info',
    api: inject(PettyCashService),
    objectType: 'PettyCash',
    noteKey: ({ code }) => `pettyCash-${code}`,
    savePermission: Permission.PettyCash_Save,
    saved: 'Petty-Cash-Saved',
    create: () => new PettyCash({ active: true, currency: this.businessUser.business.currency }),
    tour: buildPettyCash(),
  };
}
