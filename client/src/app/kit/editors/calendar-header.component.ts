/*
 * Steers the Material calendar in which it is placed, holding no date or view of its own. It
 * injects that MatCalendar and writes straight to its view and active date, so the page and the
 * label cannot disagree. The date adapter does the counting, which makes the turns follow its
 * calendar.
 */
import { Component, inject } from '@angular/core';
import { DateAdapter } from '@angular/material/core';
import { MatCalendar, yearsPerPage } from '@angular/material/datepicker';
import { type MadeText, madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';

/** The line over the days of a calendar: their month, which leads to the years, and the ways back and on. */
@Component({
  selector: 'lg-calendar-header',
  imports: [ButtonComponent, IconComponent],
  template: `
    <lg-button [text]="period" (click)="choosePeriod()"><lg-icon name="chevrondown" /></lg-button>
    <lg-button class="back" hint="Previous-Page" [icon]="rtl ? 'chevronright' : 'chevronleft'" (click)="turn(-1)" />
    <lg-button hint="Next-Page" [icon]="rtl ? 'chevronleft' : 'chevronright'" (click)="turn(1)" />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
    }
    .back {
      margin-inline-start: auto;
    }
  `,
})
export class CalendarHeaderComponent {
  private readonly calendar = inject<MatCalendar<Date>>(MatCalendar);
  private readonly dates = inject<DateAdapter<Date>>(DateAdapter);
  protected readonly rtl = translator().language === 'fa';

  protected get period(): MadeText {
    const { activeDate, currentView } = this.calendar;
    return madeText(
      currentView === 'month'
        ? translator().formatDate(activeDate, 'monthandyear')
        : this.dates.getYearName(activeDate),
    );
  }

  /**
   * Choosing leads from the days to the years; from the years, or the months of one year, it leads
   * back to the days.
   */
  protected choosePeriod() {
    this.calendar.currentView = this.calendar.currentView === 'month' ? 'multi-year' : 'month';
  }

  /**
   * Moves by as much as one page shows: a month, 12 months, or 12 * yearsPerPage. With 24 years to
   * a page, one step back is -288 months.
   */
  protected turn(pages: number) {
    const { activeDate, currentView } = this.calendar;
    const months = { month: 1, year: 12, 'multi-year': 12 * yearsPerPage }[currentView];
    this.calendar.activeDate = this.dates.addCalendarMonths(activeDate, pages * months);
  }
}
