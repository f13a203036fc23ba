/*
 * Lists the receipts or payments of one type under two tabs, one row for each record or one for
 * each item. Both lists are built at the start from the same description, columns and commands,
 * where a path prefix tells whether the fields of the record lie in the row itself or under its
 * receipt. Rows of either list are led back to their records before anything is opened, copied,
 * deleted, exported or printed on forms. The lists share the side's service, but the items are
 * loaded by a call of their own.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  Injector,
  Input,
  type OnInit,
  runInInjectionContext,
  ViewChild,
} from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { projectColumn } from '@app/masterdata/project/project-column';
import { excelCommand, printCommand, shownIds } from '@app/printing/tables/list-commands';
import { ReceiptKind, ReceiptType } from '@common/enums';
import { type Filter, type LoadOptions, type Page, renameFields } from '@common/filter';
import type { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Receipt, ReceiptItemListRow } from '@core/models/receipt';
import { PageUrl } from '@core/page-url';
import { recordName } from '@core/record-name';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type Tab, TabsComponent } from '@kit/layers/tabs.component';
import type { Column } from '@kit/types';
import { type EntityList, entityList, type EntityListOptions } from '@shared/object-list/entity-list';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { chosenBefore } from '@shared/object-list/list-memory';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import type { ListActionEvent } from '@shared/object-list/object-list-config';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { tap } from 'rxjs';
import { amountColumn, dateColumn, filterByAny, numberColumn } from '../columns';
import { ReceiptListViewComponent } from './receipt-list-view.component';
import { pagesOf } from './receipt-pages';
import { ReceiptPrintSettingComponent } from './receipt-print-setting.component';
import { ReceiptSides } from './receipt-sides';

/**
 * Told apart by the property receipt, which just the rows of items have; a record with a property
 * of that name would be mistaken for an item.
 */
type Row = Receipt | ReceiptItemListRow;

const recordOf = (row: Row): Receipt => ('receipt' in row ? row.receipt : row);
/** The records of some rows, each once: several items may belong to one record. */
const recordsOf = (rows: Row[]) => [...new Map(rows.map(recordOf).map((one) => [one.id, one])).values()];

/** The receipts or payments of one type: record by record, or item by item. */
@Component({
  selector: 'app-receipts-fragment',
  imports: [
    CellTemplateDirective,
    LocalDigitsPipe,
    NgTemplateOutlet,
    ObjectListComplexComponent,
    ReceiptListViewComponent,
    ReceiptPrintSettingComponent,
    RecordLinkComponent,
    RouterLink,
    TabsComponent,
  ],
  host: { '[attr.title]': 'null' },
  templateUrl: './receipts-fragment.component.html',
  styles: `
    :host {
      display: contents;
    }
    a {
      font-weight: 600;
    }
  `,
})
export class ReceiptsFragmentComponent implements OnInit {
  @Input() title: Message = '';
  @Input() isPayment = false;
  @Input() receiptType2 = ReceiptType.Receive;
  /** The page of the records' editor. */
  @Input() detailUrl = '';
  /**
   * Names the fields as a record has them; describe() adds the prefix for the list of items.
   */
  @Input() filter: Filter = [];
  @Input() addPermissions: Permission[] = [];
  @Input() viewPermissions: Permission[] = [];
  @Input() deletePermissions: Permission[] = [];
  @Input() printPermissions: Permission[] = [];

