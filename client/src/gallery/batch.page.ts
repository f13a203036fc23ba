/*
 * Lets a grid collect edits and hand them over together, against a store that acts as a server.
 * Rows live in an array store; the grid loads copies of them page by page through a custom store.
 * Saving takes the grid's pending changes, pushes them into the array store and then has the batch
 * accept them.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { ButtonComponent } from '@kit/buttons/button.component';
import { dataSource } from '@kit/data/data-source';
import { arrayStore, customStore } from '@kit/data/stores';
import { GridComponent } from '@kit/grid/grid.component';
import type { Column } from '@kit/types';

const names = ['دریل چکشی شارژی با دو باتری و کیف حمل و سری مته', 'Cordless hammer drill with two batteries', 'رنگ'];

@Component({
  imports: [ButtonComponent, GridComponent],
  template: `
    <section>
      <h2>Edits that wait, and "select all" over the pages of a server</h2>
      <lg-grid
        #grid
        label="Products"
        selection="multiple"
        editing
        batchEditing
        showFilterRow
        [dataSource]="server"
        [columns]="columns"
      />
      <div class="row">
        <lg-button look="filled" tone="success" text="Save" (click)="save(grid)" />
        <lg-button look="outlined" text="Cancel" (click)="grid.batch.discard()" />
        <output>{{ grid.batch.changes().length }} changed, {{ grid.selectedKeys().length }} ticked</output>
      </div>
    </section>
  `,
})
export default class BatchPage {
  /**
   * 24 rows with ids from 1 and prices from 125,000 to 3,000,000. Places 0, 4, 8 and so on are
   * inactive, because `place % 4` is 0 there.
   */
  private readonly products = arrayStore(
    Array.from({ length: 24 }, (_, place) => ({
      id: place + 1,
      name: names[place % 3],
      note: '',
      price: (place + 1) * 125_000,
      active: place % 4 > 0,
    })),
  );
  /**
   * The clone keeps the grid's rows apart from the stored ones, as with a real server: a change
   * reaches the store through `save` alone. At five rows a page, 24 products make five pages, the
   * last with four rows.
   */
  protected readonly server = dataSource({
    pageSize: 5,
    requireTotalCount: true,
    store: customStore({ load: async (options) => structuredClone(await this.products.load(options)) }),
  });
  protected readonly columns: Column[] = [
    { dataField: 'name', caption: 'Name', width: 150 },
    {
      dataField: 'price',
      caption: 'Sales-Price',
      format: '#,##0',
      width: 120,
      allowEditing: true,
      validationRules: [{ type: 'range', min: 1000 }],
    },
    { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80 },
    { dataField: 'note', caption: 'Note' },
  ];

  protected save({ batch }: GridComponent) {
    const changes = batch.changes();
    // One invalid change holds back the whole batch and leaves it pending; a price of 999 fails
    // the minimum of 1000. An empty batch passes, since `every` is true for an empty list.
    if (!changes.every(({ isValid }) => isValid)) return;
    // The store is written before the batch is accepted, while the changes are still pending.
    this.products.push(changes.map(({ key, values }) => ({ type: 'update', key, data: values as never })));
    batch.accept();
  }
}
