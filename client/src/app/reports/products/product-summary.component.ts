/*
 * Works out the top part of a product's card: its picture, its quantity, a list of facts and a
 * chart of its movements by month. All of it is computed in `ngOnChanges` and kept in plain
 * fields, which the template only reads. A new input therefore rebuilds everything, while a change
 * made inside the same `lines` array goes unnoticed. The choice of unit belongs to the parent: the
 * select box emits it, and the parent must hand back `inSubUnit` together with lines counted in
 * that unit.
 */
import { Component, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';
import { productPicture } from '@app/products/product/product-picture';
import { translator } from '@common/localization/translator';
import { ProductCardEntryType } from '@common/reports/product-card';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Product } from '@core/models/product';
import type { ProductCardTransaction } from '@core/models/product-card';
import { SessionService } from '@core/session.service';
import { type ChartPoint, ChartComponent } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { addDays } from '@kit/range-selector/date-scale';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { isNumber } from '@kit/whole-numbers.directive';
import { bySign } from '../frame/report-columns';

/**
 * The fields that the chart's preparation reads. `lines` is typed loosely and cast to this, so the
 * compiler does not check that a caller's rows have them. `quantityOut` is not among them, yet the
 * chart draws it: it comes along when the row is spread.
 */
type Line = Pick<ProductCardTransaction, 'type' | 'dateTime' | 'document' | 'quantityIn' | 'balance'>;

/** Tells what the product is, how much there is of it, and what came and left month by month. */
@Component({
  selector: 'app-product-summary',
  imports: [ChartComponent, LocalDigitsPipe, SelectBoxComponent, TranslatePipe],
  template: `
    @if (product) {
      <div class="summary">
        <div class="subject">
          <div class="who">
            <img alt="" [src]="picture" />
            <div>
              <h2>{{ product.name | localDigits }}</h2>
              <small>{{ product.code | localDigits }} - {{ product.category?.name | localDigits }}</small>
            </div>
          </div>
          @if (product.isMultiUnit) {
            <lg-select-box
              title="Quantity"
              valueExpr="key"
              displayExpr="text"
              [style.--lg-ink]="color"
              [items]="unitItems"
              [value]="inSubUnit"
              (valueChange)="inSubUnitChange.emit($event)"
            />
          } @else {
            <div class="figure" [style.color]="color">{{ unitItems[0].text }}</div>
          }
        </div>
        <dl class="details">
          @for (detail of details; track detail[0]) {
            <div>
              <dt>{{ detail[0] | translate }}</dt>
              <dd [class]="isNumber(detail[1]) ? 'number' : (detail[2] ?? 'lg-lines')">{{ detail[1] }}</dd>
            </div>
          }
        </dl>
        @if (product.shouldTrackQuantity && lines.length) {
          <lg-chart
            label="Transactions"
            argumentField="dateTime"
            interval="month"
            zoom="select"
            showLegend
            [data]="points"
            [series]="series"
            [tooltip]="hint"
          />
        }
      </div>
    }
  `,
  styleUrl: '../cards/card-summary.scss',
  styles: `
    .subject {
      flex-basis: 230px;
    }
    .details:last-child {
      flex-grow: 1;
    }
    .details {
      flex: 0 1 480px;
      columns: 190px;
      dt {
        flex: 0 1 110px;
      }
      dd {
        flex: 1;
      }
      // In two lines it would read as two.
      .number {
        flex: none;
      }
    }
    lg-chart {
      flex: 1 1 420px;
      height: 180px;
      border-inline-start: 1px solid var(--lg-line);
    }
    // On a phone the lines of the card come before their chart.
    :host-context(.app-mobile),
    :host-context(.app-mobile) .summary {
      display: contents;
    }
    :host-context(.app-mobile) .subject {
      flex: none;
      padding-block: 8px;
    }
    :host-context(.app-mobile) .details {
      flex: none;
      padding-bottom: 8px;
      border-bottom: 1px solid var(--lg-line-2);
    }
    :host-context(.app-mobile) .summary lg-chart {
      flex: none;
      order: 1;
      height: 260px;
    }
  `,
})
export class ProductSummaryComponent implements OnChanges {
  /**
   * Needed for the picture and for writing prices, and read even while `product` is null.
   */
  @Input({ required: true }) business!: Business;
  /**
   * While it is null the template draws nothing, but `ngOnChanges` still runs, with an empty
   * product in its place.
   */
  @Input({ required: true }) product: Product | null = null;
  /** The lines of the product, with quantities in the chosen unit. */
  @Input({ required: true }) lines: object[] = [];
  @Input() inSubUnit = false;
  /**
   * Carries the key of the chosen unit, true for the sub-unit. Emitting does not change
   * `inSubUnit` here.
   */
  @Output() readonly inSubUnitChange = new EventEmitter<boolean>();

