import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { CashService } from '@core/api/cash.service';
import { Cash } from '@core/models/cash';
import { EntityEditor, type EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { buildCash } from '@shared/tours/tours';
import { HolderFormComponent } from '../holder/holder-form.component';
import { TerminalFieldsComponent } from '../holder/terminal-fields.component';

/** The editor of a cash desk. */
@Component({
  selector: 'app-cash-fragment',
  imports: [EntityEditorComponent, HolderFormComponent, TerminalFieldsComponent],
  template: `
    <app-entity-editor [editor]="this">
      <app-holder-form picture="bdata/other/cash.jpg" [editor]="this">
        <app-terminal-fields ngProjectAs="[lgLast]" [record]="record" />
      </app-holder-form>
    </app-entity-editor>
  `,
})
export class CashFragmentComponent extends EntityEditor<Cash> {
  @Input() set cash(cash: Cash | null) {
    this.open(cash);
  }

  readonly config: EntityEditorConfig<Cash> = {
    title: 'Cash-Info',
    api: inject(CashService),
    objectType: 'Cash',
    noteKey: ({ code }) => `cash-${code}`,
    savePermission: Permission.Cash_Save,
    saved: 'Cash-Saved',
    create: () => new Cash({ active: true, currency: this.businessUser.business.currency }),
    tour: buildCash(),
    another: 'Cash',
  };
}
