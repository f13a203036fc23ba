/*
 * Edits a cash desk with the form shared by holders, to which it adds only the terminal group,
 * projected into the form's last slot. What differs from other holders is given as data: `entity`
 * for the base class and `fields` for the text boxes. The picture is the same for every desk.
 */
import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { cashRecord } from '@common/records/holders';
import { CashService } from '@core/api/cash.service';
import { Cash } from '@core/models/cash';
import { PageUrl } from '@core/page-url';
import type { EntityConfig } from '@shared/records/entity-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { TextBoxesComponent } from '@shared/records/text-boxes.component';
import { buildCash } from '@shared/tours/tours';
import { HolderEditor } from '../holder/holder-editor';
import { HolderFormComponent } from '../holder/holder-form.component';

/** The editor of a cash desk. */
@Component({
  selector: 'app-cash-fragment',
  imports: [HolderFormComponent, RecordFrameComponent, TextBoxesComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-holder-form picture="bdata/other/cash.jpg" [editor]="this">
          <app-text-boxes ngProjectAs="[lgLast]" group="terminal" [fields]="fields" [record]="record" />
        </app-holder-form>
      </ng-template>
    </app-record-frame>
  `,
})
export class CashFragmentComponent extends HolderEditor<Cash> {
  /**
   * The service is injected once, while the component is constructed; the rest are keys, an
   * address and a permission for the base class.
   */
  protected readonly entity: EntityConfig<Cash> = {
    title: 'Cash-Info',
    api: inject(CashService),
    type: 'Cash',
    listUrl: PageUrl.Cashes,
    notePrefix: 'cash-',
    savePermission: Permission.Cash_Save,
    saved: 'Cash-Saved',
    // Reads `newHolder` at each call, so a record made later begins with the values of that
    // moment.
    create: () => new Cash(this.newHolder),
    tour: buildCash(),
    another: 'Cash',
  };
  protected readonly fields = cashRecord;
}
