import { Component, EventEmitter, inject, Input, Output, type OnInit } from '@angular/core';
import { rateFormat } from '@common/localization/rate-text';
import { type CurrencyRate, findRate, isFixedPair, isRate } from '@common/money';
import { SettingService } from '@core/api/setting.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { CurrencyConversionTable } from '@core/models/currency-conversion-table';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifySuccess } from '@kit/layers/notify';
import { LocalNumberPipe } from '@kit/localization/pipes';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { NumericEditableGridCellComponent } from '../numeric-keypad/numeric-editable-grid-cell.component';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';
import { type CurrencyRow, documentRow, tableRows, toItems } from './currency-row';

/** The popup for the rates of the business, of a table that the page holds, or of one document. */
@Component({
  selector: 'app-currency-table-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    LocalDigitsPipe,
    LocalNumberPipe,
    NumericEditableGridCellComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    @if (data.length) {
      <app-adaptive-fragment-container [width]="400" height="auto" (close)="leave()">
        <ng-template #template>
          <app-app-header
            title="Currency-Conversion-Table"
            [applyTitle]="false"
            [showSave]="!readOnly"
            [loading]="loading"
            (saveClick)="group.validate().isValid && save()"
            (backClick)="leave()"
          />
          <main lgValidationGroup #group="lgValidationGroup">
            @if (missing) {
              <p class="missing" role="alert">{{ 'Exchange-Rate-Is-Missing' | translate: missing }}</p>
            }
            @for (row of data; track row) {
              <h2>
                <strong>{{ row.fromTitle }}</strong> {{ ('To' | translate).toLowerCase() }}
                <strong>{{ row.toTitle }}</strong>
              </h2>
              <lg-button
                icon="switch"
                hint="Switch-Currencies"
                [disabled]="!row.isUsable || row.isFixed"
                (click)="row.switch()"
              />
              <div dir="ltr">
                <span
                  >{{ 1 | localNumber }} <bdi>{{ row.from }}</bdi> =</span
                >
                <app-numeric-editable-grid-cell
                  [title]="row.toTitle | localDigits"
                  [format]="format"
                  [allowNegative]="false"
                  [readOnly]="readOnly || row.isFixed"
                  [rules]="isNeeded(row) ? rules : []"
                  [emptyValue]="none"
                  [value]="row.rate || none"
                  (valueChange)="row.rate = $event > 0 ? $event : 0"
                />
                <span>{{ row.to }}</span>
              </div>
              @if (!row.rate && isMixed(row)) {
                <p>{{ 'Rows-Have-Several-Rates' | translate }}</p>
              }
            }
          </main>
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    main {
      display: grid;
      grid-template-columns: 1fr auto;
      align-items: center;
      padding: var(--lg-pad);
    }
    p {
      grid-column: 1 / -1;
      margin: 0 0 var(--lg-gap);
      color: var(--lg-ink-2);
    }
    .missing {
      color: var(--lg-red);
    }
    h2 {
      margin: 0;
      font-size: inherit;
      font-weight: 400;
    }
    strong {
      color: var(--lg-green);
      font-weight: 600;
    }
    div > app-numeric-editable-grid-cell {
      display: block;
    }
    div {
      display: grid;
      grid-column: 1 / -1;
      grid-template-columns: auto 1fr auto;
      align-items: center;
      gap: var(--lg-gap);
      margin-bottom: var(--lg-gap);
    }
  `,
})
export class CurrencyTableFragmentComponent implements OnInit {
  private readonly settingService = inject(SettingService);
  private readonly sessionService = inject(SessionService);

  /** Whether the popup shows one document's rate instead of a table. */
  @Input() local = false;
  /** The document's currency; the next input is the worth of one unit in the business's currency. */
  @Input() currency = '';
  @Input() currencyRate = 1;
  /**
   * A record's own rates, which go before the business's. The page holds them: they are changed in place, and nothing is
   * sent. Rates of the business that were only shown stay out of them.
   */
  @Input() localTable: CurrencyConversionTable | null | undefined = null;
  /**
   * The currencies in which the record's lines came by several rates. None is shown for them, and one that is typed is
   * for all of these lines.
   */
  @Input() mixed: readonly string[] = [];
  /** The currency for whose rate the user is asked. */
  @Input() missing = '';
  @Input() readOnly = false;
  @Output() readonly closeClick = new EventEmitter<void>();
  @Output() readonly currencyChanged = new EventEmitter<number>();

  data: CurrencyRow[] = [];
  loading = false;
  protected readonly format = rateFormat;
  /** The value that shows as empty, for a rate that nobody has entered. */
  protected readonly none = -1;
  protected readonly rules: ValidationRule[] = [
    {
      type: 'custom',
      message: 'Validation-Required',
      ignoreEmptyValue: false,
      validationCallback: ({ value }) => isRate(value),
    },
  ];
  private business!: Business;
  /** The business's table as it was when the popup showed it, with the mark of its state. */
  private stored: CurrencyConversionTable | null = null;
  private readonly tracker = new UnsavedChangesTracker();

  ngOnInit(): void {
    this.sessionService.context().subscribe(({ businessUser: { business } }) => {
      this.business = business;
      this.stored = business.currencyConversionTable;
      if (!business.supportMultiCurrency) {
        this.close();
      } else if (this.local) {
        this.data = [documentRow(business, this.currency, this.currencyRate)];
      } else {
        const rows = tableRows(business, this.localTable?.items, this.ofBusiness);
        // The popup begins the typing in its first box, so that is for the rate which is asked for.
        this.data = [...rows.filter((row) => this.isAsked(row)), ...rows.filter((row) => !this.isAsked(row))];
      }
      this.tracker.resetSnapshot(this.data);
    });
  }

  save(): void {
    if (this.loading) return;
    if (this.local) {
      const [row] = this.data;
      this.currencyChanged.emit(row.from === this.currency ? row.rate : 1 / row.rate);
      this.close();
    } else if (this.localTable) {
      const { items } = this.localTable;
      const shown = this.ofBusiness.filter(({ from, to }) => findRate(from, to, items) === null);
      items.splice(0, Infinity, ...toItems(this.data, shown));
      this.currencyChanged.emit(this.currencyRate);
      this.close();
    } else {
      this.saveTable(new CurrencyConversionTable({ ...this.stored, items: toItems(this.data) }));
    }
  }

  /** The business's rates, as far as they can stand in for a record's own. */
  private get ofBusiness(): readonly CurrencyRate[] {
    const items = this.business.currencyConversionTable?.items ?? [];
    return items.filter((rate) => !this.isMixed(rate));
  }

  protected isMixed({ from, to }: Pick<CurrencyRate, 'from' | 'to'>): boolean {
    return this.mixed.some((one) => isFixedPair(one, from) || isFixedPair(one, to));
  }

  protected isNeeded(row: CurrencyRow): boolean {
    return this.local || this.isAsked(row);
  }

  private isAsked(row: CurrencyRow): boolean {
    return !row.isFixed && [row.from, row.to].some((one) => isFixedPair(one, this.missing));
  }

  protected leave(): void {
    this.tracker.requestLeave(() => this.close());
  }

  close(): void {
    this.closeClick.emit();
  }

  private saveTable(table: CurrencyConversionTable): void {
    const request = this.settingService.setCurrencyTable(this.business, table);
    const setLoading = (on: boolean) => (this.loading = on);
    runRequest(this.tracker.follow(request), setLoading, () => {
      this.business.currencyConversionTable = this.stored = table;
      this.tracker.resetSnapshot(this.data);
      notifySuccess('Exchange-Rates-Saved', 2000);
      this.currencyChanged.emit(this.currencyRate);
    });
  }
}
