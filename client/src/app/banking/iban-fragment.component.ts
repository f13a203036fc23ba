/*
 * Turns an account number or a card number into an IBAN through two separate forms. Each form's
 * submit trims what was typed, adds the code of the current bank and passes the call to the
 * inherited ask(). Both answers end up in the one result field, whose presence opens the panel and
 * whose clearing closes it. A new answer therefore replaces the one before, whichever form it came
 * from.
 */
import { Component, Input } from '@angular/core';
import type { CardIbanInfo } from '@common/calls/banking';
import { TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { FactComponent } from '@shared/records/fact.component';
import { BankScreen } from './bank-screen';
import { BankingPanelComponent } from './panel.component';

/** Finds the IBAN of an account number, or of a card. */
@Component({
  selector: 'app-iban-fragment',
  imports: [
    BankingPanelComponent,
    BeginTypingDirective,
    ButtonComponent,
    FactComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <form class="column" lgBeginTyping lgValidationGroup (submit)="depositToIBan()">
      <h2>{{ 'Convert-Account-To-Iban' | translate }}</h2>
      <lg-text-box label="Account-Number" mode="tel" ltr required [maxLength]="50" [(value)]="depositNumber" />
      <div class="row"><lg-button text="Convert" tone="default" look="outlined" submit [disabled]="loading" /></div>
    </form>
    <form class="column" lgValidationGroup (submit)="cardToIBan()">
      <h2>{{ 'Convert-Card-To-Iban' | translate }}</h2>
      <lg-text-box label="Card-Number" mode="tel" ltr required [maxLength]="50" [(value)]="cardNumber" />
      <lg-text-box label="National-Code2" mode="tel" ltr required [maxLength]="50" [(value)]="nationalCode" />
      <div class="row"><lg-button text="Convert" tone="default" look="outlined" submit [disabled]="loading" /></div>
    </form>
    @if (result) {
      <app-banking-panel heading="Result" (close)="result = null">
        <app-fact label="IBAN" [value]="result.iban" />
        <app-fact label="Account-Number" [value]="result.depositNumber" />
        <app-fact label="FirstName" [value]="result.firstName" />
        <app-fact label="LastName" [value]="result.lastName" />
      </app-banking-panel>
    }
  `,
  styleUrl: './banking.scss',
})
export class IbanFragmentComponent extends BankScreen {
  /**
   * Its code is read at each submit, so a call goes to the bank that is set at that moment.
   */
  @Input({ required: true }) bank!: Bank;
  protected depositNumber = '';
  protected cardNumber = '';
  protected nationalCode = '';
  /**
   * Partial because the two conversions know different things: an account yields just the IBAN, so
   * the panel's other facts get undefined.
   */
  protected result: Partial<CardIbanInfo> | null = null;

  /**
   * The answer is the bare IBAN, wrapped here in an object so that the same panel can show it.
   * Only the copy that is sent is trimmed; the text box keeps what was typed.
   */
  protected depositToIBan(): void {
    const asked = { bankCode: this.bank.code, depositNumber: this.depositNumber.trim() };
    this.ask(this.api.depositToIBan(this.business, this.financialYear, asked), (iban) => (this.result = { iban }));
  }

  /**
   * Needs the national code along with the card number. The answer already has the shape of the
   * result and is stored whole, so no fact of an earlier conversion stays beside it.
   */
  protected cardToIBan(): void {
    const [cardNumber, nationalCode] = [this.cardNumber.trim(), this.nationalCode.trim()];
    const asked = { bankCode: this.bank.code, cardNumber, nationalCode };
    this.ask(this.api.cardToIBan(this.business, this.financialYear, asked), (found) => (this.result = found));
  }
}
