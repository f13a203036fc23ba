/*
 * Offers a list of repair actions for the open business and year, and a form that moves document
 * lines from one account to another. Most actions pass a request to repair(), which runs it
 * through the store and reports success. Three go another way first: one asks for confirmation,
 * one opens a popup to choose a warehouse, and one swaps the list for the account form. The
 * store's loading flag is shared with the other users of the store, so buttons here are disabled
 * while any request of theirs runs too.
 */
import { Component, Input, inject } from '@angular/core';
import { DetailType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { DocumentService } from '@core/api/document.service';
import { UpdaterService } from '@core/api/updater.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import type { HttpRequest } from '@core/http-request';
import type { Account } from '@core/models/account';
import type { Warehouse } from '@core/models/warehouse';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { DetailSelectComponent } from '@app/documents/account/detail-select.component';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import { readNumbers } from './number-list';
import { SettingsStore } from './settings-store';

/**
 * One end of the move. The template changes these objects in place, and detail is meaningful only
 * together with the account beside it.
 */
interface Side {
  label: Message;
  account: Account | null;
  detail: DetailSelectComponent['value'];
}

/**
 * One row of the list. Without a button text the template shows 'Run'. What run does may be a
 * request, a question or merely the opening of a form.
 */
interface Repair {
  title: MessageKey;
  info: MessageKey;
  button?: MessageKey;
  run: () => void;
}

/** Repairs over the open year, and the moving of lines from one account to another. */
@Component({
  selector: 'app-repairs-tab',
  imports: [
    AccountSelectComponent,
    ButtonComponent,
    DetailSelectComponent,
    PopupComponent,
    TextAreaComponent,
    TranslatePipe,
    ValidationGroupDirective,
    WarehouseSelectComponent,
  ],
  template: `
    @if (shown && showChange) {
      <form lgValidationGroup (submit)="changeTransactionsAccount()">
        <div class="row halves">
          <div class="stack">
            @for (side of sides; track side) {
              <app-account-select
                required
                [label]="side.label"
                [businessUser]="store.businessUser"
                [financialYear]="store.year"
                [value]="side.account"
                (valueChange)="choose(side, $event)"
              />
              @if (hasDetail(side)) {
                <app-detail-select
                  label="Sub-Account"
                  showClearButton
                  anyContact
                  [businessUser]="store.businessUser"
                  [financialYear]="store.year"
                  [account]="side.account"
                  [(value)]="side.detail"
                />
              }
            }
          </div>
          <div class="stack">
            <lg-text-area label="Document-Numbers" [height]="100" [(value)]="documentNumbers" />
            <lg-text-area label="Document-References" [height]="100" [(value)]="documentReferences" />
            <p class="hint">{{ 'Document-Numbers-Hint' | translate }}</p>
          </div>
        </div>
        <div class="buttons centred">
          <lg-button submit text="Change" tone="success" look="filled" [disabled]="store.loading" />
          <lg-button text="Cancel" look="outlined" [disabled]="store.loading" (click)="showChange = false" />
        </div>
      </form>
    } @else if (shown) {
      @for (repair of repairs; track repair) {
        <section class="row repair">
          <div>
            <h2>{{ repair.title | translate }}</h2>
            <p class="hint">{{ repair.info | translate }}</p>
          </div>
          <lg-button
            tone="default"
            look="outlined"
            [text]="repair.button ?? 'Run'"
            [disabled]="store.loading || store.year.closed"
            (click)="repair.run()"
          />
        </section>
      }
    }
    @if (showSelectWarehouse) {
      <lg-popup
        title="Select-Warehouse"
        width="350px"
        maxWidth="95%"
        closeOnOutsideClick
        (close)="showSelectWarehouse = false"
      >
        <form class="stack" lgValidationGroup (submit)="createWarehouseReceipts()">
          <app-warehouse-select
            label="Warehouse"
            required
            [businessUser]="store.businessUser"
            [financialYear]="store.year"
            [(value)]="warehouse"
          />
          <div class="buttons centred">
            <lg-button submit text="OK" tone="default" look="filled" [disabled]="store.loading" />
          </div>
        </form>
      </lg-popup>
    }
  `,
  styleUrl: '../settings.scss',
  styles: `
    .repair {
      grid-template-columns: 1fr auto;
      align-items: center;
    }
    .halves {
      grid-template-columns: repeat(auto-fit, minmax(min(320px, 100%), 1fr));
    }
    .centred {
      justify-content: center;
    }
    lg-button {
      min-width: 100px;
    }
  `,
})
export class RepairsTabComponent {
  /**
   * While false, the list and the account form are taken out of the page, but what was chosen and
   * typed stays in this component and is there again when the tab is shown.
   */
  @Input() shown = false;

  protected readonly store = inject(SettingsStore);
  private readonly updaterService = inject(UpdaterService);
  private readonly warehouseReceiptService = inject(WarehouseReceiptService);
  private readonly documentService = inject(DocumentService);
  private readonly messageBox = inject(MessageBoxService);

  protected showChange = false;
  /**
   * The order matters: changeTransactionsAccount() takes the first as source and the second as
   * destination by position, not by label.
   */
  protected readonly sides: Side[] = [
    { label: 'Source-Account', account: null, detail: null },
    { label: 'Destination-Account', account: null, detail: null },
  ];
  /**
   * Both texts are kept as typed and turned into numbers only on submit.
   */
  protected documentNumbers = '';
  protected documentReferences = '';
  protected showSelectWarehouse = false;
  protected warehouse: Warehouse | null = null;
  /**
   * Must stay below the store and updaterService fields, for createRepairs() reads both at once
   * and fields are set from top to bottom.
   */
  protected readonly repairs = this.createRepairs();

  /**
   * Builds the rows once, when the component is created. Each run is a closure, so its request is
   * made at the click and not here. Whether the warehouse rows appear is decided at this moment
   * too, and a later change of useInventorySystem does not alter the list.
   */
  private createRepairs(): Repair[] {
    const { business, year } = this.store;
    const updater = this.updaterService;
    // These rows are offered only in a year that uses the inventory system; otherwise an empty
    // array is spread in their place below.
    const ofWarehouses: Repair[] = [
      {
        title: 'Update-Opening-Balance-Receipts',
        info: 'Update-Opening-Balance-Receipts-Info',
        run: () => this.repair(this.warehouseReceiptService.updateOpeningBalanceReceipts(business, year)),
      },
      {
        title: 'Update-Warehouse-Receipt',
        info: 'Update-Warehouse-Receipt-Info',
        run: () => this.repair(updater.updateWarehouseReceipt(business, year)),
      },
      {
        title: 'Update-Invoice-Warehouse',
        info: 'Update-Invoice-Warehouse-Info',
        run: () => this.repair(updater.updateInvoiceWarehouse(business, year)),
      },
      {
        title: 'Create-Warehouse-Receipts',
        info: 'Create-Warehouse-Receipts-Info',
        // Sends nothing yet: the popup's form calls createWarehouseReceipts() once a warehouse is
        // chosen.
        run: () => (this.showSelectWarehouse = true),
      },
    ];
    return [
      {
        title: 'Change-Transactions-Account',
        info: 'Change-Transactions-Account-Info',
        button: 'Show',
        run: () => (this.showChange = true),
      },
      ...(year.useInventorySystem ? ofWarehouses : []),
      {
        title: 'Update-Invoice-Document',
        info: 'Update-Invoice-Document-Info',
        run: () => this.updateInvoiceDocument(),
      },
      {
        title: 'Update-Receipts',
        info: 'Update-Receipts-Info',
        run: () => this.repair(updater.updateReceipts(business, year)),
      },
      {
        title: 'Update-Quantity',
        info: 'Update-Quantity-Info',
        run: () => this.repair(updater.updateQuantity(business, year)),
      },
    ];
  }

  /**
   * The common end of the repairs. The popup is closed with the answer rather than on submit, so
   * it stays open with its button disabled while the request runs; for repairs without a popup the
   * flag is already false.
   */
  private repair(request: HttpRequest<unknown>): void {
    this.store.run(request, () => {
      this.showSelectWarehouse = false;
      notifySuccess('Update-Successful', 3000);
    });
  }

  /**
   * The request is made inside onYes, so nothing is built or sent unless the warning is accepted.
   */
  private updateInvoiceDocument(): void {
    this.messageBox.show({
      title: 'Warning',
      html: translator().translate('Update-Invoice-Document-Warning'),
      type: 2,
      onYes: () => this.repair(this.updaterService.updateInvoiceDocument(this.store.business, this.store.year)),
    });
  }

  protected createWarehouseReceipts(): void {
    const { business, year, loading } = this.store;
    // The assertion holds only as long as the required rule of the warehouse select keeps the form
    // from being submitted empty.
    const { id: warehouseId } = this.warehouse!;
    // Loading is tested here as well as on the button, so a submit that reaches this method some
    // other way can't start a second run.
    if (!loading) this.repair(this.updaterService.createWarehouseReceipts(business, year, { warehouseId }));
  }

  protected choose(side: Side, account: Account | null): void {
    // A detail belongs to its account, so another account clears it: going from id 5 to id 8
    // empties the detail, while 5 chosen again keeps it. The comparison must come before the
    // assignment below, after which the two ids would always be equal.
    if (account?.id !== side.account?.id) side.detail = null;
    side.account = account;
  }

  /**
   * Decides whether the sub-account select is shown. An account of the two excluded types, or
   * none, has no select; since choose() has cleared the detail by then, such a side is sent with
   * sub-account 0.
   */
  protected hasDetail({ account }: Side): boolean {
    return !!account && account.detailType !== DetailType.Account && account.detailType !== DetailType.Nothing;
  }

  protected changeTransactionsAccount(): void {
    const { business, year, loading } = this.store;
    // map() also passes an index and the array, which readNumbers() ignores as it takes one
    // parameter. Digits too long for a safe integer are dropped from the result.
    const [numbers, references] = [this.documentNumbers, this.documentReferences].map(readNumbers);
    // One list is enough: '12, 15' and an empty text give 2 + 0 numbers and go on. Without a
    // number in either, nothing is sent, so the request never goes out without naming a document.
    if (loading || numbers.length + references.length === 0) return;
    const [from, to] = this.sides;
    // The accounts are asserted because both selects are required in the form. A side without a
    // detail is sent as 0.
    const request = this.documentService.changeTransactionsAccount(business, year, {
      srcAccountId: from.account!.id,
      srcSubAccountId: from.detail?.id ?? 0,
      dstAccountId: to.account!.id,
      dstSubAccountId: to.detail?.id ?? 0,
      documentNumbers: numbers,
      documentReferences: references,
    });
    // Other servers tell nothing of the documents.
    this.store.run(request, (changed) => {
      if (!changed?.count) return notifySuccess('Change-Successful', 3000);
      const { count, unchanged } = changed;
      // With count 3 and nothing unchanged the work ends here. With count 3 and unchanged [7, 9]
      // it goes on to a warning that gives the 3 and lists 7 and 9.
      if (!unchanged.length) return notifySuccess(translator().translate('Documents-Changed', count));
      notifyWarning(
        translator().translate('Documents-Changed-But', count, translator().listed(unchanged.map(String))),
        20_000,
      );
    });
  }
}
