/*
 * Wraps Material's calendar with its own header and a button for today, and reports a choice
 * through one output, whichever way it was made. The adapter and formats are provided on this
 * component, so that the calendar and the header inside it count alike. Its two date helpers also
 * serve other editors, which must agree with it on the bounds.
 */
import { AfterViewInit, Component, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import { MatCalendar } from '@angular/material/datepicker';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CalendarHeaderComponent } from './calendar-header.component';
import { LocalDateAdapter, localDateFormats } from './local-date-adapter';

/** A month's page in the current calendar, with the way to today. */
@Component({
  selector: 'lg-calendar',
  imports: [ButtonComponent, MatCalendar],
  template: `
    <mat-calendar
      [headerComponent]="header"
      [selected]="value"
      [startAt]="value ?? today"
      [minDate]="min"
      [maxDate]="max"
      (selectedChange)="$event && picked.emit($event)"
    />
    <lg-button text="Today" tone="default" [disabled]="!reachesToday" (click)="picked.emit(today)" />
  `,
  providers: [
    { provide: DateAdapter, useClass: LocalDateAdapter },
    { provide: MAT_DATE_FORMATS, useValue: localDateFormats },
  ],
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
    }
    mat-calendar {
      width: 252px;
    }
  `,
})
export class CalendarComponent implements AfterViewInit {
  @Input() value: Date | null = null;
  @Input() min: Date | null = null;
  @Input() max: Date | null = null;
  @Output() readonly picked = new EventEmitter<Date>();

  @ViewChild(MatCalendar) private readonly calendar!: MatCalendar<Date>;
  protected readonly header = CalendarHeaderComponent;
  protected readonly today = startOfDay(new Date());

  /**
   * The calendar exists only from here on. Focus moves into its active day at once, so that arrow
   * keys work without a click.
   */
  ngAfterViewInit() {
    this.calendar.focusActiveCell();
  }

  protected get reachesToday() {
    return isWithin(this.today, this.min, this.max);
  }
}

/** Whether a day can be chosen between the first and the last one; null stands for no bound. */
export const isWithin = (day: Date, min: Date | null, max: Date | null) =>
  (!min || day >= startOfDay(min)) && (!max || day <= max);

/**
 * Drops the hours in local time. A lower bound of 3 November 14:00 would otherwise shut out 3
 * November itself, which is compared as midnight.
 */
export function startOfDay(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate());
}
