/*
 * Sets up the grid of received cheques and the steps that clear, deposit or refund them. The
 * component passes itself as the page to app-check-list, which works from config. The status of a
 * cheque decides its path: clearing calls another service method once the cheque is deposited, and
 * refunding a spent cheque first looks at the financial year and the payment. The forms end in a
 * call to ReceivedCheckService with the entered values and a rate.
 */
import { Component, inject } from '@angular/core';
import { CheckStatus } from '@common/enums';
import { Permission } from '@common/permission';
import type { Check } from '@core/models/check';
import { amountColumn, bankParts, filterByAny } from '../columns';
import { holderKinds } from '../fields/holders';
import { dayColumn, markColumn, ofStatus, statusColumn, textColumn } from './check-columns';
import { CheckList, type CheckListConfig } from './check-list';
import { CheckListComponent } from './check-list.component';
import { CheckStep } from './check-step';
import { ReceivedCheckService, receivedCheckSearch } from './received-check.service';
import { refundContact } from './refund-party';

const { Normal, Deposited, Cleared, Refunded, Spent } = CheckStatus;
/**
 * Shared by the two clearing steps, which add their own states. The const assertion keeps the
 * literal types of icon and tone, which would widen to string otherwise.
 */
const clearing = {
  text: 'Clear-Received-Check',
  icon: 'success',
  tone: 'success',
  permission: Permission.ReceivedCheck_Clear,
} as const;

/** The cheques that the business has received, and what becomes of them. */
@Component({
  selector: 'app-received-checks-list',
  imports: [CheckListComponent],
  template: `<app-check-list [page]="this" />`,
})
export class ReceivedChecksListComponent extends CheckList {
  /**
   * Has to stand above config, whose initializer reads it for api.
   */
  private readonly checkService = inject(ReceivedCheckService);
  /**
   * An arrow function, because it is handed to CheckStep as a bare callback and must keep its
   * this. It serves both refunds: the one of a cheque in hand asks for a note only, so without a
   * contact the id sent is 0. Rate and contact id are both numbers, and the service takes the rate
   * first.
   */
  private readonly refund = ({ check, date, note, contact }: CheckStep, rate: number) =>
    this.checkService.refund(this.business, this.financialYear, check.id, date, note, rate, contact?.id ?? 0);

