/*
 * Shows a paged grid of contacts in a popup and hands the ticked ones back to the parent. Rows
 * come from the contact service for the store's business and year, and the contacts passed in
 * become the grid's picks once the view exists. OK gathers the selected rows, emits them and then
 * closes. Going back or clicking outside only closes, so the parent's list stays as it was.
 */
import { type AfterViewInit, Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { contactColumns } from '@app/masterdata/contact/contact-columns';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { SmsStore } from '../sms-store';

const leftOut = ['state', 'birthDate', 'membershipDate'];

/** Lets many contacts be ticked in their list. */
@Component({
  selector: 'app-sms-contact-picker',
  imports: [AppHeaderComponent, GridComponent, GridSettingsDirective, PopupComponent],
  template: `
    <lg-popup aria-label="Contacts" width="90%" [height]="500" closeOnOutsideClick (close)="close.emit()">
      <div>
        <app-app-header
          title="Contacts"
          showOK
          [applyTitle]="false"
          [loading]="loading"
          (okClick)="take()"
          (backClick)="close.emit()"
        />
        <lg-grid
          label="Contacts"
          selection="multiple"
          gathering
          [settings]="{ stateKey: 'grid-sms-contact-select', showPager: true, serverSide: true }"
          [dataSource]="source"
          [columns]="columns"
        />
      </div>
    </lg-popup>
  `,
  styles: `
    :host {
      display: contents;
    }
    div {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    lg-grid {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class ContactPickerComponent implements AfterViewInit {
  /** The contacts that are ticked to begin with. */
  @Input({ required: true }) contacts: Contact[] = [];
  @Output() readonly contactsChange = new EventEmitter<Contact[]>();
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Filled from the template, so it can be read from ngAfterViewInit on, not in the constructor or
   * a field initializer.
   */
  @ViewChild(GridComponent) private readonly grid!: GridComponent<Contact>;
  private readonly store = inject(SmsStore);
  private readonly api = inject(ContactService);
  protected loading = false;
  /**
   * The spread copies each column before its cellTemplate is cleared, so the objects that
   * contactColumns() returned are not changed.
   */
  protected readonly columns = contactColumns()
    .filter(({ dataField }) => !leftOut.includes(dataField!))
    .map((column) => ({ ...column, cellTemplate: undefined }));
  protected readonly source = SelectDataSourceBuilder.createCustomDataSource<Contact>({
    keyColumn: 'id',
    enablePaging: true,
    pageSize: 10,
    customSort: [{ selector: 'code', desc: false }],
    loadFunction: (options) => this.api.list(this.store.business, this.store.year, options),
    byKeyFunction: (id) => this.api.get(this.store.business, this.store.year, id).toPromise(),
  });

  ngAfterViewInit(): void {
    // The microtask moves the write past the change detection that calls this hook. Written
    // directly, it could change grid state that has already been checked in the same pass.
    queueMicrotask(() => this.grid.picked.set(this.contacts));
  }

  protected async take(): Promise<void> {
    this.loading = true;
    // Replaces the parent's list through the two-way binding rather than adding to it, so a
    // contact that was unticked is gone from the audience as well.
    this.contactsChange.emit(await this.grid.allSelectedRows());
    this.close.emit();
  }
}
