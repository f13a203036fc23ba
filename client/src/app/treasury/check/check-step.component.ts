/*
 * Shows the form for one step of a cheque and edits the given step object in place. The step lists
 * which fields to ask for, and the template draws them in that order below the date. At start the
 * date is fitted to the financial year and a snapshot is taken, against which unsaved changes are
 * judged. Banks that load later may fill in a default. Confirming validates the fields and the
 * choice of a holder, then emits an event without data, so the host reads the result from the step
 * it passed in.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { type Filter, joinFilters } from '@common/filter';
import { DateHelper } from '@core/date-helper';
import { TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { MoneyHolder } from '@core/models/money-holder';
import { takeTyped } from '@core/typed-work';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { withDefaults } from '@shared/select/awaited-lists';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { AmountFieldComponent } from '../fields/amount-field.component';
import { HolderSelectComponent } from '../fields/holder-select.component';
import { defaultHolder, type HolderKind, holderKindsOf } from '../fields/holders';
import { itemAccounts, openToMoney } from '../fields/item-accounts';
import { PartySelectComponent } from '../fields/party-select.component';
import { CheckRowComponent } from './check-row.component';
import type { CheckStep } from './check-step';

/** The popup in which a cheque is deposited, cleared or refunded. */
@Component({
  selector: 'app-check-step',
  imports: [
    AccountSelectComponent,
    AdaptiveFragmentContainerComponent,
    AmountFieldComponent,
    AppHeaderComponent,
    CheckRowComponent,
    DateBoxComponent,
    HolderSelectComponent,
    PartySelectComponent,
    SelectDatePickerTypeDirective,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <app-adaptive-fragment-container [width]="400" height="auto" maxHeight="95%" (close)="leave()">
      <ng-template #template>
        @let check = step.check;
        <app-app-header
          showOK
          [title]="step.title"
          [applyTitle]="false"
          [loading]="loading"
          (okClick)="confirm(group)"
          (backClick)="leave()"
        />
        <app-check-row
          [check]="check"
          [business]="businessUser.business"
          [name]="check.payer?.displayName ?? check.payee"
        />
        <div
          #group="lgValidationGroup"
          lgValidationGroup
          class="form"
          role="presentation"
          (keydown.enter)="enter($event, group)"
        >
          @if (endedYear) {
            <p role="status">{{ endedYear | translate }}</p>
          }
          <lg-date-box
            required
            appSelectDatePickerType
            label="Date"
            [min]="financialYear.startDate"
            [max]="financialYear.endDate"
            [(value)]="step.date"
          />
          @for (field of step.fields; track field) {
            @switch (field) {
              @case ('holder') {
                @for (kind of kinds; track kind) {
                  <app-holder-select
                    showNewButton
                    showClearButton
                    [businessUser]="businessUser"
                    [financialYear]="financialYear"
                    [kind]="kind"
                    [currency]="check.currency"
                    [value]="step[kind]"
                    (valueChange)="choose(kind, $event)"
                    (dataLoaded)="kind === 'bank' && offerDefault($event)"
                  />
                }
                @if (holderMissing) {
                  <p role="alert">{{ 'Choose-One-Holder' | translate }}</p>
                }
              }
              @case ('bank') {
                <app-holder-select
                  required
                  showNewButton
                  kind="bank"
                  label="Deposit-Bank"
                  [businessUser]="businessUser"
                  [financialYear]="financialYear"
                  [currency]="check.currency"
                  [(value)]="step.bank"
                  (dataLoaded)="offerDefault($event)"
                />
              }
              @case ('own') {
                <lg-text-box readOnly label="Bank" [value]="(check.depositBank ?? check.payBank)?.displayName" />
              }
              @case ('fee') {
                <app-amount-field
                  fee
                  [business]="businessUser.business"
                  [currency]="check.currency"
                  [(value)]="step.fee"
                />
              }
              @case ('reference') {
                <lg-text-box label="Reference" [maxLength]="50" [(value)]="step.reference" />
              }
              @case ('note') {
                <lg-text-box required label="Note" [maxLength]="100" [(value)]="step.note" />
              }
              @default {
                @if (field === 'party') {
                  <app-account-select
                    showClearButton
                    label="Account"
                    [businessUser]="businessUser"
                    [financialYear]="financialYear"
                    [filter]="accountFilter"
                    [(value)]="step.account"
                  />
                }
                @if (!step.account || step.account.detailIsContact) {
                  <app-party-select
                    showNewButton
                    [businessUser]="businessUser"
                    [financialYear]="financialYear"
                    [account]="step.account"
                    [(value)]="step.contact"
                  />
                }
              }
            }
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    app-check-row {
      --lg-figures: 0;
      padding-inline: var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);
      background: var(--lg-sunken);
    }
    .form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 6px;
      padding: 12px var(--lg-pad) var(--lg-pad);
    }
    p {
      margin: 0;
      color: var(--lg-red);
    }
  `,
})
export class CheckStepComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Shared with the host and changed directly by the fields, also when the user leaves without
   * confirming. A host that opens the popup again should therefore pass a fresh step.
   */
  @Input({ required: true }) step!: CheckStep;
  @Input() loading = false;
  /** Emitted only when all fields are right. */
  @Output() readonly okClick = new EventEmitter<void>();
  @Output() readonly closeClick = new EventEmitter<void>();

  /** OK was pressed before a bank account, cash desk or petty cash was chosen. */
  protected holderMissing = false;
  /**
   * Which kinds of holder the user is offered; each gets its own select, and at most one of them
   * should hold a value.
   */
  protected kinds: HolderKind[] = [];
  /**
   * Kept in a field rather than worked out in the template, so the account select gets the same
   * object at each change detection.
   */
  protected accountFilter: Filter | null = null;
  private readonly tracker = new UnsavedChangesTracker();

  ngOnInit(): void {
    this.kinds = holderKindsOf(this.businessUser);
    // Has to come before the snapshot: a date moved by the program would otherwise count as a
    // change made by the user.
    this.step.date = this.financialYear.firstDayFrom(this.step.date);
    this.tracker.resetSnapshot(this.step);
    this.accountFilter = joinFilters(itemAccounts(), openToMoney(this.businessUser));
  }

  /** Why a day after the year's end, such as today, is no date for the step. */
  protected get endedYear(): MessageKey | null {
    // The last day itself still counts as inside the year. If the year ends on 20 March, a step
    // dated 20 March compares as 0 and gives no hint, while 21 March gives one. As a getter this
    // follows the date box, so the hint goes once an earlier day is chosen.
    const isAfter = DateHelper.compare(this.step.date, this.financialYear.endDate) > 0;
    return isAfter ? this.financialYear.endedHint(this.businessUser.isAdmin()) : null;
  }

  /**
   * The header's back button and the container's close event both come here, so neither gets past
   * the question about unsaved changes. The close event is emitted only from the callback, when
   * the tracker lets the user go.
   */
  protected leave(): void {
    this.tracker.requestLeave(() => this.closeClick.emit());
  }

  /** Confirms by Enter from fields that don't use the key themselves. */
  protected enter(event: Event, group: ValidationGroupDirective): void {
    // Ignored while a request is running, so a second Enter sends nothing twice; when an editor
    // has already handled the key, such as to choose from a list; and when the target is no input,
    // so that Enter on a button keeps its own meaning.
    if (this.loading || event.defaultPrevented || !(event.target as Element).matches('input')) return;
    event.preventDefault();
    // Comes before confirming, which looks at the values in the step: text still being typed must
    // have reached it by then.
    takeTyped();
    // Confirming is handed over as a callback because a default bank arrives only with its loaded
    // list. Run too early, it could find no holder and show the alert for a choice that was about
    // to be filled in.
    withDefaults(() => this.confirm(group));
  }

  protected confirm(group: ValidationGroupDirective): void {
    const { fields, bank, cash, pettyCash } = this.step;
    // Checked by hand because the three holder selects are not marked as required: any one of them
    // is enough, which no single field can tell. Steps with the "bank" field need no such check,
    // as that select is required and belongs to the validation group.
    this.holderMissing = fields.includes('holder') && !bank && !cash && !pettyCash;
    // The group is validated first, even if the holder is missing, so the user sees the field
    // errors and the holder alert at once.
    if (group.validate().isValid && !this.holderMissing) this.okClick.emit();
  }

  /** Offers the bank that a receipt offers too. Leaving asks nothing then, as the user has typed nothing. */
  protected offerDefault(banks: MoneyHolder[] = []): void {
    const { bank, cash, pettyCash, check } = this.step;
    // A list may finish loading after the user has chosen. If a cash desk is already set, adding a
    // bank here would leave the step with two holders.
    if (bank || cash || pettyCash) return;
    // The cheque's currency takes part in the choice. The result may be null, and then the bank
    // simply stays empty.
    const preset = defaultHolder(this.businessUser, 'bank', banks, check.currency) as Bank | null;
    this.tracker.preset(() => (this.step.bank = preset));
  }

  /** The money goes to one holder, so the other two are emptied. */
  protected choose(kind: HolderKind, holder: MoneyHolder | null): void {
    this.holderMissing = false;
    // Later sources win, so the chosen kind is set after all three are emptied: choosing cash desk
    // B while bank A is set leaves only B. When a select is cleared, holder is null and
    // Object.assign skips that source, so only this kind is emptied and a value in another select
    // survives.
    Object.assign(this.step, holder && { bank: null, cash: null, pettyCash: null }, { [kind]: holder });
  }
}
