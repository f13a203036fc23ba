import {
  Component,
  Input,
  inputBinding,
  type OnChanges,
  outputBinding,
  type SimpleChanges,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import { BankSelectComponent } from '@app/masterdata/bank/bank-select.component';
import { CashSelectComponent } from '@app/masterdata/cash/cash-select.component';
import { PettyCashSelectComponent } from '@app/masterdata/petty-cash/petty-cash-select.component';
import { CurrencyHelper } from '@core/currency-helper';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { type EntitySelect, RecordSelect } from '@shared/select/entity-select';
import { type HolderKind, holderTitles } from './holders';

const selects: Record<HolderKind, Type<EntitySelect<any>>> = {
  bank: BankSelectComponent,
  cash: CashSelectComponent,
  pettyCash: PettyCashSelectComponent,
};

/** What the kind's own select takes from this one as it is. */
const passedOn = [
  'businessUser',
  'financialYear',
  'required',
  'showNewButton',
  'showClearButton',
  'disabled',
  'currency',
  'filter',
  'emptyText',
  'value',
] as const;

/** Picks a bank account, a cash desk or a petty cash, as the kind says. */
@Component({
  selector: 'app-holder-select',
  imports: [TextBoxComponent],
  template: `
    @if (readOnly) {
      <lg-text-box readOnly [label]="title" [value]="value?.displayName ?? ''" />
    }
    <ng-container #place />
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class HolderSelectComponent extends RecordSelect<any> implements OnChanges {
  @Input({ required: true }) kind!: HolderKind;
  /** Only holders of this currency are offered, and a new one begins with it. */
  @Input() currency = '';
  @ViewChild('place', { read: ViewContainerRef, static: true }) private readonly place!: ViewContainerRef;

  protected emptyText: Message = '';

  protected get title(): Message {
    return this.label || holderTitles[this.kind];
  }

  ngOnChanges({ kind, readOnly, currency }: SimpleChanges): void {
    if (currency) {
      this.filter = ['currency', '=', this.currency];
      this.emptyText = CurrencyHelper.nothingIn(this.businessUser.business, this.currency);
    }
    if (!kind && !readOnly) return;
    this.place.clear();
    if (this.readOnly) return;
    this.place.createComponent(selects[this.kind], {
      bindings: [
        inputBinding('label', () => this.title),
        ...passedOn.map((name) => inputBinding(name, () => this[name])),
        outputBinding('valueChange', (holder) => this.valueChange.emit(holder)),
        // A select whose list nobody hears of is not waited for.
        ...(this.dataLoaded.observed
          ? [outputBinding<any>('dataLoaded', (holders) => this.dataLoaded.emit(holders))]
          : []),
      ],
    });
  }
}
