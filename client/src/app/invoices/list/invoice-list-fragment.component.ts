/*
 * Shows the invoices of one type in a list with tabs, commands and popups. The type comes from the
 * route, and kind, pages, rights, columns and commands follow from it. The command builders run
 * while the list field is initialised, so the fields they read have to stand above it, and they
 * may touch the list itself only in callbacks. Status changes and deletions end by asking for the
 * tabs' counts again. Commands that open a popup go through show, which checks the rows and keeps
 * them for it.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { invoiceKinds, returnRights } from '@common/invoice-kinds';
import { IconComponent } from '@kit/icons/icon.component';
import { InvoiceListViewComponent } from '../invoice-list-view.component';
import { invoicePages } from '../invoice-pages';
import { InvoiceStatusComponent } from '../invoice-status.component';
import { InvoicePrintSettingComponent } from '@app/printing/options/invoice-print-setting.component';
import { excelCommand, printCommand, shownIds } from '@app/printing/tables/list-commands';
import { DueDateAverageComponent } from '@app/treasury/due-date/due-date-average.component';
import { Permission } from '@common/permission';
import { InvoiceType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { ExportService } from '@core/api/export.service';
import { InvoiceService } from '@core/api/invoice.service';
import { PrintService } from '@core/api/print.service';
import { TaxCollectService } from '@core/api/tax-collect.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { notifyWarning } from '@kit/layers/notify';
import type { SortColumn } from '@shared/object-list/object-list-config';
import { deletedTogether, type EntityList, entityList } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { finalize } from 'rxjs';
import { explainInvoiceRefusal } from '../invoice-refusals';
import { AddressLabelsComponent } from './address-labels.component';
import { invoiceColumns } from './invoice-columns';
import { InvoiceProductCountFragmentComponent } from './invoice-product-count-fragment.component';
import { addressFilter, type InvoiceTab, settledTitle, statusTabs } from './invoice-tabs';
import { MoreButtonComponent } from './more-button.component';
import { RowDetailsComponent } from './row-details.component';

const idsOf = (rows: Invoice[]) => rows.map(({ id }) => id);
/**
 * The most rows that the product count accepts: 100 pass, 101 bring a warning.
 */
const mostCounted = 100;

/** The list of the year's invoices of the route's type. */
@Component({
  selector: 'app-invoice-list-fragment',
  imports: [
    AddressLabelsComponent,
    CardLinkComponent,
    CellTemplateDirective,
    DueDateAverageComponent,
    IconComponent,
    InvoiceListViewComponent,
    InvoicePrintSettingComponent,
    InvoiceProductCountFragmentComponent,
    InvoiceStatusComponent,
    MoreButtonComponent,
    ObjectListComplexComponent,
    RecordLinkComponent,
    RouterLink,
    RowDetailsComponent,
    TranslatePipe,
  ],
  templateUrl: './invoice-list-fragment.component.html',
  styleUrl: './invoice-list-fragment.component.scss',
})
export class InvoiceListFragmentComponent {
  private readonly route = inject(ActivatedRoute).snapshot;
  /**
   * Read from a snapshot, so it stays the same for the life of the component; all that is derived
   * from it below relies on that.
   */
  protected readonly invoiceType: InvoiceType = this.route.data['type'];
  protected readonly kind = invoiceKinds[this.invoiceType];
  protected readonly pages = invoicePages[this.invoiceType];
  /**
   * User and year are read once and asserted to be there, so the session must have both before
   * this component is made.
   */
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly year = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly views = inject(ItemsViewService);
  protected readonly seesWarehouseReceipts = this.businessUser.hasPermission(Permission.WarehouseReceipt_View);
  /** The rows that were chosen when a popup was asked for. */
  protected chosen: Invoice[] = [];
  /**
   * One field for all popups, so that choosing one replaces another.
   */
  protected popup: 'print' | 'labels' | 'average' | 'count' | null = null;

