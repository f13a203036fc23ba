import {
  ChangeDetectorRef,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { InvoicePartyComponent } from '@app/invoices/editor/invoice-party.component';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import type { Project } from '@core/models/project';
import type { Salesman } from '@core/models/salesman';
import type { Warehouse } from '@core/models/warehouse';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import type { QuickInvoiceForm } from './quick-invoice-form';

/** The fields above a quick invoice: its number and customer, and under "More" those that seldom change. */
@Component({
  selector: 'app-quick-invoice-head',
  imports: [
    ButtonComponent,
    CodeTextBoxComponent,
    DateBoxComponent,
    InvoicePartyComponent,
    ProjectSelectComponent,
    SalesmanSelectComponent,
    TextBoxComponent,
    WarehouseSelectComponent,
  ],
  templateUrl: './quick-invoice-head.component.html',
  styles: `
    :host {
      display: block;
      padding: var(--lg-gap) var(--lg-pad);
    }
    .main,
    .more:not([hidden]) {
      display: flex;
      flex-wrap: wrap;
      gap: 6px 12px;
      align-items: start;
    }
    // Beside a wide picker the fields go on below each other, for a customer's name needs its room.
    .main > app-code-text-box {
      flex: 1 190px;
    }
    .main > app-invoice-party {
      flex: 4 240px;
    }
    .main > lg-text-box {
      flex: 3 180px;
    }
    .main > lg-button {
      margin-top: 20px; // beside the boxes, below their labels
    }
    .more:not([hidden]) {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(max(150px, 25%), 1fr));
      margin-top: 6px;
    }
  `,
})
export class QuickInvoiceHeadComponent implements OnInit {
  @Input({ required: true }) form!: QuickInvoiceForm;
  @Input() initialNumber: string | number | null = null;
  @Input() automaticCode = true;
  @Output() readonly automaticCodeChange = new EventEmitter<boolean>();
  /** Tells that the contact has changed, and perhaps the lines' prices. */
  @Output() readonly contactChanged = new EventEmitter<void>();
  /** Tells that lines may have got their warehouse. */
  @Output() readonly warehouseChanged = new EventEmitter<void>();
  @Output() readonly projectsLoaded = new EventEmitter<Project[] | undefined>();
  @Output() readonly salesmenLoaded = new EventEmitter<Salesman[] | undefined>();
  @Output() readonly warehousesLoaded = new EventEmitter<Warehouse[] | undefined>();

  @ViewChild(WarehouseSelectComponent) private readonly warehouse?: WarehouseSelectComponent;
  protected moreHeaderVisible = false;
  private readonly group = inject(ValidationGroupDirective);
  private readonly view = inject(ChangeDetectorRef);

  ngOnInit(): void {
    this.moreHeaderVisible = this.form.salesmanRequired;
  }

  /** Marks the fields that are not right and leads to the first, also where that lies under "More". */
  validate(): boolean {
    const { isValid, brokenRules } = this.group.validate();
    if (isValid || this.moreHeaderVisible) return isValid;
    // Hidden fields take no focus, so only trying tells where the field lies.
    this.showMore();
    brokenRules[0].focus();
    this.moreHeaderVisible = !!document.activeElement?.closest('.more');
    return false;
  }

  /** Leads to the warehouse, which the lines lack. */
  askWarehouse(): void {
    this.showMore();
    this.warehouse!.focus();
  }

  private showMore(): void {
    this.moreHeaderVisible = true;
    this.view.detectChanges();
  }
}