  /**
   * Filled only once the view is drawn, so it may be used in callbacks but not while the lists are
   * being built.
   */
  @ViewChild(ObjectListComplexComponent) private readonly objectList!: ObjectListComplexComponent<Row>;
  private readonly session = inject(SessionService);
  /**
   * Read once, here and for the year below: both must be chosen before this component is created,
   * and a later change is not followed.
   */
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  protected readonly views = inject(ItemsViewService);
  /**
   * A template reaches only members of its component, so the function is offered as one.
   */
  protected readonly recordOf = recordOf;
  /**
   * The order must match that of the lists in ngOnInit(), as the index of the tab picks the list.
   */
  protected readonly tabs: Tab[] = [{ text: 'All' }, { text: 'Items' }];
  /**
   * Opens the tab that was chosen before, if one is remembered, or else the first.
   */
  protected tab: number = chosenBefore<number>(() => this.tab) ?? 0;
  protected lists: EntityList<Row>[] = [];
  protected receiptsToPrint: Receipt[] = [];
  protected printVisible = false;
  private readonly sides = inject(ReceiptSides);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly router = inject(Router);
  /**
   * Kept for the calls that run after construction, when the injection context is gone.
   */
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    // The lists depend on inputs, which are not set in the constructor. By now the injection
    // context has ended, so it is restored for whatever the builders inject.
    this.lists = runInInjectionContext(this.injector, () => [this.recordList(), this.itemList()]);
  }

  protected get kind(): ReceiptKind {
    return this.isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt;
  }

  /**
   * Undefined until ngOnInit() has finished. Code that runs while the lists are being built must
   * not read it; the commands do so only when they are carried out.
   */
  protected get list(): EntityList<Row> {
    return this.lists[this.tab];
  }

  /**
   * Leads to the editor of the record from either list: an item 31 of record 7 gives an address
   * that ends in 7.
   */
  protected addressOf(row: Row): string {
    return PageUrl.getAppUrl(this.financialYear, `${this.detailUrl}/${recordOf(row).id}`);
  }

  protected tabSelected(tab: number): void {
    this.tab = tab;
    // The tabs are drawn anew with their list, so the focus is brought back.
    const focus = () => this.element.querySelector<HTMLElement>('[role=tab][aria-selected=true]')?.focus();
    // The new tab exists in the page only after the next rendering; focusing at once would reach
    // the old one or none. The injector is passed because an event handler has no injection
    // context.
    afterNextRender(focus, { injector: this.injector });
  }

  /**
   * Takes the opening of a row over from the list: with Ctrl the editor opens in a new window or
   * tab, otherwise it replaces this page.
   */
  protected edit(event: ListActionEvent<Row>): void {
    event.handled = true;
    const address = this.addressOf(event.params!);
    if (event.ctrlKey) window.open(address, '_blank');
    else void this.router.navigateByUrl(address);
  }

  /**
   * Passes the type from the record itself, so the view starts with the right title and rights.
   */
  protected view(row: Row): void {
    const { id, receiptType2 } = recordOf(row);
    this.views.showReceipt(id, this.kind, receiptType2);
  }

  private recordList(): EntityList<Row> {
    // Only these two types get a column for the invoice; for the others the columns stay as they
    // are.
    const ofContacts = [ReceiptType.Receive, ReceiptType.Pay].includes(this.receiptType2);
    const invoice: Column<Row> = {
      dataField: 'invoice.number',
      caption: 'Invoice',
      width: 100,
      allowHeaderFiltering: false,
    };
    // The prefix is empty because the rows are the records themselves.
    const columns = this.columns('', [
      { dataField: 'description', caption: 'Description', minWidth: 200, allowHeaderFiltering: false },
      amountColumn<Row>('amount', this.business, (row) => recordOf(row).currency),
    ]);
    return entityList<Row>(this.sides.api(this.kind), {
      ...this.describe(''),
      gridColumns: ofContacts ? [...columns, { ...invoice, cellTemplate: 'invoice' }] : columns,
    });
  }

  private itemList(): EntityList<Row> {
    // Begins like the list of records; then the loading, the columns and the deletion are replaced
    // by versions that know about items.
    const list = entityList<Row>(this.sides.api(this.kind), {
      ...this.describe('receipt.'),
      // Stands after the shared description, so that nothing spread from there can override it.
      load: (options) => this.loadItems(options),
      gridColumns: this.columns('receipt.', [
        { dataField: 'item.account.name', caption: 'Account', width: 150, allowHeaderFiltering: false },
        { dataField: 'item.contact.displayName', caption: 'Contact', width: 150, allowHeaderFiltering: false },
        {
          dataField: 'item.description',
          caption: 'Description',
          minWidth: 200,
          allowHeaderFiltering: false,
          // An item without words of its own is booked under its record's.
          calculateDisplayValue: (row) => (row as ReceiptItemListRow).item.description || recordOf(row).description,
          calculateFilterExpression: filterByAny(['item.description', 'receipt.description']),
        },
        amountColumn<Row>('item.amount', this.business, (row) => recordOf(row).currency),
      ]),
    });
    // Kept before the property is overwritten below. Read later from the list, it would be the
    // replacement, which would then call itself without end.
    const remove = list.removeFunction!;
    // A deleted record takes all its items along, also those that were not chosen.
    const removeRecords = (_: unknown, rows: Row | Row[]) =>
      remove(null, recordsOf([rows].flat())).pipe(tap(() => list.mobile && this.objectList.reload()));
    // The same object is extended, not a copy, so the list that the replacement refers to is the
    // one returned here.
    return Object.assign(list, { removeFunction: removeRecords });
  }

  /** Loads the items. The server gives each the id of its record, but a list needs ids that no two rows share. */
  private async loadItems(options: LoadOptions): Promise<Page<Row>> {
    // Awaited in full before the ids are changed, so the list never sees rows with ids in common.
    const page = await this.sides.api(this.kind).itemsList(this.business, this.financialYear, options);
    // Two items 31 and 32 of record 7 both arrive with the id 7 and leave with 31 and 32. The id
    // of the record can still be had through recordOf().
    for (const row of page.data) row.id = (row.item as { id?: number }).id!;
    return page;
  }

  /** `path` leads from a row to the fields of its record. */
  private describe(path: '' | 'receipt.'): EntityListOptions<Row> {
    // Empty for records and item. for items, so that sorting by description or amount uses the
    // item's own fields, while number, date and project come from the record.
    const own = path && 'item.';
    const { menuTitle, title } = pagesOf(this.kind, this.receiptType2);
    return {
      title: this.title,
      subtitle: menuTitle ? `${menuTitle}-List` : '',
      // Names the record even for a row of an item. The name from the menu goes first, so a record
      // of type Unknown isn't called by the plain title that it shares with those of contacts.
      nameOf: (row) => recordName(recordOf(row), menuTitle ?? title),
      stateKey: `grid-receipts-${Number(this.isPayment)}-${this.receiptType2}${path && '-items'}-v1`,
      detailUrl: this.detailUrl,
      addPermission: this.addPermissions,
      viewPermission: this.viewPermissions,
      deletePermission: this.deletePermissions,
      allowMultiSelect: true,
      filter: renameFields(this.filter, (field) => path + field),
      sort: [{ selector: `${path}number`, desc: false }],
      listSearchColumns: [
        ...['description', 'number', 'amount', 'project.title'].map((field) => path + field),
        ...(own ? ['item.description', 'item.contact.displayName', 'item.account.name'] : []),
      ],
      sortColumns: [
        { dataField: `${path}number`, caption: 'Number' },
        { dataField: `${path}dateTime`, caption: 'Date' },
        { dataField: `${own}description`, caption: 'Description' },
        { dataField: `${own}amount`, caption: 'Amount' },
        { dataField: `${path}project.title`, caption: 'Project' },
      ],
      commands: this.commands(!!path),
    };
  }

  /**
   * Puts the columns that differ between the lists in the middle; those around them are the same
   * in both but for the prefix.
   */
  private columns(path: string, middle: Column<Row>[]): Column<Row>[] {
    return [
      numberColumn(`${path}number`, 'Number', 'number'),
      numberColumn(`${path}document.number`, 'Document-Title', 'document'),
      dateColumn(`${path}dateTime`, 'Date', this.business, this.financialYear),
      ...middle,
      projectColumn(`${path}project.title`, this.business, this.financialYear),
    ];
  }

  /**
   * Runs while the lists are still being built, so the callbacks must fetch the current list when
   * they are called and not before.
   */
  private commands(byItem: boolean): RowsCommand<Row>[] {
    const { business, financialYear: year, title, isPayment, printService } = this;
    // Each list has its own name for the table to be printed, as their columns differ.
    const table = byItem ? 'receiptItemsList' : 'receiptList';
    const print = printCommand(this.printPermissions, table, (tableSetting, idList) => {
      // Takes the options of the last loading, so the print follows the filter and order that the
      // user sees.
      const asked = { title, loadOptions: this.list.lastLoadOptions, tableSetting };
      if (byItem) return printService[isPayment ? 'payItemsList' : 'receiveItemsList'](business, year, asked);
      return printService[isPayment ? 'payList' : 'receiveList'](business, year, { ...asked, idList });
    });
    // Exports whole records from both lists. The command is wrapped at the end of this method, so
    // that chosen items too are turned into their records, each once.
    const excel = excelCommand(
      this.viewPermissions,
      'receipts.xlsx',
      (ids) => {
        // The order of a list of items names fields that no receipt has.
        const sort = byItem ? [] : this.list.lastLoadOptions.sort;
        // The ids are those of records in both lists, as shownIds() gets recordsOf() to translate
        // the rows.
        return this.exportService.receipt(business, year, this.kind, this.receiptType2, ids, sort);
      },
      () => shownIds(this.list, recordsOf),
    );
    return [
      { text: 'View', icon: 'eye', inHeader: true, needsRows: true, action: ([row]) => this.view(row) },
      {
        text: 'Copy',
        icon: 'copy',
        permission: this.addPermissions,
        needsRows: true,
        // Opens the same editor as for changing the record; only the action in the query tells it
        // to begin a copy.
        action: ([row]) => void this.router.navigateByUrl(`${this.addressOf(row)}?action=copy`),
      },
      print,
      {
        text: 'Print-Receipt',
        icon: 'print',
        permission: this.printPermissions,
        needsRows: true,
        most: 50,
        // Three chosen items of one record give one form, not three.
        action: (rows) => {
          this.receiptsToPrint = recordsOf(rows);
          // Shown only after the records are set, so the popup doesn't open on those of an earlier
          // choice.
          this.printVisible = true;
        },
      },
      { ...excel, action: (rows, loading) => excel.action!(recordsOf(rows), loading) },
    ];
  }
}
