import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ContentChild,
  ContentChildren,
  DestroyRef,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  type AfterViewInit,
  Output,
  QueryList,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import { Router } from '@angular/router';
import { anyFilter, type Filter } from '@common/filter';
import type { Permission } from '@common/permission';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { Questions } from '@core/questions';
import { recordName } from '@core/record-name';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { WayBack } from '@core/way-back';
import { ButtonComponent } from '@kit/buttons/button.component';
import { arrayStore, isArrayStore } from '@kit/data/stores';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { FloatingButtonComponent } from '@kit/layers/floating-button.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyError, notifyWarning } from '@kit/layers/notify';
import { TabsComponent } from '@kit/layers/tabs.component';
import { ListComponent, type ListCommand } from '@kit/list/list.component';
import type { DataSource } from '@kit/types';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { TextSearchComponent } from '../text-search/text-search.component';
import { CallOutcome } from './call-outcome';
import { type RowsCommand, tooMany } from './list-commands';
import { ListMemory, type ListState } from './list-memory';
import { ListActionEvent, type ListTab, type ObjectListConfig } from './object-list-config';
import { SortButtonComponent } from './sort-button.component';
import { searchByWords } from './word-search';
import { tap } from 'rxjs';

/**
 * The body of a list page: a grid on the desktop, a searchable list on phones, and under each what the user may do:
 * add, open, delete.
 */
@Component({
  selector: 'app-object-list-complex',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    FloatingButtonComponent,
    GridComponent,
    GridSettingsDirective,
    ListComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    SortButtonComponent,
    TabsComponent,
    TextSearchComponent,
    TranslatePipe,
  ],
  templateUrl: './object-list-complex.component.html',
  styleUrl: './object-list-complex.component.scss',
})
export class ObjectListComplexComponent<T extends { id?: unknown } = any> implements OnInit, AfterViewInit {
  @Input({ required: true }) config!: ObjectListConfig<T>;
  /** Whether the header shows that something is running; the list sets it itself while it deletes. */
  @Input() loading = false;
  @Output() readonly addClick = new EventEmitter<ListActionEvent<T>>();
  @Output() readonly editClick = new EventEmitter<ListActionEvent<T>>();
  /** Tells of a tap on a phone's row. Its editor opens unless the page has something better to show. */
  @Output() readonly openClick = new EventEmitter<ListActionEvent<T>>();
  /** Tells the item whose "Commands" entry was chosen. */
  @Output() readonly commandClick = new EventEmitter<T>();
  @Output() readonly selectionChanged = new EventEmitter<{ selectedRowsData: T[]; selectedRowKeys: unknown[] }>();
  @Output() readonly gridContentReady = new EventEmitter<void>();

  @ViewChild(GridComponent) readonly grid?: GridComponent<T>;
  @ViewChild(ListComponent) readonly list?: ListComponent<T>;
  @ContentChild('moreHeaderTemplate') protected readonly moreHeaderTemplate?: TemplateRef<unknown>;
  @ContentChild('buttonsHeaderTemplate') protected readonly buttonsHeaderTemplate?: TemplateRef<unknown>;
  @ContentChild('listViewItemTemplate') protected readonly listViewItemTemplate?: TemplateRef<unknown>;
  @ContentChild('beforeTemplate') protected readonly beforeTemplate?: TemplateRef<unknown>;
  @ContentChild('afterTemplate') protected readonly afterTemplate?: TemplateRef<unknown>;
  @ContentChildren(CellTemplateDirective) private readonly cells!: QueryList<CellTemplateDirective>;

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected listMenuItems: ListCommand<T>[] = [];
  protected searchValue = '';
  private readonly questions = inject(Questions);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  private readonly destroyed = inject(DestroyRef);
  private readonly memory = inject(ListMemory);
  /** The page that Back opens: where the link stood that said what the list is to show, or else the dashboard. */
  protected readonly backUrl: string;
  private kept?: ListState;
  /** The tabs of the list while another one shows what a check has found. */
  private usualTabs: ListTab[] | null = null;
  /** The command that was given last. */
  private asked?: () => void;
  private readonly outcome = new CallOutcome((wasLost) => this.readAgain(wasLost));
  private readonly businessUser = inject(SessionService).getCurrentBusinessUser().value;
  private readonly financialYear = inject(SessionService).getCurrentFinancialYear().value;

