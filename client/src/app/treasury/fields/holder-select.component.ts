import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { BankSelectComponent } from '@app/masterdata/bank/bank-select.component';
import { CashSelectComponent } from '@app/masterdata/cash/cash-select.component';
import { PettyCashSelectComponent } from '@app/masterdata/petty-cash/petty-cash-select.component';
import type { Filter } from '@common/filter';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { MoneyHolder } from '@core/models/money-holder';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { type HolderKind, holderTitles } from './holders';

/** Picks a bank account, a cash desk or a petty cash, as the kind says. */
@Component({
  selector: 'app-holder-select',
  imports: [BankSelectComponent, CashSelectComponent, PettyCashSelectComponent, TextBoxComponent],
  template: `
    @let title = label || titles[kind];
    @if (readOnly) {
      <lg-text-box readOnly [label]="title" [value]="value?.displayName ?? ''" />
    } @else if (kind === 'bank') {
      <app-bank-select
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [label]="title"
        [required]="required"
        [showNewButton]="showNewButton"
        [showClearButton]="showClearButton"
        [disabled]="disabled"
        [filter]="filter"
        [value]="$any(value)"
        (valueChange)="valueChange.emit($event)"
        (dataLoaded)="dataLoaded.emit($event)"
      />
    } @else if (kind === 'cash') {
      <app-cash-select
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [label]="title"
        [required]="required"
        [showNewButton]="showNewButton"
        [showClearButton]="showClearButton"
        [disabled]="disabled"
        [filter]="filter"
        [value]="$any(value)"
        (valueChange)="valueChange.emit($event)"
        (dataLoaded)="dataLoaded.emit($event)"
      />
    } @else {
      <app-petty-cash-select
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [label]="title"
        [required]="required"
        [showNewButton]="showNewButton"
        [showClearButton]="showClearButton"
        [disabled]="disabled"
        [filter]="filter"
        [value]="$any(value)"
        (valueChange)="valueChange.emit($event)"
        (dataLoaded)="dataLoaded.emit($event)"
      />
    }
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class HolderSelectComponent {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) kind!: HolderKind;
  /** Stands in place of the kind's name. */
  @Input() label: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Only holders of this currency are offered. */
  @Input() set currency(currency: string) {
    this.filter = ['currency', '=', currency];
  }
  @Input() value: MoneyHolder | null = null;
  @Output() readonly valueChange = new EventEmitter<any>();
  /** Hands over all holders of the kind that are in use. */
  @Output() readonly dataLoaded = new EventEmitter<MoneyHolder[] | undefined>();

  protected filter: Filter | null = null;
  protected readonly titles = holderTitles;
}
