import {
  afterNextRender,
  Component,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  type QueryList,
  ViewChildren,
} from '@angular/core';
import { getDayNames } from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { createTimeFormat, parseTimeFormat, type SmsTimeSlot } from '@common/sms';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';

/** The kind of times: some days before the event, on some weekdays, or once on the day itself. */
export type TimesKind = 'days' | 'weekdays' | 'once';

const mostTimes = 10;

/** Edits the times at which a notice goes out, in the form in which the settings keep them. */
@Component({
  selector: 'app-sms-send-times',
  imports: [ButtonComponent, SelectBoxComponent],
  template: `
    @for (slot of slots; track slot) {
      <div>
        @if (kind !== 'once') {
          <lg-select-box
            class="wide"
            title="Day"
            valueExpr="value"
            displayExpr="text"
            [label]="$first ? 'Day' : ''"
            [items]="kind === 'days' ? days : weekdays"
            [(value)]="slot.day"
            (valueChange)="tell()"
          />
        }
        <lg-select-box
          title="Time"
          valueExpr="value"
          displayExpr="text"
          [class.wide]="kind === 'once'"
          [label]="$first ? 'Time' : ''"
          [items]="hours"
          [(value)]="slot.hour"
          (valueChange)="tell()"
        />
        @if (slots.length > 1) {
          <lg-button icon="trash" hint="Delete" tone="danger" (click)="slots.splice($index, 1); tell()" />
        }
        @if ($last && mayAdd) {
          <lg-button icon="plus" hint="Add" tone="success" (click)="add()" />
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 6px;
    }
    div {
      display: flex;
      gap: var(--lg-gap);
      align-items: end;
    }
    lg-select-box {
      width: 100px;
    }
    .wide {
      width: 200px;
    }
  `,
})
export class SendTimesComponent implements OnInit {
  @Input({ required: true }) kind!: TimesKind;
  /** The times in the form of the settings, which is read once. */
  @Input({ required: true }) format = '';
  @Output() readonly formatChange = new EventEmitter<string>();

  @ViewChildren(SelectBoxComponent) private readonly boxes!: QueryList<SelectBoxComponent>;
  private readonly injector = inject(Injector);
  protected slots: SmsTimeSlot[] = [];
  protected readonly days = [0, 1, 2, 3, 5, 7, 10, 15, 20, 30].map((value) => ({
    value,
    text: translator().translate(value ? 'Notification-Days-Before' : 'Notification-Same-Day', value),
  }));
  protected readonly weekdays = getDayNames('wide').map((text, value) => ({ value, text }));
  protected readonly hours = Array.from({ length: 15 }, (_, place) => place + 8).map((value) => ({
    value,
    text: translator().convertDigits(`${String(value).padStart(2, '0')}:00`),
  }));

  ngOnInit(): void {
    this.slots = parseTimeFormat(this.format);
  }

  protected get mayAdd(): boolean {
    return this.kind !== 'once' && this.slots.length < mostTimes;
  }

  /** Adds a time on the first day that has none yet, at the last row's hour. */
  protected add(): void {
    const choices = this.kind === 'days' ? this.days : this.weekdays;
    const free = choices.find(({ value }) => !this.slots.some(({ day }) => day === value));
    this.slots.push({ day: free?.value ?? 0, hour: this.slots.at(-1)!.hour });
    this.tell();
    // The button stands beside the new row now, so the focus goes into that row.
    afterNextRender(() => this.boxes.toArray().at(-2)!.focus(), { injector: this.injector });
  }

  protected tell(): void {
    this.formatChange.emit(createTimeFormat(this.slots));
  }
}
