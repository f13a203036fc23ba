/*
 * Shows the discount rules in a grid and opens the editor for a new or an existing one. A load
 * fetches the rules, counts them and builds the columns from them; the source then holds them
 * until reload() makes it forget. Saving and deleting all end in reload(), while the removal of
 * chosen rules corrects the count by itself. The business and the financial year are read from the
 * session once and go along with each call to the services.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { Permission } from '@common/permission';
import { DiscountItemService } from '@core/api/discount-item.service';
import { ExportService } from '@core/api/export.service';
import { deliver } from '@core/deliver';
import { DiscountItem } from '@core/models/discount-item';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import { heldDataSource } from '@kit/data/data-source';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import type { Column } from '@kit/types';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import type { ListActionEvent, ObjectListConfig } from '@shared/object-list/object-list-config';
import { tap } from 'rxjs';
import { DiscountItemFragmentComponent, discountScopes } from './discount-item-fragment.component';
import { DiscountItemListViewComponent } from './discount-item-list-view.component';

/** The list of all discount rules of the business. They come at once, and are filtered and sorted on the device. */
@Component({
  selector: 'app-discount-items-list',
  imports: [
    CellTemplateDirective,
    DiscountItemFragmentComponent,
    DiscountItemListViewComponent,
    ObjectListComplexComponent,
  ],
  template: `
    <app-object-list-complex [config]="list" (addClick)="startEdit($event)" (editClick)="startEdit($event)">
      <ng-template lgCell="from" let-cell>
        <span [class]="cell.data.activated ? 'holds' : 'fails'">{{ cell.text }}</span>
      </ng-template>
      <ng-template lgCell="till" let-cell>
        <span [class]="cell.data.expired ? 'fails' : 'holds'">{{ cell.text }}</span>
      </ng-template>
      <ng-template #listViewItemTemplate let-item>
        <app-discount-item-list-view [item]="item" [currency]="business.currency" />
      </ng-template>
    </app-object-list-complex>
    @if (selectedItem) {
      <app-discount-item-fragment
        [item]="selectedItem"
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        (saved)="selectedItem = null; reload()"
        (close)="selectedItem = null"
      />
    }
  `,
  styles: `
    .holds {
      color: var(--lg-green);
    }
    .fails {
      color: var(--lg-red);
    }
  `,
})
export class DiscountItemsListComponent {
  @ViewChild(ObjectListComplexComponent) private readonly objectList!: ObjectListComplexComponent<DiscountItem>;
  private readonly session = inject(SessionService);
  /**
   * Field initializers run from top to bottom, so the session has to stand above this, and
   * `business` and `books` below. The value is taken once; a later change in the session doesn't
   * reach this component.
   */
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  /** A copy of the rule in the editor. */
  protected selectedItem: DiscountItem | null = null;
  /**
   * The const assertion makes it a tuple, so that it can be spread into the first two parameters
   * of the service methods with their types intact.
   */
  private readonly books = [this.business, this.financialYear] as const;
  private readonly discountItemService = inject(DiscountItemService);
  private readonly exportService = inject(ExportService);
  /**
   * How many rules there are, for the question before all are deleted. A load sets it, and a
   * removal lowers it.
   */
  private count = 0;

  /**
   * Has to stand above `list`, whose initializer reads it. The other way round, the load function
   * touches `list` only after its await, when the fields have long been set.
   */
  private readonly rules = heldDataSource(
    SelectDataSourceBuilder.createCustomDataSource<DiscountItem>({
      keyColumn: 'id',
      loadFunction: async () => {
        const data: DiscountItem[] = await this.discountItemService.list(...this.books).toPromise();
        // The date columns take their header filters from the dates in the rules, which are known
        // only now. Until then the grid has the columns that were made from an empty list.
        this.list.gridColumns = this.createGridColumns(data);
        return { data, totalCount: (this.count = data.length) };
      },
    }),
  );

