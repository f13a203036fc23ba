/*
 * Supplies the editor of one cell with what it needs: the column, the cell's data, filters for
 * products, a default warehouse and the format for money. Values go back through the cell info,
 * not through an output; the only event is the wish to see serial numbers. The formats are worked
 * out from the row each time they are read, since its currency can change while it is edited.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { DetailSelectComponent } from '@app/documents/account/detail-select.component';
import { BankSelectComponent } from '@app/masterdata/bank/bank-select.component';
import { CashSelectComponent } from '@app/masterdata/cash/cash-select.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { PettyCashSelectComponent } from '@app/masterdata/petty-cash/petty-cash-select.component';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import { defaultWarehouse } from '@app/warehouse/warehouse/default-warehouse';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import { ProductType } from '@common/enums';
import type { Filter } from '@common/filter';
import type { NumberFormat } from '@common/localization/translator';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Warehouse } from '@core/models/warehouse';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { CellInfo } from '@kit/types';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import type { SectionColumn } from './section';

/** The editor that a section's column asks for, in its cell or in the row's form on a phone. */
@Component({
  selector: 'app-opening-cell',
  imports: [
    AccountSelectComponent,
    BankSelectComponent,
    ButtonComponent,
    CashSelectComponent,
    ContactSelectComponent,
    CurrencySelectComponent,
    DateBoxComponent,
    DetailSelectComponent,
    NumericEditableGridCellComponent,
    PettyCashSelectComponent,
    ProductSelectComponent,
    SelectDatePickerTypeDirective,
    TextBoxComponent,
    WarehouseSelectComponent,
  ],
  templateUrl: './opening-cell.component.html',
  styles: `
    :host {
      display: contents;
    }
    lg-button {
      width: 150px;
      margin-top: var(--lg-gap);
    }
  `,
})
export class OpeningCellComponent {
  @Input({ required: true }) column!: SectionColumn;
  @Input({ required: true }) cellInfo!: CellInfo;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * It carries no row: the parent knows the cell for which it made this component and takes the
   * row from there.
   */
  @Output() readonly serialsClick = new EventEmitter<void>();

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly goods = ProductType.Product;
  /**
   * Both conditions must hold: the item is a product, and its quantity is tracked.
   */
  protected readonly tracked: Filter = [['productType', '=', this.goods], 'and', ['trackQuantity', '=', true]];
  /**
   * The last format that was made, with its currency, by which moneyFormat sees whether it still
   * fits.
   */
  private format?: NumberFormat & { currency: string };

  /**
   * A warehouse that is already chosen is kept. Otherwise the default goes in through preset where
   * the cell offers it, and through setValue where it does not.
   */
  protected selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    const { cellInfo } = this;
    if (cellInfo.value) return;
    const warehouse = defaultWarehouse(this.businessUser, warehouses);
    if (cellInfo.preset) cellInfo.preset(warehouse);
    else cellInfo.setValue(warehouse);
  }

  /**
   * A column without this function allows no negative amounts.
   */
  protected get allowsNegative(): boolean {
    return !!this.column.allowsNegative?.(this.cellInfo.data);
  }

  /**
   * Only columns with currencyOf may ask for this. The currency comes from the row, so two rows of
   * one column can have different formats; with a precision of 2 a negative amount is formatted by
   * #,##0.00.
   */
  protected get moneyFormat(): NumberFormat {
    const currency = this.column.currencyOf!(this.cellInfo.data);
    const precision = this.businessUser.business.getCurrencyPrecision(currency);
    // A phone's keypad has a sign for plain numbers only.
    if (this.allowsNegative) return `#,##0.${'0'.repeat(precision)}`;
    // The same object is returned while the currency stays the same. A new one at each reading
    // would look like a changed input to Angular every time it checks the view.
    if (this.format?.currency !== currency) this.format = { type: 'currency', currency, precision };
    return this.format;
  }
}
