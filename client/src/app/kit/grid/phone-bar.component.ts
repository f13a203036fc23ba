/*
 * Gives a grid without column heads its select-all, sorting and filtering. It keeps no copy of the
 * grid's state: picked rows, order and filters are read from the `grid` handed in, and changes go
 * straight back to it. The only state here is which dialog is open. A button sets `opened`, the
 * template draws the order sheet or the filter page for it, and closing either sets it back to
 * null. The lists of columns are worked out anew at each read from what the layout shows.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, Input, type QueryList, ViewChildren } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { LayerDirective } from '../layers/layer.directive';
import { FilterCellComponent } from './filter-cell.component';
import type { GridColumn } from './grid-column';
import { isActive, isUnread } from './grid-filter';
import type { GridComponent } from './grid.component';
import { OrderSheetComponent } from './order-sheet.component';

/**
 * The bar over a phone's rows in place of the heads. It has their order, their filters, and the box that ticks all of
 * them.
 */
@Component({
  selector: 'lg-phone-bar',
  imports: [ButtonComponent, FilterCellComponent, IconComponent, LayerDirective, NgTemplateOutlet, OrderSheetComponent],
  template: `
    @if (grid.selection === 'multiple') {
      @let picked = grid.picked.stateOf(grid.rows());
      <label>
        <input
          type="checkbox"
          [checked]="picked === true"
          [indeterminate]="picked === null"
          [attr.aria-label]="text('Select-All')"
          (click)="grid.pickAll()"
        />
      </label>
    }
    @if (sortable.length) {
      <lg-button icon="sorted" text="Order" popup="dialog" (click)="opened = 'order'" />
    }
    @if (filterable.length) {
      <lg-button
        icon="filter"
        text="Filter-Row"
        popup="dialog"
        [tone]="active ? 'blue' : 'normal'"
        [badge]="active || null"
        (click)="opened = 'filter'"
      />
    }

    @if (opened === 'order') {
      <lg-order-sheet [items]="orders" (pick)="sort(sortable[$event])" (close)="opened = null" />
    } @else if (opened === 'filter') {
      <div
        lgLayer
        class="page"
        role="dialog"
        aria-modal="true"
        [attr.aria-label]="text('Filter-Row')"
        (close)="opened = null"
      >
        <header>
          <lg-button [icon]="rtl ? 'arrowright' : 'arrowleft'" hint="Back" (click)="opened = null" />
          <h2>{{ text('Filter-Row') }}</h2>
          <lg-button icon="check" hint="OK" tone="success" (click)="confirmFilters()" />
        </header>
        <div class="cells">
          @for (column of filterable; track column.id) {
            <div>
              <span>{{ column.fullCaption }}</span>
              <div class="cell">
                @if (column.filterTemplate; as template) {
                  <ng-container *ngTemplateOutlet="template; context: { $implicit: grid }" />
                } @else if (hasCell(column)) {
                  <lg-filter-cell
                    [tabStop]="true"
                    [column]="column"
                    [filter]="grid.filters.byColumn()[column.id] ?? {}"
                    [delay]="250"
                    (filterChange)="grid.filters.set(column, $event)"
                  />
                }
                @if (grid.hasHeaderFilter(column)) {
                  <button
                    #funnel
                    type="button"
                    [class.active]="grid.filters.byColumn()[column.id]?.values?.length"
                    [attr.aria-label]="text('Filter-Row') + ' ' + column.fullCaption"
                    (click)="grid.openFilter.set({ column, at: funnel })"
                  >
                    <lg-icon name="filter" />
                  </button>
                }
              </div>
            </div>
          }
          <lg-button look="outlined" text="Clear-Filters" [disabled]="!active" (click)="grid.clearFilters()" />
        </div>
      </div>
    }
  `,
  styleUrl: './phone-bar.component.scss',
})
export class PhoneBarComponent {
  @Input({ required: true }) grid!: GridComponent;

  /**
   * The cells of the open filter page. The list is empty while the page is closed, and a column
   * with a `filterTemplate` of its own adds none to it.
   */
  @ViewChildren(FilterCellComponent) private readonly cells!: QueryList<FilterCellComponent>;

  /**
   * Read once when the bar is made; it turns the arrow of the back button.
   */
  protected readonly rtl = document.dir === 'rtl';
  /**
   * One field for both dialogs, so they can't be open together; null means that neither is.
   */
  protected opened: 'order' | 'filter' | null = null;
  protected readonly text = (key: Message) => translator().translate(key);

  /** Closes the filters, unless a day among them can't be read. */
  protected confirmFilters() {
    const filters = this.grid.filters.byColumn();
    // The first unread cell in the order of the page wins. If the second and third of three cells
    // are unread, only the second gets `correct()`, and the page stays open. A column without a
    // filter hands `isUnread` undefined.
    const unread = this.cells.find(({ column }) => isUnread(filters[column.id]));
    if (unread) unread.correct();
    else this.opened = null;
  }

  /**
   * The caption is needed because the order sheet lists columns by their text.
   */
  protected get sortable(): GridColumn[] {
    return this.grid.layout.shown().filter((column) => column.caption && this.grid.canSort(column));
  }

  /**
   * Must keep the order and length of `sortable`: the sheet answers with an index, and the
   * template looks that up as `sortable[$event]`. Leaving an entry out here alone would sort
   * another column.
   */
  protected get orders() {
    return this.sortable.map((column) => ({
      text: column.fullCaption,
      order: this.grid.layout.sortOrder(column.id),
    }));
  }

  protected sort(column: GridColumn) {
    // Only 'asc' turns into 'desc'; a column that is unsorted or 'desc' asks for 'asc'. Picking an
    // unsorted column three times thus asks for 'asc', 'desc', 'asc', and never for no order at
    // all.
    this.grid.sort(column, this.grid.layout.sortOrder(column.id) === 'asc' ? 'desc' : 'asc');
  }

  protected get filterable(): GridColumn[] {
    // Must match what the template can draw. A `filterTemplate` takes the place of the filter
    // cell, while the button for the header filter may stand beside either. A column with none of
    // the three would be a caption with nothing next to it.
    return this.grid.layout
      .shown()
      .filter((column) => this.hasCell(column) || column.filterTemplate || this.grid.hasHeaderFilter(column));
  }

  protected hasCell({ kind, options }: GridColumn) {
    // An `allowFiltering` that is left out counts as allowed; only an explicit false forbids the
    // cell. With the grid's filter row off no column has a cell, but templates and header filters
    // still bring columns into the page.
    return this.grid.showFilterRow && kind === 'data' && options.allowFiltering !== false && !!options.dataField;
  }

  /** The number of columns with a filter. */
  protected get active(): number {
    // An entry alone doesn't count, as its filter may be inactive. At 0 the template shows no
    // badge, keeps the button's normal tone and disables the clearing of filters.
    return Object.values(this.grid.filters.byColumn()).filter(isActive).length;
  }
}