  private readonly service = inject(InvoiceService);
  private readonly router = inject(Router);
  private readonly explain = explainInvoiceRefusal(inject(HttpService));
  /**
   * Business and year in the order in which the service methods take them, to be spread in front
   * of the other arguments. The const assertion makes it a tuple, without which TypeScript refuses
   * such a spread.
   */
  private readonly books = [this.businessUser.business, this.year] as const;
  private readonly traded = this.kind.isTraded;
  /**
   * These same objects are handed to the list, and updateStats sets their badges later. Kinds that
   * aren't traded have no status tabs.
   */
  private readonly tabs = this.traded ? statusTabs(this.kind, this.businessUser.business) : undefined;

  /**
   * Has to stay below the fields above, as initialisers run in order. The builders of its commands
   * call inject, which works only while the component is being made. The state key differs by type
   * and by use of the inventory system, which also decides on a column, so these lists don't share
   * a stored state.
   */
  protected readonly list: EntityList<Invoice> = entityList(this.service.of(this.invoiceType), {
    title: this.kind.listTitle,
    nameOf: (record) => recordName(record, this.kind.title),
    detailUrl: this.pages.editUrl,
    stateKey: `grid-invoice-${this.invoiceType}-${Number(this.year.useInventorySystem)}-v6`,
    addPermission: this.kind.rights.save,
    // "Edit" opens the editor; reading has a command of its own.
    viewPermission: this.kind.rights.save,
    deletePermission: this.kind.rights.delete,
    allowMultiSelect: true,
    sort: [{ selector: 'number', desc: true }],
    listSearchColumns: ['number', this.traded ? 'contactTitle' : 'note', 'reference', 'totalAmount', 'project.title'],
    sortColumns: [
      { dataField: 'number', caption: 'Number' },
      { dataField: 'dateTime', caption: 'Date' },
      { dataField: 'totalAmount', caption: 'Total-Amount' },
      ...(this.traded
        ? ([
            { dataField: 'contactTitle', caption: this.kind.contactTitle },
            { dataField: 'dueDate', caption: 'Due-Date' },
            { dataField: 'toPay', caption: 'Rest' },
          ] satisfies SortColumn[])
        : []),
    ],
    tabs: this.tabs,
    rowUrl: this.pages.viewUrl,
    gridColumns: invoiceColumns(this.kind, this.businessUser, this.year),
    commands: [...this.statusCommands(), ...this.editCommands(), ...this.printCommands(), ...this.sumCommands()],
  });

  constructor() {
    // The rows may be one record or several, and [rows].flat() makes a list of either. The counts
    // are asked for again after a failure too, because finalize runs in both cases.
    this.list.removeFunction = (_, rows) =>
      this.service
        .delete(...this.books, this.invoiceType, idsOf([rows].flat()))
        .handleError(deletedTogether([rows].flat().length, this.explain))
        .pipe(finalize(() => this.updateStats()));
    this.followAddress();
    this.updateStats();
  }

  protected address(page: string, id: number): string {
    return PageUrl.getAppUrl(this.year, `${page}/${id}`);
  }

  protected open(page: string, id: number, query = ''): void {
    void this.router.navigateByUrl(this.address(page, id) + query);
  }

  /**
   * Shows the invoices that the address asks for in a tab of their own, so that nobody takes them for the whole list.
   * The tab goes once it is left.
   */
  private followAddress(): void {
    const { list } = this;
    const filter = addressFilter(this.route.queryParamMap, this.year);
    // Without a filter in the address the list keeps the tabs it was made with.
    if (!filter) return;
    list.tab = {
      text: 'Filter',
      icon: 'filter',
      filter,
      // In this getter, this is the tab and not the component, which is why the list was put into
      // a constant. The tab is visible only while it is the chosen one.
      get visible() {
        return list.tab === this;
      },
    };
    // A list without status tabs gets an All tab beside the filter, as there would be no way back
    // to the whole list otherwise. The new array leaves this.tabs as it was, so updateStats
    // doesn't touch the filter's tab.
    list.tabs = [...(this.tabs ?? [{ text: 'All' }]), list.tab];
  }

