/*
 * Shows a list of account balances on a dashboard tile and lets the accounts be picked from a tree
 * of the whole chart. The saved setting holds account paths; read() sends them with the scope of
 * the tile, and show() keeps the rows that come back for the template. The settings dialog works
 * on its own list of nodes, built from the chart when the dialog is first opened, and chosen()
 * turns the ticks back into paths. That list outlives the dialog until take() brings a new
 * setting.
 */
import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { AccountService } from '@core/api/account.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { StateComponent } from '@kit/layers/state.component';
import { TreeComponent } from '@kit/tree/tree.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { ItemsViewService } from '@shared/records/items-view.service';
import type { TickNode } from '../frame/ticks';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { type AccountBalance, WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /**
   * When it is empty, the heading falls back to Account-Balance.
   */
  title: Message;
  /** The paths of the accounts; the server keeps them up to date. */
  accounts: string[];
}

/** Shows the balances of the chosen accounts. */
@Component({
  selector: 'app-account-widget',
  imports: [
    ButtonComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    StateComponent,
    TextBoxComponent,
    TranslatePipe,
    TreeComponent,
    WholeNumbersDirective,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame [typed]="!!setting.title" [widget]="this" [heading]="setting.title || 'Account-Balance'">
      <ng-template #body>
        @for (row of balances; track row.account.id) {
          @let isDebit = row.balanceType === debit;
          <div class="row">
            <button type="button" class="text lg-cut" [disabled]="!readsLedger" (click)="showTransactions(row.account)">
              <span [lgWholeNumbers]="row.account.name | localDigits"></span>
            </button>
            <span class="amount" [class.green]="row.balance && isDebit" [class.blue]="row.balance && !isDebit">
              <span class="lg-figures">{{ row.balance | localCurrency: money }}</span>
              <small>
                @if (row.balance) {
                  ({{ (isDebit ? 'Debit-Short' : 'Credit-Short') | translate }})
                }
              </small>
            </span>
          </div>
        } @empty {
          <lg-state text="Nothing-To-Display">
            @if (businessUser.allowChangeShared) {
              <lg-button look="outlined" tone="success" text="Select" (click)="showSettingDialog()" />
            }
          </lg-state>
        }
      </ng-template>
      <ng-template #settings>
        <lg-text-box label="Title" [maxLength]="100" [(value)]="draft.title" />
        <lg-tree
          label="Accounts"
          parentIdExpr="pid"
          showCheckBoxes
          [selectRecursive]="false"
          [displayExpr]="nameOf"
          [height]="mobile ? null : 250"
          [items]="nodes"
        />
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './rows.scss',
  styles: `
    button {
      padding: 0;
      &:enabled {
        color: var(--lg-accent);
        cursor: pointer;
      }
    }
    .amount {
      display: flex;
      gap: 6px;
    }
    .blue {
      color: var(--lg-blue);
    }
    small {
      width: 2.4em;
      font-size: var(--lg-small);
    }
  `,
})
export class AccountWidgetComponent extends ReadingWidget<Settings, AccountBalance[]> {
  protected readonly defaults: Settings = { title: '', accounts: [] };
  protected readonly debit = TransactionType.Debit;
  /**
   * Without this right the balances are still shown, but the account names are disabled buttons
   * and lead to no transactions.
   */
  protected readonly readsLedger = this.businessUser.hasPermission(Permission.Reports_12);
  protected readonly nameOf = ({ title }: TickNode) => translator().convertDigits(title);

  protected balances: AccountBalance[] = [];
  /**
   * The tree writes the ticks into these nodes. Empty means that the chart has not been read for
   * the present setting.
   */
  protected nodes: (TickNode & { path: string })[] = [];
  private readonly accountService = inject(AccountService);
  private readonly itemsViewService = inject(ItemsViewService);
  private readonly reads = inject(WidgetReads);

  /** Shows what others have chosen: the ticks that were left here are older. */
  override take(setting: Settings): void {
    // Emptying the list also makes the next showSettingDialog() read the chart again, with ticks
    // that follow the new setting.
    this.nodes = [];
    super.take(setting);
  }

  /** Opens the settings. The chart is read once; ticks that were left by Back are still there the next time. */
  override showSettingDialog(): void {
    if (this.nodes.length > 0) return super.showSettingDialog();
    // Taken before the request, so the ticks follow the setting as it was when the dialog was
    // asked for.
    const { accounts } = this.setting;
    this.accountService.list(...this.books).subscribe((chart) => {
      // A node is ticked when its own path is chosen and unfolded when a chosen path lies below
      // it. With "Assets : Cash" chosen, "Assets" is unfolded and "Cash" ticked. The separator
      // belongs to the test: without it, an account "Cash" would also unfold for a chosen
      // "Cashier".
      this.nodes = chart.map(({ id, parentId, name, path }) => ({
        id,
        pid: parentId,
        title: name,
        path,
        selected: accounts.includes(path),
        expanded: accounts.some((chosen) => chosen.startsWith(`${path} : `)),
      }));
      // Opened only now, because the dialog's tree needs the nodes.
      super.showSettingDialog();
    });
  }

  /**
   * The ticked accounts, if the ticks have changed. The tile may still name accounts as they were called before somebody
   * renamed them elsewhere, while the server knows better.
   */
  protected override chosen(): Partial<Settings> {
    const accounts = this.nodes.filter(({ selected }) => selected).map(({ path }) => path);
    // The saved accounts that the chart still knows by the same path. A saved path that has been
    // renamed matches no node, so it does not count as a change by itself.
    const shown = this.nodes.filter(({ path }) => this.setting.accounts.includes(path));
    // Equal length alone is not enough: with A and B saved, unticking B and ticking C leaves two
    // on each side, but B is then no longer selected. If both tests hold, the two sets are the
    // same. If the dialog was never opened, both lists are empty and count as the same.
    const isSame = accounts.length === shown.length && shown.every(({ selected }) => selected);
    // An unchanged choice leaves the key out altogether, rather than repeating the paths that this
    // tile knows.
    return isSame ? {} : { accounts };
  }

  protected read() {
    // The accounts come after the spread, so they would win over a key of the same name in the
    // scope.
    return this.reads.getAccountBalance(...this.books, { ...this.scope, accounts: this.setting.accounts });
  }

  protected show(rows: AccountBalance[]): void {
    this.balances = rows;
  }

  protected showTransactions(account: Account): void {
    const { businessUser, financialYear, period } = this;
    // Opens the transactions for the period of the tile, so they cover the same days as the
    // balance. The tuples are marked as const so that the compiler still knows the number and type
    // of the arguments when they are spread.
    this.itemsViewService.showTransactions(
      ...([businessUser, financialYear, period.start, period.end] as const),
      ...([account, null, null, false, true, false, false] as const),
    );
  }
}
