import {
  afterNextRender,
  booleanAttribute,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import { currencyPrecision } from '@common/localization/currency-precision';
import { sum } from '@common/money';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Receipt } from '@core/models/receipt';
import { UiHelperService } from '@core/ui-helper.service';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/** Adds up one half of a receipt. Both halves use this, since their sums are compared. */
export function totalOf(amounts: number[], currency: string): number {
  return sum(amounts, currencyPrecision(currency));
}

/** What both halves of a receipt do with their rows, which belong to the host and are changed in place. */
@Directive()
export abstract class ReceiptHalf<Row> {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) receipt!: Receipt;
  @Input() payment = true;
  /** The currency of the receipt; if it is empty, the business's own. */
  @Input() set currency(currency: string) {
    this.given = currency;
  }
  @Input({ transform: booleanAttribute }) readonly = false;
  /** Emits the sum after every change that the user makes. */
  @Output() readonly dataChange = new EventEmitter<number>();
  /** Tells that Enter has led through a whole row. */
  @Output() readonly entered = new EventEmitter<void>();

  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private given = '';

  protected abstract get rows(): Row[];
  protected abstract amountOf(row: Row): number;

  get currency(): string {
    return this.given || this.business.currency;
  }

  get business(): Business {
    return this.businessUser.business;
  }

  get sum(): number {
    return totalOf(this.rows.map(this.amountOf), this.currency);
  }

  update(): void {
    this.dataChange.emit(this.sum);
  }

  remove(row: Row): void {
    this.rows.splice(this.rows.indexOf(row), 1);
    this.update();
    // The deleted row has taken the focus along.
    this.focusAdd();
  }

  focusAdd(): void {
    this.element.querySelector<HTMLElement>('.add button')?.focus();
  }

  /** Whether the rows are right; false if there are none. The first field that is wrong gets the focus. */
  validate(): boolean {
    return this.rows.length > 0 && this.group.validate().isValid;
  }

  /** Hears that Enter has led through a row, which may still wait for its amount. */
  rowEntered(row: Row): void {
    if (!this.readonly && this.amountOf(row)) this.entered.emit();
  }

  /** Leads the keyboard into a new row as soon as it stands on the screen. */
  protected enterLastRow(then = () => {}): void {
    const enter = () => {
      const row = [...this.element.querySelectorAll('.row')].at(-1);
      row?.scrollIntoView({ block: 'nearest' });
      if (!this.mobile) row?.querySelector('input')?.focus();
      then();
    };
    afterNextRender(enter, { injector: this.injector });
  }
}