  private updateStats(): void {
    const { tabs } = this;
    if (!tabs) return;
    // A tab's count is the key under which the stats hold its number. A tab without one finds
    // undefined there and gets no badge.
    this.service
      .getStatusStats(...this.books, this.invoiceType)
      .subscribe((stats) => tabs.forEach((tab) => (tab.badge = stats[tab.count!])));
  }

  /**
   * Checks for rows itself, because the commands for the average and the product count don't set
   * needsRows.
   */
  private show(popup: NonNullable<typeof this.popup>, rows: Invoice[]): void {
    if (!rows.length) return notifyWarning('First-Check-Rows2', 2000);
    if (popup === 'count' && rows.length > mostCounted) {
      return notifyWarning(translator().translate('Maximum-Select', mostCounted), 2000);
    }
    this.chosen = rows;
    this.popup = popup;
  }

  private statusCommands(): RowsCommand<Invoice>[] {
    const { service, books, invoiceType: type } = this;
    const permission = this.kind.rights.changeStatus;
    // Where the kind names no right for changing the status, the list goes without these commands.
    if (permission === null) return [];
    type Change = (idList: number[], flag: boolean) => HttpRequest<unknown>;
    const pay: Change = (idList, paid) => service.changePaidStatus(...books, type, { idList, paid });
    const send: Change = (idList, sent) => service.changeSentStatus(...books, type, { idList, sent });
    const giveBack: Change = (idList, returned) => service.changeReturnStatus(...books, type, { idList, returned });
    // Makes two commands of one request: the first sets the mark with true, the second takes it
    // away with false and has the danger tone.
    const pair = (on: MessageKey, off: MessageKey, icon: RowsCommand['icon'], change: Change) =>
      [true, false].map((flag): RowsCommand<Invoice> => ({
        icon,
        permission,
        needsRows: true,
        text: flag ? on : off,
        tone: flag ? 'normal' : 'danger',
        // Hands back the request without subscribing to it. The counts are refreshed after a
        // refusal too, since finalize runs however the request ends.
        call: (rows) =>
          change(idsOf(rows), flag)
            .handleError(this.explain)
            .pipe(finalize(() => this.updateStats())),
      }));
    const settled = settledTitle(this.kind);
    // The first two texts are put together from the settled title, so each title that settledTitle
    // can give needs a message for Mark-As and one for Mark-As-Not. Kinds without a type of return
    // have no pair for returned.
    return [
      ...pair(`Mark-As-${settled}`, `Mark-As-Not-${settled}`, 'dollar', pay),
      ...pair('Mark-As-Sent', 'Mark-As-Not-Sent', 'send', send),
      ...(this.kind.returnedBy === null ? [] : pair('Mark-As-Returned', 'Mark-As-Not-Returned', 'reply', giveBack)),
    ];
  }

  private editCommands(): RowsCommand<Invoice>[] {
    const { returnedBy, rights } = this.kind;
    // Makes the part that Copy and Invoice-Return share: both open an editor page with the
    // invoice's id and tell it by the query what to do.
    const startFrom = (page: string, action: string, permission = [rights.save]) => ({
      permission,
      needsRows: true,
      // Only the first of the rows is used. Taking the id out of an empty list would throw, so
      // needsRows has to stay.
      action: ([{ id }]: Invoice[]) => this.open(page, id, `?action=${action}`),
    });
    const commands: RowsCommand<Invoice>[] = [{ text: 'Copy', icon: 'copy', ...startFrom(this.pages.editUrl, 'copy') }];
    if (returnedBy !== null) {
      commands.unshift({
        text: 'Invoice-Return',
        icon: 'reply',
        ...startFrom(invoicePages[returnedBy].editUrl, 'return', returnRights(this.kind)!),
      });
    }
    // Set after the unshift, so the separator belongs to Invoice-Return where there is one, and to
    // Copy otherwise.
    commands[0].separator = true;
    const action = ([{ id }]: Invoice[]) => this.views.showInvoice(id, this.invoiceType);
    return [{ text: 'View', icon: 'eye', inHeader: true, needsRows: true, action }, ...commands];
  }

