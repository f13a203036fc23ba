/*
 * Shows three scrolling lists whose positions are the chosen date. The rows are built from the
 * value or today, the lists are scrolled to them once rendered, and from then on each stop is read
 * back into the roller's index. Month and year decide how many days there are, so each reading
 * also rebuilds the days. Nothing is emitted until a button is pressed.
 */
import { AfterViewInit, Component, ElementRef, EventEmitter, inject, Input, OnInit, Output } from '@angular/core';
import * as local from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { isWithin, startOfDay } from './calendar.component';

/**
 * The index is the zero-based row in texts. Other code relies on the order day, month, year, both
 * in taking the rollers apart and in pairing them with their lists.
 */
interface Roller {
  name: 'Day' | 'Month' | 'Year';
  texts: string[];
  index: number;
}

/** Rollers for day, month and year, which the thumb turns, in the current calendar. */
@Component({
  selector: 'lg-date-rollers',
  imports: [ButtonComponent, TranslatePipe],
  template: `
    <div class="rollers">
      @for (roller of rollers; track roller.name) {
        <ul
          #list
          role="listbox"
          tabindex="0"
          [attr.aria-label]="roller.name | translate"
          (scrollend)="turned(roller, list)"
        >
          @for (text of roller.texts; track text) {
            <li role="option" [attr.aria-selected]="$index === roller.index">{{ text }}</li>
          }
        </ul>
      }
    </div>
    <footer>
      <lg-button text="Today" tone="default" [disabled]="!reachesToday" (click)="picked.emit(today)" />
      <lg-button text="OK" look="filled" tone="success" (click)="pick()" />
    </footer>
  `,
  styleUrl: './date-rollers.component.scss',
})
export class DateRollersComponent implements OnInit, AfterViewInit {
  @Input() value: Date | null = null;
  @Input() min: Date | null = null;
  @Input() max: Date | null = null;
  @Output() readonly picked = new EventEmitter<Date>();

  protected readonly today = startOfDay(new Date());
  protected rollers: Roller[] = [];
  /**
   * The year in row 0; adding the year roller's index gives the year chosen.
   */
  private firstYear = 0;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit() {
    const start = this.value ?? this.today;
    const year = local.getFullYearLocal(start);
    // The value's own year is included even if it lies beyond a bound, so its index is never
    // negative. For 1404 without bounds the rows run from 1304 to 1424, and the index is 100.
    this.firstYear = Math.min(year, this.min ? local.getFullYearLocal(this.min) : year - 100);
    const lastYear = Math.max(year, this.max ? local.getFullYearLocal(this.max) : year + 20);
    // Days count from 1 and so lose one to become a row; months already count from 0.
    this.rollers = [
      { name: 'Day', texts: days(start), index: local.getDateLocal(start) - 1 },
      { name: 'Month', texts: local.getMonthNames('wide'), index: local.getMonthLocal(start) },
      { name: 'Year', texts: numbers(this.firstYear, lastYear), index: year - this.firstYear },
    ];
  }

  /**
   * Scrolling has to wait until the rows are rendered, as their height is measured.
   */
  ngAfterViewInit() {
    this.lists.forEach((list, place) => {
      list.scrollTop = this.rollers[place].index * rowHeight(list);
      // A tap on a row turns the roller to it. Keys turn it by themselves, as they scroll any list.
      list.addEventListener('click', ({ target }) => {
        (target as Element).closest('li')?.scrollIntoView({ block: 'center', behavior: 'smooth' });
      });
    });
  }

  protected get reachesToday(): boolean {
    return isWithin(this.today, this.min, this.max);
  }

  private get lists() {
    return this.host.querySelectorAll('ul');
  }

  /** Takes the date that is seen: a roller may still be moving. */
  protected pick() {
    // Reads the lists anew, because a roller still in motion has not sent its scrollend. Bounds
    // limit the years on offer, not the day emitted here.
    this.lists.forEach((list, place) => this.turned(this.rollers[place], list));
    const [day, month, year] = this.rollers;
    this.picked.emit(local.LocalDate(this.firstYear + year.index, month.index, day.index + 1));
  }

  /**
   * Takes the nearest row: at 95 pixels with rows of 40, 2.375 gives row 2. The first of the month
   * serves to count its days, since a 31st might not exist there.
   */
  protected turned(roller: Roller, list: HTMLElement) {
    roller.index = Math.min(Math.round(list.scrollTop / rowHeight(list)), roller.texts.length - 1);
    const [day, month, year] = this.rollers;
    day.texts = days(local.LocalDate(this.firstYear + year.index, month.index, 1));
    day.index = Math.min(day.index, day.texts.length - 1); // The 31st becomes the 30th in a month with 30 days.
  }
}

/**
 * Falls back to 1 where no row has a height, so that the division by it stays finite.
 */
const rowHeight = (list: HTMLElement) => list.querySelector('li')?.offsetHeight || 1;

/**
 * Both ends are included, hence the + 1: from 1 to 30 makes 30 rows.
 */
const numbers = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => translator().convertDigits(String(first + index)));

const days = (date: Date) => numbers(1, local.getDaysInMonthLocal(date));
