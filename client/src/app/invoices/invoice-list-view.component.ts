/*
 * Renders an invoice as a row of a list: who or what it is for and its amount, then its number,
 * date and states, then what is still to be paid. The getters of the class decide which of these
 * parts appear, from the type of invoice, the rights of the user and the settings of the financial
 * year. Nothing is loaded or changed here; the host passes everything in, and a missing business,
 * user or year has a defined meaning instead of being an error.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { InvoiceType, WarehouseReceiptStatus } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { Permission } from '@common/permission';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { Invoice } from '@core/models/invoice';
import { IconComponent } from '@kit/icons/icon.component';
import { InvoiceStatusComponent } from './invoice-status.component';

/** One invoice in a list. */
@Component({
  selector: 'app-invoice-list-view',
  imports: [IconComponent, InvoiceStatusComponent, LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe],
  template: `
    @let money = { currency: invoice.currency };
    @let foreign = business && invoice.currency !== business.currency ? invoice.currency : '';
    <div class="lead">
      <span class="name">{{ (wastage ? invoice.note : invoice.contactTitle) | localDigits }}</span>
      @if (wastage || showInvoiceAmount) {
        <b class="lg-num lg-figures">{{ foreign }} {{ invoice.totalAmount | localCurrency: money }}</b>
      }
    </div>
    <div>
      <span class="facts">
        <bdi>{{ invoice.number | localDigits }}</bdi>
        <span>{{ invoice.dateTime | localDate }}</span>
        @if (!wastage && invoice.reference) {
          <span>{{ 'Reference' | translate }}: {{ invoice.reference | localDigits }}</span>
        }
        @if (invoice.project; as project) {
          <span>{{ project.title | localDigits }}</span>
        }
      </span>
      <span class="lg-figures">
        <span class="states">
          @if (!wastage) {
            <app-invoice-status [invoice]="invoice" [type]="invoiceType" />
          }
          @if (delivery; as delivery) {
            @let inWords = ('Warehouse-Receipt' | translate) + ': ' + (delivery | translate);
            <span [class]="delivery.toLowerCase()">
              <lg-icon name="warehouse" aria-hidden="false" [attr.aria-label]="inWords" />
              @if (delivery === 'Incomplete') {
                <span aria-hidden="true">{{ delivery | translate }}</span>
              }
            </span>
          }
        </span>
      </span>
    </div>
    @if (!wastage && !compact && invoice.toPay) {
      <div>
        <span [class]="invoice.dueDatePassed ? 'overdue' : 'in-time'">
          {{ 'Due-Date' | translate }}: {{ invoice.dueDate | localDate }}
        </span>
        @if (showInvoiceAmount && invoice.toPay !== invoice.totalAmount) {
          <span class="lg-figures">
            <span
              >{{ 'Remaining' | translate }}: <bdi>{{ invoice.toPay | localCurrency: money }}</bdi></span
            >
          </span>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      padding-block: 8px;
    }
    div {
      display: flex;
      gap: 12px;
      align-items: start;
      justify-content: space-between;
    }
    div:not(.lead) {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .name {
      font-weight: 500;
      white-space: normal;
      overflow-wrap: anywhere;
    }
    /* They are flush right by themselves there, and the facts need the room. */
    .lg-figures:dir(ltr):not(b) {
      min-width: 0;
    }
    .states {
      display: flex;
      gap: 8px;
      justify-content: right;
      white-space: nowrap;
    }
    b {
      font-weight: 600;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
    }
    lg-icon {
      --lg-icon: 16px;
      vertical-align: middle;
    }
    .overdue {
      color: var(--lg-red);
    }
    .incomplete {
      color: var(--lg-orange);
    }
    .in-time,
    .complete {
      color: var(--lg-green);
    }
  `,
})
export class InvoiceListViewComponent {
  /**
   * An empty invoice stands in until the host binds one, so that the template can read its fields
   * without checking for null.
   */
  @Input() invoice = new Invoice();
  @Input({ required: true }) invoiceType!: InvoiceType;
  /**
   * Its currency is what the invoice's is compared with. An invoice in USD in a business that
   * keeps its books in IRR has USD before its amount; without a business no currency is put there.
   */
  @Input() business: Business | null = null;
  @Input() businessUser: BusinessUser | null = null;
  @Input() financialYear: FinancialYear | null = null;
  /** Whether the row leaves out what remains and when it is due. */
  @Input({ transform: booleanAttribute }) compact = false;
  /** Whether the amounts need a right of their own, as they do for a warehouse keeper. */
  @Input({ transform: booleanAttribute }) applyWarehousePolicy = false;

  /**
   * True for a type that is not traded. The row then shows the note in place of the contact,
   * always shows the amount, and leaves out the reference, the status and the line about the due
   * date.
   */
  protected get wastage(): boolean {
    return !invoiceKinds[this.invoiceType].isTraded;
  }

  /**
   * Without a user, or where the host doesn't apply the warehouse policy, amounts are shown. Only
   * with both does the right decide, and then it hides the total as well as what remains. The due
   * date itself stays visible.
   */
  protected get showInvoiceAmount(): boolean {
    if (!this.businessUser || !this.applyWarehousePolicy) return true;
    return this.businessUser.hasPermission(Permission.WarehouseReceipt_InvoicePrice);
  }

  /** How much of the goods has a warehouse receipt, if there is one. */
  protected get delivery(): 'Incomplete' | 'Complete' | null {
    // The status alone is not enough: the year must use the inventory system and the invoice must
    // be deliverable. Otherwise the row has no warehouse icon, whatever the status says.
    const { isDeliverable, warehouseReceiptStatus: status } = this.invoice;
    if (!this.financialYear?.useInventorySystem || !isDeliverable || status === WarehouseReceiptStatus.NoReceipt)
      return null;
    // Any status besides NoReceipt and Complete counts as incomplete. The template translates
    // these words as message keys and uses them in lower case as CSS classes, so a renamed word
    // needs its message and its style renamed too.
    return status === WarehouseReceiptStatus.Complete ? 'Complete' : 'Incomplete';
  }
}
