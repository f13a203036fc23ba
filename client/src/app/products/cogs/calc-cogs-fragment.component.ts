/*
 * Shows a popup whose form sends one product and one quantity to the product service, and lists
 * the rows of the answer with their price. Submitting the form runs `calc`, which replaces the
 * rows and both totals together; the template derives the rest from these. The table needs at
 * least one row, the sum a total other than zero, and the average a count other than zero, which
 * also keeps it from dividing by zero. Nothing is requested on opening, even if the host passes a
 * quantity, and changing the quantity leaves the former rows in place until the next submit.
 */
import { booleanAttribute, Component, EventEmitter, inject, Input, Output } from '@angular/core';
import type { CogsResult } from '@common/calls/products';
import { ProductService } from '@core/api/product.service';
import { CurrencyHelper } from '@core/currency-helper';
import { LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/** Tells the cost of a quantity of a product out of stock, layer by layer. It changes nothing. */
@Component({
  selector: 'app-calc-cogs-fragment',
  imports: [
    ButtonComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    NumberBoxComponent,
    PopupComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <lg-popup title="CostOfGoodsSold" [width]="400" [height]="400" (close)="close.emit()">
      <h3>{{ product.displayName | localDigits }}</h3>
      <form lgValidationGroup (submit)="calc()">
        <lg-number-box
          label="Quantity"
          [unit]="product.mainUnit"
          [min]="0"
          [emptyValue]="0"
          [rules]="rules"
          [(value)]="quantity"
        />
        <lg-button submit text="Calculate" look="filled" tone="success" [disabled]="loading" />
      </form>
      @if (result.length) {
        <table>
          <tr>
            <th scope="col">{{ 'Quantity' | translate }}</th>
            <th scope="col" class="lg-num">{{ 'Unit-Price' | translate }}</th>
          </tr>
          @for (row of result; track row) {
            <tr>
              <td>{{ row.quantity | localNumber: format }} {{ product.mainUnit | localDigits }}</td>
              <td class="lg-num">{{ row.price | localCurrency: business }}</td>
            </tr>
          }
          @if (total) {
            <tr>
              <th scope="col">{{ 'Sum' | translate }}</th>
              <th scope="col" class="lg-num">{{ 'Total-Amount' | translate }}</th>
            </tr>
            <tr class="sum">
              <td>{{ totalCount | localNumber: format }} {{ product.mainUnit | localDigits }}</td>
              <td class="lg-num">{{ total | localCurrency: business }}</td>
            </tr>
          }
          @if (showAverage && totalCount) {
            <tr class="sum">
              <td>{{ 'Average' | translate }}</td>
              <td class="lg-num">{{ total / totalCount | localCurrency: business }}</td>
            </tr>
          }
        </table>
      }
    </lg-popup>
  `,
  styles: `
    h3 {
      margin: 0 0 var(--lg-gap);
      font-size: var(--lg-text);
      font-weight: 500;
    }
    form {
      display: grid;
      grid-template-columns: 1fr auto;
      gap: var(--lg-gap);
      align-items: start;
    }
    lg-button {
      margin-top: 20px;
    }
    table {
      width: 100%;
      margin-top: var(--lg-pad);
      border-collapse: collapse;
    }
    th,
    td {
      padding: 4px var(--lg-gap);
      border-bottom: 1px solid var(--lg-line);
    }
    th {
      background: var(--lg-sunken);
      font-size: var(--lg-small);
    }
    th:first-child {
      text-align: start;
    }
    .sum {
      font-weight: 600;
    }
  `,
})
export class CalcCogsFragmentComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) product!: Product;
  /** The quantity in main units. */
  @Input() quantity = 0;
  /**
   * Adds a row with the total divided by the count, so larger rows weigh more. The bare attribute
   * is enough to turn it on.
   */
  @Input({ transform: booleanAttribute }) showAverage = false;
  /**
   * Passes on the popup's own closing; the component doesn't hide itself, so the host has to
   * remove it.
   */
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Disables the button while a request runs.
   */
  protected loading = false;
  /**
   * Empty before the first answer and after one without rows, and both hide the table.
   */
  protected result: CogsResult['cogs'] = [];
  protected total = 0;
  protected totalCount = 0;
  protected readonly format = Utils.getGridNumberFormat();
  /**
   * Zero passes, as it does for the box's own `min`.
   */
  protected readonly rules: ValidationRule[] = [{ type: 'range', min: 0 }];
  private readonly api = inject(ProductService);

  protected calc(): void {
    // The two lists belong together by position. One product is asked for, so just the first entry
    // of the answer is read below.
    const asked = { idList: [this.product.id], quantityList: [this.quantity] };
    const request = this.api.getCogsResult(this.business, this.financialYear, asked);
    runRequest(
      request,
      (on) => (this.loading = on),
      ([answer]) => {
        this.result = answer?.cogs ?? [];
        // The sums are built up row by row, so a second calculation would add to the first without
        // this.
        this.total = this.totalCount = 0;
        for (const { price, quantity } of this.result) {
          // Each row's amount goes through `fixAmount` before it is added, so the total is a sum
          // of fixed amounts, not one fixed at the end. Where that leaves whole amounts alone, 2
          // at 100 and 3 at 150 give 200 + 450 = 650.
          this.total += CurrencyHelper.fixAmount(price * quantity, this.business.currency);
          // Counts what the rows cover, not what was asked for, so the average fits the rows
          // shown: 650 / 5 = 130 in that example.
          this.totalCount += quantity;
        }
      },
    );
  }
}
