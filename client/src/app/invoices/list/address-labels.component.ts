/*
 * Asks in a popup for paper, label sizes and contents, and has labels printed for the invoices it
 * was given. The stored setting is read when the component is made, the form changes that object
 * in place, and only printing writes it back, so closing the popup drops the changes. A template
 * with a report file takes another request, in which the setting has no part; the form disables
 * its fields meanwhile.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { TemplateChoice } from '@app/printing/template-choice';
import { TemplateSelectComponent } from '@app/printing/template-select.component';
import { InvoiceType } from '@common/enums';
import { PrintFormType } from '@common/print/form-type';
import { paperSizes } from '@common/print/paper';
import { PrintService } from '@core/api/print.service';
import { deliver } from '@core/deliver';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/**
 * Also the beginning of the key for the template choice, so a new name here makes each device
 * forget both.
 */
const storageKey = 'addressLabelSetting';
/**
 * A field that is added here reaches devices with an older setting too, since what they have
 * stored is laid over these values.
 */
const defaults = {
  width: 90,
  height: 60,
  horizontalSpacing: 10,
  verticalSpacing: 10,
  drawReceiver: true,
  drawSender: true,
  drawInvoiceNumber: true,
  drawBorder: true,
  paperKind: 'A4-Portrait',
};

/**
 * Gives a new object each time, which the form may change without touching the defaults.
 */
function storedSetting(): typeof defaults {
  try {
    // With nothing stored, parsing 'null' gives null, and spreading null adds nothing, so the
    // defaults remain. A stored width of 70 replaces the 90 and leaves the height at 60.
    return { ...defaults, ...JSON.parse(localStorage.getItem(storageKey) ?? 'null') };
  } catch {
    return { ...defaults }; // Other content under that name is no setting.
  }
}

/** Prints a label for the parcel of each sale. The device remembers sizes and template. */
@Component({
  selector: 'app-address-labels',
  imports: [
    ButtonComponent,
    CheckBoxComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    PopupComponent,
    SelectBoxComponent,
    TemplateSelectComponent,
    ValidationGroupDirective,
  ],
  template: `
    @let designed = template.reportFileId !== 0;
    <lg-popup title="Print-Settings" [width]="600" (close)="close.emit()">
      <form lgValidationGroup (submit)="printLabels()">
        <app-template-select class="half" [choice]="template" />
        <lg-select-box
          appLocalizeSelectBox
          class="half"
          label="Paper-Kind"
          [items]="papers"
          [disabled]="designed"
          [(value)]="setting.paperKind"
        />
        @for (length of lengths; track length) {
          <lg-number-box
            format="0# mm"
            [label]="length.label"
            [min]="length.min"
            [max]="297"
            [emptyValue]="length.min"
            [disabled]="designed"
            [(value)]="setting[length.field]"
          />
        }
        <lg-check-box class="half" label="Draw-Receiver" disabled [value]="setting.drawReceiver" />
        <lg-check-box class="half" label="Draw-Sender" [disabled]="designed" [(value)]="setting.drawSender" />
        <lg-check-box
          class="half"
          label="Draw-Invoice-Number"
          [disabled]="designed"
          [(value)]="setting.drawInvoiceNumber"
        />
        <lg-check-box class="half" label="Draw-Border" [disabled]="designed" [(value)]="setting.drawBorder" />
        <lg-button submit icon="print" text="Print" look="filled" tone="success" [disabled]="loading" />
      </form>
    </lg-popup>
  `,
  styles: `
    form {
      display: grid;
      grid-template-columns: repeat(4, minmax(0, 1fr));
      gap: var(--lg-gap) 12px;
    }
    .half {
      grid-column: span 2;
    }
    lg-button {
      grid-column: 4;
    }
  `,
})
export class AddressLabelsComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) invoices: Invoice[] = [];
  @Input() loading = false;
  @Output() readonly loadingChange = new EventEmitter<boolean>();
  @Output() readonly close = new EventEmitter<void>();

  protected readonly setting = storedSetting();
  protected readonly template = new TemplateChoice();
  protected readonly papers = [...paperSizes, 'Label'];
  /**
   * The const assertion keeps the field names literal, so that the template's
   * setting[length.field] is known to be a number and each entry can be bound to a number box.
   */
  protected readonly lengths = [
    { field: 'width', label: 'Label-Width', min: 10 },
    { field: 'height', label: 'Label-Height', min: 10 },
    { field: 'horizontalSpacing', label: 'Horizontal-Spacing', min: 0 },
    { field: 'verticalSpacing', label: 'Vertical-Spacing', min: 0 },
  ] as const;
  private readonly printService = inject(PrintService);

  /**
   * The business is an input: Angular has set it by now, but not yet while the constructor and the
   * field initialisers run.
   */
  ngOnInit(): void {
    this.template.load(this.business, PrintFormType.Invoice, `${storageKey}-Template-${InvoiceType.Sales}`);
  }

  protected printLabels(): void {
    const { business, financialYear, setting, template } = this;
    // Stored before the request goes out, so the choices are kept even if printing fails.
    localStorage.setItem(storageKey, JSON.stringify(setting));
    template.store();
    const idList = this.invoices.map(({ id }) => id);
    // An id of 0 stands for no report file: sizes and check boxes then go along as the setting.
    // Otherwise the template's id and the labels flag go with the invoices' ids, and the setting
    // stays behind.
    const request = template.reportFileId
      ? this.printService.template(business, financialYear, { templateId: template.reportFileId, idList, labels: true })
      : this.printService.addressLabel(business, financialYear, { setting, idList });
    // Loading isn't set here: the parent has to bind the emitted value back, or the Print button
    // stays enabled during the request.
    deliver(request, { target: 'print', name: 'labels.pdf', loading: (on) => this.loadingChange.emit(on) });
  }
}
