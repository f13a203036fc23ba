/*
 * Lets the user say what the money of a receipt or payment is for, one row at a time. The rows
 * live in the array that comes in as `items`: `add` pushes into it and the inherited code reads it
 * back through `rows` and `amountOf`. What a row may choose from and whether balances are shown is
 * settled once, in `ngOnInit`. Changes made here to the list or to an amount end with the
 * inherited `update`, so a new method that touches either should do the same.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { contactPicture } from '@app/masterdata/contact/contact-picture';
import { MainAccountType, ReceiptItemType } from '@common/enums';
import type { Filter } from '@common/filter';
import { HttpService } from '@core/http.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { RepetitiveTextBoxComponent } from '@shared/repetitive-text/repetitive-text-box.component';
import { AmountFieldComponent } from '../fields/amount-field.component';
import { ContactBalanceComponent } from '../fields/contact-balance.component';
import { EnteredDirective } from '../fields/entered.directive';
import { itemAccounts } from '../fields/item-accounts';
import { PartySelectComponent } from '../fields/party-select.component';
import { ReceiptHalf } from './half';
import { ReceiptItemRow } from './receipt-item-row';

const { Assets, Liabilities, Equity, Revenue, Expenses, OtherAccounts } = MainAccountType;

/** The groups from which each type of row takes its accounts. Trade is booked by invoices. */
const groups: Partial<Record<ReceiptItemType, MainAccountType[]>> = {
  [ReceiptItemType.Expense]: [Expenses],
  [ReceiptItemType.Revenue]: [Revenue],
  [ReceiptItemType.Account]: [Assets, Liabilities, Equity, Revenue, Expenses, OtherAccounts],
};

/** The half of a receipt or payment that says what the money is for. */
@Component({
  selector: 'app-rp-item-fragment',
  imports: [
    AccountSelectComponent,
    AmountFieldComponent,
    ButtonComponent,
    ContactBalanceComponent,
    EnteredDirective,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    PartySelectComponent,
    RepetitiveTextBoxComponent,
    RouterLink,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './rp-item-fragment.component.html',
  styleUrl: './half.scss',
  styles: `
    app-party-select {
      position: relative;
    }
    a {
      position: absolute;
      inset-block-start: 0;
      inset-inline-end: 0;
      color: var(--lg-accent);
      font-size: var(--lg-small);
      line-height: 18px;
      text-decoration: none;
    }
    .add {
      padding: var(--lg-pad);
      text-align: center;
    }
  `,
})
export class RpItemFragmentComponent extends ReceiptHalf<ReceiptItemRow> implements OnInit {
  /** The type with which a new row begins. */
  @Input() type = ReceiptItemType.Contact;
  /**
   * The array is changed in place by `add`, so whoever passes it in sees the new rows without an
   * event.
   */
  @Input() items: ReceiptItemRow[] = [];

  protected readonly riType = ReceiptItemType;
  protected accountFilter: Filter | null = null;
  protected showBalance = false;

  ngOnInit(): void {
    const { businessUser } = this;
    // A type that has no entry in `groups`, such as Contact, passes undefined here. Type is read
    // once, so changing the input later would leave the filter as it was.
    this.accountFilter = itemAccounts(groups[this.type]);
    this.showBalance = !this.readonly && businessUser.allowContactBalances;
  }

  add(): void {
    const row = new ReceiptItemRow(this.payment);
    row.type = this.type;
    row.item.description = this.receipt.description;
    // The row must be in the array before the two inherited calls, so that both find it there.
    this.items.push(row);
    this.update();
    this.enterLastRow();
  }

  protected get cardPage(): string {
    return this.businessUser.allowContactCard ? PageUrl.getAppUrl(this.financialYear, PageUrl.RptContactCard) : '';
  }

  protected get rows(): ReceiptItemRow[] {
    return this.items;
  }

  protected amountOf({ item }: ReceiptItemRow): number {
    return item.amount;
  }

  protected takeBalance({ item }: ReceiptItemRow, balance: number | null): void {
    // On a slow line the button may be pressed before it shows a balance.
    if (balance === null) return;
    // The amount has no sign while `openBalance` keeps it: a balance of -250 gives an amount of
    // 250 and an open balance of -250.
    Object.assign(item, { amount: Math.abs(balance), openBalance: balance });
    this.update();
  }

  protected imageUrl({ item, type }: ReceiptItemRow): string {
    if (item.contact) return contactPicture(item.contact, this.business);
    // The file name comes from the enum member's own name, so Expense asks for `expense.jpg`.
    // Renaming a member changes the picture that is requested.
    return `${HttpService.apiUrl}bdata/other/${ReceiptItemType[type].toLowerCase()}.jpg`;
  }
}
