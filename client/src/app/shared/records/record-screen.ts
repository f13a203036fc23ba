import { DestroyRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { FileRequest } from '@core/api/file-api';
import { deliver } from '@core/deliver';
import type { Permissions } from '@core/models/business-user';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import type { MenuItem } from '@kit/layers/menu-item';
import type { Observable } from 'rxjs';
import type { HistoryType } from '../app-header/history-areas';
import type { CurrencySetting } from '../currency-table/exchange-rates.service';

/** A file that the server makes, and the name under which it is saved, with its ending. */
export interface RecordFile {
  request: FileRequest;
  name: string;
}

/** The part of the description that a record's view and its editor have in common. */
export interface RecordConfig<T> {
  title: Message;
  /** What stands beside the title where that alone would be another screen's. */
  subtitle?: Message;
  /** The record's type in the history, where it has one. */
  historyType?: HistoryType;
  /** The record's type among attached files. */
  archiveType: string;
  /** The record's notes lie under this prefix and its id: "document-". */
  notePrefix: string;
  viewPermission?: Permissions;
  savePermission?: Permissions;
  /** The right to print. Without one there is neither Print nor PDF. */
  printPermission?: Permissions;
  /**
   * Prints at once. Without this function `printPopupVisible` and `printTarget` are set, for the screen's popup of
   * options.
   */
  print?(record: T): RecordFile;
  excel?(record: T): RecordFile;
  /** The settings for the header's currency table; null while there is none to show. */
  currency?(record: T): CurrencySetting | null;
}

/**
 * One record on the screen, read-only or in its editor: what `app-record-frame` asks and calls. A screen whose header
 * follows other rules overrides the getter concerned.
 */
@Directive()
export abstract class RecordScreen<T extends { id: number }, C extends RecordConfig<T> = RecordConfig<T>> {
  protected readonly session = inject(SessionService);
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly financialYear = this.session.getCurrentFinancialYear().value!;
  readonly business = this.businessUser.business;
  readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly router = inject(Router);
  protected readonly destroyRef = inject(DestroyRef);

  /** The record on the screen; it isn't there while `initializing`. */
  record!: T;
  initializing = true;
  /** Whether the record's answer was lost on the way. */
  lost = false;
  loading = false;
  /**
   * Whether the user has folded the record's fields away: hide them with `[hidden]`, so that they are still checked.
   */
  collapsed = false;
  printTarget: 'print' | 'pdf' = 'print';
  printPopupVisible = false;
  private described?: C;

  /** Describes the screen and what it may do. It is asked once, when the inputs are there. */
  protected abstract describe(): C;
  abstract back(): void;
  /** Asks for the record, also once more after its answer was lost. */
  abstract fetchRecord(): void;

  get config(): C {
    return (this.described ??= this.describe());
  }

  get title(): Message {
    return this.config.title;
  }

  /** The record's id; 0 while the record is new or not there yet. */
  get id(): number {
    return this.record?.id ?? 0;
  }

  may(permissions: Permissions): boolean {
    return this.businessUser.hasPermission(permissions);
  }

  get changed(): boolean {
    return false;
  }

  /**
   * Whether the member may view the record. Who may only save has a stored record before them too, but the server tells
   * them no more of it.
   */
  private get isViewable(): boolean {
    return this.id > 0 && this.may(this.config.viewPermission);
  }

  get showHistory(): boolean {
    return !this.mobile && this.isViewable && !!this.config.historyType;
  }

  /** Whether the header shows the record's notes and files. */
  get showAttached(): boolean {
    return this.isViewable;
  }

  get noteKey(): string {
    return this.config.notePrefix + this.id;
  }

  get showPdf(): boolean {
    return this.id > 0 && !!this.config.printPermission && this.may(this.config.printPermission);
  }

  get showPrint(): boolean {
    return !this.mobile && this.showPdf;
  }

  get showExcel(): boolean {
    return this.isViewable && !!this.config.excel;
  }

  /** Whether the screen's `#more` has anything for this member. */
  get showMore(): boolean {
    return true;
  }

  /** What stands above the record, for it can't be saved as it is, whatever is typed. */
  get hint(): MessageKey | null {
    return null;
  }

  get showCollapse(): boolean {
    return this.mobile;
  }

  get currencySetting(): CurrencySetting | null {
    return (this.record && this.config.currency?.(this.record)) ?? null;
  }

  get showEdit(): boolean {
    return false;
  }

  get showDelete(): boolean {
    return false;
  }

  get showNew(): boolean {
    return false;
  }

  get showSave(): boolean {
    return false;
  }

  get readOnly(): boolean {
    return false;
  }

  get disableSave(): boolean {
    return false;
  }

  /** The function of F4 in place of "New", while lines can be added. It is the same function each time. */
  get addLine(): (() => void) | null {
    return null;
  }

  /** The ways to save that the user chooses from, while they are shown. */
  saveChoices: MenuItem[] | null = null;

  editClick(): void {}
  deleteClick(): void {}
  newClick(): void {}
  saveClick(): void {}
  /** Is called when the exchange rates were confirmed, with that of the record's currency, or of the one that is named. */
  rateChanged(_rate: number, _currency?: string): void {}
  /** Is called when somebody has set the rate of the record himself. */
  rateTyped(rate: number): void {
    this.rateChanged(rate);
  }

  /** Prints the record, or gives its PDF. Phones don't print: they get the file. */
  print(pdf: boolean): void {
    this.beforeFile(() => {
      this.printTarget = pdf || this.mobile ? 'pdf' : 'print';
      if (this.config.print) this.deliver(this.config.print(this.record), this.printTarget);
      else this.printPopupVisible = true;
    });
  }

  export(): void {
    this.beforeFile(() => this.deliver(this.config.excel!(this.record)));
  }

  /** Goes on to a printout or a spreadsheet, which shows the record as it is stored. */
  protected beforeFile(goOn: () => void): void {
    goOn();
  }

  private deliver({ request, name }: RecordFile, target?: 'print' | 'pdf'): void {
    deliver(request, { target, name, loading: (on) => (this.loading = on) });
  }

  /**
   * Sends a request during which the screen is `loading`, as `runRequest` does.
   */
  protected run<A>(request: Observable<A>, done?: (answer: A) => void, readAgain?: () => void): void {
    runRequest(request.pipe(takeUntilDestroyed(this.destroyRef)), (on) => (this.loading = on), done, readAgain);
  }

  protected address(page: string): string {
    return PageUrl.getAppUrl(this.financialYear, page);
  }
}
