/*
 * Sets up the grid of written cheques and its two steps, clearing and refunding. The component
 * passes itself as the page to app-check-list, which finds the columns, searches and steps in
 * config. A step's run opens a form through a CheckStep, whose callback receives the filled form
 * and a rate and calls the service. Both steps list Normal as their one state.
 */
import { Component, inject } from '@angular/core';
import { CheckStatus } from '@common/enums';
import { Permission } from '@common/permission';
import type { Check } from '@core/models/check';
import { amountColumn, dateColumn, dueDateColumn, bankParts, filterByAny } from '../columns';
import { markColumn, ofStatus, statusColumn, textColumn } from './check-columns';
import { CheckList, type CheckListConfig } from './check-list';
import { CheckListComponent } from './check-list.component';
import { CheckStep } from './check-step';
import { PaidCheckService } from './paid-check.service';
import { refundParty } from './refund-party';

/** The cheques that the business has written, and what becomes of them. */
@Component({
  selector: 'app-paid-checks-list',
  imports: [CheckListComponent],
  template: `<app-check-list [page]="this" />`,
})
export class PaidChecksListComponent extends CheckList {
  /**
   * Has to stand above config, because field initializers run in order and config reads it for
   * api.
   */
  private readonly checkService = inject(PaidCheckService);

  readonly config: CheckListConfig = {
    paid: true,
    api: this.checkService,
    title: 'Paid-Checks-List',
    stateKey: 'grid-paid-checks-v3',
    tableId: 'paidCheckList',
    fileName: 'paid-checks',
    columns: [
      markColumn,
      textColumn('number', 'Number', 100),
      textColumn('sayyad', 'Sayyad', 150),
      { ...dueDateColumn('date', 'Date', this.business, this.financialYear), cellTemplate: 'date' },
      amountColumn<Check>('amount', this.business, ({ currency }) => currency),
      { dataField: 'payee', caption: 'Payee', width: 160 },
      {
        dataField: 'payBank.name',
        caption: 'Bank',
        minWidth: 210,
        // The cell shows displayName while the column's own field is payBank.name. A typed filter
        // therefore looks in name, code, branch and accountNumber, and a cheque without payBank
        // gives an undefined text instead of an error.
        calculateDisplayValue: ({ payBank }) => payBank?.displayName,
        calculateFilterExpression: filterByAny(bankParts('payBank')),
      },
      ...ofStatus(CheckStatus.Refunded, this.dateColumn('refundDate', 'Refund-Date')),
      ...ofStatus(CheckStatus.Cleared, this.dateColumn('clearDate', 'Clear-Date')),
      statusColumn(true),
      this.dateColumn('receiptDate', 'Payment-Date'),
      { dataField: 'project', caption: 'Project', width: 100 },
    ],
    searchColumns: ['number', 'amount', 'payee', ...bankParts('payBank')],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'amount', caption: 'Amount' },
      { dataField: 'date', caption: 'Date' },
      { dataField: 'status', caption: 'Status' },
      { dataField: 'payee', caption: 'Payee' },
      { dataField: 'clearDate', caption: 'Clear-Date' },
      { dataField: 'payBank.name', caption: 'Bank' },
    ],
    steps: [
      {
        text: 'Clear-Paid-Check',
        icon: 'success',
        tone: 'success',
        permission: Permission.PaidCheck_Clear,
        states: [CheckStatus.Normal],
        run: (check) => this.clear(check),
      },
      {
        text: 'Refund-Paid-Check',
        icon: 'reply',
        tone: 'danger',
        permission: Permission.PaidCheck_Refund,
        states: [CheckStatus.Normal],
        run: (check) => this.refund(check),
      },
    ],
    viewDocumentsPermission: Permission.PaidCheck_ViewDocuments,
    deletePermission: Permission.PaidCheck_DeleteDocuments,
  };

  /**
   * Inside the body the bare name means the imported function, so this does not call itself. As a
   * method it already exists when the initializer of config uses it.
   */
  private dateColumn(field: string, caption: Message) {
    return dateColumn(field, caption, this.business, this.financialYear);
  }

  private clear(check: Check): void {
    this.ask(
      new CheckStep('Clear-Paid-Check', check, ['own'], ({ date }, rate) =>
        this.checkService.clear(this.business, this.financialYear, check.id, date, rate),
      ),
    );
  }

  /**
   * The form starts with what refundParty makes of the payment. If that is a contact with id 2 and
   * no account, and the user keeps it, the service gets contactId 2 and accountId 0. The three ids
   * and the rate are all plain numbers, so the compiler would not notice a swap in the order of
   * arguments.
   */
  private refund(check: Check): void {
    const { checkService, business, financialYear: year } = this;
    const step = new CheckStep(
      'Refund-Paid-Check',
      check,
      ['note', 'party'],
      ({ contact, account, date, note }, rate) =>
        checkService.refund(business, year, check.id, contact?.id ?? 0, account?.id ?? 0, date, note, rate),
    );
    this.askByPayment(step, (payment) => refundParty(payment, check));
  }
}
