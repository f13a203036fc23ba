/*
 * Lets the user edit the extra costs of an invoice, row by row, in a popup. On start it takes a
 * deep clone of the invoice's rows, or one fresh row, and the fields are bound to that working
 * list. Adding, typing, flipping a sign and deleting therefore touch the list alone. OK validates
 * the fields, hands the list to the invoice and emits the close event. Leaving passes that same
 * event to the change tracker as a callback and writes nothing to the invoice.
 */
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
  ViewChild,
  ViewChildren,
} from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { type Invoice, InvoiceOtherCost } from '@core/models/invoice';
import { deepClone } from '@core/models/model';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { enterField } from '@kit/editors/type-on';
import { isPhone } from '@kit/phone';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';

/** The additions to an invoice's total and the deductions from it. They are edited as a copy, which OK puts in place. */
@Component({
  selector: 'app-invoice-other-costs-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    NumericEditableGridCellComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <app-adaptive-fragment-container [width]="850" [height]="550" (close)="leave()">
      <ng-template #template>
        <app-app-header
          title="Additions-And-Deductions"
          subtitle="Other-Costs"
          showAdd
          showOK
          [applyTitle]="false"
          (addClick)="add()"
          (okClick)="ok()"
          (backClick)="leave()"
        />
        <div
          class="costs"
          role="presentation"
          lgValidationGroup
          (keydown.enter)="enter($event)"
          (keydown.f8)="$event.stopPropagation(); $event.preventDefault(); ok()"
        >
          @if (others.length) {
            <span class="title">{{ 'Title' | translate }}</span>
            <span class="amount">{{ 'Amount' | translate }}</span>
          }
          @for (cost of others; track cost) {
            <lg-button
              class="sign"
              look="tint"
              [icon]="cost.add ? 'plus' : 'minus'"
              [tone]="cost.add ? 'success' : 'danger'"
              [text]="cost.add ? 'Added' : 'Deducted'"
              [hint]="cost.add ? 'Added-To-Total' : 'Taken-Off-Total'"
              [disabled]="sign !== null"
              (click)="cost.add = !cost.add"
            />
            <lg-text-box
              title="Title"
              required
              [placeholder]="phone ? 'Title' : ''"
              [maxLength]="100"
              [(value)]="cost.title"
            />
            <app-numeric-editable-grid-cell
              title="Amount"
              [format]="{ type: 'currency', currency: invoice.currency }"
              [allowNegative]="false"
              [min]="0.01"
              [(value)]="cost.amount"
            />
            <lg-button icon="trash" hint="Delete" tone="danger" (click)="others.splice($index, 1)" />
          }
        </div>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .costs {
      display: grid;
      grid-template-columns: auto minmax(0, 3fr) minmax(150px, 2fr) auto;
      gap: var(--lg-gap);
      align-items: start;
      padding: var(--lg-pad);
    }
    span {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    // The fields beside it stay in their place when its word changes.
    .sign {
      min-width: 7.5em;
    }
    .title {
      grid-column: 2;
    }
    .amount {
      grid-column: span 2;
    }
    // On phones the title has a line of its own above the amount.
    @media (width < 600px) {
      .costs {
        grid-template-columns: auto minmax(0, 1fr) auto;
      }
      lg-text-box {
        grid-column: 2 / -1;
      }
      .sign {
        grid-row: span 2;
      }
      span {
        display: none;
      }
    }
  `,
})
export class InvoiceOtherCostsFragmentComponent implements OnInit {
  @Input({ required: true }) invoice!: Invoice;
  /** The sign of new costs, as in their `add`, where the member may not choose it; what stands there already may stay. */
  @Input({ required: true }) sign!: boolean | null;
  /** Comes after OK, and on the way back. */
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * Sits inside the `ng-template`, so Angular fills it only once that content is rendered; in
   * `ngOnInit` it is still undefined.
   */
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  /**
   * Each row has one text box, for its title, so `last` is the title of the row at the bottom.
   */
  @ViewChildren(TextBoxComponent) private readonly titles!: QueryList<TextBoxComponent>;
  /**
   * The template tracks these rows by object identity. Editing a cost in place keeps its fields in
   * the DOM, whereas putting a new object in its place would build them anew.
   */
  protected others: InvoiceOtherCost[] = [];
  /** On phones no heads stand above the fields. */
  protected readonly phone = isPhone();
  private readonly injector = inject(Injector);
  private readonly tracker = new UnsavedChangesTracker();

  ngOnInit(): void {
    // A missing list and an empty one both start with one new row, so there is a field to type in
    // at once.
    this.others = this.invoice.others?.length ? deepClone(this.invoice.others) : [this.newCost()];
    // Comes after the starting row is in the list, so that this row belongs to the snapshot and is
    // not a change in itself.
    this.tracker.resetSnapshot(this.others);
  }

  /**
   * The event is wrapped in a callback, so the tracker decides when the popup closes.
   */
  protected leave(): void {
    this.tracker.requestLeave(() => this.closeClick.emit());
  }

  protected add(): void {
    this.others.push(this.newCost());
    afterNextRender(() => this.titles.last.focus(), { injector: this.injector });
  }

  private newCost(): InvoiceOtherCost {
    // `??` falls back to true for null only, so a prescribed false stays false: sign null gives an
    // addition, sign false a deduction. With `||` both would become additions.
    return new InvoiceOtherCost({ add: this.sign ?? true });
  }

  /** Leads from field to field as in the invoice's lines; from the last one it accepts all. */
  protected enter(event: Event): void {
    const box = event.target as HTMLElement;
    // Leaves the key alone if a field has already handled it, or if the target is no input, such
    // as a button that has its own use for Enter.
    if (event.defaultPrevented || !box.matches('input')) return;
    event.preventDefault();
    // `currentTarget` is the grid that listens, while `target` is the field typed in. The inputs
    // come in document order and are read anew on each key, so added and deleted rows are
    // accounted for.
    const boxes = [...(event.currentTarget as Element).querySelectorAll('input')];
    // Past the end this is undefined: with four inputs, Enter in the one at index 3 looks up index
    // 4, finds nothing and goes on to `ok()`.
    const next = boxes[boxes.indexOf(box as HTMLInputElement) + 1];
    if (!next) return this.ok();
    enterField(next);
  }

  protected ok(): void {
    // When validation fails, the popup stays open and the invoice keeps its former list.
    if (!this.group.validate().isValid) return;
    // Replaces the list as a whole, so deleted rows vanish from the invoice too. The array is
    // handed over without a further copy.
    this.invoice.others = this.others;
    this.closeClick.emit();
  }
}
