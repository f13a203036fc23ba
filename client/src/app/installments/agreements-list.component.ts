/*
 * Shows the business's instalment agreements in a grid and offers commands for one row and for the
 * list as a whole. The `list` config drives the shared list component, while the templates draw
 * the number, status and contact cells and the list view's item. A click on a row's commands fills
 * `rowCommands`, which opens the action sheet; its entries go to another page, print, or set
 * `sending` for the send fragment. Export and print ask the server with the options of the list's
 * last load. The fields build on each other from top to bottom, so their order matters.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { wholeExcelCommand } from '@app/printing/tables/list-commands';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { amountColumn, choiceColumn, dateColumn, inCurrency, numberColumn } from '@app/treasury/columns';
import { agreementStatusTexts, paymentMethodTexts } from '@common/installments';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { InstallmentService } from '@core/api/installment.service';
import { PrintService } from '@core/api/print.service';
import { deliver } from '@core/deliver';
import type { InstallmentAgreement } from '@core/models/installment-agreement';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import type { Column } from '@kit/types';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { StatusMarkComponent } from '@shared/status-mark.component';
import { InstallmentAgreementListViewComponent } from './agreement-list-view.component';
import { InstallmentAgreementSendFragmentComponent } from './agreement-send-fragment.component';

const { Installment_View, Installment_Save, Installment_Delete, Installment_Print } = Permission;

/** The list of the business's instalment and loan agreements, of all its years. */
@Component({
  selector: 'app-installment-agreements-list',
  imports: [
    ActionSheetComponent,
    CardLinkComponent,
    CellTemplateDirective,
    InstallmentAgreementListViewComponent,
    InstallmentAgreementSendFragmentComponent,
    ObjectListComplexComponent,
    RouterLink,
    StatusMarkComponent,
  ],
  template: `
    <app-object-list-complex [config]="list" (commandClick)="showCommands($event)">
      <ng-template lgCell="number" let-cell>
        <a tabindex="-1" [routerLink]="address(pageUrl.InstallmentAgreementView, cell.data)">{{ cell.text }}</a>
      </ng-template>
      <ng-template lgCell="status" let-cell><app-status-mark [status]="cell.data.statusText" /></ng-template>
      <ng-template lgCell="contact" let-cell>
        <app-card-link of="contact" class="quiet" [recordId]="cell.data.contact.id" [text]="cell.text" />
      </ng-template>
      <ng-template #listViewItemTemplate let-agreement>
        <app-installment-agreement-list-view [agreement]="agreement" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
    @if (rowCommands) {
      <lg-action-sheet target="h1" [items]="rowCommands" (close)="rowCommands = null" />
    }
    @if (sending) {
      <app-installment-agreement-send-fragment
        [agreement]="sending"
        [businessUser]="businessUser"
        [financialYear]="year"
        [(visible)]="sendVisible"
      />
    }
  `,
  styles: `
    a {
      font-weight: 600;
    }
  `,
})
export class InstallmentAgreementsListComponent {
  /**
   * Set only once the template has been drawn, so read it in callbacks and not in field
   * initializers.
   */
  @ViewChild(ObjectListComplexComponent) private readonly body!: ObjectListComplexComponent;
  /**
   * User and year are read once, when the page is created. The user must be there by then: the
   * initializers below read its business and permissions at once.
   */
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly year = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly pageUrl = PageUrl;
  /**
   * The sheet is drawn while this holds items; closing it sets null again.
   */
  protected rowCommands: MenuItem[] | null = null;
  /**
   * Stays set after the dialog closes, since only `sendVisible` goes back to false. The fragment
   * is thus kept, and a later Send hands it another agreement.
   */
  protected sending: InstallmentAgreement | null = null;
  protected sendVisible = false;
  /**
   * Business and year, spread as the leading arguments of the service calls and of the date
   * column. `as const` keeps it a tuple of two, which the spread needs for its types.
   */
  private readonly books = [this.businessUser.business, this.year] as const;
  /**
   * Decides three things: whether the list's detail address is the editor or the view, and whether
   * a row offers Edit and Send.
   */
  private readonly allowSave = this.businessUser.hasPermission(Installment_Save);
  private readonly router = inject(Router);
  private readonly views = inject(ItemsViewService);
  private readonly printSettings = inject(PrintSettingService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);