  private printCommands(): RowsCommand<Invoice>[] {
    const { books, kind, invoiceType } = this;
    const { useInventorySystem } = this.year;
    // Names the print setting and, in the callback below, also the method of the print service:
    // each area needs a method there called by its name and List.
    const table = `${kind.area}List` as const;
    // Injected here and not in the callbacks, which run when inject no longer works.
    const [printService, exportService] = [inject(PrintService), inject(ExportService)];
    const ofRows = { icon: 'print', permission: kind.rights.print, needsRows: true } as const;
    const print = printCommand(
      kind.rights.print,
      `${table}${useInventorySystem ? '-inv' : ''}`,
      (tableSetting, idList) => {
        // Read only when something is printed: the list doesn't exist yet while its commands are
        // built, and the user may have changed the tab since.
        const tab: InvoiceTab | undefined = this.list.tab;
        // Only a tab with both a count and a filter gives the print a title. The one made from the
        // address has no count, so its print has an empty title.
        const title = tab?.count && tab.filter ? tab.text : '';
        return printService[table](...books, {
          title,
          loadOptions: this.list.lastLoadOptions,
          tableSetting,
          idList,
        });
      },
      {
        parameters: {
          useInventorySystem,
          payTitle: this.traded ? settledTitle(kind) : '',
          salesman: kind.withCustomer,
        },
      },
    );
    const labels: RowsCommand<Invoice> = {
      ...ofRows,
      text: 'Print-Address',
      action: (rows) => this.show('labels', rows),
    };
    // The labels are offered for sales alone, and their popup keeps its template under the sales
    // type accordingly. The Excel export takes its ids from what the list shows and its sorting
    // from the last load.
    return [
      { ...print, separator: true },
      { ...ofRows, text: 'Print-Invoice', most: 50, action: (rows) => this.show('print', rows) },
      ...(invoiceType === InvoiceType.Sales ? [labels] : []),
      excelCommand(
        kind.rights.view,
        'invoices.xlsx',
        (ids) => exportService.invoices(...books, invoiceType, ids, this.list.lastLoadOptions.sort),
        () => shownIds(this.list),
      ),
    ];
  }

  private sumCommands(): RowsCommand<Invoice>[] {
    const command = (text: Message, icon: RowsCommand['icon'], popup: 'average' | 'count'): RowsCommand<Invoice> => ({
      text,
      icon,
      separator: true,
      action: (rows) => this.show(popup, rows),
    });
    const taxCollectService = inject(TaxCollectService);
    const showTaxRecords = () => void this.router.navigateByUrl(PageUrl.getAppUrl(this.year, PageUrl.TaxCollect));
    const handOver: RowsCommand<Invoice> = {
      text: 'Send-To-Tax-Office',
      icon: 'tax',
      separator: true,
      needsRows: true,
      most: 100,
      permission: Permission.SaleInvoice_Change_Status,
      question: (rows) => ({ title: 'Warning', text: 'List-For-Tax-Office-Are-You-Sure', textParams: [rows.length] }),
      action: (rows, loading) =>
        runRequest(taxCollectService.createTaxInvoices(...this.books, idsOf(rows)), loading, showTaxRecords),
    };
    // Handing over to the tax office depends on the same two conditions as the inTaxCollect
    // column, so command and column come and go together. The product count is there for each
    // kind.
    return [
      ...(this.kind.returnedBy === null ? [] : [command('Average-Due-Date', 'chart', 'average')]),
      ...(this.kind.withCustomer && this.businessUser.allowTaxDataCollection ? [handOver] : []),
      command('Product-Quantity', 'product', 'count'),
    ];
  }
}