  readonly config: CheckListConfig = {
    paid: false,
    api: this.checkService,
    title: 'Received-Checks-List',
    stateKey: 'grid-received-checks-v6',
    tableId: 'receivesCheckList',
    fileName: 'received-checks',
    columns: [
      markColumn,
      textColumn('number', 'Number', 110),
      { ...dayColumn('date', 'Date'), cellTemplate: 'date' },
      amountColumn<Check>('amount', this.business, ({ currency }) => currency),
      {
        dataField: 'payer.displayName',
        caption: 'Payer',
        minWidth: 150,
        cellTemplate: 'payer',
        calculateFilterExpression: filterByAny(['payer.displayName', 'payer.code']),
      },
      { dataField: 'payerBank', caption: 'Bank', width: 100 },
      { dataField: 'payerBankBranch', caption: 'Branch', width: 100 },
      ...ofStatus(
        Deposited,
        dayColumn('depositDate', 'Deposit-Date'),
        {
          dataField: 'depositBank.name',
          caption: 'Deposit-Bank',
          minWidth: 150,
          // A cheque that was not deposited may have no depositBank, hence the optional access.
          // Typed filters search the parts of the bank, not this text.
          calculateDisplayValue: ({ depositBank }) => depositBank?.displayName,
          calculateFilterExpression: filterByAny(bankParts('depositBank')),
        },
        textColumn('depositBankReference', 'Reference', 100),
      ),
      ...ofStatus(Refunded, dayColumn('refundDate', 'Refund-Date')),
      ...ofStatus(Cleared, dayColumn('clearDate', 'Clear-Date'), textColumn('clearReference', 'Reference', 100)),
      statusColumn(false),
      { ...dayColumn('receiptDate', 'Receipt-Date'), allowFiltering: false, allowSorting: false },
      ...ofStatus(Spent, { dataField: 'spentContact', caption: 'Spent-To', minWidth: 150 }),
    ],
    searchColumns: receivedCheckSearch,
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'amount', caption: 'Amount' },
      { dataField: 'date', caption: 'Date' },
      { dataField: 'status', caption: 'Status' },
      { dataField: 'payer.displayName', caption: 'Payer' },
      { dataField: 'clearDate', caption: 'Clear-Date' },
      { dataField: 'depositDate', caption: 'Deposit-Date' },
      { dataField: 'depositBank.name', caption: 'Deposit-Bank' },
    ],
    steps: [
      { ...clearing, states: [Normal], holders: holderKinds, run: (check) => this.clear(check) },
      // One that was deposited goes into the bank that holds it.
      { ...clearing, states: [Deposited], run: (check) => this.clear(check) },
      {
        text: 'Deposit-Check',
        icon: 'bank',
        tone: 'default',
        permission: Permission.ReceivedCheck_Deposit,
        holders: ['bank'],
        states: [Normal],
        run: (check) => this.deposit(check),
      },
      {
        text: 'Refund-Received-Check',
        icon: 'reply',
        tone: 'danger',
        permission: Permission.ReceivedCheck_Refund,
        states: [Normal],
        run: (check) => this.ask(new CheckStep('Refund-Received-Check', check, ['note'], this.refund)),
      },
      {
        text: 'Refund-Spent-Check',
        icon: 'reply',
        tone: 'danger',
        permission: Permission.ReceivedCheck_Refund,
        states: [Spent],
        inClosedYear: true,
        // The step is marked inClosedYear, so refundSpent itself has to deal with a closed year.
        run: (check) => this.refundSpent(check),
      },
    ],
    viewDocumentsPermission: Permission.ReceivedCheck_ViewDocuments,
    deletePermission: Permission.ReceivedCheck_DeleteDocuments,
  };

  /** A spent cheque stays in its year. When that is closed, the two parties' debts can only be booked by hand. */
  private refundSpent(check: Check): void {
    const title = 'Refund-Spent-Check';
    // Comes before the form is built: in a closed year the user gets only the message, and the
    // service is not called.
    if (this.financialYear.closed) {
      const textParams = [check.number, check.payer?.displayName ?? '', check.spentContact];
      this.messageBox.show({ title, text: 'Spent-Check-Of-Closed-Year', textParams });
      return;
    }
    // This form asks for a contact and no account, so refundContact is used and not refundParty.
    // For a cheque of 100 in a payment without an invoice, whose items are 100 to contact 2, 100
    // to contact 3 and 5 to contact 4, it proposes contact 3, the last with that amount.
    this.askByPayment(new CheckStep(title, check, ['note', 'contact'], this.refund), (payment) => ({
      contact: refundContact(payment, check),
    }));
  }

  /**
   * Serves both clearing steps and tells them apart by the status. A deposited cheque needs no
   * holder, as clearDeposit sends none; any other asks for one and sends bank, cash and petty cash
   * side by side, where the service accepts null for each.
   */
  private clear(check: Check): void {
    const { checkService, business, financialYear: year } = this;
    const { entry } = this.statement;
    const title = 'Clear-Received-Check';
    const step =
      check.status === Deposited
        ? new CheckStep(title, check, ['own', 'fee', 'reference'], ({ date, fee, reference }, rate) =>
            checkService.clearDeposit(business, year, check.id, date, rate, fee, reference),
          )
        : new CheckStep(title, check, ['holder', 'fee', 'reference'], (form, rate) => {
            const { date, bank, cash, pettyCash, fee, reference } = form;
            // Rate and fee are both numbers, so only their order keeps them apart: the rate comes
            // before the fee here and in clearDeposit.
            return checkService.clear(business, year, check.id, date, bank, cash, pettyCash, rate, fee, reference);
          });
    // With a statement entry the form gets that entry's date and reference to start from. Without
    // one, the empty value itself is passed on and nothing is filled in from a statement.
    this.ask(step, entry && { date: entry.dateTime!, reference: entry.reference });
  }

  /**
   * The bank must be chosen before the callback runs: the service takes a Bank and not null, and
   * the exclamation mark checks nothing at run time.
   */
  private deposit(check: Check): void {
    this.ask(
      new CheckStep('Deposit-Check', check, ['bank', 'reference'], ({ date, bank, reference }, rate) =>
        this.checkService.deposit(this.business, this.financialYear, check.id, date, bank!, reference, rate),
      ),
    );
  }
}