  /**
   * The initializer calls `columns()` at once, so `businessUser` and `books` must be set above it.
   * The command callbacks mention `this.list` itself, which works because they run on a click,
   * when the field has its value.
   */
  protected readonly list: EntityList<InstallmentAgreement> = entityList(inject(InstallmentService), {
    title: 'Installment-Agreement-List',
    nameOf: (record) => recordName(record, 'Installment-Agreement'),
    detailUrl: this.allowSave ? PageUrl.InstallmentAgreement : PageUrl.InstallmentAgreementView,
    rowUrl: PageUrl.InstallmentAgreementView,
    stateKey: 'grid-installment-v1',
    addPermission: Installment_Save,
    viewPermission: Installment_View,
    deletePermission: Installment_Delete,
    listViewShowCommands: true,
    sort: [{ selector: 'number', desc: true }],
    listSearchColumns: ['number', 'contact.displayName', 'invoiceText', 'installmentCount'],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'date', caption: 'Date' },
      { dataField: 'contact.displayName', caption: 'Contact' },
    ],
    gridColumns: this.columns(),
    commands: [
      { text: 'View', icon: 'eye', inHeader: true, needsRows: true, action: ([{ id }]) => this.view(id) },
      wholeExcelCommand(Installment_View, 'agreements.xlsx', () =>
        this.exportService.installmentAgreements(...this.books, { loadOptions: this.list.lastLoadOptions }),
      ),
      { text: 'Print', icon: 'print', permission: Installment_Print, action: () => this.print('print') },
      { text: 'Pdf-Export', icon: 'exportpdf', permission: Installment_Print, action: () => this.print('pdf') },
    ],
  });

  /**
   * Puts the id behind the page and the whole under the current year: agreement 7 gives the page's
   * path with `/7` at its end. The links in the number column and the row commands both use it, so
   * they lead to the same address.
   */
  protected address(page: string, { id }: { id: number }): string {
    return PageUrl.getAppUrl(this.year, `${page}/${id}`);
  }

  protected open(page: string, agreement: InstallmentAgreement): void {
    void this.router.navigateByUrl(this.address(page, agreement));
  }

  protected showCommands(agreement: InstallmentAgreement): void {
    // Opens no sheet while the list is loading. A running print counts too, because `print` hands
    // the same flag to `deliver`.
    if (this.list.loading) return;
    const visible = this.allowSave;
    // Built anew for each click, so that the actions hold the agreement that was clicked.
    this.rowCommands = [
      { text: 'View', icon: 'eye', action: () => this.open(PageUrl.InstallmentAgreementView, agreement) },
      { text: 'Edit', icon: 'edit', visible, action: () => this.open(PageUrl.InstallmentAgreement, agreement) },
      {
        text: 'Print',
        icon: 'print',
        visible: this.businessUser.hasPermission(Installment_Print),
        action: () => this.print('pdf'),
      },
      {
        text: 'Send',
        icon: 'send',
        visible,
        // Sets both fields in one expression: `sending` makes the template create the fragment,
        // and `sendVisible` opens it.
        action: () => Object.assign(this, { sending: agreement, sendVisible: true }),
      },
    ];
  }

  /** Opens an agreement, which may be run from there. */
  private view(id: number): void {
    // The callback lets the view have the grid read again after a change. It looks up `body` only
    // when it runs.
    this.views.showInstallmentAgreement(id, true, () => this.body.refresh());
  }

  /**
   * Asks for the table's settings first; the request is made only when they arrive, so nothing is
   * sent if none are given.
   */
  private print(target: 'print' | 'pdf'): void {
    this.printSettings.show('installmentAgreementList', null, target === 'pdf').subscribe((tableSetting) => {
      // Read after the settings have been chosen, so the document has the options of the latest
      // load by then.
      const asked = { loadOptions: this.list.lastLoadOptions, tableSetting };
      const request = this.printService.installmentAgreementList(...this.books, asked);
      // Shows the work as the list's own loading, which also keeps the row commands shut
      // meanwhile.
      deliver(request, { target, name: 'agreements.pdf', loading: (on) => (this.list.loading = on) });
    });
  }

  /**
   * Builds the grid's columns from a few local makers. It runs while the fields are being
   * initialized, so it may use only what is set above `list`.
   */
  private columns(): Column<InstallmentAgreement>[] {
    const plain = { allowHeaderFiltering: false };
    const text = (dataField: string, caption: Message) => ({ ...plain, dataField, caption, minWidth: 200 });
    // Each amount is given the currency of its own agreement by the function. The caption comes
    // last, so it wins over one from `amountColumn`.
    const amount = (field: string, caption: Message) => ({
      ...amountColumn<InstallmentAgreement>(field, this.businessUser.business, ({ currency }) => currency),
      caption,
    });
    // The default format shows whole numbers. The interest rate passes its own, which leaves room
    // for two decimals.
    const count = (dataField: string, caption: Message, format = '0'): Column => ({
      ...plain,
      dataField,
      caption,
      format,
      dataType: 'number',
      width: 120,
    });
    // What follows a spread wins: the invoice column starts with the 200 of `text` and ends with a
    // minimum width of 120. The names in `cellTemplate` must match the `lgCell` names in the
    // page's template.
    return [
      numberColumn('number', 'Number', 'number'),
      dateColumn('date', 'Date', ...this.books),
      { ...choiceColumn('status', 'Status', agreementStatusTexts), cellTemplate: 'status' },
      { ...text('invoiceText', 'Invoice'), minWidth: 120 },
      { ...text('contact.displayName', 'Contact'), cellTemplate: 'contact' },
      text('note', 'Note'),
      amount('loan', inCurrency('Loan-Amount', this.businessUser.business.currency)),
      count('annualInterestRate', 'Annual-Interest-Rate', '#,##0.##'),
      count('installmentCount', 'Installment-Count'),
      count('installmentPeriod', 'Period'),
      amount('installmentAmount', 'Installment-Amount'),
      amount('interest', 'Interest'),
      amount('totalAmount', 'Total-Amount'),
      count('paidCount', 'Received-Count'),
      amount('paidAmount', 'Received-Amount'),
      count('remainingCount', 'Remaining-Count'),
      amount('remainingAmount', 'Remaining-Amount'),
      choiceColumn('paymentMethod', 'Payment-Method', paymentMethodTexts),
    ];
  }
}
