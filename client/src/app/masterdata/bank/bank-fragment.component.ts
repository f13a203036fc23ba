import { Component, inject, Input } from '@angular/core';
import { iranianBanks } from '@common/banks';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import { Bank } from '@core/models/bank';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';
import { EntityEditor, type EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { buildBank } from '@shared/tours/tours';
import { HolderFormComponent } from '../holder/holder-form.component';
import { TerminalFieldsComponent } from '../holder/terminal-fields.component';
import { bankPicture } from './bank-picture';

/** The editor of a bank account. */
@Component({
  selector: 'app-bank-fragment',
  imports: [EntityEditorComponent, HolderFormComponent, TerminalFieldsComponent, TextBoxComponent],
  template: `
    <app-entity-editor [editor]="this">
      <app-holder-form [editor]="this" [picture]="picture(record)" [names]="banks">
        <lg-text-box label="Branch" [maxLength]="50" [(value)]="record.branch" />
        <lg-text-box ltr label="Account-Number" [maxLength]="30" [(value)]="record.accountNumber" />
        <lg-text-box ltr numeric mode="numeric" label="Card-Number" [maxLength]="20" [(value)]="record.cardNumber" />
        <lg-text-box ltr label="IBAN" [maxLength]="32" [rules]="ibanRules" [(value)]="record.iban" />
        <lg-text-box label="Holder-Name" [maxLength]="100" [(value)]="record.holderName" />
        <lg-text-box ltr label="POS" [maxLength]="100" [(value)]="record.pos" />
        <ng-container ngProjectAs="[lgLast]">
          <lg-text-box ltr numeric mode="tel" label="Mobile" [maxLength]="11" [(value)]="record.phone" />
          <app-terminal-fields [record]="record" />
        </ng-container>
      </app-holder-form>
    </app-entity-editor>
  `,
})
export class BankFragmentComponent extends EntityEditor<Bank> {
  @Input() set bank(bank: Bank | null) {
    this.open(bank);
  }

  readonly config: EntityEditorConfig<Bank> = {
    title: 'Bank-Info',
    api: inject(BankService),
    objectType: 'Bank',
    noteKey: ({ code }) => `bank-${code}`,
    savePermission: Permission.Bank_Save,
    saved: 'Bank-Saved',
    create: () => new Bank({ active: true, currency: this.businessUser.business.currency }),
    tour: buildBank(),
    another: 'Bank',
  };
  protected readonly banks = iranianBanks;
  protected readonly picture = bankPicture;
  protected readonly ibanRules: ValidationRule[] = [{ type: 'stringLength', max: 30 }];
}
