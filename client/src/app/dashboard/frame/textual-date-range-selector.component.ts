import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DateHelper } from '@core/date-helper';
import type { FinancialYear } from '@core/models/financial-year';
import { Today } from '@core/today';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { namedPeriod, type Period, type PeriodName, periodNames } from './periods';

/** A select for a period by its name. It tells the one that was picked last on this device as soon as it is shown. */
@Component({
  selector: 'app-textual-date-range-selector',
  imports: [MenuButtonComponent],
  template: `<lg-menu-button arrow [text]="selected" [items]="items" />`,
})
export class TextualDateRangeSelectorComponent implements OnInit {
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The name under which the device remembers the choice; without it nothing is remembered. */
  @Input() saveKey = '';
  @Output() readonly dateRangeChange = new EventEmitter<Period>();

  protected selected: PeriodName = periodNames[0];
  protected items: MenuItem[] = [];

  constructor() {
    // A dashboard may stay open for days.
    inject(Today)
      .turned.pipe(takeUntilDestroyed())
      .subscribe(() => this.pick(this.selected));
  }

  private get storageKey(): string {
    return `textual-date-range-${this.saveKey}`;
  }

  ngOnInit(): void {
    this.pick(periodNames[Number(localStorage.getItem(this.storageKey)) - 1] ?? periodNames[0]);
  }

  private pick(name: PeriodName): void {
    this.selected = name;
    this.items = periodNames.map((text) => ({ text, checked: text === name, action: () => this.pick(text) }));
    if (this.saveKey) localStorage.setItem(this.storageKey, String(periodNames.indexOf(name) + 1));
    const { startDate: start, endDate: end } = this.financialYear;
    this.dateRangeChange.emit(namedPeriod(name, { start, end }, DateHelper.today()));
  }
}
