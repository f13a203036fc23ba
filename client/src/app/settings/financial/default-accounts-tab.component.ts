/*
 * Offers a row for each kind of receipt or payment: a required choice between receivable and
 * payable, and an optional account to use instead. Each row is drawn from an entry of one list,
 * whose keys name the two properties of the store's account setting that the row edits in place.
 */
import { Component, inject } from '@angular/core';
import { AccountType, DetailType } from '@common/enums';
import type { Filter } from '@common/filter';
import { TranslatePipe } from '@core/localization/pipes';
import { type Account, isInContactBalance } from '@core/models/account';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { SettingsStore } from './settings-store';

/** The accounts on which a contact is booked when money is received or paid. */
@Component({
  selector: 'app-default-accounts-tab',
  imports: [AccountSelectComponent, LocalizeSelectBoxDirective, SelectBoxComponent, TranslatePipe],
  template: `
    @for (kind of kinds; track kind) {
      <div class="row">
        <lg-select-box
          required
          appLocalizeSelectBox
          valueExpr="value"
          displayExpr="text"
          [label]="kind.label"
          [items]="receiveAndPayItems"
          [(value)]="setting[kind.choice]"
        />
        <app-account-select
          label="Other-Account-Instead"
          showClearButton
          applyInitialFilter
          [businessUser]="store.businessUser"
          [financialYear]="store.year"
          [filter]="accountFilter"
          [(value)]="setting[kind.account]"
        />
        @if (isApart(setting[kind.account])) {
          <p class="hint">{{ 'Not-In-Contact-Balance' | translate }}</p>
        }
      </div>
    }
  `,
  styleUrl: '../settings.scss',
})
export class DefaultAccountsTabComponent {
  protected readonly store = inject(SettingsStore);
  protected readonly setting = this.store.accountSetting;
  /**
   * The key of the account is built from that of the choice: 'salesReceipt' gives
   * 'salesReceiptAccount'. The const assertions keep these as literal types, so a key that the
   * setting lacks fails to compile in the template. A new kind therefore needs both properties in
   * the setting.
   */
  protected readonly kinds = (
    [
      ['Default-Sales-Receipt', 'salesReceipt'],
      ['Default-Sales-Return-Payment', 'salesReturnPayment'],
      ['Default-Bill-Payment', 'billPayment'],
      ['Default-Purchase-Return-Receipt', 'purchaseReturnReceipt'],
      ['Default-Contact-Receipt', 'contactReceipt'],
      ['Default-Contact-Payment', 'contactPayment'],
    ] as const
  ).map(([label, choice]) => ({ label, choice, account: `${choice}Account` as const }));
  protected readonly receiveAndPayItems = [
    { text: 'AccountsReceivable', value: AccountType.AccountsReceivable },
    { text: 'AccountsPayable', value: AccountType.AccountsPayable },
  ];
  /**
   * No chosen account gives false, so the hint appears only for an account that isInContactBalance
   * turns down.
   */
  protected readonly isApart = (account: Account | null) => !!account && !isInContactBalance(account);
  /** The filter for the accounts, whose lines must belong to a contact. */
  protected readonly accountFilter: Filter = ['detailType', '=', DetailType.Contact];
}
