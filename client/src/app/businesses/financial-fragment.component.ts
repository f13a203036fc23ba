import { Component, inject, Input, type OnInit, ViewChild } from '@angular/core';
import type { CalendarName } from '@common/localization/translator';
import { LocalizationManager } from '@core/localization/localization-manager';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TagBoxComponent } from '@kit/select/tag-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { accountingMethods, currencyText, inventoryMethods, yearName } from './basis-choices';

/**
 * The fields for how a new business keeps its books, and for its first year. They edit the host's objects and save
 * nothing.
 */
@Component({
  selector: 'app-financial-fragment',
  imports: [
    DateBoxComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    SelectBoxComponent,
    SelectDatePickerTypeDirective,
    SwitchComponent,
    TagBoxComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './financial-fragment.component.html',
  styleUrl: './business-forms.scss',
})
export class FinancialFragmentComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  /** The first year, whose dates may still be missing. */
  @Input({ required: true }) financialYear!: FinancialYear;
  /** Whether the accounting method stays as it is. */
  @Input() inventoryMethodReadonly = false;

  protected readonly accountingMethods = accountingMethods;
  protected readonly inventoryMethods = inventoryMethods;
  protected readonly calendars = LocalizationManager.calendars;
  protected readonly currencies = LocalizationManager.currencies;
  protected readonly taxRules: ValidationRule[] = [{ type: 'range', min: 0, max: 100 }];
  /** The other currencies, chosen anew at each visit; the business keeps what it has until then. */
  protected otherCurrencies: string[] = [];
  /** Date boxes are built for one calendar, so a new one builds them again. */
  protected readonly localization = LocalizationManager.instance;

  private readonly uiHelperService = inject(UiHelperService);
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;

  ngOnInit(): void {
    this.uiHelperService.setCalendar(this.business.calendar);
    this.uiHelperService.setCurrency(this.business.currency);
  }

  validate(): boolean {
    return this.group.validate().isValid;
  }

  reset(): void {
    this.group.reset();
  }

  protected readonly currencyText = currencyText;

  protected currencyChanged(currency: string | null): void {
    if (!currency) return;
    this.business.calcCurrencyPrecision();
    this.uiHelperService.setCurrency(currency);
  }

  protected otherCurrenciesChanged(currencies: string[]): void {
    this.business.setOtherCurrencies(currencies);
    this.business.calcCurrencyPrecision();
  }

  protected calendarChanged(calendar: CalendarName | null): void {
    if (!calendar) return;
    this.uiHelperService.setCalendar(calendar);
    // The name that a year is given has its last day in it.
    this.endDateChanged(this.financialYear.endDate);
  }

  protected endDateChanged(endDate: Date | null): void {
    if (endDate) this.financialYear.name = yearName(endDate, this.financialYear.name);
  }
}
