import { booleanAttribute, Directive, Input } from '@angular/core';
import type { BankAccountInfo } from '@core/models/bank-account-info';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { ButtonComponent, ButtonTone } from '@kit/buttons/button.component';

/** The base of buttons that open a choice of bank accounts, for services that need certain details of the account. */
@Directive()
export abstract class AccountPicker {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() text: Message = 'Select';
  @Input() tone: ButtonTone = 'default';
  @Input() look: ButtonComponent['look'] = 'outlined';
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The bank at which the account must be; empty for any. */
  @Input() bankId = '';
  @Input({ transform: booleanAttribute }) accountRequired = false;
  @Input({ transform: booleanAttribute }) cardRequired = false;
  @Input({ transform: booleanAttribute }) ibanRequired = false;
  protected popupVisible = false;

  /** The reason for which an account won't do, as a message key. */
  protected faultOf(account: Pick<BankAccountInfo, 'bankId' | 'accountNumber' | 'cardNumber' | 'iban'>): string | null {
    if (this.bankId && account.bankId !== this.bankId) return 'Different-Bank';
    if (this.accountRequired && !account.accountNumber) return 'Account-Number-Required';
    if (this.cardRequired && !account.cardNumber) return 'Card-Number-Required';
    return this.ibanRequired && !account.iban ? 'IBAN-Required' : null;
  }
}