  constructor() {
    const told = this.router.url.includes('?') && this.financialYear;
    this.backUrl = (told && inject(WayBack).originIn(told)) || PageUrl.Dashboard;
  }

  ngOnInit(): void {
    const { mainSearchField, dataSource } = this.config;
    if (mainSearchField && !Array.isArray(dataSource)) {
      this.destroyed.onDestroy(searchByWords(dataSource, mainSearchField));
    }
    this.kept = this.memory.recall(this.config.title);
    const { tab, search = '' } = this.kept ?? {};
    this.searchValue = search;
    if (tab !== undefined) this.config.tab = this.config.tabs?.[tab] ?? this.config.tab;
    if (this.asList) this.listMenuItems = this.menuItems();
  }

  ngAfterViewInit(): void {
    if (this.kept?.grid) this.grid?.resume(this.kept.grid);
    if (this.kept?.list) this.list?.resume(this.kept.list);
    this.destroyed.onDestroy(
      this.memory.follow(this.config.title, () => ({
        tab: this.config.tabs?.indexOf(this.config.tab!),
        search: this.searchValue,
        grid: this.grid?.place(),
        list: this.list?.place(),
      })),
    );
  }

  getGrid(): GridComponent<T> | undefined {
    return this.grid;
  }

  getList(): ListComponent<T> | undefined {
    return this.list;
  }

  /** Reads other rows than before. What was ticked among those would go with the next command unseen. */
  reload(): void {
    this.grid?.clearSelection();
    if (this.list) void this.list.reload();
    else void this.source?.reload();
  }

  private get chosen(): T[] {
    return this.grid?.selectedRows() ?? this.list?.selectedItems ?? [];
  }

  /** The ticked rows, or else the row with the keyboard: for commands that only open or show it. */
  private get meant(): T[] {
    const { chosen, grid } = this;
    return chosen.length || !grid?.focusedRow ? chosen : [grid.focusedRow];
  }

  private rowsFor({ needsRows, action, question }: RowsCommand<T>): T[] {
    return needsRows && action && !question ? this.meant : this.chosen;
  }

  /** Whether a command can do nothing with the row that it would take. */
  protected isIdle(command: RowsCommand<T>): boolean {
    const [row] = this.rowsFor(command);
    return !!row && command.suits?.(row) === false;
  }

  /** Takes a step with the chosen rows when those are there that were asked for: the ones of before are not meant. */
  private async whenThere(step: () => void): Promise<void> {
    this.asked = step;
    await this.grid?.allSelectedRows();
    if (this.asked === step && !this.destroyed.destroyed) step();
  }

  /** Runs a command with the chosen rows. */
  protected obey(command: RowsCommand<T>): void {
    void this.whenThere(() => this.run(command));
  }

  private run(command: RowsCommand<T>): void {
    const rows = this.rowsFor(command);
    if (command.needsRows && !this.questions.needSelection(rows)) return;
    if (tooMany(rows.length, command.most)) return;
    const go = () => {
      const loading = (on: boolean) => (this.config.loading = on);
      const told = { error: (failure: unknown) => this.outcome.show(failure) };
      const call = command.call?.(rows).asObservable().pipe(tap(told));
      if (call) runRequest(call, loading, () => this.refresh());
      else command.action?.(rows, loading);
    };
    const question = command.question?.(rows) ?? (command.call && this.askUnseen(command.text, rows));
    if (question) this.messageBox.show({ ...question, type: 2, onYes: go });
    else go();
  }

  /** The question before records are changed that nobody sees, for their ticks are on other pages. */
  private askUnseen(title: Message, { length }: T[]): ReturnType<NonNullable<RowsCommand['question']>> | null {
    const { grid } = this;
    if (!grid?.picked.reachesBeyond(grid.rows())) return null;
    return { title, text: 'Do-For-x-Records', textParams: [length] };
  }

