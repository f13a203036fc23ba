/*
 * Draws the given accounts as a tree grid and tells the parent component which row is chosen. The
 * grid nests the rows by parentId, and a lock marks accounts whose type isn't General. A new array
 * puts the open rows back to the roots; in between, the grid writes what is opened and closed into
 * the same field. The grid itself is handed out so that the parent can refresh it and move to a
 * row.
 */
import { Component, EventEmitter, inject, Input, type OnChanges, Output, ViewChild } from '@angular/core';
import { AccountType } from '@common/enums';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import { UiHelperService } from '@core/ui-helper.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { IconComponent } from '@kit/icons/icon.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import type { Column } from '@kit/types';
import { accountGroups, detailTypes } from './account-kinds';

/** The accounts as a tree, in the server's order, its groups open. */
@Component({
  selector: 'app-chart-of-accounts-fragment',
  imports: [CellTemplateDirective, GridComponent, IconComponent, LocalDigitsPipe, TooltipDirective, TranslatePipe],
  template: `
    <lg-grid
      label="Chart-Of-Accounts"
      keyField="id"
      takesKeyboard
      sorting="none"
      [showColumnMenu]="false"
      [tree]="{ parentField: 'parentId' }"
      [dataSource]="accounts"
      [columns]="columns"
      [(expandedKeys)]="expanded"
      (selectionChange)="accountSelected.emit($event.selectedRowsData.at(0) ?? null)"
    >
      <ng-template lgCell="name" let-cell>
        <bdi [class]="'child-' + min(cell.data.level, 5)">{{ cell.data.name | localDigits }}</bdi>
        @if (cell.data.accountType !== general) {
          @let mark = 'System-Account' | translate;
          <lg-icon name="lock" aria-hidden="false" [attr.aria-label]="mark" [lgTooltip]="mark" />
        }
      </ng-template>
    </lg-grid>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
    lg-grid {
      flex: 1;
      min-height: 0;
    }
    .child-1 {
      font-weight: 600;
    }
    .child-2 {
      font-weight: 500;
    }
    .child-4,
    .child-5 {
      color: var(--lg-ink-2);
    }
    lg-icon {
      --lg-icon: 14px;
      margin-inline: 6px;
      color: var(--lg-ink-3);
      vertical-align: middle;
    }
  `,
})
export class ChartOfAccountsFragmentComponent implements OnChanges {
  @Input({ required: true }) accounts: Account[] = [];
  @Output() readonly accountSelected = new EventEmitter<Account | null>();

  @ViewChild(GridComponent) private readonly tree!: GridComponent<Account>;
  protected expanded: unknown[] = [];
  /**
   * A template reaches only members of its class, so Math.min is passed through here. It caps the
   * style class: level 2 gives child-2, level 7 gives child-5.
   */
  protected readonly min = Math.min;
  protected readonly general = AccountType.General;
  /**
   * Has to stand above the columns: field initialisers run from top to bottom, and read too early
   * this would be undefined, which leaves the account group in on mobile.
   */
  private readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly columns: Column<Account>[] = [
    { dataField: 'name', caption: 'Account', cellTemplate: 'name' },
    { dataField: 'detailType', caption: 'Sub-Account', width: 100, lookup: detailTypes() },
    {
      dataField: 'mainAccountType',
      caption: 'Account-Group',
      width: 200,
      lookup: accountGroups(),
      available: !this.mobile,
    },
  ];

  /**
   * Runs when the input gets another array, not when the present one is changed in place. Accounts
   * without a parentId, 0 included, are the roots: ids 1 and 5 with parentId 0 and id 2 under 1
   * give [1, 5], so 2 is visible and its own children stay folded.
   */
  ngOnChanges(): void {
    this.expanded = this.accounts.filter(({ parentId }) => !parentId).map(({ id }) => id);
  }

  /**
   * Undefined until the view has been rendered once, as the query isn't static.
   */
  getTree(): GridComponent<Account> {
    return this.tree;
  }
}
