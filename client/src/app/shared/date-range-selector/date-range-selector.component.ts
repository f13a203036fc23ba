import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';
import { LocalizationManager } from '@core/localization/localization-manager';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { type DateRange, RangeSelectorComponent } from '@kit/range-selector/range-selector.component';
import type { HeaderFilterNode } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '../popup/adaptive-fragment-container.component';

/** The period of a report: a button that shows it, and a popup to choose another by handles, or by year, quarter or month. */
@Component({
  selector: 'app-date-range-selector',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    NgTemplateOutlet,
    RangeSelectorComponent,
    ValidationGroupDirective,
  ],
  templateUrl: './date-range-selector.component.html',
  styleUrl: './date-range-selector.component.scss',
})
export class DateRangeSelectorComponent implements OnInit {
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The first and the last day of the period; by default those of the year. */
  @Input() start: Date | null = null;
  @Input() end: Date | null = null;
  @Input({ transform: booleanAttribute }) disable = false;
  @Output() readonly startChange = new EventEmitter<Date>();
  @Output() readonly endChange = new EventEmitter<Date>();
  /** Comes after the changes of both days, for pages that read their report anew. */
  @Output() readonly rangeChange = new EventEmitter<void>();

  @ViewChild(ValidationGroupDirective) private readonly group?: ValidationGroupDirective;
  /** The bounds of the choice: the year, and the period with which the page began where that is longer. */
  protected bounds!: DateRange;
  /** The period that is being chosen in the popup. */
  protected chosen!: DateRange;
  protected data: HeaderFilterNode[] = [];
  protected showPopup = false;
  protected readonly localization = LocalizationManager.instance;

  constructor() {
    inject(UiHelperService)
      .calendarChanged.pipe(takeUntilDestroyed())
      .subscribe(() => (this.data = this.createTiles()));
  }

  ngOnInit(): void {
    const { startDate, endDate } = this.financialYear;
    this.start ??= startDate;
    this.end ??= endDate;
    this.chosen = { start: this.start, end: this.end };
    this.bounds = {
      start: this.start < startDate ? this.start : startDate,
      end: this.end > endDate ? this.end : endDate,
    };
    this.data = this.createTiles();
  }

  protected show(): void {
    this.chosen = { start: this.start!, end: this.end! };
    this.showPopup = true;
  }

  protected select(tile: HeaderFilterNode): void {
    const { s, e } = tile.value as { s: Date; e: Date };
    const { start, end } = this.bounds;
    this.chosen = { start: s < start ? start : s, end: e > end ? end : e };
  }

  protected isChosen(tile: HeaderFilterNode): boolean {
    const { s, e } = tile.value as { s: Date; e: Date };
    const { start, end } = this.bounds;
    const [from, to] = [Math.max(+s, +start), Math.min(+e, +end)];
    return from === +this.chosen.start && to === +this.chosen.end;
  }

  /** Confirms a typed day by Enter. */
  protected entered({ target }: Event): void {
    // This waits for the next turn: by then the box has told which day was typed.
    setTimeout(() => (target as Element).matches('input') && this.okClicked());
  }

  protected okClicked(): void {
    if (!this.group!.validate().isValid) return;
    this.showPopup = false;
    this.start = this.chosen.start;
    this.end = this.chosen.end;
    this.startChange.emit(this.start);
    this.endChange.emit(this.end);
    this.rangeChange.emit();
  }

  private createTiles(): HeaderFilterNode[] {
    const { start: startDate, end: endDate } = this.bounds;
    const { calendar } = LocalizationManager.instance;
    const { dataSource } = Utils.createDateHeaderFilter3(
      new Business({ calendar }),
      new FinancialYear({ startDate, endDate }),
    );
    return dataSource as HeaderFilterNode[];
  }
}
