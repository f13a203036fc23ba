/*
 * Draws the taxpayer form from a list of field descriptions, with the year apart as a number box.
 * text(), code(), choice() and place() make the descriptions; the template turns those with
 * `items` into select boxes and the others into text boxes. Values are read from and written
 * straight into the `taxDetail` object of the parent. OK passes through the validation group
 * before the parent hears of it, and the parent decides what follows and when the form goes.
 */
import { Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import type { TaxPlace } from '@common/calls/tax-office';
import type { LoadOptions, Page } from '@common/filter';
import { madeText } from '@common/localization/message';
import { taxpayerForm } from '@common/reports/taxpayer-form';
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
  /**
   * Serves both as the key of the form's definition in `taxpayerForm` and as the property of
   * `taxDetail` that is read and written, so a name has to exist in both.
   */
  name: keyof typeof taxpayerForm;
  label: Message;
  required: boolean;
  rules: ValidationRule[];
  maxLength?: number;
  /** Whether the field takes digits and Latin letters. */
  ltr?: boolean;
  /**
   * An array holds a short, fixed list; a data source fetches its entries from the server as they
   * are needed.
   */
  items?: { id: number | string; name: string }[] | DataSource<TaxPlace>;
  searched?: boolean;
}

const labelOf = (name: Field['name']) => madeText(taxpayerForm[name].title);

/** A field for a text; one with a least length is required. */
function text(name: Field['name'], max: number, min = 0): Field {
  // A least length of 1 is left to `required`, and the length rule comes in from 2 on. So (100, 5)
  // gives a required text of 5 to 100 characters, (100, 1) one that is merely required, and (20)
  // an optional one with no rule but its greatest length.
  const rules: ValidationRule[] = min > 1 ? [{ type: 'stringLength', min, max }] : [];
  return { name, label: labelOf(name), maxLength: max, required: min > 0, rules };
}
/**
 * Takes the same arguments as text(), so the greatest length comes before the least.
 */
const code = (...field: Parameters<typeof text>): Field => ({ ...text(...field), ltr: true });

/**
 * The id is what set() stores in `taxDetail`, so `idOf` settles whether a number or a text is kept
 * there.
 */
function choice(
  name: 'season' | 'taxPayerTypeField' | 'sabteNam' | 'tabeiat',
  idOf: (value: number) => number | string,
): Field {
  const { names, first } = taxpayerForm[name];
  // The ids run on from `first` in the order of the names. With a `first` of 1 and String, three
  // names get '1', '2' and '3'; moving a name would change what its id means.
  const items = names.map((name, place) => ({ id: idOf(first + place), name }));
  return { name, label: labelOf(name), required: true, rules: [], items };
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
            [label]="yearLabel | localDigits"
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
  /**
   * This is the parent's own object, so closing the form doesn't undo what was typed.
   */
  @Input({ required: true }) taxDetail!: TaxpayerInfo;
  @Input() loading = false;
  /** Tells that OK was pressed and every field is right. The form stays open. */
  @Output() readonly okClick = new EventEmitter<void>();
  /**
   * Comes from the header's back button as well as from the container. The parent has to take the
   * form away itself.
   */
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * Lies inside the template that the container draws. The header with its OK button is in the
   * same template, so the group is there by the time ok() runs.
   */
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  private readonly settings = inject(SettingService);
  protected readonly yearLabel = labelOf('year');
  /**
   * The year is one of the Persian calendar: 1403 passes, while 2024 is out of range.
   */
  protected readonly yearRules: ValidationRule[] = [{ type: 'range', min: 1390, max: 1490 }];
  /**
   * Stands in the order in which the form shows the fields. The list is made before Angular sets
   * the inputs, so the functions given to place() must read `business` only when they are called.
   */
  protected readonly fields: Field[] = [
    choice('season', Number),
    text('companyNameField', 100, 5),
    code('oldEconomicNoField', 12),
    code('newEconomicNoField', 20),
    code('nationalCodeField', 11, 10),
    choice('taxPayerTypeField', String),
    code('postalCodeField', 10, 10),
    code('telCodeField', 4, 3),
    code('telNoField', 20, 3),
    code('faxNoField', 20),
    code('registrationNoField', 13),
    text('address', 70),
    this.place(
      'shahrCode',
      (options) => this.settings.getTaxCities(this.business, options),
      (id) => this.settings.getTaxCity(this.business, id),
    ),
    this.place(
      'edareKolCode',
      (options) => this.settings.getTaxOffices(this.business, options),
      (id) => this.settings.getTaxOffice(this.business, id),
    ),
    code('userName', 25),
    choice('sabteNam', Number),
    text('moadyName', 100, 1),
    code('mobileNo', 11),
    choice('tabeiat', Number),
  ];

  protected ok(): void {
    // Nothing is emitted while a field is wrong, so the parent can send the data without checking
    // it again.
    if (this.group.validate().isValid) this.okClick.emit();
  }

  /** The chosen entry. A 0 that names none, as that of a season not yet chosen, counts as nothing chosen. */
  protected chosen({ name, items }: Field): unknown {
    const value = this.taxDetail[name];
    // A 0 is kept only if the first entry of a fixed list has the id 0. With a first id of 1 it
    // becomes null, and the box shows as empty and fails as required. For a list from the server a
    // 0 gives null as well.
    return value || (Array.isArray(items) && items[0].id === value ? value : null);
  }

  protected set({ name }: Field, value: unknown): void {
    // The value comes as unknown from either kind of box, and Object.assign takes it for whichever
    // property the name gives.
    Object.assign(this.taxDetail, { [name]: value });
  }

  private place(
    name: Field['name'],
    loadFunction: (options: LoadOptions) => Promise<Page<TaxPlace>>,
    byKeyFunction: (id: number) => Promise<TaxPlace>,
  ): Field {
    // The list is fetched 50 entries at a time, so the entry for a code already stored may not be
    // among those loaded; `byKeyFunction` fetches that one by its id.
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
      label: labelOf(name),
      required: true,
      rules: [],
      searched: true,
      items: SelectDataSourceBuilder.createCustomDataSource(source),
    };
  }
}
