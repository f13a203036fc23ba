import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { OrderSheetComponent } from '@kit/grid/order-sheet.component';
import type { DataSource } from '@kit/types';
import type { SortColumn } from './object-list-config';

/** A button by which the user chooses the order of a list. Choosing a column again turns it round. */
@Component({
  selector: 'app-sort-button',
  imports: [ButtonComponent, OrderSheetComponent],
  template: `
    <lg-button icon="sorted" hint="Order-By" (click)="popupVisible = true" />
    @if (popupVisible) {
      <lg-order-sheet [items]="orders" (pick)="sort(columns[$event])" (close)="popupVisible = false" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SortButtonComponent implements OnInit {
  @Input({ required: true }) columns: SortColumn[] = [];
  @Input({ required: true }) source: DataSource<any> | null = null;
  /** The name under which the device keeps the choice, if there is one. */
  @Input() stateKey = '';
  /** Tells that the source has its new order: the host loads it again. */
  @Output() readonly sorted = new EventEmitter<void>();

  protected sortColumn: SortColumn | null = null;
  protected popupVisible = false;

  /** The order is set before the list's first load, so that it comes once, already sorted. */
  ngOnInit(): void {
    const kept = this.kept();
    const column = this.columns.find(({ dataField }) => dataField === kept?.dataField);
    if (column) this.use(column, kept!.asc === true);
  }

  protected get orders() {
    return this.columns.map((column) => ({
      text: column.caption,
      order: column !== this.sortColumn ? null : column.asc ? ('asc' as const) : ('desc' as const),
    }));
  }

  protected sort(column: SortColumn): void {
    this.use(column, column === this.sortColumn ? !column.asc : (column.asc ?? true));
    this.sorted.emit();
    const { dataField, asc } = column;
    if (this.stateKey) localStorage.setItem(`${this.stateKey}-list-sort`, JSON.stringify({ dataField, asc }));
  }

  private use(column: SortColumn, asc: boolean): void {
    this.sortColumn = Object.assign(column, { asc });
    this.source?.sort([{ selector: column.dataField, desc: !asc }]);
  }

  private kept(): Partial<SortColumn> | null {
    try {
      return this.stateKey ? JSON.parse(localStorage.getItem(`${this.stateKey}-list-sort`) ?? 'null') : null;
    } catch {
      return null; // Other content under that name is no order.
    }
  }
}
