/*
 * Shows one grid component in four situations: rows fetched a page at a time, rows held in memory
 * with a total, no rows, and a load that fails. Invoice rows are generated from their position, so
 * repeated loads give the same records without any stored list. The first, third and fourth grids
 * share one column list, while the second builds its own from entries of that list. Loading,
 * paging and errors reach the grids through data sources whose load functions imitate a slow or
 * broken server.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { dataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import type { Column } from '@kit/types';

const names = ['شرکت ساختمانی سپیدار', 'فروشگاه ابزار مهر', 'رضا محمدی', 'پیمانکاری دیبا سازه', 'مریم کریمی'];
/**
 * Every field is derived from `place`, so a row looks the same on each call. Place 0 has number
 * 1248 and day 28, place 27 has day 01, and place 28 starts again at day 28. Place 1 has the
 * amount 719 * 1,350,000 = 970,650,000, as 7919 % 900 is 719. `remaining` and `paid` both test
 * `place % 4` and must change together, so that a paid row has nothing remaining.
 */
const invoices = (count: number) =>
  Array.from({ length: count }, (_, place) => ({
    id: place + 1,
    number: 1248 - place,
    date: `2025-11-${String(28 - (place % 28)).padStart(2, '0')}T00:00:00`,
    contact: { displayName: names[place % names.length] },
    status: place % 3,
    amount: ((place * 7919) % 900) * 1_350_000,
    remaining: place % 4 ? 0 : 342_300_000,
    paid: place % 4 > 0,
  }));
/**
 * The order matters beyond display, because `fixed` picks entries by index. The status lookup
 * numbers its texts 0 to 2, which matches the `place % 3` of the rows.
 */
const columns: Column[] = [
  { dataField: 'number', caption: 'Number', dataType: 'number', format: '#0', width: 78, cellTemplate: 'number' },
  { dataField: 'date', caption: 'Date', dataType: 'date', width: 104 },
  { dataField: 'contact.displayName', caption: 'Customer', width: 200 },
  {
    dataField: 'status',
    caption: 'Status',
    width: 118,
    lookup: {
      dataSource: ['Draft', 'Approved', 'Received'].map((text, value) => ({ text, value })),
      valueExpr: 'value',
      displayExpr: 'text',
    },
  },
  { dataField: 'paid', caption: 'Paid', dataType: 'boolean', width: 80 },
  { dataField: 'amount', caption: 'Total-Amount', dataType: 'number', format: '#,##0', width: 148 },
  { dataField: 'remaining', caption: 'Remaining', dataType: 'number', format: '#,##0', width: 140 },
];

@Component({
  imports: [CellTemplateDirective, GridComponent],
  template: `
    <section>
      <h2>List from a server</h2>
      <lg-grid
        label="Invoices"
        selection="multiple"
        showRowNumber
        showFilterRow
        showHeaderFilter
        [height]="420"
        [dataSource]="server"
        [columns]="columns"
      >
        <ng-template lgCell="number" let-cell
          ><a href="#{{ cell.data.id }}" tabindex="-1">{{ cell.text }}</a></ng-template
        >
      </lg-grid>
    </section>
    <section>
      <h2>List of the page, with totals</h2>
      <lg-grid
        label="Remaining"
        showRowNumber
        showFilterRow
        showHeaderFilter
        [height]="330"
        [dataSource]="rows"
        [columns]="fixed"
        [pageSize]="10"
        [summaries]="[{ column: 'amount', summaryType: 'sum' }]"
      />
    </section>
    <section>
      <h2>Empty</h2>
      <lg-grid [label]="$any('Empty')" [dataSource]="[]" [columns]="columns" />
    </section>
    <section>
      <h2>Loading, then failed</h2>
      <lg-grid [label]="$any('Failed')" [dataSource]="failing" [columns]="columns" />
    </section>
  `,
})
export default class GridPage {
  protected readonly columns = columns;
  /**
   * Spreading copies an entry, so pinning it here leaves the shared list as it was. `cellTemplate`
   * is cleared because this grid declares no `lgCell="number"` template. `slice(5)` puts amount
   * and remaining under one common heading.
   */
  protected readonly fixed: Column[] = [
    { ...columns[0], cellTemplate: undefined, fixed: true },
    columns[2],
    { caption: 'Amount', columns: columns.slice(5) },
    { ...columns[1], fixed: true, fixedPosition: 'end' },
  ];
  protected readonly rows = invoices(43);
  protected readonly server = dataSource({
    pageSize: 20,
    requireTotalCount: true,
    store: customStore({
      // The total counts the whole set, not the page returned. `slice` stops at the end of the
      // rows, so skip 1240 with take 20 gives the last 8.
      load: async ({ skip = 0, take = 1000 }) => {
        await new Promise((resolve) => setTimeout(resolve, 200));
        return { data: invoices(1248).slice(skip, skip + take), totalCount: 1248 };
      },
    }),
  });
  protected readonly failing = dataSource({
    store: customStore({
      // Rejects after 1.5 seconds, which leaves time to see the loading state before the error.
      load: () => new Promise<never>((_, fail) => setTimeout(() => fail(new Error('offline')), 1500)),
    }),
  });
}
