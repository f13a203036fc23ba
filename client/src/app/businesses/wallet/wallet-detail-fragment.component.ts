/*
 * Shows the wallet of one business and lets it be locked, charged and emptied by transfer, with a
 * list of its transactions. Setting the business user drops the old wallet and reads the new one.
 * Charging leaves the app for a payment address, while locking and transferring end in another
 * read of the balance. Charge and transfer share the same amount field, so each start method sets
 * it before its popup opens.
 */
import { Component, inject, Input, ViewChild } from '@angular/core';
import { ProofComponent } from '@app/account/proof.component';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { WalletService } from '@core/api/wallet.service';
import { isUnanswered } from '@core/http-request';
import { LocalCurrencyPipe, LocalDatePipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Wallet, WalletTransaction } from '@core/models/wallet';
import { PageUrl } from '@core/page-url';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { serverAddress } from '@core/server-address';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { notifySuccess } from '@kit/layers/notify';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import type { ObjectListConfig } from '@shared/object-list/object-list-config';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';

/**
 * Serves both as the amount a transfer starts with and as the lower bound of its rule, so the
 * proposed amount meets that bound.
 */
const leastTransfer = 1000;
const currency = 'IRT';

/** The wallet of the open business: its balance, and for the owner the ways in and out. */
@Component({
  selector: 'app-wallet-detail-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    CopyBoxComponent,
    CurrencyAmountComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    NumberBoxComponent,
    ObjectListComplexComponent,
    ProofComponent,
    SkeletonComponent,
    SwitchComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
    TypedPopupDirective,
    ValidationGroupDirective,
  ],
  templateUrl: './wallet-detail-fragment.component.html',
  styleUrl: './wallet-detail-fragment.component.scss',
})
export class WalletDetailFragmentComponent {
  /**
   * Null from the moment the business changes until its wallet has been read. The methods that
   * assert it must not run in between.
   */
  protected wallet: Wallet | null = null;
  protected loading = false;
  private readonly busy = (on: boolean) => (this.loading = on);
  protected amount = 0;
  protected address = '';
  protected note = '';
  protected chargeVisible = false;
  protected transferVisible = false;
  /**
   * Gives what has been typed for the transfer whenever it is turned into JSON. It reads the
   * fields at that moment, so one constant object is enough to compare earlier and later states.
   */
  protected readonly typed = { toJSON: () => [this.address, this.amount, this.note] };
  /**
   * Goes along with the transfer request. It is renewed in startTransfer() and not in transfer(),
   * so repeated attempts from one opened form carry the same mark, and a newly opened form gets
   * another.
   */
  private mark = marked({});
  protected transactionsVisible = false;
  protected list: ObjectListConfig<WalletTransaction> | null = null;
  protected readonly format = { type: 'currency' as const, currency, precision: 0 };
  protected readonly permissions = Permission;
  protected readonly leastTransfer = leastTransfer;
  protected readonly prices = [50_000, 100_000, 200_000, 500_000];
  /**
   * The proposed prices must lie within this range. Now they run from 50,000 to 500,000, the last
   * being exactly the maximum.
   */
  protected readonly chargeRules: ValidationRule[] = [{ type: 'range', min: 10_000, max: 500_000 }];
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly walletService = inject(WalletService);
  private member!: BusinessUser;

  /**
   * The member is set first, since load() reads it. The wallet is cleared so that the balance of
   * the previous business does not stand under the new one while the request runs.
   */
  @Input({ required: true }) set businessUser(businessUser: BusinessUser) {
    this.member = businessUser;
    this.wallet = null;
    this.load();
  }
  get businessUser(): BusinessUser {
    return this.member;
  }

  /** The rules for the amount to send: no more than there is. */
  protected get transferRules(): ValidationRule[] {
    // With a balance of 30,000 the range is 1,000 to 30,000. With 500 the maximum lies below the
    // minimum, so no amount fits. The wallet must have been read before this is asked.
    return [{ type: 'range', min: leastTransfer, max: this.wallet!.debit }];
  }