  /**
   * The points of the chart. They leave out the stock after any layer of the opening but the last: it never was so low.
   */
  protected points: object[] = [];
  protected picture = '';
  /**
   * Null sets no inline colour, so the figure keeps the one it inherits.
   */
  protected color: string | null = null;
  /**
   * The main unit comes first and the sub-unit second. The order matters: the details pick an
   * entry by `Number(inSubUnit)`, and a product with one unit shows entry 0.
   */
  protected unitItems: { key: boolean; text: string }[] = [];
  /** What is known of the product; a quantity runs in the direction of the page, whatever its unit is called. */
  protected details: [label: Message, text: string, kind?: 'quantity'][] = [];
  /**
   * Both splines read `balance` and differ in the aggregate: if the stock of a month went 5, 12,
   * 8, they stand at 5 and at 12. The names are message keys, which `hint` translates for the
   * tooltip.
   */
  protected readonly series: ChartSeries[] = [
    { name: 'In', valueField: 'quantityIn', color: '#1ab394' },
    { name: 'Out', valueField: 'quantityOut', color: '#ed5565' },
    { name: 'Quantity-Minimum', valueField: 'balance', type: 'spline', aggregate: 'min', color: '#f8ac59' },
    { name: 'Quantity-Maximum', valueField: 'balance', type: 'spline', aggregate: 'max', color: '#5f86b3' },
  ];

  /**
   * A template reaches only what its class holds, so the imported function is made a member.
   */
  protected readonly isNumber = isNumber;
  protected readonly hint = ({ series, argumentText, valueText }: ChartPoint) => {
    const t = translator();
    const unit = this.inSubUnit ? this.product!.subUnit : this.product!.mainUnit;
    return [{ bold: t.translate(series.name) }, argumentText, `${valueText} ${t.convertDigits(unit)}`];
  };

  /**
   * Read once, when the component is created; without a current user, costs stay hidden.
   */
  private readonly allowCosts = !!inject(SessionService).getCurrentBusinessUser().value?.allowCosts;

  /**
   * Runs before the first drawing and after each change of an input. `unitItems` has to be filled
   * before the details, whose first row takes its text from there.
   */
  ngOnChanges(): void {
    const t = translator();
    // Takes a missing line too, because the last line has no next one to ask about.
    const opens = (line?: Line) => line?.type === ProductCardEntryType.Opening;
    // Builds copies, so the parent's rows stay as they are. The changed fields must follow
    // `...line`, or the line's own values would win. Openings with balances 10 and 25, then a sale
    // that leaves 20, give null, 25, 20. An opening without a document dated 31 March is drawn on
    // 1 April, so it falls in the month that the period begins with.
    this.points = (this.lines as Line[]).map((line, place, all) => ({
      ...line,
      // What was carried from before the period stands in no document. It did not come in, and its day is the one before.
      ...(opens(line) && !line.document && { quantityIn: 0, dateTime: addDays(line.dateTime, 1) }),
      balance: opens(line) && opens(all[place + 1]) ? null : line.balance,
    }));
    // The empty product saves null checks below; what is computed from it is not shown.
    const product = this.product ?? new Product();
    const { quantity, mainUnit } = product;
    const counted = (count: number, unit: string) => `${t.formatNumber(count)} ${t.convertDigits(unit)}`;
    // A count of zero means nothing was set, and gives an empty text. The text is built before the
    // call in either case.
    const given = (count: number, text: string) => (count ? text : '');
    // The flag decides, not the rate: a taxable product with a rate of 0 still gets its row.
    const percent = (taxable: boolean, rate: number) => (taxable ? t.translate('x-Percent', rate) : '');
    const tone = bySign(quantity);
    this.color = tone && `var(--lg-${tone})`;
    this.picture = productPicture(product, this.business);
    // The stock is held in the main unit, and the factor tells how many sub-units make one: 3
    // boxes of 12 pieces read as 3 and as 36.
    this.unitItems = [
      { key: false, text: counted(quantity, mainUnit) },
      { key: true, text: counted(quantity * product.conversionFactor, product.subUnit) },
    ];
    // Each label may occur once only, since the template tracks the rows by it. Barcodes are
    // parted by bare semicolons, so "111;222" becomes "111; 222", which gives the browser a place
    // to break the line. A user without the right to see costs gets a purchase cost of 0, which
    // `given` turns into an empty text.
    const details: typeof this.details = [
      ['Quantity', this.unitItems[Number(this.inSubUnit)].text, 'quantity'],
      [product.isService ? 'Service-Code' : 'Product-Code', t.convertDigits(product.productCode)],
      ['Barcode', t.convertDigits(product.barcode.replaceAll(';', '; '))],
      ['Sub-Unit', t.convertDigits(product.subUnit)],
      ['Reorder-Point', given(product.reorderPoint, counted(product.reorderPoint, mainUnit)), 'quantity'],
      ['Minimum-Order', given(product.minimumOrder, counted(product.minimumOrder, mainUnit)), 'quantity'],
      ['Lead-Time', given(product.leadTime, counted(product.leadTime, t.translate('Days', product.leadTime)))],
      ['Sales-Price', given(product.salesPrice, t.formatCurrency(product.salesPrice, this.business))],
      [
        'Purchase-Cost',
        given(this.allowCosts ? product.purchaseCost : 0, t.formatCurrency(product.purchaseCost, this.business)),
      ],
      ['Sales-Tax', percent(product.salesTaxable, product.salesTax)],
      ['Purchase-Tax', percent(product.purchaseTaxable, product.purchaseTax)],
      ['Note', t.convertDigits(product.description)],
      ['Tax-Id', t.convertDigits(product.taxId)],
      ['Tax-Unit', t.convertDigits(product.taxUnit)],
    ];
    // An empty text marks a fact that is not known or not to be shown, and its row falls out here.
    this.details = details.filter(([, text]) => text);
  }
}
