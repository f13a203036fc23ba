import { ChangeDetectorRef, Component, inject, ViewChild } from '@angular/core';
import { AccountType, DetailType } from '@common/enums';
import { Permission } from '@common/permission';
import { AccountService } from '@core/api/account.service';
import type { HttpRequest } from '@core/http-request';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { Account } from '@core/models/account';
import { PageUrl } from '@core/page-url';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { FloatingButtonComponent } from '@kit/layers/floating-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors, notifyError, notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';
import { catchError, EMPTY, of, switchMap, tap } from 'rxjs';
import { AccountChart } from './account-chart';
import { detailTypes } from './account-kinds';
import { AccountSelectComponent } from './account-select.component';
import { ChartOfAccountsFragmentComponent } from './chart-of-accounts-fragment.component';

/** The chart of accounts, in which accounts are added, changed, moved, merged and deleted. */
@Component({
  selector: 'app-chart-of-accounts',
  imports: [
    AccountSelectComponent,
    AppHeaderComponent,
    ButtonComponent,
    ChartOfAccountsFragmentComponent,
    FirstLoadComponent,
    FloatingButtonComponent,
    LocalDigitsPipe,
    PopupComponent,
    SelectBoxComponent,
    TextBoxComponent,
    TranslatePipe,
    TypedPopupDirective,
    ValidationGroupDirective,
  ],
  templateUrl: './chart-of-accounts.component.html',
  styles: `
    form {
      display: flex;
      flex-direction: column;
      gap: 12px;
    }
    p {
      margin: 0;
    }
    .answers {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--lg-gap);
      margin-top: 4px;
    }
    :host-context(.app-mobile) app-chart-of-accounts-fragment {
      --lg-list-end: 88px; // the round button
    }
  `,
})
export class ChartOfAccountsComponent {
  private readonly service = inject(AccountService);
  private readonly selects = inject(SelectDataSourceBuilder);
  private readonly messageBox = inject(MessageBoxService);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly session = inject(SessionService);
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly year = this.session.getCurrentFinancialYear().value!;
  private readonly business = this.businessUser.business;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly maySave = this.businessUser.hasPermission(Permission.Accounts_Save);
  protected readonly mayDelete = this.businessUser.hasPermission(Permission.Accounts_Delete);
  protected readonly backUrl = PageUrl.Dashboard;
  protected readonly detailTypes = detailTypes().dataSource;

  /** The chart; null until the accounts have come. */
  protected chart: AccountChart | null = null;
  protected selected: Account | null = null;
  /** The copy that is being edited in the popup. */
  protected account: Account | null = null;
  protected mergeVisible = false;
  protected mergeAccount: Account | null = null;
  protected loading = false;
  private readonly busy = (on: boolean) => (this.loading = on);
  protected actions: MenuItem[] = [];
  @ViewChild(ChartOfAccountsFragmentComponent) private readonly fragment!: ChartOfAccountsFragmentComponent;

  constructor() {
    this.selects.resetCache();
    this.load();
  }

  protected load(): void {
    runRequest(this.service.list(this.business, this.year), this.busy, (accounts) => {
      this.chart = new AccountChart(accounts);
    });
  }

  protected get allowDelete(): boolean {
    return !!this.selected?.parent && this.selected.children.length === 0;
  }

  /** Whether the account can be merged: groups, and accounts on which the system books, never go. */
  protected get allowMerge(): boolean {
    return !!this.selected?.parent && this.selected.accountType === AccountType.General;
  }

  protected select(account: Account | null): void {
    this.selected = account;
    const save = this.maySave && !!account;
    this.actions = [
      { text: 'Add', icon: 'plus', visible: save, action: () => this.add() },
      { text: 'Edit', icon: 'edit', visible: save, action: () => this.edit() },
      { text: 'Delete', icon: 'trash', visible: this.mayDelete && this.allowDelete, action: () => this.remove() },
    ];
  }

