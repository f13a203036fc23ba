/*
 * Lets the user choose a record and prints the form on the canvas with it. The form's type decides
 * which picker, title and width are shown; the picker writes the record into `chosen` under that
 * type. On OK, `print` takes the id from there, builds the form from the canvas and passes the
 * service's answer to `deliver`. The parent holds `visible` and `loading` and is told through
 * events when to change them, and a successful delivery asks it to close the popup.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { InstallmentAgreementSelectComponent } from '@app/installments/agreement-select.component';
import { InvoiceSelectComponent } from '@app/invoices/invoice-select.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { CheckSelectComponent } from '@app/treasury/check/check-select.component';
import { InvoiceType } from '@common/enums';
import { PrintFormType } from '@common/print/form-type';
import { FormDesignerService } from '@core/api/form-designer.service';
import { deliver } from '@core/deliver';
import type { Context } from '@core/session.service';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import type { BehaviourHandler } from '../canvas/behaviour-handler';
import { DocumentSelectComponent } from '../pickers/document-select.component';
import { ReceiptSelectComponent } from '../pickers/receipt-select.component';
import { WarehouseReceiptSelectComponent } from '../pickers/warehouse-receipt-select.component';
import { DesignerPopupComponent } from './designer-popup.component';

/**
 * Barcode labels have no picker of their own, since `kind` turns them into products. For each
 * other type the `Record` below makes the compiler demand an entry.
 */
type Kind = Exclude<PrintFormType, PrintFormType.ProductBarcode>;

/**
 * The title and the width in pixels of the popup for each kind. The keys also give `chosen` its
 * entries.
 */
const pickers: Record<Kind, [title: Message, width: number]> = {
  [PrintFormType.Invoice]: ['Select-Invoice', 600],
  [PrintFormType.WarehouseReceipt]: ['Select-Warehouse-Receipt', 600],
  [PrintFormType.Document]: ['Select-Document', 600],
  [PrintFormType.InstallmentAgreement]: ['Select-Installment-Agreement', 600],
  [PrintFormType.Receipt]: ['Select-Receipt', 600],
  [PrintFormType.Contact]: ['Select-Contact', 400],
  [PrintFormType.Product]: ['Select-Product', 400],
  [PrintFormType.Check]: ['Select-Bank-Check', 400],
};

/** Prints the form on the paper, saved or not, with one real record. */
@Component({
  selector: 'app-test-print',
  imports: [
    CheckSelectComponent,
    ContactSelectComponent,
    DesignerPopupComponent,
    DocumentSelectComponent,
    InstallmentAgreementSelectComponent,
    InvoiceSelectComponent,
    LocalizeSelectBoxDirective,
    ProductSelectComponent,
    RadioGroupComponent,
    ReceiptSelectComponent,
    WarehouseReceiptSelectComponent,
  ],
  template: `
    @if (visible) {
      @let user = context.businessUser;
      @let year = context.financialYear;
      <app-designer-popup
        [title]="pickers[kind][0]"
        [width]="pickers[kind][1]"
        [loading]="loading"
        (ok)="print()"
        (close)="close.emit()"
      >
        @switch (kind) {
          @case (kinds.Invoice) {
            <lg-radio-group
              title="Type"
              appLocalizeSelectBox
              valueExpr="id"
              displayExpr="text"
              [items]="invoiceTypes"
              [(value)]="invoiceType"
            />
            <app-invoice-select
              required
              [label]="getSelectInvoiceTitle()"
              [businessUser]="user"
              [financialYear]="year"
              [invoiceType]="invoiceType"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.WarehouseReceipt) {
            <lg-radio-group
              title="Type"
              appLocalizeSelectBox
              valueExpr="id"
              displayExpr="text"
              [items]="directions"
              [(value)]="receiving"
            />
            <app-warehouse-receipt-select
              required
              label="Warehouse-Receipt"
              [businessUser]="user"
              [financialYear]="year"
              [receiving]="receiving"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.Document) {
            <app-document-select
              required
              label="Document-Title"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.InstallmentAgreement) {
            <app-installment-agreement-select
              required
              label="Installment-Agreement"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.Receipt) {
            <app-receipt-select
              required
              label="Receive"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.Contact) {
            <app-contact-select
              required
              label="Contact"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.Product) {
            <app-product-select
              required
              label="Product"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
          @case (kinds.Check) {
            <app-check-select
              required
              paid
              label="Bank-Check"
              [businessUser]="user"
              [financialYear]="year"
              [(value)]="chosen[kind]"
            />
          }
        }
      </app-designer-popup>
    }
  `,
})
export class TestPrintComponent {
  @Input({ required: true }) canvas!: BehaviourHandler;
  /**
   * The pickers and `print` take business and year from the same context, so a record is looked
   * for where it will be printed from.
   */
  @Input({ required: true }) context!: Context;
  /**
   * Hiding removes only the popup from the template. The component and its fields live on, which
   * is why the last choices are there when it is shown again.
   */
  @Input() visible = false;
  /**
   * Never set in this class: `print` only emits `loadingChange`, and the header shows the loading
   * once the parent has passed the value back.
   */
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();
  @Output() readonly close = new EventEmitter<void>();

