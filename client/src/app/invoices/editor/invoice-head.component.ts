/*
 * Keeps the state behind the fields of an invoice's head: whether they are folded, and whether the
 * contact's reference is already taken. The invoice is read from the form on each call, so when
 * the form holds another one, that one's own answers count. A check writes its answer into a map
 * under contact and reference, and the duplicate flag only reads that map, so asking the server
 * and showing the result never wait for each other. Choices that concern the parent, such as a new
 * currency, go out as events after the form has been told.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import { InvoiceType } from '@common/enums';
import { InvoiceService } from '@core/api/invoice.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import type { Project } from '@core/models/project';
import type { Salesman } from '@core/models/salesman';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { FieldsComponent } from '@shared/records/fields.component';
import type { InvoiceForm } from './invoice-form';
import { InvoicePartyComponent } from './invoice-party.component';

/** The fields above the lines of an invoice. Phones begin with the party and the dates alone. */
@Component({
  selector: 'app-invoice-head',
  imports: [
    ButtonComponent,
    CodeTextBoxComponent,
    CurrencySelectComponent,
    DateBoxComponent,
    FieldComponent,
    FieldsComponent,
    InvoicePartyComponent,
    NumericEditableGridCellComponent,
    ProjectSelectComponent,
    SalesmanSelectComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './invoice-head.component.html',
  styleUrl: './invoice-head.component.scss',
})
export class InvoiceHeadComponent implements OnInit {
  @Input({ required: true }) form!: InvoiceForm;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() initialNumber: string | number | null = null;
  @Input() automaticCode = true;
  @Output() readonly automaticCodeChange = new EventEmitter<boolean>();
  @Output() readonly projectsLoaded = new EventEmitter<Project[] | undefined>();
  @Output() readonly salesmenLoaded = new EventEmitter<Salesman[] | undefined>();
  @Output() readonly currencyChosen = new EventEmitter<void>();
  /** Tells that the head is done: Enter has taken the party, or was pressed in a field that has no use for it. */
  @Output() readonly entered = new EventEmitter<void>();

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected folded = this.mobile;
  /** Whether another invoice has the same contact and reference; by invoice, then by these two. */
  private readonly duplicateDic = new WeakMap<Invoice, Map<string, boolean>>();
  private readonly invoiceService = inject(InvoiceService);

  ngOnInit(): void {
    // A required salesman opens the head on phones too; on the desktop it isn't folded in the
    // first place.
    if (this.form.salesmanRequired) this.unfold();
    // A copy brings its reference along.
    if (!this.form.invoice.id) this.checkDuplicateNumber();
  }

  unfold(): void {
    this.folded = false;
  }

  protected chooseCurrency(currency: string): void {
    // The form gets the currency before the event goes out, and a warning doesn't hold the event
    // back.
    const warning = this.form.setCurrency(currency);
    if (warning) notifyWarning(warning, 8000);
    this.currencyChosen.emit();
  }

  protected get isDuplicate(): boolean {
    // A pair that was never asked about and one still waiting for its answer both count as no
    // duplicate. Another contact or reference changes the key, so the old answer stops showing at
    // once.
    return !!this.duplicateDic.get(this.form.invoice)?.get(this.referenceKey);
  }

  protected checkDuplicateNumber(): void {
    const { business, invoice, kind } = this.form;
    const { id, contact, reference } = invoice;
    const known = this.duplicateDic.get(invoice) ?? new Map<string, boolean>();
    const key = this.referenceKey;
    if (![InvoiceType.Sales, InvoiceType.Bill].includes(kind.type) || !contact || !reference || known.has(key)) return;
    // The entry is made before the call, so the same pair isn't asked about twice while the answer
    // is on its way. With contact 7 and reference A1, "7,A1" is false at first, then takes the
    // server's answer; a failure deletes it, and the next check asks again. The answer goes to the
    // key it was asked for, even if the user has typed on meanwhile.
    this.duplicateDic.set(invoice, known.set(key, false));
    this.invoiceService
      .checkDuplicateReferenceNumber(business, this.financialYear, kind.type, {
        referenceNumber: reference,
        currentInvoiceId: id,
        contactId: contact.id,
      })
      .subscribe({ next: (taken) => known.set(key, taken), error: () => known.delete(key) });
  }

  private get referenceKey(): string {
    const { contact, reference } = this.form.invoice;
    // Without a contact the key begins with "undefined", under which the check stores nothing.
    return `${contact?.id},${reference}`;
  }
}
