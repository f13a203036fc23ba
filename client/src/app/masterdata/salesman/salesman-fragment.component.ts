/*
 * Edits one salesman in a form and sends the result, on top of EntityEditor, which is driven by
 * the entity config. The fields write straight into record; the two buttons set commissionsBy,
 * which opens the popup for percentages by product or by category on the same record. The popup's
 * close event sets it back to null. On saving, send splits the record: the salesman goes without
 * its items, and these go beside it as a sorted list.
 */
import { Component, inject } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { itemAccounts } from '@app/treasury/fields/item-accounts';
import { MainAccountType } from '@common/enums';
import { Permission } from '@common/permission';
import { SalesmanService } from '@core/api/salesman.service';
import type { HttpRequest } from '@core/http-request';
import { Salesman } from '@core/models/salesman';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { EntityEditor, type EntityConfig } from '@shared/records/entity-editor';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EntityHeadComponent } from '@shared/records/entity-head.component';
import { ContactSelectComponent } from '../contact/contact-select.component';
import type { Percents } from './commissions';
import { CommissionsComponent } from './commissions.component';
import { salesmanPicture } from './salesman-picture';

/** The editor of a salesman and of what he or she earns. */
@Component({
  selector: 'app-salesman-fragment',
  imports: [
    AccountSelectComponent,
    ButtonComponent,
    CommissionsComponent,
    ContactSelectComponent,
    EntityHeadComponent,
    FieldsComponent,
    NumberBoxComponent,
    RecordFrameComponent,
    SwitchComponent,
    TextAreaComponent,
    TextBoxComponent,
  ],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-entity-head [editor]="this" [picture]="picture(record, business)" />
        <app-fields columns="4">
          <lg-text-box lgFirst class="half" label="Name" required [maxLength]="100" [(value)]="record.name" />
          <lg-number-box
            label="Sales-Percent"
            format="0#.##"
            unit="%"
            [min]="0"
            [max]="100"
            [emptyValue]="0"
            [(value)]="record.salesPercent"
          />
          <lg-number-box
            label="Sales-Return-Percent"
            format="0#.##"
            unit="%"
            [min]="0"
            [max]="100"
            [emptyValue]="0"
            [(value)]="record.salesReturnPercent"
          />
          <div class="wide flags">
            <lg-button icon="product" text="Percent-By-Product" look="outlined" (click)="commissionsBy = 'productId'" />
            <lg-button
              icon="folder"
              text="Percent-By-Category"
              look="outlined"
              (click)="commissionsBy = 'categoryId'"
            />
          </div>
          <div class="wide flags">
            <lg-switch label="Commission-Without-Discount" [(value)]="record.excludeDiscount" />
            <lg-switch label="Commission-Without-Additions" [(value)]="record.excludeAdditionDeduction" />
            <lg-switch label="Add-Journal-Record" [(value)]="record.addJournalRecord" />
          </div>
          @if (record.addJournalRecord) {
            <app-contact-select
              class="half"
              label="Contact"
              required
              showNewButton
              showClearButton
              [businessUser]="businessUser"
              [financialYear]="financialYear"
              [(value)]="record.contact"
            />
            <app-account-select
              class="half"
              label="Expense-Account"
              required
              showClearButton
              [businessUser]="businessUser"
              [financialYear]="financialYear"
              [filter]="expenses"
              [(value)]="record.expenseAccount"
            />
          }
          <lg-text-area class="wide" label="Note" [height]="100" [maxLength]="1000" [(value)]="record.note" />
        </app-fields>
      </ng-template>
    </app-record-frame>
    @if (commissionsBy) {
      @defer (on immediate) {
        <app-commissions
          [business]="business"
          [financialYear]="financialYear"
          [salesman]="record"
          [by]="commissionsBy"
          [percents]="percents"
          (close)="commissionsBy = null"
        />
      }
    }
  `,
  styleUrl: '../../shared/records/entity-form.scss',
})
export class SalesmanFragmentComponent extends EntityEditor<Salesman> {
  /**
   * Must stand before entity, whose initializer reads this.api at once; fields are set in the
   * order in which they are written.
   */
  private readonly api = inject(SalesmanService);
  protected readonly entity: EntityConfig<Salesman> = {
    title: 'Salesman-Info',
    api: this.api,
    type: 'Salesman',
    listUrl: PageUrl.Salesmen,
    notePrefix: 'salesman-',
    savePermission: Permission.Salesman_Save,
    saved: 'Salesman-Saved',
    create: () => new Salesman(),
    // An arrow function, so that send keeps this editor as its this, whoever calls it.
    save: (salesman) => this.send(salesman),
  };
  /**
   * A template reaches only members of its class, so the imported function is kept as a field.
   */
  protected readonly picture = salesmanPicture;
  protected readonly expenses = itemAccounts([MainAccountType.Expenses]);
  /**
   * One object for the editor's whole life: the popup is destroyed on closing and made anew on
   * opening, and is given this same object each time.
   */
  protected readonly percents: Percents = { salesPercent: 0, salesReturnPercent: 0 };
  /**
   * Null means that no popup is shown; otherwise it is the key by which the popup's percentages
   * are kept.
   */
  protected commissionsBy: 'productId' | 'categoryId' | null = null;

  /**
   * Needs both the base class's consent and the right to read the user log, so this can only
   * narrow what the base class shows.
   */
  override get showHistory(): boolean {
    return super.showHistory && this.may(Permission.Reports_UserLog);
  }

  /** Sends the salesman, and beside him or her the percentages of products by their ids, then those of categories. */
  private send(salesman: Salesman): HttpRequest<Salesman> {
    // toSorted returns a copy, so the record's own list keeps its order. Category ids are compared
    // first and product ids only on a tie: with 0 for an id that is not set, category 3, product 2
    // and product 1 are sent as product 1, product 2, category 3.
    const items = (salesman.items ?? []).toSorted((a, b) => a.categoryId - b.categoryId || a.productId - b.productId);
    // With the journal record switched off, contact and account are hidden but may still hold
    // earlier choices. They are emptied only in the copy that is sent; the record itself keeps
    // them, so switching on again before saving brings them back.
    const unbooked = salesman.addJournalRecord ? {} : { contact: null, expenseAccount: null };
    return this.api.save2(
      this.business,
      this.financialYear,
      new Salesman({ ...salesman, ...unbooked, items: null }),
      items,
    );
  }
}