  /** The chosen record of each kind, which stays from one test print to the next. */
  protected readonly chosen: Record<string, any> = Object.fromEntries(Object.keys(pickers).map((kind) => [kind, null]));
  /**
   * Goes to the invoice picker and chooses its label. It isn't sent when printing, where the id of
   * the record is enough.
   */
  protected invoiceType = InvoiceType.Sales;
  /**
   * True for "In" and false for "Out"; like the invoice type, it only serves the picker.
   */
  protected receiving = true;
  protected readonly kinds = PrintFormType;
  protected readonly pickers = pickers;
  /**
   * Has to contain the initial `invoiceType`, and any other value it may be given, because
   * `getSelectInvoiceTitle` relies on finding an entry.
   */
  protected readonly invoiceTypes: { id: InvoiceType; text: MessageKey }[] = [
    { id: InvoiceType.Sales, text: 'Sales-Invoice' },
    { id: InvoiceType.Bill, text: 'Bill-Invoice' },
    { id: InvoiceType.SalesReturn, text: 'Sales-Return-Invoice' },
    { id: InvoiceType.PurchaseReturn, text: 'Purchase-Return-Invoice' },
    { id: InvoiceType.Wastage, text: 'Wastage-Invoice' },
  ];
  /**
   * The ids are booleans, so the radio group can write its value straight into `receiving`.
   */
  protected readonly directions = [
    { id: true, text: 'In' },
    { id: false, text: 'Out' },
  ];
  private readonly formDesignerService = inject(FormDesignerService);

  /** The kind of record, which is that of the form: it could print no other. Labels are printed with a product. */
  protected get kind(): Kind {
    // Read from the canvas at each call and not kept, so the picker follows when a form of another
    // type is opened.
    const { type } = this.canvas.reportFile;
    // A form for barcode labels thus gets the title "Select-Product", a width of 400 and the
    // record last chosen for products. The comparison also narrows the type: what is left on the
    // other branch is a `Kind`.
    return type === PrintFormType.ProductBarcode ? PrintFormType.Product : type;
  }

  protected getSelectInvoiceTitle(): Message {
    // The `!` holds because the radio group offers just the ids of this list, and the initial
    // value is one of them.
    return this.invoiceTypes.find(({ id }) => id === this.invoiceType)!.text;
  }

  protected print(): void {
    // An entry is null until something is chosen, hence the `?.`. `chosen` holds `any`, so the
    // written type is what lets the compiler check the id from here on.
    const id: number | undefined = this.chosen[this.kind]?.id;
    // The pickers are required, so the frame's validation should stop an empty choice before this.
    // The check also narrows `id` to a number for the call below.
    if (!id) return;
    const { businessUser, financialYear } = this.context;
    // The form is built anew for each print and sent whole, so changes on the canvas since the
    // last test are in it.
    const form = this.canvas.createReportFile();
    deliver(this.formDesignerService.print(businessUser.business, financialYear, form, id), {
      target: 'open',
      name: `${form.name}.pdf`,
      // Passes the start and the end of the request on to the parent, which feeds them back
      // through `loading`.
      loading: (on) => this.loadingChange.emit(on),
      // Closes only after a successful delivery. Otherwise the popup stays open with the chosen
      // record, and OK can be pressed again.
      done: (delivered) => delivered && this.close.emit(),
    });
  }
}
