/*
 * Shows the grid as a tree in two ways: flat lines that point to their parents, and records that
 * hold their children. The first grid writes the keys of its open rows back to `expanded`, and the
 * page prints them. The second gets its open rows one way, as a fixed list.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import type { Column, SummaryItem } from '@kit/types';

const account = (id: number, parentId: number, name: string, debit: number, credit: number) => ({
  account: { id, parentId, name },
  debit,
  credit,
});
type Line = ReturnType<typeof account>;
/**
 * Spread into a column before its own properties, so that these win over the shared ones.
 */
const amount: Column = { dataType: 'number', format: '#,##0', width: 150 };

@Component({
  imports: [CellTemplateDirective, GridComponent],
  template: `
    <section>
      <h2>Rows that name their parents, with bands, filters and totals</h2>
      <lg-grid
        label="Accounts"
        keyField="account.id"
        showFilterRow
        showHeaderFilter
        [tree]="{ parentField: 'account.parentId' }"
        [dataSource]="lines"
        [columns]="columns"
        [summaries]="totals"
        [(expandedKeys)]="expanded"
      >
        <ng-template lgCell="credit" let-cell>
          <b>{{ cell.text }}</b>
        </ng-template>
      </lg-grid>
      <output>{{ expanded.join(' ') }}</output>
    </section>
    <section>
      <h2>Rows that hold their children, without heads, ticked and edited</h2>
      <lg-grid
        label="Categories"
        keyField="id"
        selection="multiple"
        editing
        [showHeads]="false"
        [tree]="{ childrenField: 'children' }"
        [dataSource]="categories"
        [columns]="percents"
        [expandedKeys]="[1]"
      />
    </section>
  `,
})
export default class TreeListPage {
  /**
   * Holds values of `account.id`, not row positions.
   */
  protected expanded = [1];
  protected readonly lines = [
    account(1, 0, 'دارایی‌ها', 117_441_615_000, 3_995_850_000_000),
    account(2, 1, 'دارایی‌های جاری', 110_241_615_000, 3_995_850_000_000),
    account(3, 2, 'صندوق', 2_249_850_000, 0),
    account(4, 2, 'بانک', 107_991_765_000, 3_995_850_000_000),
    account(5, 1, 'دارایی‌های غیرجاری', 7_200_000_000, 0),
    account(6, 0, 'بدهی‌ها', 123_339_347_397_246, 30_140_015_000),
  ];
  /**
   * `balance` has no data field, so its `name` is what the total refers to. The `credit` template
   * must be called as in `lgCell`.
   */
  protected readonly columns: Column[] = [
    { dataField: 'account.name', caption: 'Account', minWidth: 200 },
    {
      caption: 'Turn-Over',
      columns: [
        { ...amount, dataField: 'debit', caption: 'Debit' },
        { ...amount, dataField: 'credit', caption: 'Credit', cellTemplate: 'credit' },
      ],
    },
    { ...amount, name: 'balance', caption: 'Balance', calculateDisplayValue: (row) => row.debit - row.credit },
  ];
  protected readonly totals: SummaryItem<Line>[] = [
    { column: 'debit', summaryType: 'sum' },
    { column: 'credit', summaryType: 'sum' },
    {
      column: 'balance',
      summaryType: 'custom',
      // Subtracts as the balance column does for one row; without rows the result is 0.
      calculate: (rows) => rows.reduce((sum, { debit, credit }) => sum + debit - credit, 0),
    },
  ];

  /**
   * The ids are keys across all levels, so a child may not reuse one from another branch.
   */
  protected readonly categories = [
    {
      id: 1,
      name: 'کالاها',
      percent: 5,
      children: [
        { id: 2, name: 'ابزار', percent: 7, children: [{ id: 3, name: 'Drills', percent: 0 }] },
        { id: 4, name: 'رنگ', percent: 2.5 },
      ],
    },
    { id: 5, name: 'خدمات', percent: 10 },
  ];
  protected readonly percents: Column[] = [
    { dataField: 'name', caption: 'Name' },
    { dataField: 'percent', caption: 'Percent', dataType: 'number', width: 100, allowEditing: true },
  ];
}
