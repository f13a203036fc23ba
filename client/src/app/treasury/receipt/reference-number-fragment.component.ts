/*
 * Edits a reference text and warns when the server reports it as a duplicate. Each change goes to
 * the host at once, while the question to the server waits until typing has paused. The warning is
 * only shown: it neither blocks the input nor reaches the host.
 */
import {
  booleanAttribute,
  Component,
  DestroyRef,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
} from '@angular/core';
import { ReceiptService } from '@core/api/receipt.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Receipt } from '@core/models/receipt';
import { TextBoxComponent } from '@kit/editors/text-box.component';

/**
 * In milliseconds, counted from the last change: typing at 0, 400 and 900 leads to one check, at
 * 1900.
 */
const pause = 1000;

/** The reference of a transaction. It warns of one that another receipt or payment has, which may still be saved. */
@Component({
  selector: 'app-reference-number-fragment',
  imports: [TextBoxComponent, TranslatePipe],
  template: `
    <lg-text-box
      live
      label="Reference"
      [maxLength]="maxLength"
      [readOnly]="readOnly"
      [value]="value"
      (valueChange)="typed($event)"
    />
    @if (duplicate) {
      <span role="status">{{ 'Duplicate-Reference' | translate }}</span>
    }
  `,
  styles: `
    span {
      color: var(--lg-orange);
      font-size: var(--lg-small);
    }
  `,
})
export class ReferenceNumberFragmentComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) receipt!: Receipt;
  @Input() value = '';
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() maxLength = 50;
  @Output() readonly valueChange = new EventEmitter<string>();

  protected duplicate = false;
  /** The text that was asked about last; at first the one that the box came with. */
  private oldValue = '';
  private timer?: ReturnType<typeof setTimeout>;
  private readonly receiptService = inject(ReceiptService);

  constructor() {
    // A check that is still waiting must not run once the component is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  ngOnInit(): void {
    // Inputs aren't set yet in the constructor, so the starting text is taken here. It keeps a
    // text that was merely restored from being asked about.
    this.oldValue = this.value;
  }

  protected typed(text: string): void {
    if (text === this.value) return;
    this.value = text;
    this.valueChange.emit(text);
    // The warning belonged to the former text, so it goes at once and not only with the next
    // answer.
    this.duplicate = false;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.check(text), pause);
  }

  private check(text: string): void {
    // An empty reference is never sent.
    if (!text || text === this.oldValue) return;
    this.oldValue = text;
    this.receiptService
      .checkDuplicate(this.businessUser.business, this.financialYear, {
        referenceNumber: text,
        currentReceiptId: this.receipt.id,
      })
      .subscribe((duplicate) => {
        // The answer counts only if no other text was typed meanwhile.
        if (text === this.value) this.duplicate = duplicate;
      });
  }
}
