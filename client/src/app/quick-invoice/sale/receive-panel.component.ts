import { Component, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { InvoiceReceiptPopupComponent } from '@app/invoices/view/invoice-receipt-popup.component';
import { HolderSelectComponent } from '@app/treasury/fields/holder-select.component';
import { type HolderKind, holderTitles } from '@app/treasury/fields/holders';
import { TranslatePipe } from '@core/localization/pipes';
import { deepClone } from '@core/models/model';
import type { Receipt } from '@core/models/receipt';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { IconName } from '@kit/icons/icons';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import type { Checkout } from './checkout';

/** Records the money of a saved sale: all of it into one holder, or in the full editor in any other way. */
@Component({
  selector: 'app-receive-panel',
  // The panel stands there while the goods of the sale are still being moved.
  host: { 'data-while-saving': '' },
  imports: [
    ButtonComponent,
    HolderSelectComponent,
    InvoiceReceiptPopupComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    @let form = checkout.form;
    @let way = checkout.way;
    <h2>{{ 'Add-Receive-Item' | translate }}</h2>
    <div class="ways">
      @if (checkout.isOneSum) {
        @for (one of ways; track one) {
          <lg-button
            look="outlined"
            [icon]="one.icon"
            [text]="titles[one.kind]"
            [pressed]="one.kind === way"
            (click)="checkout.way = one.kind"
          />
        }
      }
      <lg-button
        #advanced
        look="outlined"
        icon="preferences"
        text="Advanced"
        [disabled]="checkout.loading"
        (click)="showReceipt()"
      />
    </div>
    @if (checkout.isOneSum) {
      <form lgValidationGroup novalidate (submit)="save()">
        <app-holder-select
          required
          showNewButton
          [businessUser]="form.businessUser"
          [financialYear]="form.financialYear"
          [kind]="way"
          [currency]="form.invoice.currency"
          [(value)]="checkout.holders[way]"
          (dataLoaded)="checkout.selectDefaultHolder(way, $event)"
        />
        <!-- Never disabled: it would lose the focus, and Enter must try again when the save has failed. -->
        <lg-button #saveButton submit look="filled" tone="success" text="Save" />
      </form>
    }
    @if (edited) {
      @defer (on immediate) {
        <app-invoice-receipt-popup
          [receipt]="edited"
          [kind]="form.kind"
          [resetCache]="false"
          (close)="edited = null"
          (saved)="edited = null; checkout.receiptSaved($event); received.emit()"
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
  `,
})
export class ReceivePanelComponent {
  @Input({ required: true }) checkout!: Checkout;
  @Output() readonly received = new EventEmitter<void>();

  @ViewChild('saveButton') private readonly saveButton?: ButtonComponent;
  @ViewChild('advanced') private readonly advanced!: ButtonComponent;
  protected readonly titles = holderTitles;
  protected readonly ways: { kind: HolderKind; icon: IconName }[] = [
    { kind: 'bank', icon: 'bank' },
    { kind: 'cash', icon: 'cash' },
    { kind: 'pettyCash', icon: 'wallet' },
  ];
  /** The receipt in the full editor: a copy, so that leaving it changes nothing. */
  protected edited: Receipt | null = null;

  focus(): void {
    (this.saveButton ?? this.advanced).focus();
  }

  protected save(): boolean {
    this.checkout.saveReceipt(() => this.received.emit());
    return false;
  }

  protected showReceipt(): void {
    const { checkout } = this;
    checkout.whenStored(() => (this.edited = checkout.offersReceipt ? deepClone(checkout.receipt) : null));
  }
}
