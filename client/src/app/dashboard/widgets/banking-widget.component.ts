/*
 * Lists banks, cash desks and petty cashes with their balances, and offers them as a tree of three
 * groups to choose from. One table describes the three kinds, and everything else runs over it:
 * lists() fetches the holders for each kind the member may see, show() keeps the chosen ones as
 * rows, and the settings dialog builds its nodes from the same lists. A list is matched to its
 * kind by position, so the results must stay in the order of the table. Choices are saved as codes
 * per kind, where a star stands for the whole kind.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import type { WidgetSettings } from '@common/dashboard';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import { CashService } from '@core/api/cash.service';
import { PettyCashService } from '@core/api/petty-cash.service';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { Bank } from '@core/models/bank';
import type { MoneyHolder } from '@core/models/money-holder';
import { PageUrl } from '@core/page-url';
import { StateComponent } from '@kit/layers/state.component';
import { TreeComponent } from '@kit/tree/tree.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { forkJoin, type Observable, of } from 'rxjs';
import { type TickNode, tickedCodes } from '../frame/ticks';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { DueAmountComponent } from './due-amount.component';

/** The codes of the chosen holders; "*" also takes in those that are added later. */
type Settings = WidgetSettings & Record<'banks' | 'cashes' | 'pettyCashes', string[]>;

/**
 * The key names the kind in the settings and in apis, and is also the id of its group in the tree;
 * place is the name under which the member's own places are kept. The order is that of the rows on
 * the tile and of the groups in the tree.
 */
const kinds = [
  {
    key: 'banks',
    place: 'bank',
    title: 'Banks',
    right: Permission.Reports_51,
    page: PageUrl.RptBankTransactions,
    picture: 'bank',
  },
  {
    key: 'cashes',
    place: 'cash',
    title: 'Cash-On-Hand',
    right: Permission.Reports_52,
    page: PageUrl.RptCashTransactions,
    picture: 'cash',
  },
  {
    key: 'pettyCashes',
    place: 'pettyCash',
    title: 'Petty-Cashes',
    right: Permission.Reports_53,
    page: PageUrl.RptPettyCashTransactions,
    picture: 'petty-cash',
  },
] as const;
type Kind = (typeof kinds)[number];

