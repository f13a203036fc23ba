/*
 * Lists the ways in which the money of a receipt or payment moved, and lets the user add to them
 * unless it is readonly. A menu built once at the start leads to add(), which puts a new row into
 * the array that the parent handed in, or opens the picker whose choice comes back through
 * checkSelected(). The rows and their amounts feed the sum, and what remains of the total suggests
 * the amount of the next row. Answers about cheque numbers and the cheques taken out are kept
 * until forgetChecks() is called.
 */
import { Component, inject, Input, type OnInit } from '@angular/core';
import { ReceiptTransactionType } from '@common/enums';
import { CurrencyHelper } from '@core/currency-helper';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import type { ReceiptTransaction } from '@core/models/receipt';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { CheckPickerComponent } from '../check/check-picker.component';
import { CheckPrintSettingComponent } from '../check/check-print-setting.component';
import { PaidCheckService } from '../check/paid-check.service';
import { ReceivedCheckService } from '../check/received-check.service';
import { ReceiptHalf } from './half';
import { TransactionRowComponent } from './transaction-row.component';
import { newCheck, newTransaction, transactionKinds } from './transactions';

/** The half of a receipt or payment that says how the money moved. */
@Component({
  selector: 'app-rp-transaction-fragment',
  imports: [
    ActionSheetComponent,
    ButtonComponent,
    CheckPickerComponent,
    CheckPrintSettingComponent,
    CurrencyAmountComponent,
    LocalCurrencyPipe,
    TransactionRowComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <div class="bar">
      <div class="fields">
        @if (readonly) {
          <h2 class="lead">{{ 'Receipt-Transactions' | translate }}</h2>
        } @else {
          <span class="lead add">
            <lg-button
              icon="plus"
              tone="success"
              popup="dialog"
              [text]="payment ? 'Add-Payment-Item' : 'Add-Receive-Item'"
              [expanded]="!!actionSheetTarget"
              (click)="actionSheetTarget = $any($event.currentTarget)"
            />
          </span>
        }
        <span [class.last]="readonly">
          {{ 'Sum' | translate }}: <b class="sum">{{ sum | localCurrency: { currency } }}</b>
        </span>
        @if (!readonly) {
          <span role="status">
            {{ 'Rest' | translate }}:
            <b class="rest" [class.open]="remain !== 0">
              <app-currency-amount negativeClass="negative balance" [amount]="remain" [currency]="currency" />
            </b>
          </span>
        }
      </div>
    </div>
    <div lgValidationGroup>
      @for (transaction of transactions; track transaction) {
        <app-transaction-row [part]="this" [transaction]="transaction" />
      } @empty {
        @if (!readonly && !actionSheetTarget) {
          <div class="ways">
            @for (way of trItems; track way) {
              <lg-button look="outlined" [icon]="way.icon ?? null" [text]="way.text" (click)="way.action!()" />
            }
          </div>
        }
      }
    </div>
    @if (actionSheetTarget) {
      <lg-action-sheet [items]="trItems" [target]="actionSheetTarget" (close)="actionSheetTarget = null" />
    }
    @if (showChecksList) {
      <app-check-picker
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [currency]="currency"
        [without]="checkIds"
        [free]="taken"
        (picked)="checkSelected($event)"
        (closeClick)="showChecksList = false"
      />
    }
    @if (checkToPrint) {
      <app-check-print-setting
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [check]="checkToPrint"
        [(visible)]="checkPrintVisible"
      />
    }
  `,
  styleUrl: './half.scss',
  styles: `
    .ways {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(150px, 1fr));
      gap: var(--lg-gap);
      padding: var(--lg-pad);
    }
    .bar .fields .sum {
      color: var(--lg-blue);
    }
    .bar .fields .rest {
      color: var(--lg-ink-3);
      &.open {
        color: var(--lg-red);
      }
    }
  `,
})
export class ReceiptTransactionsComponent extends ReceiptHalf<ReceiptTransaction> implements OnInit {
  @Input() transactions: ReceiptTransaction[] = [];
  /** Whom new cheques name. */
  @Input() party: Contact | null = null;
  /** The amount that the transactions have to cover. */
  @Input() totalAmount = 0;
  /** Called before a cheque is printed: the editor warns that what was typed since the last save is missing on it. */
  @Input() beforePrint = (goOn: () => void) => goOn();

  /** Whether a cheque has the number already; false while the question is under way. */
  readonly duplicateDic = new Map<string, boolean>();
  /**
   * Serves both the menu of the add button and the buttons that stand in for an empty list, so the
   * two offer the same ways.
   */
  protected trItems: MenuItem[] = [];
  /** The add button, while its menu is open. */
  protected actionSheetTarget: Element | null = null;
  protected showChecksList = false;
  /** The ids of the endorsed cheques that were taken out. */
  protected taken: number[] = [];
  /**
   * Set on the first print and kept afterwards: closing the popup resets only checkPrintVisible,
   * so the popup component stays in place.
   */
  protected checkToPrint: Check | null = null;
  protected checkPrintVisible = false;
  private readonly sessionService = inject(SessionService);
  private readonly checkService = inject(ReceivedCheckService);
  private readonly paidCheckService = inject(PaidCheckService);

  ngOnInit(): void {
    // The choice depends on inputs, so it can't be made in the constructor. It is made once: a
    // later change of side or member would not alter the menu. Spending a cheque is offered for
    // payments only, and a kind that needs a holder only to members who have access to such a
    // holder.
    this.trItems = transactionKinds
      .filter(({ type }) => this.payment || type !== ReceiptTransactionType.SpendCheck)
      .filter(({ holder }) => !holder || this.businessUser.hasAny(holder))
      // A cheque of one's own is drawn on a bank.
      .filter(({ type }) => !this.payment || type !== ReceiptTransactionType.Check || this.businessUser.hasAny('bank'))
      .map(({ type, text, icon }) => ({ text, icon, action: () => this.add(type) }));
  }

  /**
   * Notes the id of an endorsed cheque before its row goes, so that the picker learns of it
   * through its free input. Rows of this type must carry a cheque, as those from checkSelected()
   * do.
   */
  override remove(row: ReceiptTransaction): void {
    if (row.type === ReceiptTransactionType.SpendCheck) this.taken.push(row.check!.id);
    super.remove(row);
  }

  protected get checkIds(): number[] {
    // Rows without a cheque and new cheques, whose id is 0, drop out: ids 5, 0 and none give just
    // [5].
    return this.transactions.flatMap(({ check }) => check?.id || []);
  }

  /**
   * Positive while the rows fall short of the total, negative once they exceed it: a total of 100
   * with rows of 130 gives -30. The template compares it with exactly 0, so a stray fraction, as
   * left by 0.3 - (0.1 + 0.2), would mark a settled record as open.
   */
  get remain(): number {
    return CurrencyHelper.fixAmount(this.totalAmount - this.sum, this.currency);
  }

  /**
   * Adds a row at once, except for an endorsed cheque: that must be picked first, so only the
   * picker opens and checkSelected() adds the row.
   */
  add(type: ReceiptTransactionType): void {
    if (type === ReceiptTransactionType.SpendCheck) {
      this.showChecksList = true;
      return;
    }
    // The new row is offered what is still missing: with a total of 100 and rows of 60 it starts
    // at 40. When the rows already exceed the total it starts at 0, not below.
    const amount = Math.max(0, this.remain);
    const isCheck = type === ReceiptTransactionType.Check;
    const check = isCheck ? newCheck(this.payment, amount, this.currency, this.party) : null;
    // The array is changed in place, so whoever passed it in holds the new row too.
    this.transactions.push(newTransaction(type, amount, check));
    this.update();
    this.enterLastRow(() => this.sessionService.getMessageBroadCast().next('Scroll-To-End'));
  }

  checkSelected(check: Check): void {
    this.showChecksList = false;
    // The picker closes in either case, but a cheque in another currency, or one that is in the
    // list already, adds nothing. Twice in the list, its amount would count double.
    if (check.currency !== this.currency || this.transactions.some((one) => one.check?.id === check.id)) return;
    // An endorsed cheque is spent whole, so its own amount is taken and not the rest, which may
    // then fall below 0.
    this.transactions.push(newTransaction(ReceiptTransactionType.SpendCheck, check.amount, check));
    this.update();
  }

  /**
   * Asks the service of the side at hand about a number, once for each number until
   * forgetChecks(). An empty number is not asked about.
   */
  checkDuplicateNumber(number: string): void {
    if (!number || this.duplicateDic.has(number)) return;
    // Entered before the request goes out, so a second call during the wait sends nothing. If the
    // request fails, the entry stays false.
    this.duplicateDic.set(number, false);
    (this.payment ? this.paidCheckService : this.checkService)
      .duplicateNumber(this.business, this.financialYear, number)
      .subscribe((used) => this.duplicateDic.set(number, used));
  }

  /** Forgets what was found out about the cheques before the record was opened or saved. */
  forgetChecks(): void {
    // After a save, an earlier answer may no longer hold; without its entry, the number is asked
    // about again.
    this.duplicateDic.clear();
    this.taken = [];
  }

  /**
   * The popup opens only once beforePrint calls back. The default does so at once; a parent that
   * never calls back keeps it closed.
   */
  printCheck(check: Check): void {
    this.beforePrint(() => {
      this.checkToPrint = check;
      this.checkPrintVisible = true;
    });
  }

  protected get rows(): ReceiptTransaction[] {
    return this.transactions;
  }

  /**
   * The rest depends on this figure as well, so it must be the amount that the row really
   * contributes.
   */
  protected amountOf(transaction: ReceiptTransaction): number {
    return transaction.getActualAmount();
  }
}
