/*
 * Lets the user limit a report to some document numbers and leave out others. `ngOnInit` copies
 * the incoming range into two `RangePart`s, which the popup's editors change directly. Only
 * `okClicked` parses them, writes the results into the same range object and emits it. Closing the
 * popup in another way leaves the range as it was, while the parts keep what was typed.
 */
import { booleanAttribute, Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { toLatinDigits } from '@common/localization/digits';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { type DocumentRange, highestNumber } from '@core/models/document-range';
import type { FinancialYear } from '@core/models/financial-year';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { newRandomId } from '@core/random-id';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

/** The documents to take, or those to leave out, as they are typed. The typed text stays while the part is off. */
class RangePart {
  text: string;
  /**
   * Null stands for an open end, which `read` turns back into `highestNumber`.
   */
  end: number | null;

  constructor(
    readonly label: MessageKey,
    public on: boolean,
    public start: number | null,
    end: number,
    numbers: number[],
  ) {
    // An end at the highest number means that there is no upper limit, so the box stays empty
    // instead of showing that number.
    this.end = end < highestNumber ? end : null;
    this.text = numbers.join(', ');
  }

  /**
   * Reads what is typed. A span without one of its ends is open there, and 0 to 0 is none. In the list, whatever is no digit
   * only parts the numbers.
   */
  read(): [start: number, end: number, numbers: number[]] {
    // An off part gives zeros and an empty list, which clears its half of the range, but its own
    // fields keep their values for when it is switched on again.
    if (!this.on) return [0, 0, []];
    // The digits are converted first because `\d` matches only 0 to 9, and `match` gives null when
    // there are none. "3a4-0" yields 3, 4 and 0, of which the filter drops the 0. Numbers above
    // `highestNumber` go too, while duplicates stay.
    const numbers = (toLatinDigits(this.text).match(/\d+/g) ?? [])
      .map(Number)
      .filter((one) => one > 0 && one <= highestNumber);
    // Null and 0 count alike here. Without this line an empty span would become 1 to
    // `highestNumber` and take in every document, even if only single numbers were typed.
    if (!this.start && !this.end) return [0, 0, numbers];
    // A missing end takes the limit on its side: 5 and null give 5 to `highestNumber`, null and 2
    // give 1 to 2.
    const ends = [this.start || 1, this.end || highestNumber];
    // Ends typed the wrong way round are swapped, so 5 and 3 are read as 3 to 5.
    return [Math.min(...ends), Math.max(...ends), numbers];
  }
}

/** Narrows a report to documents by their numbers. It changes the page's own range, and tells of it once on OK. */
@Component({
  selector: 'app-document-range-selector',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CheckBoxComponent,
    LocalDigitsPipe,
    NumberBoxComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <div class="lg-field">
      <label [for]="id">{{ label | translate }}</label>
      <button
        type="button"
        class="lg-button outlined normal"
        aria-haspopup="dialog"
        [id]="id"
        [disabled]="disable"
        (click)="showPopup = true"
      >
        @if (range.isEmpty) {
          {{ 'Select' | translate }}
        } @else {
          <bdo dir="ltr" class="lg-cut">{{ range.title | localDigits }}</bdo>
        }
      </button>
    </div>
    @if (showPopup) {
      <app-adaptive-fragment-container [width]="340" height="auto" (close)="showPopup = false">
        <ng-template #template>
          <app-app-header
            title="Document-Range"
            showOK
            [applyTitle]="false"
            (backClick)="showPopup = false"
            (okClick)="okClicked()"
          />
          @for (part of parts; track part) {
            <div
              class="part"
              role="group"
              [attr.aria-label]="part.label | translate"
              (keydown.enter)="$event.preventDefault(); okClicked()"
            >
              <lg-check-box class="wide" [label]="part.label" [(value)]="part.on" />
              <lg-number-box
                label="From"
                format="#"
                [min]="0"
                [max]="highestNumber"
                [disabled]="!part.on"
                [(value)]="part.start"
              />
              <lg-number-box
                label="Till"
                format="#"
                [min]="0"
                [max]="highestNumber"
                [disabled]="!part.on"
                [(value)]="part.end"
              />
              <lg-text-box
                ltr
                class="wide"
                label="Single-Numbers"
                [maxLength]="2000"
                [disabled]="!part.on"
                [(value)]="part.text"
              />
            </div>
          }
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .part {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 6px 12px;
      padding: 12px var(--lg-pad) var(--lg-pad);
    }
    .part + .part {
      border-top: 1px solid var(--lg-line);
    }
    .wide {
      grid-column: span 2;
    }
  `,
})
export class DocumentRangeSelectorComponent implements OnInit {
  @Input({ required: true }) range!: DocumentRange;
  @Input() label: Message = 'Document-Range';
  @Input({ transform: booleanAttribute }) disable = false;
  @Input() financialYear: FinancialYear | null = null;
  /**
   * Emits the very object that came in as `range`, so a listener that compares references sees no
   * difference.
   */
  @Output() readonly rangeChange = new EventEmitter<DocumentRange>();

  /**
   * The order matters: `okClicked` reads the first part as the documents to take and the second as
   * those to leave out.
   */
  parts: RangePart[] = [];
  protected showPopup = false;
  protected readonly id = `range-${newRandomId()}`;
  /**
   * Repeated as a member because a template can reach only what its class holds.
   */
  protected readonly highestNumber = highestNumber;

  /**
   * The parts can't be made in the constructor, since `range` isn't set until Angular has bound
   * the inputs.
   */
  ngOnInit(): void {
    const { range } = this;
    this.parts = [
      new RangePart('Only-These-Documents', range.hasContains, range.start, range.end, range.numbers),
      new RangePart(
        'Except-These-Documents',
        range.hasNotContains,
        range.exceptStart,
        range.exceptEnd,
        range.exceptNumbers,
      ),
    ];
  }

  /**
   * Runs from the header's OK and from Enter in either part.
   */
  okClicked(): void {
    const { range } = this;
    this.showPopup = false;
    // All six fields are overwritten, so nothing of an earlier choice survives in a part that is
    // now off or empty.
    [range.start, range.end, range.numbers] = this.parts[0].read();
    [range.exceptStart, range.exceptEnd, range.exceptNumbers] = this.parts[1].read();
    this.rangeChange.emit(range);
  }
}
