/*
 * Shows the stock of a line's product beside its quantity, and for a bill the minimum order as
 * well. The `product` getter decides whether anything is drawn at all. `warehouseInventories` on
 * the product is the only state of the lookup: null or undefined offers the button, a list
 * replaces it. Since that list is written to the product and not kept here, it is still there when
 * another hint is opened for the same object.
 */
import { ChangeDetectorRef, Component, inject, Input } from '@angular/core';
import { stockText } from '@app/products/product/stock-text';
import { InvoiceType } from '@common/enums';
import { Permission } from '@common/permission';
import { WarehouseService } from '@core/api/warehouse.service';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { ButtonComponent } from '@kit/buttons/button.component';
import { finalize } from 'rxjs';
import { CellHintComponent } from './cell-hint.component';

/** A hint in the editor of a line's quantity. It tells how much of the product is in stock, and on request where. */
@Component({
  selector: 'app-invoice-item-quantity-hint-fragment',
  imports: [ButtonComponent, CellHintComponent, LocalDigitsPipe, LocalNumberPipe, TranslatePipe],
  template: `
    @if (product; as product) {
      @let unit = product.mainUnit | localDigits;
      <app-cell-hint>
        <span>{{ 'Inventory' | translate }}</span>
        <b [class.negative]="product.quantity < 0"
          ><bdi dir="ltr">{{ stockText(product.quantity) }}</bdi> {{ unit }}</b
        >
        @if (type === types.Bill) {
          <span>{{ 'Minimum-Order' | translate }}</span>
          <b>{{ product.minimumOrder | localNumber }} {{ unit }}</b>
        }
        @if (showWarehouse && product.warehouseInventories) {
          <hr />
          @for (stock of product.warehouseInventories; track stock) {
            <span>{{ stock.warehouse?.name | localDigits }}</span>
            <b>{{ stock.quantity | localNumber }} {{ unit }}</b>
          }
        } @else if (showWarehouse) {
          <lg-button
            text="Warehouse"
            hint="Warehouse"
            shortcut="Alt+↑"
            tone="blue"
            skipTab
            (click)="showWarehouseQuantity(product)"
          />
        }
      </app-cell-hint>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .negative {
      color: var(--lg-red);
    }
  `,
})
export class InvoiceItemQuantityHintFragmentComponent {
  @Input({ required: true }) type!: InvoiceType;
  /**
   * Only the product is needed of the line, and it is read anew at each check, so the hint follows
   * when another one is chosen.
   */
  @Input({ required: true }) item!: { product: Product | null };
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;

  /**
   * A template sees only members of its component, so the enum and the function are handed on to
   * it.
   */
  protected readonly types = InvoiceType;
  protected readonly stockText = stockText;
  private readonly warehouseService = inject(WarehouseService);
  /** The hint is drawn by itself, for a grid draws its rows only when told to. */
  private readonly view = inject(ChangeDetectorRef);

  /** The line's product, where there is something to tell of it. */
  protected get product(): Product | null {
    const isReturn = this.type === InvoiceType.SalesReturn || this.type === InvoiceType.PurchaseReturn;
    // Null hides the whole hint: for both kinds of returns, for a line without a product and for
    // goods whose quantity isn't tracked.
    return !isReturn && this.item.product?.shouldTrackQuantity ? this.item.product : null;
  }

  protected get showWarehouse(): boolean {
    // Both must hold: the year keeps an inventory, and the user may list it. Otherwise neither the
    // button nor a list appears.
    return (
      this.financialYear.useInventorySystem && this.businessUser.hasPermission(Permission.Warehouse_Inventory_List)
    );
  }

  protected showWarehouseQuantity(product: Product): void {
    // An empty array is truthy, so the template goes over to the list at once and the button is
    // gone while the request runs.
    product.warehouseInventories = [];
    // `finalize` runs after the handlers below, on success and on failure, so the view is marked
    // once the product has its new value.
    this.warehouseService
      .inventoryListFromProductIdList(this.businessUser.business, this.financialYear, [product.id])
      .asObservable()
      .pipe(finalize(() => this.view.markForCheck()))
      .subscribe({
        // Warehouses with nothing left, or less than nothing, are left out, so the rows need not
        // add up to the quantity shown above.
        next: (stocks) => (product.warehouseInventories = stocks.filter(({ quantity }) => quantity > 0)),
        // An empty list would say that no warehouse has any.
        error: () => (product.warehouseInventories = null),
      });
  }
}
