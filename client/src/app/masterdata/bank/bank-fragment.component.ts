/*
 * Edits a bank account through a form built largely from data. The configuration in `entity` tells
 * the base class which service, permission and texts to use, and the description in `fields`
 * supplies the groups of text boxes and their limits. Both the groups and the single boxes work on
 * the same `record`, so the frame around them deals with one object. Card number, IBAN and phone
 * have boxes of their own here because they need other settings, such as a keyboard mode or extra
 * rules.
 */
import { Component, inject } from '@angular/core';
import { iranianBanks } from '@common/banks';
import { Permission } from '@common/permission';
import { bankRecord } from '@common/records/holders';
import { BankService } from '@core/api/bank.service';
import { Bank } from '@core/models/bank';
import { PageUrl } from '@core/page-url';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';
import type { EntityConfig } from '@shared/records/entity-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { TextBoxesComponent } from '@shared/records/text-boxes.component';
import { buildBank } from '@shared/tours/tours';
import { HolderEditor } from '../holder/holder-editor';
import { HolderFormComponent } from '../holder/holder-form.component';
import { bankPicture } from './bank-picture';

/** The editor of a bank account. */
@Component({
  selector: 'app-bank-fragment',
  imports: [HolderFormComponent, RecordFrameComponent, TextBoxComponent, TextBoxesComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-holder-form [editor]="this" [picture]="picture(record)" [names]="banks">
          <app-text-boxes group="account" [fields]="fields" [record]="record" />
          <lg-text-box
            ltr
            numeric
            mode="numeric"
            label="Card-Number"
            [maxLength]="fields.cardNumber.max"
            [(value)]="record.cardNumber"
          />
          <lg-text-box code ltr label="IBAN" [maxLength]="32" [rules]="ibanRules" [(value)]="record.iban" />
          <app-text-boxes group="holder" [fields]="fields" [record]="record" />
          <ng-container ngProjectAs="[lgLast]">
            <lg-text-box
              ltr
              numeric
              mode="tel"
              label="Mobile"
              [maxLength]="fields.phone.max"
              [(value)]="record.phone"
            />
            <app-text-boxes group="terminal" [fields]="fields" [record]="record" />
          </ng-container>
        </app-holder-form>
      </ng-template>
    </app-record-frame>
  `,
})
export class BankFragmentComponent extends HolderEditor<Bank> {
  /**
   * Built while the component is constructed, which `inject` requires.
   */
  protected readonly entity: EntityConfig<Bank> = {
    title: 'Bank-Info',
    api: inject(BankService),
    type: 'Bank',
    listUrl: PageUrl.Banks,
    notePrefix: 'bank-',
    savePermission: Permission.Bank_Save,
    saved: 'Bank-Saved',
    // A function, so that `newHolder` is read when a record is made and not while the fields are
    // being initialized.
    create: () => new Bank(this.newHolder),
    tour: buildBank(),
    another: 'Bank',
  };
  protected readonly fields = bankRecord;
  protected readonly banks = iranianBanks;
  /**
   * A template reaches only members of its class, so the function is held here. It is called with
   * the current record: one without a name gets the general bank picture, and one with a name gets
   * its logo.
   */
  protected readonly picture = bankPicture;
  /**
   * The limit of the rule comes from the record's description and is separate from the 32
   * characters that the box is given as its `maxLength`. A change to one doesn't move the other.
   */
  protected readonly ibanRules: ValidationRule[] = [{ type: 'stringLength', max: bankRecord.iban.max }];
}