  /** Reads the rows again and stays on their page. */
  refresh(): void {
    // The rows take the keyboard again: the button that was pressed has lost the focus while it was out of use.
    const rows = (this.grid ?? this.list)!;
    rows.takesKeyboard = true;
    if (this.grid) void this.grid.refresh();
    else this.reload();
  }

  protected commands(inHeader: boolean): RowsCommand<T>[] {
    return (this.config.commands ?? []).filter(
      (one) => !!one.inHeader === inHeader && this.may(one.permission) && !(this.mobile && one.needsRows),
    );
  }

  protected openTab(index: number): void {
    this.config.tab = this.config.tabs![index];
    if (this.usualTabs) this.config.tabs = this.usualTabs.length ? this.usualTabs : undefined;
    this.usualTabs = null;
    this.reload();
  }

  /**
   * Shows what a check has found among all, whatever the tab names. It stands on a tab of its own, which goes once left. A
   * check that has found nothing says so.
   */
  showFound(text: MessageKey, field: string, values: unknown[], nothing: MessageKey): void {
    const { config } = this;
    const filter = anyFilter(values.map((value): Filter => [field, '=', value]));
    if (!filter) {
      notifyWarning(nothing);
      return this.usualTabs ? this.openTab(0) : undefined;
    }
    this.usualTabs ??= config.tabs ?? [];
    config.tab = { text, filter };
    config.tabs = [...(this.usualTabs.length ? this.usualTabs : [{ text: 'All' } as const]), config.tab];
    this.reload();
  }

  protected get asList(): boolean {
    return this.mobile || !!this.config.alwaysShowList;
  }

  protected get cellTemplates(): CellTemplateDirective[] {
    return this.cells?.toArray() ?? [];
  }

  /** Whether the whole list is on the device: a search then needs no pause. */
  protected get local(): boolean {
    return !this.source || isArrayStore(this.source.store());
  }

  protected get source(): DataSource<T> | null {
    return Array.isArray(this.config.dataSource) ? null : this.config.dataSource;
  }

  /** Whether the member has a right; where none is named, everybody may. */
  protected may(right: Permission | Permission[] | undefined): boolean {
    return right === undefined || !!this.businessUser?.hasPermission(right);
  }

  protected get mayAdd(): boolean {
    return this.config.showAdd !== false && this.may(this.config.addPermission);
  }

  /** Whether an empty list is one that has no records yet, and not only a part of those on the tab with all of them. */
  protected get mayBegin(): boolean {
    const withAll = this.config.tabs?.find(({ filter }) => !filter);
    return this.mayAdd && (!withAll || this.config.tab === withAll);
  }

  protected get mayEdit(): boolean {
    return this.config.showEdit !== false && this.may(this.config.viewPermission);
  }

  /** Whether what opens can be changed: who may add records may save them. */
  protected get maySave(): boolean {
    return this.may(this.config.addPermission);
  }

  /** Whether the page has a "View" of its own in the header. */
  protected get hasView(): boolean {
    return this.commands(true).some(({ text }) => text === 'View');
  }

  protected get mayDelete(): boolean {
    return this.config.showDelete !== false && this.may(this.config.deletePermission);
  }

  protected add(): void {
    const event = new ListActionEvent<T>();
    this.addClick.emit(event);
    if (!event.handled && this.config.detailUrl) this.open(this.config.detailUrl, false);
  }

  protected editChosen(click?: MouseEvent): void {
    void this.whenThere(() => this.edit(null, click));
  }

  protected edit(record: T | null, click?: MouseEvent): void {
    if (!this.may(this.config.viewPermission)) return;
    // By a key in the list its own row is meant, whatever is ticked on this page or another one.
    const current = document.activeElement?.closest('tbody') ? this.grid?.focusedRow : null;
    const found = record ?? current ?? this.meant[0];
    if (!found) return notifyWarning('First-Select-Row', 2000);
    const event = new ListActionEvent<T>(found, click?.ctrlKey ?? false);
    this.editClick.emit(event);
    if (!event.handled && this.config.detailUrl) this.open(`${this.config.detailUrl}/${found.id}`, event.ctrlKey);
  }

