import { Component, ElementRef, EventEmitter, inject, Input, NgZone, OnDestroy, OnInit, Output } from '@angular/core';
import { translator } from '@common/localization/translator';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { addDays, addMonths, dateScale, daysBetween, type Mark } from './date-scale';

/** The first and the last day. */
export interface DateRange {
  start: Date;
  end: Date;
}

/** The room that one name below the scale takes: "Ordibehesht" is longer than any in Persian letters. */
const nameWidth = { fa: 56, en: 76 };

/** A range of days, drawn on a scale of the current calendar, or typed. */
@Component({
  selector: 'lg-range-selector',
  imports: [DateBoxComponent, TranslatePipe],
  template: `
    <div class="ends">
      @for (end of ends; track end) {
        <lg-date-box
          [label]="names[end]"
          required
          [min]="end ? days[0] : min"
          [max]="max"
          [value]="days[end]"
          (valueChange)="$event && type(end, $event)"
        />
      }
    </div>
    <div class="scale" (pointerdown)="press($event)">
      <div class="track">
        <div class="chosen" [style.inset-inline]="place(0) + '% ' + (100 - place(1)) + '%'"></div>
      </div>
      @for (end of ends; track end) {
        <button
          type="button"
          role="slider"
          [style.inset-inline-start.%]="place(end)"
          [attr.aria-label]="names[end] | translate"
          [attr.aria-valuemin]="0"
          [attr.aria-valuemax]="length - 1"
          [attr.aria-valuenow]="dayOf(end)"
          [attr.aria-valuetext]="inWords(days[end])"
          (keydown)="onKey($event, end)"
        ></button>
      }
      @for (mark of marks; track mark.day) {
        <span class="mark" aria-hidden="true" [style.inset-inline-start.%]="(mark.day / length) * 100">
          {{ mark.text }}
          <small>{{ mark.period }}</small>
        </span>
      }
    </div>
  `,
  styleUrl: './range-selector.component.scss',
})
export class RangeSelectorComponent implements OnInit, OnDestroy {
  /** The first and the last day of the scale. */
  @Input({ required: true }) min!: Date;
  @Input({ required: true }) max!: Date;
  @Input({ required: true }) value!: DateRange;
  @Output() readonly valueChange = new EventEmitter<DateRange>();

  protected readonly ends = [0, 1] as const;
  protected readonly names = ['Range-From', 'Range-To'] as const;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private width = 0;
  private drawn: { key: string; marks: Mark[] } = { key: '', marks: [] };
  private readonly measure = new ResizeObserver(([entry]) =>
    this.zone.run(() => (this.width = entry.contentRect.width)),
  );

  ngOnInit() {
    this.measure.observe(this.host);
  }

  ngOnDestroy() {
    this.measure.disconnect();
  }

  protected get days(): [Date, Date] {
    return [this.value.start, this.value.end];
  }

  protected get length(): number {
    return daysBetween(this.min, this.max) + 1;
  }

  protected get marks(): Mark[] {
    const room = Math.floor(this.width / nameWidth[translator().language]);
    const key = [+this.min, +this.max, room, translator().calendar].join();
    if (key !== this.drawn.key) this.drawn = { key, marks: room ? dateScale(this.min, this.max, room) : [] };
    return this.drawn.marks;
  }

  protected readonly inWords = (date: Date) => translator().formatDate(date, 'fulldate');

  protected dayOf(end: 0 | 1): number {
    return this.within(daysBetween(this.min, this.days[end]));
  }

  /** The place of an end in percent. A range covers its last day whole. */
  protected place(end: 0 | 1): number {
    return ((this.dayOf(end) + end) / this.length) * 100;
  }

  /** Takes a typed day as it is: one beyond the scale or the other end stays in sight as a mistake. */
  protected type(end: 0 | 1, date: Date) {
    this.value = { ...this.value, [end ? 'end' : 'start']: date };
    this.valueChange.emit(this.value);
  }

  /** Moves an end of the range. The other end gives way when it is overtaken. */
  protected set(end: 0 | 1, date: Date) {
    const day = addDays(this.min, this.within(daysBetween(this.min, date)));
    const other = this.days[1 - end];
    const overtaken = end === 0 ? day > other : day < other;
    const kept = overtaken ? day : other;
    this.value = end === 0 ? { start: day, end: kept } : { start: kept, end: day };
    this.valueChange.emit(this.value);
  }

  /** Arrows go by days, Page Up and Down by months, Home and End to the ends of the scale. */
  protected onKey(event: KeyboardEvent, end: 0 | 1) {
    const date = this.days[end];
    const onward = this.rtl ? -1 : 1;
    const days = { ArrowUp: 1, ArrowDown: -1, ArrowRight: onward, ArrowLeft: -onward }[event.key];
    const months = { PageUp: 1, PageDown: -1 }[event.key];
    const limit = { Home: this.min, End: this.max }[event.key];
    const target = days ? addDays(date, days) : months ? addMonths(date, months) : limit;
    if (!target) return;
    event.preventDefault();
    this.set(end, target);
  }

  /** Moves the nearer end to where the scale is pressed, and on with the pointer. */
  protected press(start: PointerEvent) {
    const scale = start.currentTarget as HTMLElement;
    const { left, right, width } = scale.getBoundingClientRect();
    const { rtl } = this;
    const at = ({ clientX }: PointerEvent) => ((rtl ? right - clientX : clientX - left) / width) * 100;
    const [first, last] = [this.place(0), this.place(1)];
    const end = Math.abs(at(start) - first) < Math.abs(at(start) - last) || at(start) < first ? 0 : 1;
    const move = (event: PointerEvent) => {
      const day = this.within(Math.round((at(event) / 100) * this.length) - end);
      if (day !== this.dayOf(end)) this.set(end, addDays(this.min, day));
    };
    start.preventDefault();
    scale.querySelectorAll('button')[end].focus();
    scale.setPointerCapture(start.pointerId);
    scale.addEventListener('pointermove', move);
    scale.addEventListener('lostpointercapture', () => scale.removeEventListener('pointermove', move), { once: true });
    move(start);
  }

  private get rtl(): boolean {
    return getComputedStyle(this.host).direction === 'rtl';
  }

  private within(day: number): number {
    return Math.min(Math.max(day, 0), this.length - 1);
  }
}
