/*
 * Shows date, project, carrier, delivery and note, and writes each change straight into the
 * receipt object that the host has passed. There is no copy and no event for a change, so the host
 * finds the values in its own object when it saves. The element itself makes no box, which lets
 * the fields take their places in the host's grid, where the note spans two columns.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Project } from '@core/models/project';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';

/** The fields that the full and the quick receipt have alike; they stand in the host's `app-fields`. */
@Component({
  selector: 'app-warehouse-receipt-fields',
  imports: [DateBoxComponent, ProjectSelectComponent, TextBoxComponent],
  template: `
    <lg-date-box
      required
      label="Date"
      [min]="financialYear.startDate"
      [max]="financialYear.endDate"
      [readOnly]="readOnly"
      [value]="receipt.dateTime"
      (valueChange)="receipt.dateTime = $event!"
    />
    <app-project-select
      showClearButton
      label="Project"
      [required]="businessUser.mustChooseProject"
      [businessUser]="businessUser"
      [financialYear]="financialYear"
      [readOnly]="readOnly"
      [(value)]="receipt.project"
      (dataLoaded)="projectsLoaded.emit($event)"
    />
    <lg-text-box label="Carrier" [maxLength]="200" [readOnly]="readOnly" [(value)]="receipt.freight" />
    <lg-text-box label="Delivery" [maxLength]="200" [readOnly]="readOnly" [(value)]="receipt.delivery" />
    <lg-text-box class="notes" label="Note" [maxLength]="1000" [readOnly]="readOnly" [(value)]="receipt.notes" />
  `,
  styles: `
    :host {
      display: contents;
    }
    .notes {
      grid-column: span 2;
    }
  `,
})
export class WarehouseReceiptFieldsComponent {
  /**
   * Narrowed to the fields used here, so that the quick receipt fits as well as the full one. The
   * object is changed in place.
   */
  @Input({ required: true }) receipt!: Pick<
    WarehouseReceipt,
    'dateTime' | 'project' | 'freight' | 'delivery' | 'notes'
  >;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Locks all the fields at once.
   */
  @Input() readOnly = false;
  /**
   * Only hands the loaded list on; choosing a default project is left to the host.
   */
  @Output() readonly projectsLoaded = new EventEmitter<Project[] | undefined>();
}
