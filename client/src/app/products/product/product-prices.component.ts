/*
 * Edits the prices of one product as rows of title, currency and price. The rows are built once
 * from the given prices and the business's lists, then added to, reordered or deleted without
 * touching the input. Confirming emits the filled rows and closes; leaving goes through the
 * tracker of unsaved changes first and emits no prices. Whether the rows can be edited is kept in
 * the validation group alone, which the component's own input writes to and reads from.
 */
import {
  afterNextRender,
  Component,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  type QueryList,
  ViewChildren,
} from '@angular/core';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import type { NumberFormat } from '@common/localization/translator';
import { priceIn, type PriceListName } from '@common/price-list';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { ProductPrice } from '@core/models/product';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { type Reorder, SortableListComponent } from '@kit/layers/sortable-list.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { currencyFormat } from './product-columns';

/**
 * Blank rows fill the editor up to this number; they drop out again on confirming.
 */
const leastRows = 3;
/**
 * A title or a price alone is enough, so a titled row with price 0 is kept. The currency doesn't
 * count, because a blank row has one from the start.
 */
const isFilled = ({ title, price }: ProductPrice) => !!(title || price);

/** A product's price lists, changed on a copy until the user confirms it. */
@Component({
  selector: 'app-product-prices',
  hostDirectives: [ValidationGroupDirective],
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CurrencySelectComponent,
    NumberBoxComponent,
    SortableListComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container [width]="650" height="auto" (close)="leave()">
      <ng-template #template>
        <app-app-header
          title="Price-List"
          [applyTitle]="false"
          [showAdd]="!readOnly"
          [showOK]="!readOnly"
          (addClick)="add(); enterLast()"
          (okClick)="confirm()"
          (backClick)="leave()"
        />
        <lg-sortable-list [items]="rows" [readOnly]="readOnly" (reorder)="move($event)">
          <ng-template let-row let-index="index">
            <div class="row">
              <!-- The names over the first row hold for all. -->
              @let names = index === 0;
              <lg-text-box title="Title" [label]="names ? 'Title' : ''" [maxLength]="100" [(value)]="row.title" />
              <!-- The price comes after the currency, which tells its decimals. -->
              <app-currency-select
                codeOnly
                [label]="names ? 'Currency' : ''"
                [codes]="business.currenciesFor(row.currency)"
                [(value)]="row.currency"
              />
              <lg-number-box
                title="Sales-Price"
                [label]="names ? 'Sales-Price' : ''"
                [format]="formats[row.currency]"
                [min]="0"
                [emptyValue]="0"
                [(value)]="row.price"
              />
              @if (!readOnly) {
                <lg-button icon="trash" hint="Delete" tone="danger" (click)="rows.splice(index, 1)" />
              }
            </div>
          </ng-template>
        </lg-sortable-list>
        @if (hasUnlisted && !readOnly) {
          <p role="status">{{ 'Price-Lists-In-Settings' | translate }}</p>
        }
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    lg-sortable-list {
      display: block;
      padding: var(--lg-gap) var(--lg-pad) var(--lg-pad);
      overflow: auto;
    }
    .row {
      display: grid;
      flex: 1;
      grid-template-columns: minmax(0, 1fr) 100px minmax(0, 1fr) auto;
      gap: var(--lg-gap);
      align-items: end;
      padding-block: 4px;
    }
    p {
      margin: 0;
      padding: 0 var(--lg-pad) var(--lg-pad);
      color: var(--lg-ink-2);
    }
    @media (width < 600px) {
      .row {
        grid-template-columns: 100px minmax(0, 1fr) auto;
      }
      lg-text-box {
        grid-column: 1 / -1;
      }
    }
  `,
})
export class ProductPricesComponent implements OnInit {
  @ViewChildren(TextBoxComponent) private readonly titles!: QueryList<TextBoxComponent>;
  @Input({ required: true }) business!: Business;
  /** The business's price lists. Those in which the product has no price yet are offered below the others. */
  @Input() lists: PriceListName[] = [];
  @Input() prices: ProductPrice[] = [];
  /**
   * The group is injected while the component is constructed, so it exists before Angular sets
   * this input.
   */
  @Input() set readOnly(readOnly: boolean) {
    this.group.readOnly = readOnly;
  }
  get readOnly(): boolean {
    return this.group.readOnly;
  }
  @Output() readonly confirmed = new EventEmitter<ProductPrice[]>();
  @Output() readonly close = new EventEmitter<void>();

  protected rows: ProductPrice[] = [];
  /**
   * Holds one format object per currency, so the number box gets the same reference on each change
   * detection instead of a new object.
   */
  protected readonly formats: Record<string, NumberFormat> = {};

  private readonly group = inject(ValidationGroupDirective);
  private readonly injector = inject(Injector);
  private readonly tracker = new UnsavedChangesTracker();

  /**
   * The inputs are read here once; later changes to them don't rebuild the rows.
   */
  ngOnInit(): void {
    const filled = this.prices.filter(isFilled);
    // Compared with the filled prices only, so an empty entry doesn't keep a list from being
    // offered.
    const missing = this.lists.filter((list) => !priceIn(filled, list));
    this.rows = [...filled, ...missing].map((price) => new ProductPrice(price));
    // With one filled price and one missing list there are two rows, so an editable form gets one
    // blank row more. A read-only one gets a blank row only if it would otherwise have none.
    while (this.rows.length < (this.readOnly ? 1 : leastRows)) this.add();
    // Taken after the padding, so that the offered lists and blank rows don't count as changes of
    // the user.
    this.tracker.resetSnapshot(this.rows);
    const used = [this.business.currency, ...this.business.getOtherCurrencies()];
    // Currencies of existing rows are added because a stored price may be in one that the business
    // no longer lists.
    for (const currency of [...used, ...this.rows.map((row) => row.currency)]) {
      this.formats[currency] = currencyFormat(currency);
    }
  }

  /** Whether a price stands below no title, or one that is no list of the business, and so is offered nowhere. */
  protected get hasUnlisted(): boolean {
    return this.rows.some((row) => (row.title || row.price) && !priceIn(this.lists, row));
  }

  /**
   * Changes the titles in the working rows before they are emitted; a row that matches no list
   * keeps what was typed.
   */
  protected confirm(): void {
    // A list that is renamed later finds its prices by the title as the list has it.
    for (const row of this.rows) row.title = this.lists.find((list) => priceIn([row], list))?.title ?? row.title;
    this.confirmed.emit(this.rows.filter(isFilled));
    // Closes directly instead of through `leave`, as the changes have just been handed over.
    this.close.emit();
  }

  protected leave(): void {
    this.tracker.requestLeave(() => this.close.emit());
  }

  protected add(): void {
    this.rows.push(new ProductPrice({ currency: this.business.currency }));
  }

  /**
   * The text box of a row just added exists only after the next render. The injector is passed
   * because a click handler runs outside an injection context.
   */
  protected enterLast(): void {
    afterNextRender(() => this.titles.last.focus(), { injector: this.injector });
  }

  /**
   * The inner splice runs first, so `to` is the place in the list without the moved row: from 0 to
   * 2 turns A, B, C into B, C and then into B, C, A.
   */
  protected move({ from, to }: Reorder): void {
    this.rows.splice(to, 0, ...this.rows.splice(from, 1));
  }
}
