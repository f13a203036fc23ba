/*
 * Puts the entity select that fits the account into the page at runtime and passes inputs and
 * values between it and the parent. Each change of an input works out the kind of select again,
 * replaces the present one only if the kind differs, and then hands the inputs on. A choice goes
 * the other way, through the value kept here and out by valueChange. Without a kind no select
 * exists, and a disabled box fills the place.
 */
import {
  booleanAttribute,
  Component,
  type ComponentRef,
  EventEmitter,
  Input,
  type OnChanges,
  Output,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import { BankSelectComponent } from '@app/masterdata/bank/bank-select.component';
import { CashSelectComponent } from '@app/masterdata/cash/cash-select.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { PettyCashSelectComponent } from '@app/masterdata/petty-cash/petty-cash-select.component';
import { ShareHolderSelectComponent } from '@app/masterdata/share-holder/share-holder-select.component';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { DetailType, MainAccountType } from '@common/enums';
import type { Account } from '@core/models/account';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Detail } from '@core/models/transaction-line';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { CellInfo } from '@kit/types';
import type { EntitySelect } from '@shared/select/entity-select';

type AnySelect = Type<EntitySelect<any>>;

/**
 * A detail type that isn't listed gives undefined, which means no select. The share holders are
 * missing here because they depend on the account's group as well, which the kind getter looks at.
 */
const selects: Partial<Record<DetailType, AnySelect>> = {
  [DetailType.Contact]: ContactSelectComponent,
  [DetailType.Bank]: BankSelectComponent,
  [DetailType.Cash]: CashSelectComponent,
  [DetailType.PettyCash]: PettyCashSelectComponent,
  [DetailType.Product]: ProductSelectComponent,
};

/** The inputs that the select in this place takes over as they are. */
const handedOn = [
  ...(['businessUser', 'financialYear', 'label', 'required', 'showClearButton'] as const),
  ...(['readOnly', 'disabled', 'gridCellInfo', 'value'] as const),
];

/** A select for the sub-account that an account asks for; it is out of use where the account asks for none. */
@Component({
  selector: 'app-detail-select',
  imports: [SelectBoxComponent],
  template: `
    <ng-container #place />
    @if (!kind) {
      <lg-select-box disabled title="Sub-Account" [label]="label" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class DetailSelectComponent implements OnChanges {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) account: Account | null = null;
  @Input() label: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  /** Whether new contacts can be made. */
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Whether every contact is offered also on an account of the equity, where otherwise the share holders stand. */
  @Input({ transform: booleanAttribute }) anyContact = false;
  @Input() gridCellInfo: CellInfo | null = null;
  @Input() value: Detail | null = null;
  @Output() readonly valueChange = new EventEmitter<Detail | null>();

  @ViewChild('place', { read: ViewContainerRef, static: true }) private readonly place!: ViewContainerRef;
  private select: ComponentRef<EntitySelect<any>> | null = null;

  ngOnChanges(): void {
    const { kind } = this;
    // With no select and no kind both sides are undefined, so nothing happens. Going from one bank
    // account to another keeps the select and its state.
    if (kind !== this.select?.componentType) {
      // Destroys the old select, which would otherwise remain beside the new one. The value isn't
      // reset here: the new select gets whatever the parent has set.
      this.place.clear();
      this.select = kind ? this.place.createComponent(kind) : null;
      // The value is stored before it is emitted, so that a later change of some other input hands
      // on the new choice and not the one before it.
      this.select?.instance.valueChange.subscribe((detail) => this.valueChange.emit((this.value = detail)));
    }
    // Runs for a new select too, so its inputs are set before it is first rendered. Every select
    // that can be created here needs an input for each of these names.
    for (const name of handedOn) this.select?.setInput(name, this[name]);
    // Kept out of the list above because it isn't passed as it is: any select but the one for
    // contacts gets false.
    this.select?.setInput('showNewButton', this.showNewButton && kind === ContactSelectComponent);
  }

  focus(): void {
    this.select?.instance.focus();
  }

  /**
   * Read by ngOnChanges and by the template, so it must stay free of side effects. A contact
   * account in the equity group gives the share holders, or the contacts if anyContact is set; a
   * bank account in that group still gives the banks. No account counts as Nothing.
   */
  protected get kind(): AnySelect | undefined {
    const kind = selects[this.account?.detailType ?? DetailType.Nothing];
    const ofOwners = !this.anyContact && this.account?.mainAccountType === MainAccountType.Equity;
    return kind === ContactSelectComponent && ofOwners ? ShareHolderSelectComponent : kind;
  }
}