  protected add(): void {
    const parent = this.selected!;
    const { level, mainAccountType } = parent;
    this.account = marked(new Account({ parent, level: level + 1, mainAccountType, detailType: DetailType.Account }));
  }

  protected edit(): void {
    const { id } = this.selected!;
    // The popup takes the account as it is now: somebody may have changed it since the chart was read.
    const read = this.service.get(this.business, this.year, id).pipe(tap({ error: () => this.renew() }));
    runRequest(read, this.busy, (stored) => {
      this.chart!.take(stored);
      this.account = new Account({ ...this.selected, children: [] });
    });
  }

  protected save(account: Account): void {
    account.parentId = account.parent?.id ?? 0;
    this.change(this.service.save(this.business, this.year, account), (chart, saved) => {
      chart.take(saved);
      this.account = null;
      notifySuccess('Account-Saved', 2000);
      // The next one is added beside it.
      return account.id ? [saved.id] : [saved.id, account.parentId];
    });
  }

  protected remove(): void {
    const account = this.selected!;
    this.messageBox.show({
      title: 'Account-Delete-Title',
      text: 'Account-Are-You-Sure',
      names: [account.name],
      type: 2,
      onYes: () =>
        this.change(this.service.delete(this.business, this.year, account.id), (chart) => {
          chart.remove(account);
          return [account.parentId];
        }),
    });
  }

  protected merge(): void {
    const [account, main] = [this.selected!, this.mergeAccount!];
    const asked = { mainId: main.id, accountId: account.id };
    if (account.id === main.id) return notifyError('Account-Merge-Into-Itself');
    const merged = this.service.merge(this.business, this.year, asked);
    // The account that remains is read anew, for it has changed. Without an answer the chart goes on with the old one.
    const heir = this.service
      .get(this.business, this.year, main.id)
      .asObservable()
      .pipe(catchError(() => of(main)));
    this.messageBox.show({
      title: 'Merge-Account',
      text: 'Account-Merge-Are-You-Sure',
      textParams: [account.name, main.name],
      type: 2,
      onYes: () =>
        this.change(merged.pipe(switchMap(() => heir)), (chart, stored) => {
          chart.remove(account, main);
          chart.take(stored);
          this.mergeVisible = false;
          notifySuccess('Accounts-Merged', 2000);
          return [main.id];
        }),
    });
  }

  /** Shows what somebody else has changed, or an earlier try of which no answer came. */
  private renew(): void {
    // The user has been told of the failure that calls for this, and may try again meanwhile.
    const stored = this.service.list(this.business, this.year).handleError(() => EMPTY);
    stored.subscribe(async (accounts) => {
      this.chart!.renew(accounts);
      await this.fragment.getTree().refresh();
      if (!this.account && !this.mergeVisible) this.close();
    });
  }

  /** Goes back from a popup to the chosen account. Another one may stand by now where the focus was. */
  protected close(): void {
    const { selected } = this;
    this.account = null;
    this.mergeVisible = false;
    this.changeDetector.detectChanges();
    if (selected) void this.fragment.getTree().navigateToRow(selected.id);
  }

  /** Sends a change. `apply` brings the chart up to date, and answers which accounts are shown then, the chosen one last. */
  private change<T>(request: HttpRequest<T>, apply: (chart: AccountChart, answer: T) => number[]): void {
    if (this.loading) return;
    clearErrors(); // What was refused before speaks of another account.
    runRequest(request.pipe(tap({ error: () => this.renew() })), this.busy, async (answer) => {
      const tree = this.fragment.getTree();
      const shown = apply(this.chart!, answer);
      this.selects.resetCache();
      // The popup is closed first: it hands the focus back to the row from which it was opened.
      this.changeDetector.detectChanges();
      tree.clearSelection();
      await tree.refresh();
      for (const id of shown) await tree.navigateToRow(id);
    });
  }
}
