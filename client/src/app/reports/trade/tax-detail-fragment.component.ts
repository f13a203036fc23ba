import { Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import type { TaxPlace } from '@common/calls/tax-office';
import type { LoadOptions, Page } from '@common/filter';
import { madeText } from '@common/localization/message';
import { SettingService } from '@core/api/setting.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { TaxpayerInfo } from '@core/models/settings';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { DataSource, ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/** A field of the form: a text, or with `items` a choice. The tax office's form is Persian in either language. */
interface Field {
  name: keyof TaxpayerInfo;
  label: Message;
  required: boolean;
  rules: ValidationRule[];
  maxLength?: number;
  /** Whether the field takes digits and Latin letters. */
  ltr?: boolean;
  items?: { id: number | string; name: string }[] | DataSource<TaxPlace>;
  searched?: boolean;
}

/** A field for a text; one with a least length is required. */
function text(name: Field['name'], label: string, max: number, min = 0): Field {
  const rules: ValidationRule[] = min > 1 ? [{ type: 'stringLength', min, max }] : [];
  return { name, label: madeText(label), maxLength: max, required: min > 0, rules };
}
const code = (...field: Parameters<typeof text>): Field => ({ ...text(...field), ltr: true });

function choice(name: Field['name'], label: string, names: string[], idAt: (place: number) => number | string): Field {
  const items = names.map((name, place) => ({ id: idAt(place), name }));
  return { name, label: madeText(label), required: true, rules: [], items };
}

/** The taxpayer's data and the season for the tax office's file. It changes `taxDetail` in place and saves nothing. */
@Component({
  selector: 'app-tax-detail-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    LocalDigitsPipe,
    NumberBoxComponent,
    SelectBoxComponent,
    TextBoxComponent,
    ValidationGroupDirective,
  ],
  template: `
    <app-adaptive-fragment-container [width]="600" height="90%" (close)="closeClick.emit()">
      <ng-template #template>
        <app-app-header
          title="Business-Information"
          showOK
          [loading]="loading"
          (okClick)="ok()"
          (backClick)="closeClick.emit()"
        />
        <div class="fields" lgValidationGroup>
          <lg-number-box
            [label]="'سال' | localDigits"
            format="0#"
            ltr
            required
            [emptyValue]="0"
            [rules]="yearRules"
            [(value)]="taxDetail.year"
          />
          @for (field of fields; track field.name) {
            @if (field.items) {
              <lg-select-box
                required
                valueExpr="id"
                displayExpr="name"
                searchExpr="name"
                [label]="field.label"
                [items]="field.items"
                [searchEnabled]="!!field.searched"
                [value]="chosen(field)"
                (valueChange)="set(field, $event)"
              />
            } @else {
              <lg-text-box
                [label]="field.label"
                [required]="field.required"
                [rules]="field.rules"
                [maxLength]="field.maxLength!"
                [ltr]="!!field.ltr"
                [value]="$any(taxDetail[field.name])"
                (valueChange)="set(field, $event)"
              />
            }
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(240px, 1fr));
      align-content: start;
      gap: 6px 12px;
      min-height: 0;
      padding: 8px var(--lg-pad) var(--lg-pad);
      overflow-y: auto;
    }
  `,
})
export class TaxDetailFragmentComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) taxDetail!: TaxpayerInfo;
  @Input() loading = false;
  /** Tells that OK was pressed and every field is right. The form stays open. */
  @Output() readonly okClick = new EventEmitter<void>();
  @Output() readonly closeClick = new EventEmitter<void>();

  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  private readonly settings = inject(SettingService);
  protected readonly yearRules: ValidationRule[] = [{ type: 'range', min: 1390, max: 1490 }];
  protected readonly fields: Field[] = [
    choice('season', 'فصل', ['بهار', 'تابستان', 'پاییز', 'زمستان'], (place) => place + 1),
    text('companyNameField', 'نام مودی', 100, 5),
    code('oldEconomicNoField', 'کد اقتصادی قدیم', 12),
    code('newEconomicNoField', 'کد اقتصادی جدید', 20),
    code('nationalCodeField', 'کد ملی/شناسه', 11, 10),
    choice('taxPayerTypeField', 'نوع مودی', ['حقیقی', 'حقوقی'], (place) => String(place + 1)),
    code('postalCodeField', 'کد پستی', 10, 10),
    code('telCodeField', 'پیش شماره تلفن', 4, 3),
    code('telNoField', 'تلفن', 20, 3),
    code('faxNoField', 'دورنگار', 20),
    code('registrationNoField', 'شمارهٔ ثبت', 13),
    text('address', 'نشانی', 70),
    this.place(
      'shahrCode',
      'کد شهر',
      (options) => this.settings.getTaxCities(this.business, options),
      (id) => this.settings.getTaxCity(this.business, id),
    ),
    this.place(
      'edareKolCode',
      'کد اداره کل امور مالیاتی',
      (options) => this.settings.getTaxOffices(this.business, options),
      (id) => this.settings.getTaxOffice(this.business, id),
    ),
    code('userName', 'نام کاربری', 25),
    choice(
      'sabteNam',
      'وضعیت ثبت نام کد اقتصادی',
      ['نام کاربری دارم', 'کد رهگیری دارم', 'پیش ثبت نام کد اقتصادی نکرده ام'],
      Number,
    ),
    text('moadyName', 'نام و نام خانوادگی مودی اصلی/ مدیرعامل', 100, 1),
    code('mobileNo', 'موبایل', 11),
    choice(
      'tabeiat',
      'تابعیت',
      ['شرکت ایرانی / مودی اصلی حقیقی ایرانی', 'شرکت خارجی / /مودی اصلی حقیقی خارجی'],
      Number,
    ),
  ];

  protected ok(): void {
    if (this.group.validate().isValid) this.okClick.emit();
  }

  /** The chosen entry. A 0 that names none, as that of a season not yet chosen, counts as nothing chosen. */
  protected chosen({ name, items }: Field): unknown {
    const value = this.taxDetail[name];
    return value || (Array.isArray(items) && items[0].id === value ? value : null);
  }

  protected set({ name }: Field, value: unknown): void {
    Object.assign(this.taxDetail, { [name]: value });
  }

  private place(
    name: Field['name'],
    label: string,
    loadFunction: (options: LoadOptions) => Promise<Page<TaxPlace>>,
    byKeyFunction: (id: number) => Promise<TaxPlace>,
  ): Field {
    const source = {
      keyColumn: 'id',
      searchColumns: ['name'],
      enablePaging: true,
      pageSize: 50,
      loadFunction,
      byKeyFunction,
    };
    return {
      name,
      label: madeText(label),
      required: true,
      rules: [],
      searched: true,
      items: SelectDataSourceBuilder.createCustomDataSource(source),
    };
  }
}
