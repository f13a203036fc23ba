/*
 * Lets the user pick a payroll's accounts: two lists that grow and shrink, and six single
 * accounts. Everything happens on a copy made in ngOnInit(), which the template's pickers and
 * delete buttons change directly. A tracker holds a snapshot of that copy, and both ways of
 * leaving go through it before close is emitted. OK takes another path: confirm() checks the loan
 * account and emits the copy, without asking the tracker and without emitting close.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { itemAccounts } from '@app/treasury/fields/item-accounts';
import { DetailType } from '@common/enums';
import type { Filter } from '@common/filter';
import { type MadeText, madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { type Account, isInContactBalance } from '@core/models/account';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SalarySetting, type SingleAccount } from '@core/models/salary-document';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifyWarning } from '@kit/layers/notify';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { asLoanAccount } from './salary-accounts';

/** Chooses the accounts of a payroll. It edits a copy, which OK hands over; who takes it closes the popup. */
@Component({
  selector: 'app-salary-setting',
  imports: [
    AccountSelectComponent,
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    LocalDigitsPipe,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container height="auto" maxHeight="90%" [maxWidth]="1000" (close)="leave()">
      <ng-template #template>
        <app-app-header title="Settings" showOK [applyTitle]="false" (okClick)="confirm()" (backClick)="leave()" />
        <!-- A picker that got the focus would open its list over the accounts. -->
        <div lgFirst class="parts" tabindex="-1">
          @for (list of lists; track list) {
            <section>
              <h2>{{ list.title | translate }}</h2>
              <app-account-select
                applyInitialFilter
                label="Salary-Add-Account"
                [filter]="fitting"
                [businessUser]="businessUser"
                [financialYear]="financialYear"
                [value]="list.picked"
                (valueChange)="add(list, $event)"
              />
              <ul>
                @for (account of copy[list.field]; track account.id) {
                  <li>
                    {{ account.name | localDigits }}
                    <lg-button icon="trash" hint="Delete" tone="danger" (click)="copy[list.field].splice($index, 1)" />
                  </li>
                }
              </ul>
            </section>
          }
          <section>
            <h2>{{ 'Salary-Other-Accounts' | translate }}</h2>
            @for (single of singles; track single) {
              <app-account-select
                applyInitialFilter
                showClearButton
                [label]="accountName(single[1])"
                [filter]="single[0] === 'employeesLoanAccount' ? ofContacts : fitting"
                [businessUser]="businessUser"
                [financialYear]="financialYear"
                [(value)]="copy[single[0]]"
              />
              @if (single[2] && copy[single[0]]) {
                <p>
                  {{
                    isApart(copy[single[0]])
                      ? ('Salary-Account-Apart' | translate: (single[2] | translate))
                      : ('Salary-Account-Seen' | translate)
                  }}
                </p>
              }
            }
          </section>
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .parts {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(260px, 1fr));
      gap: var(--lg-pad) 24px;
      padding: var(--lg-pad);
      overflow: auto;
      outline: none;
    }
    section {
      display: grid;
      gap: 6px;
      align-content: start;
      min-width: 0;
    }
    h2 {
      margin: 0;
      font-size: inherit;
      font-weight: 600;
    }
    p {
      margin: 0;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    ul {
      margin: 0;
      padding: 0;
    }
    li {
      display: flex;
      align-items: center;
      justify-content: space-between;
      border-bottom: 1px solid var(--lg-line);
    }
  `,
})
export class SalarySettingComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) setting!: SalarySetting;
  @Output() readonly settingChange = new EventEmitter<SalarySetting>();
  @Output() readonly close = new EventEmitter<void>();

  protected copy = new SalarySetting();
  /**
   * Each entry ties a heading to the array of the copy that it edits. The picked account is only
   * what the select shows for a moment; the chosen accounts themselves are in the copy.
   */
  protected readonly lists: { title: Message; field: 'items' | 'deductions'; picked: Account | null }[] = [
    { title: 'Salary-Earnings', field: 'items', picked: null },
    { title: 'Salary-Deductions', field: 'deductions', picked: null },
  ];
  /** What is booked for the employees themselves is settled by the record named last, where their balances leave it out. */
  protected readonly singles: [SingleAccount, MessageKey, MessageKey?][] = [
    ['employerPortionOfInsuranceAccount', 'EmployerPortionOfInsurance'],
    ['insurancePayableAccount', 'InsurancePayable'],
    ['payrollTaxesPayableAccount', 'PayrollTaxesPayable'],
    ['employeesLoanAccount', 'EmployeesLoan'],
    ['oppositeSideAccountCredit', 'Salary-Payable-Account', 'Pay-Other'],
    ['oppositeSideAccountDebit', 'Salary-Owed-Account', 'Receive-Other'],
  ];
  /** The accounts on which a payroll can book something, and those that can hold loans. */
  protected readonly fitting = itemAccounts();
  /**
   * For the loan account only. The filter narrows what can be picked, but confirm() still checks
   * the account, which may also have come with the setting.
   */
  protected readonly ofContacts: Filter = ['detailType', '=', DetailType.Contact];
  /**
   * Decides which hint stands below the two opposite accounts: true for an account that the
   * contacts' balances leave out, where the hint names the kind of record that settles it. No
   * account counts as not apart.
   */
  protected readonly isApart = (account: Account | null) => !!account && !isInContactBalance(account);
  private readonly tracker = new UnsavedChangesTracker();
  private readonly rtl = inject(UiHelperService).isRtl();

  ngOnInit(): void {
    const { items, deductions } = this.setting;
    // Both arrays need copies of their own: add() pushes into them and the delete button splices
    // them, which would otherwise change the caller's setting even if the user leaves without OK.
    // The accounts in them are shared, as nothing here changes an account itself.
    Object.assign(this.copy, this.setting, { items: [...items], deductions: [...deductions] });
    // Must come after the copy is filled, or the accounts that were there from the start would
    // differ from the snapshot.
    this.tracker.resetSnapshot(this.copy);
  }

  protected accountName(key: MessageKey): MadeText {
    const parts = [translator().translate('Account'), `[${translator().translate(key)}]`];
    // The bracketed name stands last in right-to-left languages and first in the others: with
    // English words, "[Employees Loan] Account". The text is translated already, so it is wrapped
    // by madeText() instead of being passed on as a key.
    return madeText((this.rtl ? parts : parts.reverse()).join(' '));
  }

  /** Adds an account to a column; it stands in one only. */
  protected add(list: (typeof this.lists)[number], account: Account | null): void {
    // Accounts are compared by id, since the picker may bring another object for the same account.
    // A duplicate is passed over silently, and null, as from an emptied select, adds nothing; in
    // either case the select is emptied below.
    if (account && !this.copy.accounts.some(({ id }) => id === account.id)) this.copy[list.field].push(account);
    // The select is emptied in the next turn, for it to see that its value went.
    list.picked = account;
    setTimeout(() => (list.picked = null));
  }

  /**
   * Serves the header's back button as well as the popup's own close. The event is emitted from
   * the callback, so the decision to leave lies with the tracker.
   */
  protected leave(): void {
    this.tracker.requestLeave(() => this.close.emit());
  }

  protected confirm(): void {
    const { copy } = this;
    // An unsuitable loan account doesn't hold up the rest: it is set to null with a warning, and
    // the other choices are handed over all the same. Having no loan account is fine and gives no
    // warning.
    if (copy.employeesLoanAccount && !asLoanAccount(copy.employeesLoanAccount)) {
      copy.employeesLoanAccount = null;
      notifyWarning('Salary-Loan-Account-Dropped');
    }
    // The copy itself is emitted, so from here on the receiver shares its arrays with this
    // component.
    this.settingChange.emit(copy);
  }
}
