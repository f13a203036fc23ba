import { Component, inject } from '@angular/core';
import { iranianBanks } from '@common/banks';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import { Bank } from '@core/models/bank';
import { PageUrl } from '@core/page-url';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';
import { EntityEditor, type EntityConfig } from '@shared/records/entity-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { buildBank } from '@shared/tours/tours';
import { HolderFormComponent } from '../holder/holder-form.component';
import { TerminalFieldsComponent } from '../holder/terminal-fields.component';
import { bankPicture } from './bank-picture';

/** The editor of a bank account. */
@Component({
  selector: 'app-bank-fragment',
  imports: [HolderFormComponent, RecordFrameComponent, TerminalFieldsComponent, TextBoxComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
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
      </ng-template>
    </app-record-frame>
  `,
})
export class BankFragmentComponent extends EntityEditor<Bank> {
  protected readonly entity: EntityConfig<Bank> = {
    title: 'Bank-Info',
    api: inject(BankService),
    type: 'Bank',
    listUrl: PageUrl.Banks,
    notePrefix: 'bank-',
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
