/*
 * Wraps the numeric box for a unit price and adds a popup with the product's prices. A typed
 * figure is passed straight on as `valueChange`. A chosen entry is first written to the cell and
 * its line, and then emitted the same way. The list is requested anew at each opening and held in
 * `prices`, where null means that the popup is closed. Product, invoice and type are read from the
 * cell's line, not kept here.
 */
import {
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  EventEmitter,
  inject,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import { invoiceKinds } from '@common/invoice-kinds';
import { isFixedPair } from '@common/money';
import { ProductService } from '@core/api/product.service';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { ProductPrice } from '@core/models/product';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { EditorButton } from '@kit/editors/box.component';
import { ArrowsDirective } from '@kit/layers/arrows.directive';
import { PopupComponent } from '@kit/layers/popup.component';
import type { CellInfo } from '@kit/types';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { buttonsAtStart } from './buttons-at-start';
import type { InvoiceItemRow, MoneyPrice } from './invoice-item-row';

/**
 * A box for the unit price of a line. It is typed, or for a customer taken from the product's prices. Alt and the down
 * arrow list them.
 */
@Component({
  selector: 'app-price-list-editable-grid-cell',
  imports: [
    ArrowsDirective,
    ButtonComponent,
    LocalCurrencyPipe,
    NumericEditableGridCellComponent,
    PopupComponent,
    TranslatePipe,
  ],
  template: `
    @let money = { currency: cellInfo.data.invoice?.currency };
    <app-numeric-editable-grid-cell
      title="Unit-Price"
      keepButtons
      [cellInfo]="cellInfo"
      [format]="format"
      [min]="0"
      [allowNegative]="false"
      [readOnly]="readOnly"
      [buttons]="shouldShowButton ? buttons : none"
      (valueChange)="valueChange.emit($event)"
      (keydown.alt.arrowdown)="$event.preventDefault(); shouldShowButton && showPrices()"
    />
    @if (prices) {
      <lg-popup
        title="Price-List"
        closeOnOutsideClick
        [width]="300"
        (shown)="list.querySelector('button')!.focus()"
        (close)="prices = null"
      >
        <div #list lgArrows class="prices">
          @for (entry of prices; track $index) {
            <lg-button [text]="entry.title | translate" (click)="selectPrice(entry)">
              <b>{{ cellInfo.data.priceFrom(entry) | localCurrency: money }}</b>
            </lg-button>
          }
        </div>
      </lg-popup>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .prices {
      display: grid;
    }
    b {
      margin-inline-start: auto;
      color: var(--lg-ink);
    }
  `,
})
export class PriceListEditableGridCellComponent {
  /** The cell; its line knows the product, the invoice and the type. */
  @Input({ required: true }) cellInfo!: CellInfo<InvoiceItemRow, number>;
  /**
   * Whose price list is asked for; its currency is also taken as that of the product's sales
   * price.
   */
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) format!: NumericEditableGridCellComponent['format'];
  /** Whether the price can't be typed; it can still be taken from the list. */
  @Input({ transform: booleanAttribute }) readOnly = false;
  /**
   * Turning this off disables Alt and the down arrow as well, since the key checks the same
   * condition as the button.
   */
  @Input({ transform: booleanAttribute }) showButton = true;
  @Output() readonly valueChange = new EventEmitter<number>();

  @ViewChild(NumericEditableGridCellComponent) private readonly box!: NumericEditableGridCellComponent;
  /** The listed prices, while they are shown. */
  protected prices: (MoneyPrice & { title: string })[] | null = null;
  /**
   * One lasting empty array, so that the box is bound to the same object at each check.
   */
  protected readonly none = [];
  /**
   * Made once, as the component is created, because `inject` works only then.
   */
  protected readonly buttons: EditorButton[] = [
    {
      icon: 'prices',
      hint: 'Price-List',
      atStart: buttonsAtStart(inject(UiHelperService)),
      skipTab: true,
      click: () => this.showPrices(),
    },
  ];
  private readonly productService = inject(ProductService);
  /** The list is drawn by itself, for a grid draws its rows only when told to. */
  private readonly view = inject(ChangeDetectorRef);

  /**
   * Guards both ways to the list. It also ensures that there is a product, which `showPrices`
   * takes for granted.
   */
  protected get shouldShowButton(): boolean {
    const { product, type } = this.cellInfo.data;
    return this.showButton && !!product && invoiceKinds[type].withCustomer;
  }

  protected showPrices(): void {
    const { code } = this.cellInfo.data.product!;
    // The box is focused first: closing the list brings the focus back to where it is now.
    if (this.cellInfo.component) this.box.focus();
    // The popup opens only when the answer arrives, as `prices` stays null until then.
    this.productService
      .getPriceList(this.business, this.financialYear, { productCode: code })
      .subscribe((list) => this.show(list));
  }

  /**
   * Takes over an entry of the list. The cell gets the price as `priceFrom` gives it for this
   * line, the same figure that the button showed, while the line is handed the entry itself.
   */
  protected selectPrice(price: MoneyPrice): void {
    this.prices = null;
    this.cellInfo.setValue(this.cellInfo.data.priceFrom(price));
    this.cellInfo.data.givePrice(price);
    // Read from the cell after both calls above, so that listeners get what the cell holds by
    // then.
    this.valueChange.emit(this.cellInfo.value);
    // A cell may have no component, and then there is nothing to save. The result isn't waited
    // for.
    void this.cellInfo.component?.saveEditData();
  }

  /**
   * Turns the answer into the entries of the popup. The product's own sales price is put in
   * whatever the answer holds, so the list is never empty and the popup finds a first button to
   * focus.
   */
  private show(list: ProductPrice[]): void {
    const row = this.cellInfo.data;
    const { currency } = row.invoice!;
    const home = this.business.currency;
    const own = { price: row.product!.salesPrice, currency: home };
    // Entries whose currency makes no fixed pair with that of the invoice are left out.
    const listed = list.filter((entry) => isFixedPair(entry.currency, currency));
    // For a business in EUR, an invoice in EUR lists the sales price first. One in USD lists it
    // last, as "Automatic", after the entries that passed the filter.
    this.prices =
      currency === home ? [{ title: 'Sales-Price', ...own }, ...listed] : [...listed, { title: 'Automatic', ...own }];
    this.view.markForCheck();
  }
}
