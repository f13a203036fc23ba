import { Component, inject, Input, ViewChild } from '@angular/core';
import { InvoiceReceiptsComponent } from '@app/invoices/view/invoice-receipts.component';
import { InvoiceReceiptPopupComponent } from '@app/invoices/view/invoice-receipt-popup.component';
import { HolderSelectComponent } from '@app/treasury/fields/holder-select.component';
import { type HolderKind, holderTitles } from '@app/treasury/fields/holders';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { TranslatePipe } from '@core/localization/pipes';
import { deepClone } from '@core/models/model';
import type { Receipt } from '@core/models/receipt';
import { forgetSteps } from '@core/saving';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { IconName } from '@kit/icons/icon.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { withDefaults } from '@shared/select/awaited-lists';
import type { Checkout } from './checkout';

const holderLists: Record<HolderKind, string> = {
  bank: SelectDataSourceBuilder.BanksDataSource,
  cash: SelectDataSourceBuilder.CashesDataSource,
  pettyCash: SelectDataSourceBuilder.PettyCashesDataSource,
};

/**
 * Shows where the money of a saved sale went, and records the rest: into one holder, or in the full editor in any other
 * way. That also moves what went to the wrong one.
 */
@Component({
  selector: 'app-receive-panel',
  // The panel stands there while the goods of the sale are still being moved.
  host: { 'data-while-saving': '' },
  imports: [
    ButtonComponent,
    HolderSelectComponent,
    InvoiceReceiptPopupComponent,
    InvoiceReceiptsComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    @let form = checkout.form;
    @let way = checkout.way;
    @if (checkout.offersReceipt) {
      <h2>{{ title | translate }}</h2>
      <div class="ways">
        @if (movesMoney) {
          @for (one of checkout.ways; track one) {
            <lg-button
              look="outlined"
              [icon]="icons[one]"
              [text]="titles[one]"
              [pressed]="one === way"
              (click)="choose(one, $event)"
            />
          }
        }
        <lg-button
          look="outlined"
          icon="preferences"
          text="Advanced"
          [disabled]="checkout.loading"
          (click)="showReceipt()"
        />
      </div>
      <!-- The form itself is no group: it would hold back a submit without a holder, of which the checkout has to know. -->
      <form novalidate (submit)="save()">
        @if (movesMoney) {
          <app-holder-select
            lgValidationGroup
            required
            showNewButton
            [businessUser]="form.businessUser"
            [financialYear]="form.financialYear"
            [kind]="way"
            [currency]="form.invoice.currency"
            [(value)]="checkout.holders[way]"
            (dataLoaded)="checkout.selectDefaultHolder(way, $event)"
          />
        }
        <!-- Never disabled: it would lose the focus, and Enter must try again when the save has failed. -->
        <lg-button #saveButton submit look="filled" tone="success" text="Save" />
      </form>
      @if (checkout.advice; as advice) {
        <p role="alert">{{ advice }}</p>
      }
    }
    @if (checkout.hasReceipts) {
      <app-invoice-receipts [receipts]="checkout.receipts" (showReceipt)="showReceipt($event.id)" />
    }
    @if (edited) {
      @defer (on immediate) {
        <app-invoice-receipt-popup
          [receipt]="edited"
          [kind]="form.kind"
          [resetCache]="false"
          (close)="edited = null"
          (saved)="edited = null; checkout.receiptSaved($event, checkout.host.received)"
        />
      }
    }
  `,
  styleUrl: './panel.scss',
  styles: `
    .ways {
      --lg-icon: 22px;
      display: grid;
      grid-template-columns: repeat(4, minmax(0, 1fr));
      gap: var(--lg-gap);
    }
    .ways ::ng-deep .lg-button {
      flex-direction: column;
      gap: 0;
      height: 60px;
      padding-inline: 2px;
      font-size: var(--lg-small);
    }
    .ways ::ng-deep .lg-button[aria-pressed='true'] {
      border-color: var(--lg-accent);
      background: var(--lg-selected);
      color: var(--lg-accent);
    }
    form {
      margin-top: var(--lg-gap);
    }
    // In the place of the panel's own heading, or below what is still to be paid.
    app-invoice-receipts {
      margin: calc(-1 * var(--lg-gap)) calc(-1 * var(--lg-pad)) 0;
    }
    :is(form, p) + app-invoice-receipts {
      margin-top: var(--lg-gap);
    }
  `,
})
export class ReceivePanelComponent {
  @Input({ required: true }) checkout!: Checkout;

  @ViewChild(ValidationGroupDirective) private readonly group?: ValidationGroupDirective;
  @ViewChild('saveButton') private readonly saveButton?: ButtonComponent;
  protected readonly titles = holderTitles;
  protected readonly icons: Record<HolderKind, IconName> = { bank: 'bank', cash: 'cash', pettyCash: 'wallet' };
  private readonly selects = inject(SelectDataSourceBuilder);
  /** The receipt in the full editor: a copy, so that leaving it changes nothing. */
  protected edited: Receipt | null = null;

  /** Offers the holders of a kind as they are now: a colleague may have added the one that the customer pays into. */
  protected choose(way: HolderKind, { detail }: MouseEvent): void {
    this.checkout.way = way;
    this.selects.renew([holderLists[way]]);
    // After a click of the mouse Enter means the next step again.
    if (detail) this.focus();
  }

  focus(): void {
    this.saveButton?.focus();
  }

  /** Records the money. Who is quicker than the list of holders means the one that it proposes. */
  protected save(): boolean {
    withDefaults(() => {
      if (!this.group || this.group.validate().isValid) return this.checkout.saveReceipt();
      // The next sale would begin without the money of this one.
      forgetSteps();
      this.checkout.moneyMissing();
    });
    return false;
  }

  /** Whether a holder has to be chosen: money that was paid ahead is in one already. */
  protected get movesMoney(): boolean {
    return this.checkout.rest !== 0 && !this.checkout.paidAhead;
  }

  /** What is to be taken or given back; nothing is where a receipt only gets the sale's new customer. */
  protected get title(): Message {
    const { due, form, creditor, paidAhead } = this.checkout;
    if (!due) return madeText(translator().translate('Move-Receipt-To', form.invoice.contactTitle));
    const amount = translator().formatCurrency(Math.abs(due), { currency: form.invoice.currency });
    const givenBack = creditor ? 'Return-Amount-To-Account' : 'Give-Back-Amount';
    const taken = paidAhead ? 'Settle-Amount-From-Account' : 'Receive-Amount';
    return madeText(translator().translate(due > 0 ? taken : givenBack, amount));
  }

  /** Opens a stored receipt, or the one that takes the rest. */
  protected showReceipt(id = 0): void {
    const { checkout } = this;
    const show = () => {
      const shown =
        checkout.receipts.find((one) => one.id === id) ?? (checkout.offersReceipt && checkout.nextReceipt());
      this.edited = deepClone(shown || null);
    };
    checkout.whenStored(() => checkout.readReceipts(show));
  }
}
