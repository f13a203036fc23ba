import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterContentInit,
  booleanAttribute,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  Output,
  type SimpleChanges,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { Questions } from '@core/questions';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { afterPaint } from '@kit/after-paint';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { type GridOptions, GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { FloatingButtonComponent } from '@kit/layers/floating-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyWarning } from '@kit/layers/notify';
import { PopoverComponent } from '@kit/layers/popover.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { type ListCommand, ListComponent } from '@kit/list/list.component';
import type { Column, SummaryItem } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { NumericEditableGridCellComponent } from '../numeric-keypad/numeric-editable-grid-cell.component';
import { TextSearchComponent } from '../text-search/text-search.component';
import { type EditableColumn, searchFields, toGridColumn } from './editable-column';
import { GridEditRequest } from './grid-edit-request';
import { RowFormComponent } from './row-form.component';

/** One more command in each row. */
export interface RowCommand<R = any> {
  cssClass?: string;
  hint?: Message;
  icon?: IconName;
  text?: Message;
  onClick(event: { row: { data: R } }): void;
}

/** A condition on a row: a field's path, or a function. */
type RowTest<R> = string | ((row: R) => unknown) | null | undefined;

const smallestPage = 10;

/**
 * Edits a list of rows that the page holds: in a data grid on the desktop, as a list with a form for each row on
 * phones. It changes the list in place, tells of it by `edited` and sends nothing anywhere. The page describes the
 * columns and gives the templates: `#editTemplate` (an editor, chosen by `template`, for its `cellInfo`),
 * `#cellTemplate1` to 5 and `#listItemTemplate`.
 */
@Component({
  selector: 'app-adaptive-editable-grid',
  host: { '[attr.title]': 'null' },
  // An editor that happens to be open in an empty row is no field of the page's form, and holds no save back.
  hostDirectives: [ValidationGroupDirective],
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    FieldComponent,
    FloatingButtonComponent,
    GridComponent,
    GridSettingsDirective,
    IconComponent,
    ListComponent,
    NgTemplateOutlet,
    NumericEditableGridCellComponent,
    PopoverComponent,
    PopupComponent,
    RowFormComponent,
    TextSearchComponent,
    TooltipDirective,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './adaptive-editable-grid.component.html',
  styleUrl: './adaptive-editable-grid.component.scss',
})
export class AdaptiveEditableGridComponent<R extends object = any> implements OnChanges, AfterContentInit {
  @Input({ required: true }) data: R[] | null = null;
  @Input({ required: true }) columns: EditableColumn<R>[] = [];
  @Input() title: Message = '';
  @Input({ transform: booleanAttribute }) loading = false;
  @Input({ transform: booleanAttribute }) showHeader = true;
  @Input({ transform: booleanAttribute }) allowAdd = true;
  /** Whether rows can be edited on phones although none can be added. */
  @Input({ transform: booleanAttribute }) allowEdit = false;
  @Input({ transform: booleanAttribute }) allowDelete = true;
  @Input({ transform: booleanAttribute }) allowCopy = false;
  @Input({ transform: booleanAttribute }) allowSave = true;
  /**
   * Whether rows can be moved. Positions are those on the screen, so pages that allow this turn sorting and filtering
   * off.
   */
  @Input({ transform: booleanAttribute }) allowMove = false;
  @Input({ transform: booleanAttribute }) allowDeleteAll = false;
  @Input({ transform: booleanAttribute }) allowExcelExport = false;
  @Input({ transform: booleanAttribute }) allowGridFilter = true;
  @Input({ transform: booleanAttribute }) allowGridSort = true;
  @Input({ transform: booleanAttribute }) allowListSearch = true;
  @Input({ transform: booleanAttribute }) showListAddButton = true;
  @Input({ transform: booleanAttribute }) showRowNumber = false;
  /**
   * Whether there are pages. Without them all rows stand together and scroll, so that typing never meets a page's end.
   */
  @Input({ transform: booleanAttribute }) paging = true;
  /** Whether several rows can be selected: "Delete all" then means those. */
  @Input({ transform: booleanAttribute }) multiSelect = false;
  @Input() validateExpr: RowTest<R>;
  /** Tells why a row is not valid, one reason a line. */
  @Input() validationErrorExpr: ((row: R) => string) | null | undefined;
  /** Tells whether a row is locked: it can be read and copied, not changed or deleted. */
  @Input() lockedExpr: RowTest<R>;
  /** Tells whether a row still waits to be written in. Under any sorting typing goes on from there in no other record. */
  @Input() waitsExpr: RowTest<R>;
  @Input() summary: { totalItems: SummaryItem[] } | null = null;
  @Input() stateKey = '';
  /** Whether the page begins with the keyboard in the rows. */
  @Input({ transform: booleanAttribute }) takesKeyboard = false;
  /** Whether Enter goes down the column, and not on to the next cell. */
  @Input({ transform: booleanAttribute }) entersDown = false;
  /** The field that identifies a row; without it the row object itself does. */
  @Input() gridKey = '';
  @Input() customCommandButton: RowCommand<R> | null = null;

  @Output() readonly addRequest = new EventEmitter<GridEditRequest<R>>();
  @Output() readonly copyRequest = new EventEmitter<GridEditRequest<R>>();
  /** Tells that the rows have changed: a value, or their number. */
  @Output() readonly edited = new EventEmitter<void>();
  /** Tells the copy that a phone's form edits, after each change there. */
  @Output() readonly formEdited = new EventEmitter<R>();
  /** Tells the positions, counted from 1, between which the page must move a row. */
  @Output() readonly moved = new EventEmitter<{ from: number; to: number }>();
  @Output() readonly saveClicked = new EventEmitter<R[]>();
  @Output() readonly closeClicked = new EventEmitter<void>();
  @Output() readonly exportToExcel = new EventEmitter<void>();
  /** Tells the key of the row in which the keyboard is now. */
  @Output() readonly focusedRowCHanged = new EventEmitter<unknown>();
  @Output() readonly itemTap = new EventEmitter<R>();

  @ContentChild('editTemplate') protected readonly editTemplate?: TemplateRef<unknown>;
  @ContentChild('listItemTemplate') protected readonly listItemTemplate?: TemplateRef<unknown>;
  @ContentChild('cellTemplate1') private readonly cellTemplate1?: TemplateRef<unknown>;
  @ContentChild('cellTemplate2') private readonly cellTemplate2?: TemplateRef<unknown>;
  @ContentChild('cellTemplate3') private readonly cellTemplate3?: TemplateRef<unknown>;
  @ContentChild('cellTemplate4') private readonly cellTemplate4?: TemplateRef<unknown>;
  @ContentChild('cellTemplate5') private readonly cellTemplate5?: TemplateRef<unknown>;

  /** The data grid of the desktop, for work that a page does on it itself. */
  @ViewChild(GridComponent) readonly grid?: GridComponent<R>;
  /** The list of the phone. */
  @ViewChild(ListComponent) readonly list?: ListComponent<R>;

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly questions = inject(Questions);

  protected gridColumns: Column<R>[] = [];
  protected gridSettings: Partial<GridOptions> = {};
  protected cellTemplates: CellTemplateDirective[] = [];
  /** The key of the row that has the keyboard: its commands are reached with Tab. */
  protected focusedKey: unknown;
  /** The row whose faults are being read, and its mark. */
  protected explained: { row: R; at: HTMLElement } | null = null;
  protected move: { from: number; to: number } | null = null;
  /** The cell of a new row in which typing goes on. */
  private awaited: { row: R; field: string } | null = null;

  protected searchFields: string[] = [];
  protected searchValue = '';
  protected editMenu: ListCommand<R>[] = [];
  protected readonly addMenu: MenuItem[] = [{ text: 'Add', icon: 'plus', action: () => this.add() }];
  /** The copy that is being edited in the form. */
  protected currentItemToEdit: R | null = null;
  /** The place that the copy will take; -1 for a new row. */
  protected currentItemToEditIndex = -1;

  constructor() {
    if (this.mobile) return;
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const zone = inject(NgZone);
    // Keys are heard outside the zone: only those that mean something here are worth a look at the whole page.
    zone.runOutsideAngular(() =>
      element.addEventListener('keydown', (event) => {
        if (event.key in this.commands) zone.run(() => this.obey(event));
      }),
    );
  }

  ngOnChanges(changes: SimpleChanges) {
    const some = (...names: (keyof this & string)[]) => names.some((name) => name in changes);
    if (some('columns', 'allowDelete', 'allowCopy', 'customCommandButton')) {
      this.searchFields = searchFields(this.columns);
      this.gridColumns = [this.statusColumn, ...this.columns.map(toGridColumn), ...this.commandColumn()];
    }
    const isNew = !this.gridSettings.pageSize;
    if (isNew || some('summary', 'stateKey', 'gridKey', 'allowGridFilter', 'allowGridSort')) this.setUpGrid();
    if (some('allowAdd', 'allowEdit')) {
      this.editMenu =
        this.allowAdd || this.allowEdit
          ? [{ text: 'Edit', icon: 'edit', action: ({ itemData }) => this.editRow(itemData) }]
          : [];
    }
    if (some('data')) this.fitPage();
  }

  ngAfterContentInit() {
    const { cellTemplate1, cellTemplate2, cellTemplate3, cellTemplate4, cellTemplate5 } = this;
    const given = { cellTemplate1, cellTemplate2, cellTemplate3, cellTemplate4, cellTemplate5 };
    this.cellTemplates = Object.entries(given).flatMap(([lgCell, template]) =>
      template ? [{ lgCell, template }] : [],
    );
  }

  // ------------------------------------------------------------------------------------------- Rows

  isValid(row: R): boolean {
    return holds(this.validateExpr, row, true);
  }

  protected readonly waits = (row: R) => holds(this.waitsExpr, row, false);

  isLocked(row: R): boolean {
    return holds(this.lockedExpr, row, false);
  }

  /** Asks the page for a new row and takes it over; on phones when its form is confirmed. */
  add(): void {
    const params = this.ask(this.addRequest);
    if (params) this.addAndShowEdit(params);
  }

  /** Behind the last cell typing goes on in a new row. Under a filter it ends there: a new row would clear it. */
  protected typeOn(): void {
    if (this.allowAdd && !this.loading && !this.grid!.filters.isActive()) this.add();
  }

  /** Leads the keyboard to the first row that waits to be written, or else to a new one. */
  async writeOn(waits: (row: R) => boolean, field: string): Promise<void> {
    const row = this.data!.find(waits);
    if (!row || !this.grid) return this.add();
    this.grid.editCell(await this.grid.showRow(this.grid.rowKey(row)), field);
  }

  /** Puts a row that the page has made at the end of the list. */
  addToData(row: R): void {
    // Ticks may stand on a page that is left now: the bin would take what nobody looks at.
    this.grid?.clearSelection();
    this.data!.push(row);
    this.rowsChanged(row);
  }

  addAndShowEdit(row: R): void {
    if (this.mobile) this.openForm(row, -1);
    else this.addToData(row);
  }

  protected copy(row: R): void {
    if (!this.allowCopy || this.placeOf(row) < 0) return;
    const params = this.ask(this.copyRequest, row);
    if (!params) return;
    // The page may have filled an empty row that was there already.
    if (!this.data!.includes(params)) this.data!.push(params);
    this.rowsChanged(params);
  }

  protected delete(row: R): void {
    if (!this.allowDelete) return;
    // The next line moves under the bin, where Enter would delete that one too, so the keyboard goes back to the column where
    // it was. After the last line it goes up to the one that is left.
    const line = document.activeElement?.closest('tr');
    const above = line?.previousElementSibling as HTMLTableRowElement | null | undefined;
    const column = this.grid?.place().column;
    const place = this.grid?.layout.shown().findIndex(({ id }) => id === column) ?? -1;
    (above && !line!.nextElementSibling ? above : line)?.cells[place]?.focus({ preventScroll: true });
    this.removeFromList({ itemData: row });
    if (!this.data!.length) afterPaint(() => this.grid?.focus());
  }

  removeFromList({ itemData }: { itemData: R }): void {
    const place = this.placeOf(itemData);
    if (place < 0) return;
    if (this.isLocked(itemData)) return notifyWarning('Row-Is-Locked');
    this.data!.splice(place, 1);
    this.rowsChanged();
  }

  /** Whether the bin in the header takes the ticked rows alone. */
  protected get deletesTicked(): boolean {
    return !this.mobile && this.multiSelect;
  }

  protected deleteAll(): void {
    // On phones a search may have left out some.
    const inSight = this.list?.items() ?? this.data!;
    const rows = this.deletesTicked ? this.questions.needSelection(this.grid!.selectedRows()) : inSight;
    if (!rows?.length) return;
    const gone = new Set(rows.filter((row) => !this.isLocked(row)));
    if (!gone.size) return notifyWarning('Row-Is-Locked');
    this.questions.askDelete(gone.size, () => {
      const left = this.data!.filter((row) => !gone.has(row));
      this.data!.splice(0, this.data!.length, ...left);
      this.rowsChanged();
    });
  }

  save(): void {
    if (this.loading) return;
    void this.grid?.saveEditData();
    this.saveClicked.emit(this.data!);
  }

  private ask(request: EventEmitter<GridEditRequest<R>>, oldParams?: R): R | null {
    const question = new GridEditRequest<R>(oldParams);
    request.emit(question);
    return question.handled ? question.params : null;
  }

  private placeOf(row: R): number {
    const { key } = row as { key?: unknown };
    return this.data!.findIndex((other) => (key ? (other as { key?: unknown }).key === key : other === row));
  }

  /** Shows the rows anew after the page itself has added, moved or changed some. */
  refresh(added?: R): void {
    this.fitPage();
    // A new row would not pass the filters, and adding would seem to do nothing. Sorted, it would stand above others, and
    // typing would go on in these.
    if (added && this.grid?.filters.isActive()) this.grid.clearFilters();
    if (added && this.grid?.layout.sortItems().length) this.grid.clearSorting();
    void this.grid?.refresh().then(() => added && this.showRow(added));
    void this.list?.refresh().then(() => added && this.list!.show(added));
  }

  /** Opens a cell of a row that is just being added, which may turn the page first. */
  editWhenShown(row: R, field: string): void {
    this.awaited = { row, field };
  }

  private rowsChanged(added?: R): void {
    this.refresh(added);
    this.edited.emit();
  }

  /**
   * Turns to the row's page. The keyboard stays where it is, unless typing goes on in the row or the old cell has gone
   * with its page.
   */
  private async showRow(row: R): Promise<void> {
    const grid = this.grid!;
    const { pages, element } = grid;
    const hadKeyboard = element.contains(document.activeElement);
    const place = await grid.showRow(grid.rowKey(row));
    const { awaited } = this;
    // Before the next key arrives, which would overwrite the old cell.
    if (awaited?.row === row) {
      this.awaited = null;
      if (grid.editCell(place, awaited.field)) return;
    }
    if (hadKeyboard && grid.pages?.index !== pages?.index) await grid.navigateToRow(grid.rowKey(row));
    else grid.cellElement(place, 0)?.scrollIntoView({ block: 'nearest' });
  }

  // ------------------------------------------------------------------------------------------- Desktop

  private readonly statusColumn: Column<R> = {
    name: 'status',
    caption: '#',
    cellTemplate: 'status',
    cssClass: 'status',
    width: 44,
    alignment: 'center',
    fixed: true,
    allowHiding: false,
    allowReordering: false,
    allowResizing: false,
  };

  private commandColumn(): Column<R>[] {
    const count = [this.allowDelete, this.allowCopy, this.customCommandButton].filter(Boolean).length;
    if (!count) return [];
    const width = 50 + 30 * (count - 1);
    return [
      { ...this.statusColumn, name: 'commands', caption: '', cellTemplate: 'commands', width, fixedPosition: 'end' },
    ];
  }

  private setUpGrid(): void {
    this.gridSettings = {
      stateKey: this.stateKey,
      key: this.gridKey,
      showRowNumber: false,
      showPager: this.paging,
      pageSize: smallestPage,
      showFilterRow: this.allowGridFilter,
      allowFilter: this.allowGridFilter,
      allowSort: this.allowGridSort,
      summaries: this.summary?.totalItems.map(({ summaryType: type, ...item }) => ({ type, ...item })) ?? [],
    };
  }

  /** Puts all rows on one page where they are so few that there is no pager. */
  private fitPage(): void {
    const size = this.grid?.pages?.size ?? smallestPage;
    if ((this.data?.length ?? 0) <= smallestPage && size < smallestPage)
      this.grid!.configure({ pageSize: smallestPage });
  }

  /** The row's number among all rows, by which messages name it: also while others stand above it in the grid. */
  protected position(row: R, shownAt: number): number {
    const { index, size } = this.grid?.pages ?? { index: 0, size: 0 };
    const place = index * size + shownAt;
    return (this.data![place] === row ? place : this.placeOf(row)) + 1;
  }

  protected rowFocused(key: unknown): void {
    this.focusedKey = key;
    this.focusedRowCHanged.emit(key);
  }

  protected hasKeyboard(row: R): boolean {
    return this.focusedKey !== undefined && this.grid?.rowKey(row) === this.focusedKey;
  }

  /** Tells what is wrong with a row while the pointer or the keyboard is on its mark. */
  protected explain(row: R | null | undefined, at: EventTarget | null = null): void {
    this.explained = row && this.validationErrorExpr && !this.isValid(row) ? { row, at: at as HTMLElement } : null;
  }

  protected lookAt(place: EventTarget | null): void {
    const { row, column } = this.grid!.placeOf(place as Element);
    this.explain(column?.options.name === 'status' ? this.grid!.rows()[row] : null, place);
  }

  protected confirmMove(): void {
    const { move } = this;
    this.move = null;
    if (move) this.moved.emit(move);
  }

  /** The keys of the page that the grid answers. One that nobody listens to here stays with the page. */
  private readonly commands: Record<string, () => boolean> = {
    F4: () => {
      if (!this.allowAdd || !this.addRequest.observed) return false;
      if (!this.loading) this.add();
      return true;
    },
    F8: () => {
      void this.grid?.saveEditData();
      if (!this.allowSave || !this.saveClicked.observed) return false;
      this.save();
      return true;
    },
    F10: () => {
      if (!this.closeClicked.observed) return false;
      this.closeClicked.emit();
      return true;
    },
  };

  private obey(event: KeyboardEvent): void {
    // A key that is held down repeats itself; the command is meant once.
    if (event.defaultPrevented || (!event.repeat && !this.commands[event.key]())) return;
    event.preventDefault();
    event.stopPropagation();
  }

  // ------------------------------------------------------------------------------------------- Phone

  protected editRow(row: R): void {
    this.itemTap.emit(row);
    if (this.isLocked(row)) return notifyWarning('Row-Is-Locked');
    const params = this.ask(this.addRequest, row);
    if (!params) return;
    this.takeOver(row, params);
    this.takeOver(row, params); // Setting one field of a record may change another that was set before it.
    this.openForm(params, this.data!.indexOf(row));
  }

  private takeOver(from: R, to: R): void {
    for (const { dataField } of this.columns) {
      const value = dataField && Utils.parseValue(from, dataField);
      if (dataField && Utils.parseValue(to, dataField) !== value) Utils.setValue(to, dataField, value);
    }
  }

  private openForm(row: R, place: number): void {
    this.currentItemToEdit = row;
    this.currentItemToEditIndex = place;
  }

  protected closeForm(): void {
    this.currentItemToEdit = null;
  }

  protected deleteInForm(): void {
    this.closeForm();
    this.removeFromList({ itemData: this.data![this.currentItemToEditIndex] });
  }

  protected confirmForm(): void {
    const { currentItemToEdit: row, currentItemToEditIndex: place } = this;
    this.closeForm();
    if (!row) return;
    if (place < 0) {
      this.searchValue = '';
      this.addToData(row);
    } else {
      this.data![place] = row;
      this.rowsChanged();
    }
  }
}

function holds<R>(test: RowTest<R>, row: R, otherwise: boolean): boolean {
  if (typeof test === 'function') return !!test(row);
  return typeof test === 'string' && test ? !!Utils.parseValue(row, test) : otherwise;
}
