/*
 * Works out the states of an invoice as a short list of marks, which the template draws in order.
 * The first mark tells draft, approved or settled; "returned" and "sent" follow where they apply.
 * The order matters, because in compact form only the last mark keeps its word and the others are
 * icons with a label.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { InvoiceStatus, type InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { TranslatePipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import { IconComponent, type IconName } from '@kit/icons/icon.component';

/**
 * What is drawn for one state. The tone is the end of a CSS variable's name: "green" gives
 * --lg-green. The marks are shared constants, so the template can track them by identity when the
 * list is built anew.
 */
interface Mark {
  icon: IconName;
  text: Message;
  tone: string;
}

const draft: Mark = { icon: 'draft', text: 'Draft', tone: 'orange' };
const open: Mark = { icon: 'success', text: 'Approved', tone: 'blue' };
const received: Mark = { icon: 'checks', text: 'Received', tone: 'green' };
const paid: Mark = { ...received, text: 'Paid' };
const byInstallments: Mark = { icon: 'calendar', text: 'By-Installments', tone: 'blue' };
const returned: Mark = { icon: 'reply', text: 'Returned', tone: 'purple' };
const sent: Mark = { icon: 'send', text: 'Sent', tone: 'ink-2' };

/** Shows how far an invoice has come, by an icon and a word for each state that it is in. */
@Component({
  selector: 'app-invoice-status',
  imports: [IconComponent, TranslatePipe],
  template: `
    @for (mark of marks; track mark) {
      <span [style.color]="'var(--lg-' + mark.tone + ')'">
        @if (compact && !$last) {
          <lg-icon aria-hidden="false" [name]="mark.icon" [attr.aria-label]="mark.text | translate" />
        } @else {
          <lg-icon [name]="mark.icon" />{{ mark.text | translate }}
        }
      </span>
    }
  `,
  styles: `
    :host,
    span {
      --lg-icon: 16px;
      display: inline-flex;
      gap: 4px;
      align-items: center;
      white-space: nowrap;
    }
    :host(:not([compact])) {
      gap: 12px;
    }
  `,
})
export class InvoiceStatusComponent {
  @Input({ required: true }) invoice!: Invoice;
  @Input({ required: true }) type!: InvoiceType;
  /**
   * Whether the status stands in a grid's cell: there only the last state has its word, and "sent" has a column of its
   * own.
   */
  @Input({ transform: booleanAttribute }) compact = false;

  protected get marks(): Mark[] {
    const { invoice } = this;
    const approved = invoice.status === InvoiceStatus.Approved;
    // Installments come first: a paid invoice that awaits them shows "By-Installments", whichever
    // way the money goes.
    const settled = invoice.awaitsInstallments ? byInstallments : invoiceKinds[this.type].isPayment ? paid : received;
    // A draft shows neither payment nor return, even if the invoice has them, but it can show
    // "Sent". An approved invoice that is received, returned and sent gives three marks, or in
    // compact form an icon for "Received" and then "Returned" with its word.
    return [
      approved ? (invoice.paid ? settled : open) : draft,
      ...(approved && invoice.returned ? [returned] : []),
      ...(invoice.sent && !this.compact ? [sent] : []),
    ];
  }
}
