/*
 * Shows at most one of five editing popups for the invoice in the form, chosen by a single field.
 * Freight and note are bound straight to the invoice, the other costs are written by their
 * fragment, and a typed discount waits in a field of its own until OK. However they close, the
 * popups end in the same method, which recalculates the totals and tells the parent. The receipt
 * popup is separate: it appears as long as the form holds a payment, and may do so with none of
 * the five open.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { DiscountItemsUseFragmentComponent } from '../discounts/discount-items-use-fragment.component';
import type { InvoiceForm } from '../editor/invoice-form';
import { PercentCurrencyEditableGridCellComponent } from '../lines/percent-currency-editable-grid-cell.component';
import { InvoiceReceiptPopupComponent } from '../view/invoice-receipt-popup.component';
import { FormPopupComponent } from './form-popup.component';
import { InvoiceNotesFragmentComponent } from './invoice-notes-fragment.component';
import { InvoiceOtherCostsFragmentComponent } from './invoice-other-costs-fragment.component';

/**
 * The parent cannot ask for 'rules' directly. It is reached from the button in the discount popup,
 * or when 'discount' is opened by someone who may not type one.
 */
type Popup = 'discount' | 'rules' | 'note' | 'freight' | 'others';

/** The popups that change an invoice as a whole: its discount, typed or by rules, its note, freight and other costs. */
@Component({
  selector: 'app-invoice-popups',
  imports: [
    ButtonComponent,
    ContactSelectComponent,
    DiscountItemsUseFragmentComponent,
    FieldComponent,
    FormPopupComponent,
    InvoiceNotesFragmentComponent,
    InvoiceOtherCostsFragmentComponent,
    InvoiceReceiptPopupComponent,
    NumericEditableGridCellComponent,
    PercentCurrencyEditableGridCellComponent,
  ],
  template: `
    @let invoice = form.invoice;
    @let businessUser = form.businessUser;
    @switch (popup) {
      @case ('discount') {
        <app-form-popup title="Discount" (ok)="setDiscount()" (close)="done()">
          <app-percent-currency-editable-grid-cell
            [format]="{ type: 'currency', currency: invoice.currency }"
            [max]="form.lines.sumOf('amount')"
            [(value)]="overrideDiscount"
          />
          @if (form.allowDiscountItems) {
            <lg-button lgEnd look="outlined" text="Discount-Items" (click)="popup = 'rules'" />
          }
        </app-form-popup>
      }
      @case ('rules') {
        <app-discount-items-use-fragment
          [invoice]="invoice"
          [invoiceItems]="form.lines.items"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [taken]="form.rules"
          (selectedItemsChange)="form.processDiscountItems($event)"
          (closeClick)="done()"
        />
      }
      @case ('freight') {
        <app-form-popup title="Freight" (ok)="done()" (close)="done()">
          <lg-field label="Amount">
            <app-numeric-editable-grid-cell
              title="Freight"
              [format]="{ type: 'currency', currency: invoice.currency }"
              [allowNegative]="false"
              [(value)]="invoice.freight"
            />
          </lg-field>
          @if (form.kind.withCustomer) {
            <app-contact-select
              label="Contact"
              showNewButton
              showClearButton
              [businessUser]="businessUser"
              [financialYear]="financialYear"
              [(value)]="invoice.freightContact"
            />
          }
        </app-form-popup>
      }
      @case ('note') {
        <app-form-popup title="Note" [width]="600" (ok)="done()" (close)="done()">
          <app-invoice-notes-fragment
            [businessUser]="businessUser"
            [height]="mobile ? 150 : 250"
            [(value)]="invoice.note"
          />
        </app-form-popup>
      }
      @case ('others') {
        <app-invoice-other-costs-fragment [invoice]="invoice" [sign]="form.signOfCosts" (closeClick)="done()" />
      }
    }
    @if (form.payment; as payment) {
      @defer (on immediate) {
        <app-invoice-receipt-popup
          together
          [receipt]="payment.receipt"
          [kind]="form.kind"
          [resetCache]="false"
          (handedOver)="payment.take($event)"
          (close)="form.payment = null"
        />
      }
    }
  `,
  styles: ':host { display: contents; }',
})
export class InvoicePopupsComponent {
  /**
   * Shared with the parent and changed in place: the popups write to its invoice, its lines and
   * its `payment`, which is set to null to close the receipt popup.
   */
  @Input({ required: true }) form!: InvoiceForm;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** Tells that the lines may have changed. */
  @Output() readonly closed = new EventEmitter<void>();

  /**
   * Read once, when the component is created. It sets the height of the note editor, 150 instead
   * of 250.
   */
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  /**
   * Null means that none of the five is open. Going from 'discount' to 'rules' just swaps the
   * value, without passing through `done()`.
   */
  protected popup: Popup | null = null;
  /**
   * Holds the typed text apart from the lines, so closing the discount popup without OK drops it.
   */
  protected overrideDiscount = '';

  /** Whether one of the popups is open, and nothing lies over it. */
  get isOnTop(): boolean {
    // The selector matches a layer that has another layer before it among its siblings. One layer
    // alone gives no match, so the popup counts as being on top; a second one beside it makes this
    // false.
    return this.popup !== null && !document.querySelector('.lg-layer ~ .lg-layer');
  }

  /** Opens a popup. Whoever may not type a discount is led to the rules. */
  open(popup: Exclude<Popup, 'rules'>): void {
    // Has to be filled before the popup is shown, as `setDiscount()` later compares the text with
    // the same `givenDiscount` to see whether the user changed it.
    this.overrideDiscount = this.form.lines.givenDiscount;
    this.popup = popup === 'discount' && !this.form.allowDiscount ? 'rules' : popup;
  }

  /** Gives the typed discount. One that stands as it was given leaves the lines their own, and the rules theirs. */
  protected setDiscount(): void {
    const { lines } = this.form;
    // With a given discount of '500', OK on an untouched '500' skips the call, while '600' makes
    // it. If the lines have too much discount, the call is made even for the unchanged text.
    if (this.overrideDiscount !== lines.givenDiscount || lines.hasTooMuchDiscount)
      lines.setDiscount(this.overrideDiscount);
    this.done();
  }

  /** Closes the popup. The changes that it has made in place count from now on. */
  protected done(): void {
    // The order matters to listeners of `closed`: by the time it fires, `isOnTop` is already false
    // and the totals are recalculated. Closing without OK takes this path too, since freight and
    // note are written to the invoice while they are being edited.
    this.popup = null;
    this.form.lines.calcTotals();
    this.closed.emit();
  }
}