  /**
   * Answers a tap or click on a record. A tap opens a phone's row. On the desktop a click only chooses it; Enter or a
   * second click opens it.
   */
  protected tap(record: T, click: Event): void {
    const opens = click instanceof KeyboardEvent ? click.key === 'Enter' : (click as MouseEvent).detail === 2;
    if ((!this.mobile && !opens) || (click.target as Element).closest('a, button, input')) return;
    const event = new ListActionEvent<T>(record);
    this.openClick.emit(event);
    if (event.handled) return;
    if (this.config.rowUrl) this.open(`${this.config.rowUrl}/${record.id}`, false);
    else if (this.mayEdit) this.edit(record);
  }

  /** Opens the row's record on Enter or a double click, in a cell without a link or button of its own. */
  protected enterRow(event: Event): void {
    const record = this.grid?.focusedRow;
    if (record && !event.defaultPrevented && (event.target as Element).closest('tbody td')) this.tap(record, event);
  }

  protected removeChosen(): void {
    void this.whenThere(() => this.remove(null));
  }

  protected remove(record: T | null): void {
    const rows = record ? [record] : this.chosen;
    const chosen = this.questions.needSelection(rows);
    if (!chosen) return;
    this.list?.focus(); // The focus comes back there from the question.
    const several = !record && this.config.allowMultiSelect;
    const targets = several ? chosen : chosen.slice(0, 1);
    if (tooMany(targets.length, this.config.mostDeleted)) return;
    const reason = targets.map((row) => this.config.keptBecause?.(row)).find(Boolean);
    if (reason) return notifyError(reason);
    const names = targets.map(this.config.nameOf ?? ((row) => recordName(row)));
    this.questions.askDelete(names, () => this.delete(targets, !!several), 'Delete', this.config.deleteQuestion);
  }

  private delete(targets: T[], several: boolean): void {
    this.loading = true;
    const id = several ? null : Number(targets[0].id);
    this.config.removeFunction!(id, several ? targets : targets[0]).subscribe({
      next: () => {
        this.loading = false;
        this.takeAway(targets);
        this.grid?.clearSelection();
        if (this.grid) this.refresh();
      },
      error: (failure) => {
        this.loading = false;
        this.outcome.show(failure);
      },
    });
  }

  /** Reads the rows again, though they may lie on the device. */
  readAgain(wasLost: boolean): void {
    // Tried again on this page, the command would be for whatever row has come in the place of these.
    if (wasLost) this.grid?.clearSelection();
    this.source?.forget();
    this.refresh();
  }

  /**
   * Takes deleted rows out of the page's own list, where they lie on the device and are not read again from anywhere.
   */
  private takeAway(rows: T[]): void {
    const store = this.source?.store() ?? arrayStore(this.config.dataSource as T[]);
    for (const row of rows) this.list?.remove(this.source ? row.id : row);
    if (isArrayStore(store)) store.push(rows.map((data) => ({ type: 'remove', data })));
  }

  private open(page: string, newWindow: boolean): void {
    const address = PageUrl.getAppUrl(this.financialYear!, page);
    if (newWindow) window.open(address, '_blank');
    else void this.router.navigateByUrl(address);
  }

  private menuItems(): ListCommand<T>[] {
    const { listViewShowCommands, extraListCommands = [] } = this.config;
    const more: ListCommand<T> = {
      text: 'Commands',
      icon: 'more',
      action: ({ itemData }) => this.commandClick.emit(itemData),
    };
    const [text, icon] = this.maySave ? (['Edit', 'edit'] as const) : (['View', 'eye'] as const);
    const edit: ListCommand<T> = { text, icon, action: ({ itemData }) => this.edit(itemData) };
    return [...(listViewShowCommands ? [more] : []), ...(this.mayEdit ? [edit] : []), ...extraListCommands];
  }
}
