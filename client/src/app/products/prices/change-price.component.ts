import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { type NumberFormat, translator } from '@common/localization/translator';
import { ProductService } from '@core/api/product.service';
import { Declined, isUnanswered } from '@core/http-request';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { clearErrors, notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { tap } from 'rxjs';

/** Raises or lowers a price of many products. The server works the new prices out, and rounds them. */
@Component({
  selector: 'app-change-price',
  imports: [
    ButtonComponent,
    LocalizeSelectBoxDirective,
    LocalNumberPipe,
    NumberBoxComponent,
    PopupComponent,
    RadioGroupComponent,
    SelectBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <lg-popup title="Change-Price" closeOnOutsideClick [width]="300" (close)="leave()">
      <form lgValidationGroup (submit)="changePrice()">
        <p>{{ 'Prices-That-Change' | translate: (products.length | localNumber: '#,##0') }}</p>
        <lg-radio-group
          appLocalizeSelectBox
          title="Type"
          layout="horizontal"
          [items]="directions"
          [(value)]="direction"
        />
        <lg-select-box appLocalizeSelectBox title="Change-Price" [items]="targets" [(value)]="target" />
        <lg-number-box
          required
          [label]="byPercent ? 'Percent' : 'Amount'"
          [format]="byPercent ? '0#.## %' : money"
          [min]="0"
          [rules]="rules"
          [(value)]="value"
        />
        <lg-select-box label="Rounding" valueExpr="id" displayExpr="text" [items]="roundings" [(value)]="rounding" />
        <lg-button submit text="OK" look="filled" tone="success" [disabled]="loading" />
      </form>
    </lg-popup>
  `,
  styles: `
    p {
      margin: 0;
    }
    form {
      display: grid;
      gap: var(--lg-gap);
    }
  `,
})
export class ChangePriceComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The products with the prices that the page shows. */
  @Input({ required: true }) products!: Pick<Product, 'id' | 'salesPrice' | 'purchaseCost'>[];
  /** Whether the price changes by a percentage; otherwise by an amount. */
  @Input() byPercent = true;
  /** Tells that the page's prices are no longer true, and whether this change was made. */
  @Output() readonly changed = new EventEmitter<boolean>();
  @Output() readonly close = new EventEmitter<void>();

  protected readonly directions = ['Increase', 'Decrease'];
  protected readonly targets = ['Sales-Price', 'Purchase-Cost'];
  /** The choices for rounding: to the nearest 1 with so many zeros. */
  protected readonly roundings = [-1, 0, 1, 2, 3, 4, 5].map((id) => ({
    id,
    text: id < 0 ? translator().translate('No-Rounding') : translator().formatNumber(10 ** id, '#,##0'),
  }));
  protected readonly rules: ValidationRule[] = [{ type: 'range', min: 0.0001 }];
  protected direction = this.directions[0];
  protected target = this.targets[0];
  protected rounding = -1;
  /** The change as an amount, or as a part of the price. */
  protected value: number | null = null;
  protected money!: NumberFormat;
  protected loading = false;
  private isLost = false;
  private readonly api = inject(ProductService);

  ngOnInit(): void {
    this.money = Utils.getGridCurrencyFormat(this.business);
  }

  /** Closes without a change, unless one had no answer: only the page's next reading tells whether it was made. */
  protected leave(): void {
    if (this.isLost) {
      clearErrors(); // Only in here the same change could be tried again without doing it twice.
      this.changed.emit(false);
    }
    this.close.emit();
  }

  protected changePrice(): void {
    if (this.loading) return;
    const step = this.direction === 'Increase' ? this.value! : -this.value!;
    const [percent, amount] = this.byPercent ? [step, 0] : [0, step];
    const sales = this.target === 'Sales-Price';
    const asked = {
      idList: this.products.map(({ id }) => id),
      seen: this.products.map((product) => product[sales ? 'salesPrice' : 'purchaseCost']),
      sales,
      percent,
      amount,
      rounding: this.rounding,
      asksFirst: true,
    };
    const request = this.api.changePrice2(this.business, this.financialYear, asked);
    // Whoever doesn't want the change a second time needs to see what the first one, with the lost answer, has done.
    const failed = (failure: unknown) => {
      this.isLost ||= isUnanswered(failure);
      if (failure instanceof Declined) this.changed.emit(false);
    };
    runRequest(
      request.pipe(tap({ error: failed })),
      (on) => (this.loading = on),
      () => {
        notifySuccess('Update-Successful', 2000);
        this.changed.emit(true);
        this.close.emit();
      },
    );
  }
}