  protected readonly list: ObjectListConfig<DiscountItem> = {
    title: 'Discount-Items',
    stateKey: 'grid-discount-items-v1',
    addPermission: Permission.Discount_Items_Save,
    viewPermission: Permission.Discount_Items_View,
    deletePermission: Permission.Discount_Items_Delete,
    dataSource: this.rules,
    serverSide: false,
    allowMultiSelect: true,
    gridColumns: this.createGridColumns([]),
    listSearchColumns: ['title', 'description', 'percent', 'amount'],
    sortColumns: [
      { dataField: 'title', caption: 'Title' },
      { dataField: 'description', caption: 'Description' },
      { dataField: 'percent', caption: 'Percent' },
      { dataField: 'amount', caption: 'Amount' },
      { dataField: 'validFrom', caption: 'From' },
      { dataField: 'validTo', caption: 'Till' },
    ],
    mostDeleted: 200,
    removeFunction: (id, rules) => {
      // Without an id the rules themselves are given, one or several, and flat() makes a plain
      // array of either: rules 4 and 7 give [4, 7], rule 4 alone gives [4]. With an id, that one
      // is deleted.
      const ids = id === null ? [rules].flat().map((rule) => rule.id) : [id];
      // The count goes down when the request answers, so a failed one leaves it alone: of 10
      // rules, 8 remain after two are deleted.
      return this.discountItemService.delete(...this.books, ids).pipe(tap(() => (this.count -= ids.length)));
    },
    commands: [
      {
        text: 'Delete-All',
        icon: 'trash',
        tone: 'danger',
        permission: Permission.Discount_Items_Delete,
        // A function, so that the count is read when the question is asked. A plain object would
        // keep the 0 from the time of construction.
        question: () => ({ title: 'Delete', text: 'Delete-Are-You-Sure-Multiple', textParams: [this.count] }),
        action: (_, loading) =>
          runRequest(this.discountItemService.deleteAll(...this.books), loading, () => this.reload()),
      },
      {
        text: 'Excel-Export',
        icon: 'exportxlsx',
        action: (_, loading) => {
          // Read at the click, so that the export gets the options the grid has at that moment.
          const gridOptions = Utils.getGridLoadOptions(this.objectList.grid!);
          const request = this.exportService.discountItems(...this.books, { gridOptions });
          deliver(request, { name: 'discount-items.xlsx', loading });
        },
      },
    ],
  };

  constructor() {
    inject(SelectDataSourceBuilder).resetCache();
  }

  protected startEdit(event: ListActionEvent<DiscountItem>): void {
    event.handled = true;
    // Serves adding and editing: without params the rule starts blank. An existing one is wrapped
    // in a new object, since the editor writes straight into its item and the row would otherwise
    // change before anything is saved.
    this.selectedItem = marked(new DiscountItem(event.params ?? undefined));
  }

  protected reload(): void {
    // Forgetting comes first, as the refresh would otherwise be served from the held rules. The
    // selection is cleared because it may name rules that are gone.
    this.rules.forget();
    this.objectList.grid?.clearSelection();
    this.objectList.refresh();
  }

  private createGridColumns(rules: DiscountItem[]): Column<DiscountItem>[] {
    const figure = { dataType: 'number', format: Utils.getGridNumberFormat() } as const;
    // Shared by the three date columns. A missing date becomes an empty array, which flatMap
    // drops: two rules with a use date and one without give two dates to the header filter.
    const day = (dataField: 'validFrom' | 'validTo' | 'useDate', caption: Message): Column<DiscountItem> => ({
      dataField,
      caption,
      dataType: 'date',
      width: dataField === 'useDate' ? 120 : 104,
      headerFilter: Utils.createDateHeaderFilter2(
        this.business,
        rules.flatMap((rule) => rule[dataField] ?? []),
      ),
      calculateFilterExpression: Utils.calcDateHeaderFilter(dataField),
    });
    // The order within a column counts: the currency format stands after the spread of `figure`
    // and so replaces its number format. The names 'from' and 'till' have to match the lgCell
    // templates above, which colour the dates.
    return [
      { dataField: 'title', caption: 'Title', minWidth: 150 },
      {
        dataField: 'type',
        caption: 'Type',
        width: 130,
        lookup: { dataSource: discountScopes(), valueExpr: 'id', displayExpr: 'name' },
      },
      { dataField: 'description', caption: 'Description', minWidth: 150 },
      { dataField: 'percent', caption: 'Percent', ...figure, width: 90 },
      {
        dataField: 'amount',
        caption: 'Amount',
        ...figure,
        format: Utils.getGridCurrencyFormat(this.business),
        width: 110,
      },
      { ...day('validFrom', 'From'), cellTemplate: 'from' },
      { ...day('validTo', 'Till'), cellTemplate: 'till' },
      { dataField: 'oneTime', caption: 'One-Time', dataType: 'boolean', width: 104 },
      { dataField: 'useCount', caption: 'Use-Count', ...figure, width: 116 },
      day('useDate', 'Use-Date'),
      { dataField: 'info', caption: 'Note', minWidth: 110 },
    ];
  }
}
