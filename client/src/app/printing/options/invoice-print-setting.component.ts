/*
 * Describes the print options of an invoice by its type and turns the choices into one of two
 * requests. The base class restores and stores the choices around these methods. A chosen template
 * leads to the template request, and otherwise the invoice request carries paper, flags and
 * payment method.
 */
import { Component, Input } from '@angular/core';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { PrintFormType } from '@common/print/form-type';
import { mayTellDebts } from '@common/rights';
import { paperSizes, thermalPaper } from '@common/print/paper';
import { PrintOptionsComponent } from './print-options.component';
import { idsOf, type Numbered, type PrintOptions, PrintPopup } from './print-popup';

/**
 * These names go into the request as they are, except `showInvoiceReceipt`, which `request`
 * renames.
 */
type Flag =
  | 'showSellerInfo'
  | 'showInvoiceReceipt'
  | 'showContactBalance'
  | 'showDueDate'
  | 'showDateTime'
  | 'showCount'
  | 'showCode';

@Component({
  selector: 'app-invoice-print-setting',
  imports: [PrintOptionsComponent],
  template: `<app-print-options [popup]="this" />`,
})
export class InvoicePrintSettingComponent extends PrintPopup<Flag> {
  @Input() type = InvoiceType.Sales;
  @Input() invoices: readonly (Numbered & { contactTitle: string })[] = [];

  protected describe(): PrintOptions {
    const { type } = this;
    // Wastage has no other party, who would owe or pay.
    const traded = invoiceKinds[type].isTraded;
    // Each key ends in the type, so every type remembers its own choices, and the changed template
    // key makes the base class read them again when the type changes. Spreading a false condition
    // adds no flags.
    return {
      template: { type: PrintFormType.Invoice, key: `Invoice-Template-${type}` },
      paper: {
        key: `Invoice-Paper-Size-${type}`,
        sizes: type === InvoiceType.Sales ? [...paperSizes, thermalPaper] : paperSizes,
      },
      flags: {
        ...(traded && {
          showSellerInfo: { label: 'Show-Business-Info', key: `Invoice-Show-Seller-Info-${type}` },
          showInvoiceReceipt: { label: 'Show-Invoice-Payments', key: `Invoice-Show-Receipt-${type}` },
          ...(mayTellDebts(this.businessUser) && {
            showContactBalance: { label: 'Show-Contact-Balance', key: `Invoice-Show-Contact-Balance-${type}` },
          }),
          showDueDate: { label: 'Show-Due-Date', key: `Invoice-Show-Due-Date-${type}` },
        }),
        showDateTime: { label: 'Show-Date-Time', key: `Invoice-Show-Date-Time-${type}` },
        showCount: { label: 'Show-Count', key: `Invoice-Show-Count-${type}` },
        showCode: { label: 'Show-Code', key: `Invoice-Show-Code-${type}` },
      },
      select: traded && {
        label: 'Payment-Method',
        key: `Invoice-Payment-Method-${type}`,
        items: ['Visible', 'Cash-Payment', 'Credit-Payment', 'Hidden'],
      },
    };
  }

  protected request() {
    const books = [this.businessUser.business, this.financialYear] as const;
    const { showInvoiceReceipt: showReceipt, ...flags } = this.flags;
    const idList = idsOf(this.invoices);
    const templateId = this.template.reportFileId;
    // A template takes over here: paper, flags and payment method are not sent with it.
    if (templateId) return this.printService.template(...books, { templateId, idList, labels: false });
    // The payment method goes out as its place in `items`, so "Credit-Payment" is sent as 2.
    // Reordering the items would change the meaning of stored choices and of requests.
    const asked = { idList, paperSize: this.paperSize, showReceipt, ...flags, paymentMethod: this.selected };
    return this.printService.invoice(...books, this.type, asked);
  }

  protected fileName(): string {
    const [first] = this.invoices;
    // Invoice 15 alone gives its number and contact title; none or several give "invoices", and
    // `first` is then not read.
    return this.invoices.length === 1 ? `${first.number} - ${first.contactTitle}` : 'invoices';
  }
}