  /**
   * Shows the new state at once and corrects it if the request fails. The wallet is held in a
   * constant, so a late failure changes the object it belongs to, even if another has been read
   * since.
   */
  protected lock(locked: boolean): void {
    const wallet = this.wallet!;
    wallet.locked = locked;
    this.loading = true;
    this.walletService.changeLockStatus(this.member.business, { locked }).subscribe({
      // The loading flag is not cleared here, because the read that follows takes it over.
      next: () => this.load(),
      // A refused unlocking puts the lock back (locked is false, so the result is true). A refused
      // locking leaves the wallet open. An unlocking without an answer also counts as open, for
      // the server may have carried it out.
      error: (failure) => {
        this.loading = false;
        // A wallet that may be open counts as open until the server tells.
        wallet.locked = !locked && !isUnanswered(failure);
        // Only a lost answer leaves the state in doubt. After a refusal the old state is known and
        // needs no read.
        if (isUnanswered(failure)) this.load();
      },
    });
  }

  protected startCharge(): void {
    this.amount = this.prices[0];
    this.chargeVisible = true;
  }

  protected startPay(): void {
    // The order of the two words decides which address is which: the first becomes the address for
    // success, the second the one for failure.
    const [successUrl, failUrl] = ['success', 'error'].map((result) =>
      PageUrl.getPublicAppUrl(`${PageUrl.PaymentResult}/${result}`),
    );
    const asked = { amount: this.amount, successUrl, failUrl };
    // The browser leaves the app for the address in the answer, so nothing here goes on after a
    // success.
    runRequest(this.walletService.startPay(this.member.business, asked), this.busy, ({ url }) =>
      location.assign(serverAddress(url)),
    );
  }

  /**
   * Clears what an earlier transfer left behind, including an amount chosen for a charge.
   */
  protected startTransfer(): void {
    this.amount = leastTransfer;
    this.address = this.note = '';
    this.mark = marked({});
    this.transferVisible = true;
  }

  protected transfer(): void {
    const { address, amount, note } = this;
    const asked = { ...this.mark, address: address.trim(), amount, note };
    const request = this.walletService.transfer(this.member.business, asked);
    // The proof component gets a callback that runs the whole method again. That run reads the
    // fields anew but keeps the mark. The component must be in the view by now, since it comes
    // from a view query.
    runRequest(request.pipe(this.proof.whenRefused(() => this.transfer())), this.busy, () => {
      notifySuccess('Wallet-Transfer-Successful');
      this.leaveTransfer();
    });
  }

  /** The money may have gone though the answer was lost, so the balance is read anew. */
  protected leaveTransfer(): void {
    this.transferVisible = false;
    this.load();
  }

  protected showTransactions(): void {
    // Shared by the list and its data source below, so that both search the same columns.
    const listSearchColumns = ['userName', 'note'];
    this.list = {
      title: 'Transactions',
      showHeader: false,
      showAdd: false,
      showEdit: false,
      showDelete: false,
      stateKey: 'grid-wallet-transactions',
      listSearchColumns,
      sortColumns: [
        { dataField: 'dateTime', caption: 'Date', asc: false },
        { dataField: 'amount', caption: 'Amount' },
      ],
      gridColumns: [
        {
          dataField: 'dateTime',
          caption: 'Date',
          dataType: 'date',
          width: 150,
          format: (value: Date) => translator().formatDate(value, 'shortDateShortTime'),
        },
        { dataField: 'amount', caption: 'Amount', dataType: 'number', width: 140, cellTemplate: 'amount' },
        { dataField: 'userName', caption: 'User', width: 150 },
        { dataField: 'note', caption: 'Note' },
      ],
      dataSource: SelectDataSourceBuilder.createCustomDataSource<WalletTransaction>({
        // Reads the member at each load, so the rows belong to the business that is set at that
        // time.
        loadFunction: (load) => this.walletService.list(this.member.business, load),
        searchColumns: listSearchColumns,
        enablePaging: true,
        pageSize: 20,
      }),
    };
    this.transactionsVisible = true;
  }

  private load(): void {
    runRequest(this.walletService.get(this.member.business), this.busy, (wallet) => (this.wallet = wallet));
  }
}
