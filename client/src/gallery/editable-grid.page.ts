/*
 * Fills a grid with 200 invoice lines that can be typed into. The grid writes to properties of the
 * line objects, whose setters work out the total again, and the summary adds up that column. Units
 * are picked from a popover, which saves at once, and the output counts the finished edits.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { PopoverDirective } from '@kit/layers/popover.directive';
import type { Column } from '@kit/types';

/** An invoice line as the models have it: what is set changes what follows from it. */
class Line {
  /**
   * A plain field that the two setters below overwrite; a value written here directly lasts until
   * the next change of quantity or price.
   */
  total = 0;
  unit = 'عدد';
  private units = 0;
  private price = 0;

  constructor(
    public product: string,
    quantity: number,
    unitPrice: number,
  ) {
    // Goes through the setters, so the total is right from the start. For 3 pieces at 685,000,
    // this line gives 3 × 0 = 0, as the price is not set yet, and the next gives 2,055,000.
    this.quantity = quantity;
    this.unitPrice = unitPrice;
  }
  get quantity() {
    return this.units;
  }
  /**
   * Takes part in keeping total equal to quantity × price: a setter that stored its value without
   * multiplying would leave the old total on show.
   */
  set quantity(value: number) {
    this.units = value;
    this.total = this.units * this.price;
  }
  get unitPrice() {
    return this.price;
  }
  set unitPrice(value: number) {
    this.price = value;
    this.total = this.units * this.price;
  }
}

const products = [
  'دریل چکشی ۷۵۰ وات',
  'مینی‌فرز ۱۱۵ میلی‌متر',
  'پیچ سرمته ۸×۲۵',
  'قفل کتابی ۵۰ برنجی',
  'لولای گازور آرام‌بند',
];

/**
 * The lock compares objects, not contents: `$event.data === lines[2]` holds for that very line,
 * though others have equal values. In the popover `setValue` must come before `saveEditData`, or
 * there would be no new unit to save.
 */
@Component({
  imports: [ButtonComponent, CellTemplateDirective, GridComponent, PopoverDirective],
  template: `
    <section>
      <h2>Lines that are typed in; the third is locked</h2>
      <lg-grid
        [label]="$any('Lines')"
        editing
        showRowNumber
        sorting="none"
        [pageSize]="50"
        [height]="500"
        [dataSource]="lines"
        [columns]="columns"
        [summaries]="[{ column: 'total', summaryType: 'sum' }]"
        (editStart)="$event.cancel = $event.data === lines[2]"
        (edited)="count = count + 1"
      >
        <ng-template lgCell="unit" let-info>
          <button type="button" class="unit" [lgPopover]="units">{{ info.value }}</button>
          <ng-template #units>
            @for (unit of ['عدد', 'بسته', 'متر']; track unit) {
              <lg-button [text]="$any(unit)" (click)="info.setValue(unit); info.component.saveEditData()" />
            }
          </ng-template>
        </ng-template>
        <ng-template lgCell="check" let-cell>{{ cell.data.quantity > 5 ? '✓' : '' }}</ng-template>
      </lg-grid>
      <output>{{ count }}</output>
    </section>
  `,
  styles: `
    .unit {
      width: 100%;
      height: 100%;
      border: 0;
      background: none;
      font: inherit;
    }
  `,
})
export default class EditableGridPage {
  /**
   * One array for the life of the page, since the lock in the template refers to its third element
   * by place.
   */
  protected readonly lines = Array.from({ length: 200 }, (_, place) => {
    // Products repeat after five lines and quantities run from 1 to 9, then begin again: place 9
    // has quantity 1.
    return new Line(products[place % products.length], (place % 9) + 1, 685_000);
  });
  protected count = 0;
  /**
   * Total is not marked for editing, because it follows from quantity and price. The last column
   * has a name and no `dataField`; its template reads the line itself and ticks quantities from 6
   * up.
   */
  protected readonly columns: Column<Line>[] = [
    { dataField: 'product', caption: 'Product', allowEditing: true },
    { dataField: 'unit', caption: 'Unit', width: 80, allowEditing: true, editCellTemplate: 'unit' },
    { dataField: 'quantity', caption: 'Quantity', dataType: 'number', width: 80, allowEditing: true },
    {
      dataField: 'unitPrice',
      caption: 'Unit-Price',
      dataType: 'number',
      format: '#,##0',
      width: 130,
      allowEditing: true,
    },
    { dataField: 'total', caption: 'Total-Amount', dataType: 'number', format: '#,##0', width: 150 },
    { name: 'check', caption: 'Status', cellTemplate: 'check', width: 60 },
  ];
}
