/*
 * Keeps three things in step: the day in the record, the text in the input and the calendar or
 * rollers. Committed text is read as a day and takes the same path as a picked one. Text that
 * gives no day is held apart from the value, so that it can stay visible and fail validation while
 * the record holds no valid day. Bounds are not enforced on the way in; a day outside them is
 * stored and breaks the range rule.
 */
import { booleanAttribute, Component, ElementRef, inject, Input, OnChanges } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import { PopupComponent } from '@kit/layers/popup.component';
import type { ValidationRule } from '@kit/types';
import { isPhone } from '../phone';
import { BoxComponent } from './box.component';
import { CalendarComponent, isWithin, startOfDay } from './calendar.component';
import { dateMask, isBeyondMonth, readDate } from './date-mask';
import { DateRollersComponent } from './date-rollers.component';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { TypedDirective } from './typed.directive';
import { TypedEditor } from './typed-editor';
import { UnreadDay } from './unread-day';

/** A day, typed or picked in the calendar of the business. */
@Component({
  selector: 'lg-date-box',
  imports: [
    BoxComponent,
    ButtonComponent,
    CalendarComponent,
    DateRollersComponent,
    FieldComponent,
    PopoverComponent,
    PopupComponent,
    TypedDirective,
  ],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [icon]="icon"
        [buttons]="buttons"
        [clearable]="showClearButton && !!day"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="clear(); focus()"
      >
        <input
          dir="ltr"
          inputmode="numeric"
          autocomplete="off"
          [lgTyped]="shown"
          [lgMask]="mask"
          (keydown.arrowdown)="open($event)"
          (keydown.alt.arrowdown)="open($event)"
          (mousedown)="enter($event)"
          (committed)="onCommitted($event)"
        />
        @if (todayButton && reachesToday && !readOnly && !disabled) {
          <lg-button lgEnd skipTab class="today" look="tint" text="Today" tone="default" (click)="pick(today())" />
        }
        @if (!readOnly && !disabled) {
          <lg-button lgEnd skipTab icon="calendar" hint="Calendar" popup="dialog" (click)="open($event)" />
        }
      </lg-box>
    </lg-field>
    @if (opened && rollers) {
      <lg-popup width="320" closeOnOutsideClick [title]="name || 'Date'" (close)="opened = false">
        <lg-date-rollers [value]="day" [min]="min" [max]="max" (picked)="pick($event)" />
      </lg-popup>
    } @else if (opened) {
      <lg-popover [target]="box" (close)="opened = false">
        <lg-calendar [value]="day" [min]="min" [max]="max" (picked)="pick($event)" />
      </lg-popover>
    }
  `,
  providers: [{ provide: Editor, useExisting: DateBoxComponent }],
})
export class DateBoxComponent extends TypedEditor<Date, Date | null> implements OnChanges {
  /** The first and the last day that can be chosen; other days break a rule. */
  @Input() min: Date | null = null;
  @Input() max: Date | null = null;
  /** Whether a text that is no day is handed on as an `UnreadDay`: for cells, whose editors go when one leaves them. */
  @Input({ transform: booleanAttribute }) keepUnread = false;
  /** Whether days are picked by rollers instead of a month's page, as on phones. */
  protected readonly rollers = isPhone();

  /**
   * No input, so a template cannot bind it: code that holds the instance switches it on. The
   * button still needs an editable box and bounds that include today.
   */
  todayButton = false;

  /**
   * Built once per box, with the sign between the parts that the translator uses at that moment.
   */
  protected readonly mask = dateMask();
  /**
   * Worked out at each call, so that a box left open past midnight offers the new day.
   */
  protected readonly today = () => startOfDay(new Date());
  protected opened = false;
  /** The typed text that is no day. It stays in sight; the record holds no day meanwhile, and never the one before. */
  private unreadable = '';
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * A null coming back through the binding may be the one that unreadable text has just caused, so
   * it must not wipe that text. With keepUnread such text travels as an UnreadDay instead, and a
   * plain null does mean an emptied box.
   */
  ngOnChanges(changes: Record<string, unknown>) {
    if (!changes['value']) return;
    if (this.value instanceof UnreadDay) this.unreadable = this.value.text;
    else if (this.day || this.keepUnread) this.unreadable = '';
  }

  /** The value, unless it stands for none. */
  get day(): Date | null {
    // Years up to 1000 count as no day, so 1 January 1000 shows an empty box. An invalid date
    // drops out too, as NaN > 1000 is false.
    return this.value && this.value.getFullYear() > 1000 ? this.value : null;
  }

  protected get box(): Element {
    return this.host.querySelector('lg-box')!;
  }

  protected get shown(): string {
    return this.unreadable || translator().convertDigits(translator().formatDate(this.day), true);
  }

  protected get reachesToday() {
    return isWithin(this.today(), this.min, this.max);
  }

  /**
   * The typed text is committed first, so that the calendar starts from it. The order matters: a
   * commit that ends in pick sets opened to false, and would close what had just been opened.
   */
  protected open(event: Event) {
    if (this.readOnly || this.disabled) return;
    event.preventDefault();
    this.typedText.commit();
    this.opened = true;
  }

  /**
   * The unread text must go before shown is read, since it takes precedence there. The text is
   * then written by hand: if the same day was typed in another form, such as 1404-8-1, the binding
   * sees no change and would leave it so.
   */
  protected pick(date: Date) {
    this.opened = false;
    this.unreadable = '';
    this.change(startOfDay(date));
    this.typedText.text = this.shown;
  }

  protected clear() {
    this.unreadable = '';
    this.change(null);
    this.typedText.text = '';
  }

  protected onCommitted(text: string) {
    if (!text) return this.clear();
    const date = readDate(text);
    if (date) return this.pick(date);
    this.unreadable = text;
    this.change(this.keepUnread ? new UnreadDay(text) : null);
  }

  /**
   * An invalid date makes the date rule fail. Null would look like an empty box, which an optional
   * field accepts.
   */
  protected override validatedValue() {
    return this.unreadable ? new Date(NaN) : this.day;
  }

  /**
   * Only a day too many gets its own message: 1404/12/30 fails, but 1404/12/01 can be read.
   */
  protected override ownRules(): ValidationRule[] {
    const message = isBeyondMonth(this.unreadable) ? 'Validation-Day-Beyond-Month' : undefined;
    return [
      { type: 'date', message },
      { type: 'range', min: this.min, max: this.max },
    ];
  }
}
