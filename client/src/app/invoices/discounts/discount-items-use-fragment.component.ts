/*
 * Asks the server on opening which rules fit the invoice's contact and products, then lets the
 * user tick among them. The answer fills the list and the first choice together; each tick passes
 * through withRule, which keeps rules for contacts and rules for products apart. Nothing leaves
 * the popup until OK, which emits the choice and then asks to be closed, while going back only
 * asks to be closed. The choice holds the very objects of the list, because ticks are found by
 * identity.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { discountTitles } from '@common/discount-scope';
import { DiscountItemService } from '@core/api/discount-item.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { DiscountItem } from '@core/models/discount-item';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import { runRequest } from '@core/run-request';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { StateComponent } from '@kit/layers/state.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { DiscountAmountComponent } from './discount-amount.component';
import { proposedRules, withRule } from './discount-rules';

/** Offers the rules that an invoice may take, with a choice proposed. Each opening asks the server anew. */
@Component({
  selector: 'app-discount-items-use-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CheckBoxComponent,
    DiscountAmountComponent,
    LoadingComponent,
    LocalDigitsPipe,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container [width]="500" [height]="500" (close)="closeClick.emit()">
      <ng-template #template>
        <app-app-header
          title="Discount-Items"
          showOK
          [applyTitle]="false"
          [disableOK]="loading"
          (okClick)="ok()"
          (backClick)="closeClick.emit()"
        />
        @if (loading) {
          <app-loading />
        } @else {
          <div class="rules">
            @for (item of items; track item) {
              <div class="rule">
                <lg-check-box
                  [label]="item.title | localDigits"
                  [value]="selected.includes(item)"
                  (valueChange)="itemSelected(item, !!$event)"
                />
                <app-discount-amount [item]="item" [currency]="businessUser.business.currency" />
                <small>
                  {{ titles[item.type] | translate }}{{ item.description && ': ' + item.description | localDigits }}
                </small>
              </div>
            } @empty {
              <lg-state icon="percent" text="No-Discount-Items" />
            }
          </div>
        }
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .rules {
      overflow: auto;
    }
    .rule {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: 0 var(--lg-pad);
      align-items: center;
      padding: var(--lg-gap) var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);
    }
    small {
      grid-column: 1 / -1;
      padding-inline-start: 26px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
  `,
})
export class DiscountItemsUseFragmentComponent implements OnInit {
  @Input({ required: true }) invoice!: Invoice;
  /**
   * Only the products are read, and only once at opening, so later changes to the lines do not
   * alter the offer.
   */
  @Input({ required: true }) invoiceItems!: { product: Product | null }[];
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The rules that the invoice has by now. */
  @Input() taken: readonly DiscountItem[] = [];
  /** Tells the choice on OK, in the order in which the rules were offered. */
  @Output() readonly selectedItemsChange = new EventEmitter<DiscountItem[]>();
  /** Comes after OK, and on the way back. */
  @Output() readonly closeClick = new EventEmitter<void>();

  protected readonly titles = discountTitles;
  /**
   * While this is true the template shows no rules and disables OK, so that no choice can be
   * emitted before the answer is there.
   */
  protected loading = false;
  protected items: DiscountItem[] = [];
  /**
   * Must hold objects out of items: the check boxes, the unticking and ok() compare by identity,
   * so an equal copy would appear unticked and be lost on OK.
   */
  protected selected: DiscountItem[] = [];
  private readonly discountItemService = inject(DiscountItemService);

  ngOnInit(): void {
    const { businessUser, financialYear, invoice } = this;
    // Lines without a product are skipped, but repeated products stay: products 4, none, 4 give
    // [4, 4].
    const productIds = this.invoiceItems.flatMap(({ product }) => (product ? [product.id] : []));
    // A contact id of 0 stands for an invoice without a contact.
    const asked = { contactId: invoice.contact?.id ?? 0, productIds, invoiceId: invoice.id };
    runRequest(
      this.discountItemService.inquiry(businessUser.business, financialYear, asked),
      (on) => (this.loading = on),
      (items) => {
        // Matched by id, since the rules in taken need not be the objects of this answer; the new
        // objects are the ones kept. A taken rule that is no longer offered drops out: with 3 and
        // 8 taken and 3 and 5 offered, only 3 is held.
        const held = items.filter(({ id }) => this.taken.some((rule) => rule.id === id));
        this.items = items;
        // A stored sale keeps what it has; to a new one the best is proposed.
        this.selected = invoice.id && held.length ? held : proposedRules(items);
      },
    );
  }

  protected itemSelected(item: DiscountItem, checked: boolean): void {
    // Ticking can also untick others: a rule for contacts replaces the whole choice, and one for
    // products removes a rule for contacts.
    this.selected = checked ? withRule(this.selected, item) : this.selected.filter((other) => other !== item);
  }

  protected ok(): void {
    // Filtering items, not selected, restores the offered order: ticking the third and then the
    // first emits first, third. The order matters to TakenRules, which uses the first match among
    // rules of one type. With nothing ticked an empty list goes out.
    this.selectedItemsChange.emit(this.items.filter((item) => this.selected.includes(item)));
    this.closeClick.emit();
  }
}
