import '@common/localization/locale';
import { Component, provideZoneChangeDetection, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { kit } from '@common/texts/kit';
import { provideKit } from '@kit/provide-kit';
import type { Column } from '../types';
import { CellTemplateDirective } from './cell-template.directive';
import { GridComponent } from './grid.component';

/** A line whose amount follows from what is set, as in the models. */
class Line {
  amount = 0;
  private units = 0;
  constructor(
    readonly id: number,
    public product: { name: string },
    quantity: number,
  ) {
    this.quantity = quantity;
  }
  get quantity() {
    return this.units;
  }
  set quantity(value: number) {
    this.units = value;
    this.amount = value * 10;
  }
}

@Component({
  imports: [GridComponent, CellTemplateDirective],
  template: `
    <lg-grid [dataSource]="lines" [columns]="columns" [editing]="editing" showRowNumber [pageSize]="3" label="Lines">
      <ng-template lgCell="product" let-cell>«{{ cell.text }}»</ng-template>
    </lg-grid>
  `,
})
class Page {
  lines = ['pen', 'ink', 'book', 'glue'].map((name, place) => new Line(place + 1, { name }, 4 - place));
  columns: Column<Line>[] = [
    { dataField: 'product.name', caption: 'Product', cellTemplate: 'product' },
    { dataField: 'quantity', caption: 'Quantity', dataType: 'number', allowEditing: true },
    { dataField: 'amount', caption: 'Amount', dataType: 'number' },
  ];
  editing = false;
  readonly grid = viewChild.required(GridComponent);
}

async function show(editing = false) {
  registerTexts(kit);
  useTranslator(new Translator('en'));
  TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit()] });
  const fixture = TestBed.createComponent(Page);
  fixture.componentInstance.editing = editing;
  fixture.autoDetectChanges();
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  const cells = () =>
    [...element.querySelectorAll('tbody tr')].map((row) => [...row.children].map((cell) => cell.textContent!.trim()));
  const head = (name: string) => [...element.querySelectorAll('th')].find((th) => th.textContent!.includes(name))!;
  return { fixture, page: fixture.componentInstance, grid: fixture.componentInstance.grid(), element, cells, head };
}

describe('lg-grid', () => {
  it('shows a page of the list, sorts it and goes on counting on the next page', async () => {
    const { fixture, element, cells, head } = await show();
    expect(cells()[0]).toEqual(['1', '«pen»', '4', '40']);
    expect(cells().length).toBe(3);
    head('Quantity').click();
    await fixture.whenStable();
    expect(head('Quantity').ariaSort).toBe('ascending');
    expect(cells().map(([, product]) => product)).toEqual(['«glue»', '«book»', '«ink»']);
    element.querySelector<HTMLElement>('[aria-label="Page 2"]')!.click();
    await fixture.whenStable();
    expect(cells()).toEqual([['4', '«pen»', '4', '40']]);
  });

  it('shows what is changed in the objects of the page, without being told', async () => {
    const { fixture, page, cells } = await show();
    page.lines[0].quantity = 7;
    fixture.detectChanges();
    expect(cells()[0]).toEqual(['1', '«pen»', '7', '70']);
  });
});
