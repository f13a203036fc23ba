/*
 * Breaks an employee's pay down into labelled lines, which a getter works out from the row
 * whenever the template reads them, and shows them below the name.
 */
import { Component, Input } from '@angular/core';
import { MoneyComponent } from '@app/treasury/fields/money.component';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { SalaryRow } from '@core/models/salary-document';

/** One employee's pay on a phone. */
@Component({
  selector: 'app-salary-row-list-view',
  imports: [LocalDigitsPipe, MoneyComponent, TranslatePipe],
  template: `
    <div class="name">{{ salaryRow.contact?.displayName | localDigits }}</div>
    @for (line of lines; track line.label) {
      <div class="line">
        <span>{{ line.label | translate }}</span>
        <app-money currency="" [class]="line.tone" [amount]="line.amount" [business]="business" />
      </div>
    }
  `,
  styleUrl: '../treasury/list-view.scss',
})
export class SalaryRowListViewComponent {
  @Input({ required: true }) salaryRow!: SalaryRow;
  @Input({ required: true }) business!: Business;

  protected get lines() {
    const { salary, total, employeePortionOfInsurance, loan, tax } = this.salaryRow;
    const held = Object.entries({
      EmployeePortionOfInsurance: employeePortionOfInsurance,
      EmployeesLoan: loan,
      Tax: tax,
    });
    // The salary is left out where it equals the total, and amounts held back are left out when
    // zero or missing; the sum stands last in any case. A salary of 1000 with a tax of 100 and a
    // total of 900 gives Salary, Tax and Sum. The labels must differ, as the template tracks lines
    // by them.
    return [
      ...(total === salary ? [] : [{ label: 'Salary', amount: salary, tone: 'green' }]),
      ...held.flatMap(([label, amount]) => (amount ? [{ label, amount, tone: 'red' }] : [])),
      { label: 'Sum', amount: total, tone: '' },
    ];
  }
}
