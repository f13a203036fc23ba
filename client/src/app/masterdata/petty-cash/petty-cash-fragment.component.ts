/*
 * Supplies what is particular to a petty cash, while the form, the frame and the editing come from
 * shared parts. The component passes itself to both the frame and the holder form, so they work on
 * the same editor and its record.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { PettyCashService } from '@core/api/petty-cash.service';
import { PettyCash } from '@core/models/petty-cash';
import { PageUrl } from '@core/page-url';
import type { EntityConfig } from '@shared/records/entity-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { buildPettyCash } from '@shared/tours/tours';
import { HolderEditor } from '../holder/holder-editor';
import { HolderFormComponent } from '../holder/holder-form.component';

/** The editor of a petty cash. */
@Component({
  selector: 'app-petty-cash-fragment',
  imports: [HolderFormComponent, RecordFrameComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-holder-form picture="bdata/other/petty-cash.jpg" [editor]="this" />
      </ng-template>
    </app-record-frame>
  `,
})
export class PettyCashFragmentComponent extends HolderEditor<PettyCash> {
  /**
   * The service is injected while the field is set up, which is when Angular allows `inject`.
   */
  protected readonly entity: EntityConfig<PettyCash> = {
    title: 'Petty-Cash-Info',
    api: inject(PettyCashService),
    type: 'PettyCash',
    listUrl: PageUrl.PettyCashes,
    notePrefix: 'pettyCash-',
    savePermission: Permission.PettyCash_Save,
    saved: 'Petty-Cash-Saved',
    // A function, so that `newHolder` is read when a record is begun and each call gives an object
    // of its own.
    create: () => new PettyCash(this.newHolder),
    tour: buildPettyCash(),
  };
}
