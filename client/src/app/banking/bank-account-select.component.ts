/*
 * Shows a button that opens a list of the business's bank accounts and emits the one that is
 * tapped. The accounts are loaded once, when the component starts, and only those that fit are
 * kept, by its own conditions and by `faultOf` of the base class. Opening the list makes no
 * further call for them.
 */
import { booleanAttribute, Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { BankService } from '@core/api/bank.service';
import type { Bank } from '@core/models/bank';
import { ButtonComponent } from '@kit/buttons/button.component';
import { ListComponent } from '@kit/list/list.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { BankListViewComponent } from '@app/masterdata/bank/bank-list-view.component';
import { AccountPicker } from './account-picker';

/** A button to choose one of the business's own rial accounts, among those that will do. */
@Component({
  selector: 'app-bank-account-select',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    BankListViewComponent,
    ButtonComponent,
    ListComponent,
  ],
  template: `
    <lg-button
      popup="dialog"
      [text]="text"
      [tone]="tone"
      [look]="look"
      [disabled]="disabled"
      (click)="popupVisible = true"
    />
    @if (popupVisible) {
      <app-adaptive-fragment-container width="450px" height="80%" (close)="popupVisible = false">
        <ng-template #template>
          <app-app-header title="Select-Bank" [applyTitle]="false" (backClick)="popupVisible = false" />
          <lg-list
            label="Select-Bank"
            emptyText="Only-Complete-Rial-Accounts"
            [dataSource]="banks"
            (itemTap)="pick($event.itemData)"
          >
            <ng-template let-bank>
              <app-bank-list-view compact [bank]="bank" [businessUser]="businessUser" />
            </ng-template>
          </lg-list>
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
})
export class BankAccountSelectComponent extends AccountPicker implements OnInit {
  /**
   * Leaves out accounts that name no bank at all, whereas `bankId` of the base asks for one
   * particular bank.
   */
  @Input({ transform: booleanAttribute }) bankIdRequired = false;
  /** The account that is left out: money doesn't go to where it comes from. */
  @Input() source?: Bank;
  /**
   * Emits the whole account, not just its id.
   */
  @Output() readonly selected = new EventEmitter<Bank>();
  protected banks: Bank[] = [];
  private readonly api = inject(BankService);

  /**
   * Runs here and not in a constructor, because the inputs are not set before. Inputs that change
   * later don't filter the list again.
   */
  ngOnInit(): void {
    // `faultOf` gives null for an account that fits, hence the negation. Without a `source` its id
    // is undefined, and no account is left out for that reason.
    const willDo = (bank: Bank) =>
      bank.currency === 'IRR' &&
      bank.id !== this.source?.id &&
      (bank.bankId || !this.bankIdRequired) &&
      !this.faultOf(bank);
    this.api
      .activeList(this.businessUser.business, this.financialYear)
      .subscribe((banks) => (this.banks = banks.filter(willDo)));
  }

  /**
   * Closes the list before it emits, so the popup is already on its way out when the parent
   * reacts.
   */
  protected pick(bank: Bank): void {
    this.popupVisible = false;
    this.selected.emit(bank);
  }
}
