import { Component, EventEmitter, Input, type OnChanges, Output } from '@angular/core';
import { MatSlider, MatSliderRangeThumb } from '@angular/material/slider';
import { getMonthLocal, getFullYearLocal, getMonthNames, LocalDate } from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { LocalDatePipe, TranslatePipe } from '@kit/localization/pipes';

const day = 86_400_000;
/** So many names find their place under the scale. */
const maxNames = 12;

export interface DateRange {
  start: Date;
  end: Date;
}

/** A part of a span of time, between two handles on a scale of its months. */
@Component({
  selector: 'lg-range-selector',
  imports: [LocalDatePipe, MatSlider, MatSliderRangeThumb, TranslatePipe],
  template: `
    <div class="ends">
      <span>{{ dateAt(first) | localDate: 'mediumDate' }}</span>
      <span>{{ dateAt(last) | localDate: 'mediumDate' }}</span>
    </div>
    <mat-slider [min]="0" [max]="days" [displayWith]="nameDay">
      <input
        matSliderStartThumb
        [value]="first"
        [attr.aria-label]="'Start-Date' | translate"
        (valueChange)="move($event, last)"
      />
      <input
        matSliderEndThumb
        [value]="last"
        [attr.aria-label]="'End-Date' | translate"
        (valueChange)="move(first, $event)"
      />
    </mat-slider>
    <div class="scale" aria-hidden="true">
      @for (month of months; track month.place) {
        <span [style.inset-inline-start.%]="month.place">{{ month.name }}</span>
      }
    </div>
  `,
  styleUrl: './range-selector.component.scss',
})
export class RangeSelectorComponent implements OnChanges {
  /** The whole scale. */
  @Input({ required: true }) min!: Date;
  @Input({ required: true }) max!: Date;
  @Input({ required: true }) value!: DateRange;
  @Output() readonly valueChange = new EventEmitter<DateRange>();

  protected days = 0;
  protected first = 0;
  protected last = 0;
  protected months: { place: number; name: string }[] = [];

  ngOnChanges(): void {
    this.days = this.dayOf(this.max);
    this.first = this.dayOf(this.value.start);
    this.last = this.dayOf(this.value.end);
    this.months = this.scale();
  }

  protected readonly nameDay = (place: number) => translator().formatDate(this.dateAt(place), 'mediumDate');

  protected dateAt(place: number): Date {
    return new Date(this.min.getFullYear(), this.min.getMonth(), this.min.getDate() + place);
  }

  protected move(first: number, last: number): void {
    if (first === this.first && last === this.last) return;
    [this.first, this.last] = [first, last];
    this.valueChange.emit({ start: this.dateAt(first), end: this.dateAt(last) });
  }

  /** Days from the scale's beginning; rounded, for a day in which the clock is changed is no whole one. */
  private dayOf(date: Date): number {
    return Math.round((date.getTime() - this.min.getTime()) / day);
  }

  private scale() {
    const names = getMonthNames('abbreviated');
    const [year, month] = [getFullYearLocal(this.min), getMonthLocal(this.min)];
    const count = (getFullYearLocal(this.max) - year) * 12 + getMonthLocal(this.max) - month + 1;
    const step = Math.ceil(count / maxNames);
    return Array.from({ length: Math.ceil(count / step) }, (_, n) => ({
      place: (Math.max(this.dayOf(LocalDate(year, month + n * step, 1)), 0) / this.days) * 100,
      name: names[(month + n * step) % 12],
    }));
  }
}