/** Shows the balances of the chosen bank accounts, cash desks and petty cashes. */
@Component({
  selector: 'app-banking-widget',
  imports: [
    DueAmountComponent,
    LocalDigitsPipe,
    RouterLink,
    StateComponent,
    TreeComponent,
    WholeNumbersDirective,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame heading="Banking" [widget]="this">
      <ng-template #body>
        @for (row of rows; track row.holder.id) {
          <div class="row">
            <img [src]="row.picture" [alt]="row.holder.name" />
            <div class="text">
              <div class="name">
                <a class="lg-cut" [routerLink]="row.address" [queryParams]="{ id: row.holder.id }"
                  ><span [lgWholeNumbers]="row.holder.name | localDigits"></span
                ></a>
              </div>
              <div class="facts">
                @for (fact of row.facts; track $index) {
                  <bdi class="lg-cut" [lgWholeNumbers]="fact | localDigits"></bdi>
                }
              </div>
            </div>
            <app-due-amount
              [amount]="row.holder.currencyBalance"
              [currency]="row.holder.currency"
              [homeCurrency]="business.currency"
            />
          </div>
        } @empty {
          <lg-state text="Nothing-To-Display" />
        }
      </ng-template>
      <ng-template #settings>
        <lg-tree
          label="Banking"
          parentIdExpr="pid"
          displayExpr="title"
          showCheckBoxes
          [height]="mobile ? null : 250"
          [items]="nodes"
        />
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './rows.scss',
})
export class BankingWidgetComponent extends ReadingWidget<Settings, MoneyHolder[][]> {
  /**
   * Nothing is chosen at first, so read() makes no request for any kind until something is.
   */
  protected readonly defaults = { banks: [], cashes: [], pettyCashes: [] };
  protected rows: { holder: MoneyHolder; picture: string; facts: string[]; address: string }[] = [];
  protected nodes: (TickNode & { kind: Kind; code: string })[] = [];

  /**
   * Has the same keys as the settings, so that the key of a kind finds both its service and its
   * chosen codes.
   */
  private readonly apis = {
    banks: inject(BankService),
    cashes: inject(CashService),
    pettyCashes: inject(PettyCashService),
  };

  override showSettingDialog(): void {
    // Asks for all kinds, also those with nothing chosen, which read() leaves out: the tree has to
    // offer them too.
    this.lists(() => true).subscribe((lists) => {
      // A kind without the right still gets its group, with no entries below it, as its list is
      // empty.
      this.nodes = kinds.flatMap((kind, place) => {
        // One shape for groups and holders. With a star saved, isSelected() is true for any code,
        // so the group and all its entries are ticked; with single codes the group itself does not
        // start out selected.
        const node = (id: string | number, pid: string | 0, title: string, code: string) => ({
          id,
          pid,
          title,
          kind,
          code,
          selected: this.isSelected(kind, code),
          expanded: true,
        });
        const entries = lists[place].map(({ id, displayName, code }) => node(id, kind.key, displayName, code));
        // The group hangs from the root, 0, and bears the star as its code, so that ticking it can
        // be saved as the whole kind. The entries point to it by the key of the kind.
        return [node(kind.key, 0, kind.title, '*'), ...entries];
      });
      super.showSettingDialog();
    });
  }

  /** The choice to save. Holders that are closed to this member stay as the others chose them. */
  protected override chosen() {
    const { places } = this.businessUser;
    // A kind to which the member has no right is missing from the result, not empty: an empty list
    // would say that nothing is chosen there.
    return Object.fromEntries(
      kinds
        .filter(({ right }) => this.businessUser.hasPermission(right))
        .map((kind) => {
          const nodes = this.nodes.filter((node) => node.kind === kind);
          // The saved codes go along, so that those without a node here need not be lost. The last
          // argument is true where the member's places have no entry for this kind.
          return [kind.key, tickedCodes(nodes, this.setting[kind.key], places[kind.place] === undefined)];
        }),
    );
  }

  protected read() {
    // A kind with nothing chosen would give no rows, so its request is spared.
    return this.lists(({ key }) => this.setting[key].length > 0);
  }

  protected show(lists: MoneyHolder[][]): void {
    // The services give the active holders, chosen or not, so the choice is applied here. With a
    // star all of them pass; with the code 12 saved, that one alone does. A saved code that is no
    // longer among the active holders simply gives no row. Bank rows have their own picture and
    // show branch and account number where these are filled in; the other kinds share one picture
    // each and have no facts.
    this.rows = kinds.flatMap((kind, place) =>
      lists[place]
        .filter(({ code }) => this.isSelected(kind, code))
        .map((holder) => ({
          holder,
          picture:
            HttpService.apiUrl + (holder instanceof Bank ? bankPicture(holder) : `bdata/other/${kind.picture}.jpg`),
          facts: holder instanceof Bank ? [holder.branch, holder.accountNumber].filter(Boolean) : [],
          address: this.address(kind.page),
        })),
    );
  }

  private isSelected({ key }: Kind, code: string): boolean {
    return this.setting[key].includes('*') || this.setting[key].includes(code);
  }

  private lists(wanted: (kind: Kind) => boolean): Observable<MoneyHolder[][]> {
    // forkJoin waits for all the lists and gives them once, in the order of kinds. A kind that is
    // not wanted or not allowed takes part with an empty list, since leaving it out would move the
    // later lists to the wrong place. If one request fails, the whole fails and no lists are
    // given.
    return forkJoin(
      kinds.map((kind): Observable<MoneyHolder[]> =>
        wanted(kind) && this.businessUser.hasPermission(kind.right)
          ? this.apis[kind.key].activeList(...this.books)
          : of([]),
      ),
    );
  }
}
