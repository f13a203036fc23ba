/*
 * Configures the shared entity select for products and puts a question in front of its "new"
 * action. The base class calls `beforeNew` with a callback that opens the editor; the callback is
 * kept in `openEditor`, which also makes the popup with the two kinds appear. `begin` then fixes
 * the type and runs the callback, and the editor fragment is drawn with that type. After a save
 * the type is kept in `newType`, so the next new record skips the question.
 */
import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { ProductType } from '@common/enums';
import { Permission } from '@common/permission';
import { ProductService } from '@core/api/product.service';
import type { Product } from '@core/models/product';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { ArrowsDirective } from '@kit/layers/arrows.directive';
import { PopupComponent } from '@kit/layers/popup.component';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { ProductFragmentComponent } from './product-fragment.component';
import { ProductListViewComponent } from './product-list-view.component';

/** A select for a product or a service, in which a new one can be made. */
@Component({
  selector: 'app-product-select',
  imports: [
    ArrowsDirective,
    ButtonComponent,
    EntitySelectComponent,
    PopupComponent,
    ProductFragmentComponent,
    ProductListViewComponent,
  ],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-product>
        <app-product-list-view
          [product]="product"
          [business]="businessUser.business"
          [showSalesPrice]="showSalesPrice"
        />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        @defer (on immediate) {
          <app-product-fragment
            popup
            [name]="editor.name"
            [isService]="type === types.Service"
            (close)="editor.close()"
            (saved)="newType = type; editor.newItem($event)"
          />
        }
      </ng-template>
    </app-entity-select>
    @if (openEditor) {
      <lg-popup aria-label="Product-Type" [width]="200" (shown)="first.focus()" (close)="openEditor = null">
        <div lgArrows class="kinds">
          <lg-button #first text="Product" look="outlined" (click)="begin(types.Product)" />
          <lg-button text="Service" look="outlined" (click)="begin(types.Service)" />
          <lg-button text="Back" (click)="openEditor = null" />
        </div>
      </lg-popup>
    }
  `,
  styles: `
    .kinds {
      display: grid;
      gap: var(--lg-gap);
      padding: var(--lg-pad);
    }
  `,
})
export class ProductSelectComponent extends EntitySelect<Product> {
  /**
   * Handed to each item of the drop-down; it has no part in which products are loaded.
   */
  @Input({ transform: booleanAttribute }) showSalesPrice = false;
  /**
   * Has an effect only while `loadPriceList` is off, see `loadPage`.
   */
  @Input({ transform: booleanAttribute }) showNotActiveProducts = false;
  /** Whether the products carry their price lists. */
  @Input({ transform: booleanAttribute }) loadPriceList = false;

  /** Whether new records are products or services. Unless it is told, the user is asked until one has been added. */
  @Input() newType: ProductType | null = null;

  /**
   * Gives the template access to the enum, which it can't reach by import.
   */
  protected readonly types = ProductType;
  /** The type of the new record that is open. */
  protected type: ProductType | null = null;
  /** Opens the editor, while the user is asked for the type. */
  protected openEditor: (() => void) | null = null;
  private readonly api = inject(ProductService);
  /**
   * The callbacks read the inputs when they run, not when this object is made: at that time the
   * inputs aren't bound yet and still have their defaults.
   */
  readonly config: EntitySelectConfig<Product> = {
    cacheKey: SelectDataSourceBuilder.ProductsDataSource,
    title: 'Select-Product',
    objectTitle: 'Product',
    searchFields: ['code', 'name', 'productCode', 'category.name', 'barcode'],
    mainSearchField: 'name',
    savePermission: Permission.Product_Save,
    dropDownWidth: 500,
    // The flags choose the name of the service method, and `loadPriceList` goes first: with both
    // flags set, 'activeListWithPriceList' is called. With neither it is 'activeList'.
    loadPage: (business, year, options) => {
      const list = this.loadPriceList ? 'activeListWithPriceList' : this.showNotActiveProducts ? 'list' : 'activeList';
      return this.api[list](business, year, options);
    },
    get: (business, year, id) => this.api.get(business, year, id),
    sort: [{ selector: 'code', desc: false }],
    // Products that are in stock come first.
    searchSort: [{ selector: 'quantity', desc: true }],
    display: (product) => product.displayName,
  };

  /**
   * An arrow function in a field, so `this` stays the component even when the function is handed
   * on by itself. Nothing opens until `goOn` is called; closing the popup with "Back" drops it,
   * and no editor comes.
   */
  override readonly beforeNew = (goOn: () => void): void => {
    this.openEditor = goOn;
    // With a known type `begin` clears `openEditor` in the same turn, so the popup is never drawn.
    if (this.newType) this.begin(this.newType);
  };

  /**
   * Needs `openEditor` to be set. That holds for both ways in: `beforeNew` sets it just before,
   * and the popup's buttons exist only while it is there.
   */
  protected begin(type: ProductType): void {
    const open = this.openEditor!;
    // Takes the popup away before the editor opens, so the two don't stand over each other.
    this.openEditor = null;
    this.type = type;
    // Comes last, for the editor's template reads `type` to tell a service from a product.
    open();
  }
}
