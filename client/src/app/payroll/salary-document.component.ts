/*
 * Edits one payroll at a time on top of `RecordEditor`, which gets its calls for loading,
 * creating, saving and exporting from `describe`. `first` fetches the accounts and the latest
 * payroll, which `createNew` needs; `start` then begins a new payroll and goes on to a stored one
 * or to the list if the address asks for it. The setting of the record decides the columns, so
 * `initUI` has to run again after another setting is taken over. `latest` hands the accounts on
 * from one payroll to the next, and `afterSave` renews it.
 */
import { afterNextRender, Component, inject, ViewChild, ViewEncapsulation } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import type { Filter } from '@common/filter';
import { type NumberFormat, translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { AccountService } from '@core/api/account.service';
import { ExportService } from '@core/api/export.service';
import { SalaryService } from '@core/api/salary.service';
import { DateHelper } from '@core/date-helper';
import type { Account } from '@core/models/account';
import type { FinancialYear } from '@core/models/financial-year';
import { SalaryDocument, type SalaryRow, type SalarySetting } from '@core/models/salary-document';
import { PageUrl } from '@core/page-url';
import { Questions } from '@core/questions';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyError } from '@kit/layers/notify';
import type { SummaryItem } from '@kit/types';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { warnOfFormerEmployees, warnOfInactive } from '@shared/records/warn-of-inactive';
import { RepetitiveTextBoxComponent } from '@shared/repetitive-text/repetitive-text-box.component';
import { concat, defaultIfEmpty, EMPTY, forkJoin, map, type Observable, switchMap, take } from 'rxjs';
import { createSetting } from './salary-accounts';
import { salaryColumns } from './salary-columns';
import { SalaryListComponent } from './salary-list.component';
import { SalaryPrintComponent } from './salary-print.component';
import { SalaryRowListViewComponent } from './salary-row-list-view.component';
import { SalarySettingComponent } from './salary-setting.component';

/** The number of empty rows that wait in a new payroll on the desktop. */
const firstRows = 5;

/** The payroll page: one payroll at a time, with the list of the year's in a popup. */
@Component({
  selector: 'app-salary-document',
  imports: [
    AdaptiveEditableGridComponent,
    ButtonComponent,
    ContactSelectComponent,
    DateBoxComponent,
    FieldsComponent,
    NumericEditableGridCellComponent,
    ProjectSelectComponent,
    RecordFrameComponent,
    RepetitiveTextBoxComponent,
    SalaryListComponent,
    SalaryPrintComponent,
    SalaryRowListViewComponent,
    SalarySettingComponent,
    SelectDatePickerTypeDirective,
    TextBoxComponent,
  ],
  // The styles must reach the grid's cells, which have tones.
  encapsulation: ViewEncapsulation.None,
  templateUrl: './salary-document.component.html',
  styleUrl: './salary-document.component.scss',
})
export class SalaryDocumentComponent extends RecordEditor<SalaryDocument> {
  /**
   * Optional, for the grid may not be on the screen; the calls to it are skipped then.
   */
  @ViewChild(AdaptiveEditableGridComponent) protected readonly grid?: AdaptiveEditableGridComponent<SalaryRow>;
  @ViewChild(SalaryPrintComponent) private readonly printer!: SalaryPrintComponent;
  @ViewChild(DateBoxComponent) private readonly date!: DateBoxComponent;
  /**
   * Belongs to the setting of the record and is rebuilt by `initUI`. `settingChanged` compares it
   * with the columns of the next setting.
   */
  protected gridColumns: EditableColumn<SalaryRow>[] = [];
  protected summaries: { totalItems: SummaryItem[] } | null = null;
  protected showSettings = false;
  /** The year's payrolls, while their list is open. */
  protected salaries: SalaryDocument[] | null = null;
  protected readonly employees: Filter = ['isEmployee', '=', true];
  protected readonly format: NumberFormat = {
    type: 'currency',
    currency: this.business.currency,
    precision: this.business.getCurrencyPrecision(this.business.currency),
  };
  /**
   * Empty rows pass, as some are kept waiting on purpose. Only a half-filled row fails.
   */
  protected readonly isValid = (row: SalaryRow) => row.isValid || row.isEmpty;
  /**
   * Meant for a row that has failed `isValid`: if it has a contact, the amount is what it lacks.
   */
  protected readonly faultOf = (row: SalaryRow) =>
    row.contact ? 'Salary-Row-Needs-Amount' : 'Salary-Row-Needs-Contact';

  /**
   * Filled by `first`. A payroll created before that would find no accounts.
   */
  private accounts: Account[] = [];
  /** The latest payroll, with whose accounts the next one goes on. */
  private latest: Pick<SalaryDocument, 'dateTime' | 'setting'> | null = null;
  private readonly service = inject(SalaryService);
  private readonly accountService = inject(AccountService);
  private readonly exportService = inject(ExportService);
  private readonly views = inject(ItemsViewService);
  private readonly questions = inject(Questions);
  /**
   * Undefined at the address of a single payroll, which counts as false.
   */
  private readonly beginsWithList: boolean = inject(ActivatedRoute).snapshot.data['showList'];
  /** The stored payroll that the address names, to be edited or copied. */
  private readonly askedId = Number(this.query.get('id') ?? this.query.get('copy'));
  /**
   * The first two arguments of most service calls here, in this order.
   */
  private readonly books = [this.business, this.financialYear] as const;

  protected describe(): RecordEditorConfig<SalaryDocument> {
    return {
      title: 'Salary-Document',
      archiveType: 'Salary',
      notePrefix: 'salary-',
      savePermission: Permission.Salary_Save,
      listUrl: PageUrl.Dashboard,
      // The year is this page's own unless a copy is taken from another one.
      load: (id, from = this.financialYear) => this.service.get(this.business, from, id),
      create: () => this.createNew(),
      // Rows go out as `toIdObject` gives them, without the ones that lack a contact or an amount.
      save: (salary) => this.service.save(...this.books, { ...salary.toIdObject(), asksFirst: true }),
      saved: 'Document-Saved',
      // Made from the record on the screen, so amounts that are not saved yet are in the file too.
      excel: (salary) => ({
        request: this.exportService.salary(...this.books, { salary: salary.toIdObject() }),
        name: 'payroll.xlsx',
      }),
    };
  }

  override get showPdf(): boolean {
    return !this.initializing;
  }

  override get showExcel(): boolean {
    return !this.initializing;
  }

  /**
   * Without a record it is disabled as well. One valid row is enough here; half-filled ones are
   * reported by `prepare` when somebody saves.
   */
  override get disableSave(): boolean {
    return !this.record?.rows.some((row) => row.isValid);
  }

  /**
   * An arrow function, because `addLine` hands it out as a bare value and it must keep its `this`.
   */
  private readonly writeOn = () => void this.grid?.writeOn((row) => row.isEmpty, 'contact');

  override get addLine() {
    return this.showSave ? this.writeOn : null;
  }

  /** Goes on to a file at once, for it shows what is on the screen, saved or not: only its date has to be right. */
  protected override beforeFile(goOn: () => void): void {
    // The result is the fault, if there is one, and that is also what can take the focus.
    const fault = this.date.validator.validate();
    if (!fault) return goOn();
    // The date may be folded away, so it is unfolded first and focused only after the next
    // rendering. The injector has to be passed, for this runs outside an injection context.
    this.collapsed = false;
    afterNextRender(() => fault.focus(), { injector: this.injector });
  }

  /**
   * Phones get a PDF even when printing was asked for.
   */
  override print(pdf: boolean): void {
    this.beforeFile(() => this.printer.ask(pdf || this.mobile ? 'pdf' : 'print'));
  }

  // ------------------------------------------------------------------------------------ Opening

  protected override first(): Observable<null> {
    // True only for a stored payroll that is to be edited; a copy is a new one.
    this.warnOfClosedYear(!!this.askedId && !this.query.has('copy'));
    // `forkJoin` emits nothing if one of its sources ends without a value. That is why
    // `findLatest` gives null rather than nothing when there is no payroll.
    return forkJoin([this.accountService.list(...this.books), this.findLatest()]).pipe(
      map(([accounts, latest]) => {
        this.accounts = accounts;
        this.latest = latest;
        return null;
      }),
    );
  }

  /** The latest payroll of the year; of the one before it while that has none. */
  private findLatest(): Observable<SalaryDocument | null> {
    // The list has to run from the newest year to the oldest, as the next place is taken for the
    // year before.
    const years = this.session.getFinancialYearList().value ?? [];
    const place = years.findIndex(({ key }) => key === this.financialYear.key);
    // The list serves only to find the newest payroll, which is then loaded by its id. A year
    // without payrolls ends empty, so that the next year gets its turn.
    const latestOf = (year: FinancialYear) =>
      this.service.list(this.business, year).pipe(
        map((all) => all.toSorted((a, b) => DateHelper.compare(b.dateTime, a.dateTime))),
        switchMap(([newest]) => (newest ? this.service.get(this.business, year, newest.id) : EMPTY)),
      );
    // `concat` asks the second year only after the first has ended, and `take` stops at the first
    // payroll. With the years 3, 2 and 1 and year 3 open, year 2 is asked only if 3 has none, and
    // year 1 not at all.
    return concat(...years.slice(place, place + 2).map(latestOf)).pipe(take(1), defaultIfEmpty(null));
  }

  protected override start(): void {
    // Comes first, so that there is a new payroll on the page while the stored one or the list is
    // loading, or if neither is asked for.
    this.begin();
    // `askedId` is 0 when the address names no payroll, for `Number(null)` is 0.
    if (this.askedId) this.editSalary({ id: this.askedId }, this.query.has('copy'), this.sourceYear);
    else if (this.beginsWithList) this.showList(true);
  }

  private createNew(): SalaryDocument {
    // Without a latest payroll the second argument is undefined, which makes `createSetting`
    // search by names. A null would not do that.
    const salary = Object.assign(new SalaryDocument(), { setting: createSetting(this.accounts, this.latest?.setting) });
    salary.rows = Array.from({ length: this.mobile ? 0 : firstRows }, () => salary.createRow());
    return salary;
  }

  protected override initUI(): void {
    // Reads the setting of the record, so a new setting must be in place before this runs.
    this.gridColumns = salaryColumns(this.record.setting, this.format);
    // Takes in the total as well, which is a number column though nobody can edit it.
    const amounts = this.gridColumns.filter(({ dataType }) => dataType === 'number');
    this.summaries = { totalItems: amounts.map(({ dataField }) => ({ column: dataField!, summaryType: 'sum' })) };
    this.keepEmptyRow();
  }

  protected override afterSave(): void {
    // Saving an older payroll changes nothing. One of the same date does take over, so saving the
    // latest payroll again with other accounts hands those on.
    const { dateTime, setting } = this.record;
    if (!this.latest || DateHelper.compare(dateTime, this.latest.dateTime) >= 0) this.latest = { dateTime, setting };
    this.keepEmptyRow();
  }

  /** Empty rows are no typed work, however many there are. */
  protected override edited() {
    // A row that counts as empty is still typed work once it has a note.
    return { rows: this.record.rows.filter(({ isEmpty, note }) => !isEmpty || note), lastId: 0 };
  }

  /**
   * Adds an empty row, for there is always one to go on typing in: behind the last one Tab would lead to its commands.
   */
  private keepEmptyRow(): void {
    // Without any rows `at(-1)` is undefined, and a row is added too. If the last one is empty
    // already, nothing happens, so this can be called as often as needed.
    const { record } = this;
    if (!this.mobile && !record.rows.at(-1)?.isEmpty) record.rows.push(record.createRow());
  }

  // ------------------------------------------------------------------------------------ Editing

  /** Takes over other accounts. Amounts whose column would go are named first, for the pay changes with them. */
  protected settingChanged(setting: SalarySetting): void {
    // The fields that would still have a column under the new setting.
    const left = new Set(salaryColumns(setting, this.format).map(({ dataField }) => dataField));
    // Only columns with an amount in some row count. One that holds nothing but zeros or blanks
    // goes without a question.
    const lost = this.gridColumns.filter(
      ({ dataField }) => !left.has(dataField) && this.record.rows.some((row) => row[dataField as keyof SalaryRow]),
    );
    // The order matters: `update` brings the rows in line with the new setting, `initUI` builds
    // the columns from it, and only then can the grid draw both. Until this runs the record is
    // untouched, so a refusal needs nothing undone.
    const onYes = () => {
      this.showSettings = false;
      this.record.setting = setting;
      this.record.update();
      this.initUI();
      this.grid?.refresh();
    };
    if (!lost.length) return onYes();
    const textParams = [lost.map(({ caption }) => translator().translate(caption!)).join(' - ')];
    this.messageBox.show({ title: 'Warning', text: 'Salary-Amounts-Are-Left-Out', textParams, type: 2, onYes });
  }

  /** Makes a row for the grid. On phones it also asks for one to edit in the place of another. */
  protected addNewRow(request: GridEditRequest<SalaryRow>): void {
    // Values that the request brings along are laid over a fresh row, so what they leave out keeps
    // its default.
    const row = Object.assign(this.record.createRow(), request.oldParams);
    Object.assign(request, { params: row, handled: true });
    if (!this.mobile) this.grid?.editWhenShown(row, 'contact');
  }

  protected contactChosen(): void {
    // The contact may have gone into the last empty row, so another one is due. It is pushed
    // straight into the array, hence the refresh.
    this.keepEmptyRow();
    this.grid?.refresh();
  }

  /**
   * The field must be one of the present columns; for another one this throws.
   */
  protected captionOf(field: string): Message {
    return this.gridColumns.find(({ dataField }) => dataField === field)!.caption!;
  }

  override save(): void {
    // Ends the edit of a cell that is still open, so that its value is in the record before the
    // rows are checked and sent.
    this.grid?.grid?.edits.finish();
    this.submit(this.config.save, () => {
      if (this.businessUser.allowDocumentView) this.views.showDocument(this.record.document!.id);
    });
  }

  /** Nothing that was typed is left out of a save: a row that is half filled holds it back. */
  protected override prepare(): boolean {
    const { rows } = this.record;
    // The first row that is neither valid nor empty, or -1.
    const place = rows.findIndex((row) => !this.isValid(row));
    // Past the check above, rows that are not valid can only be empty. Something must be left
    // without them, or there is nothing to save.
    if (place < 0) return this.rowsToSend(rows, (row) => !row.isValid).length > 0;
    const [t, row] = [translator(), rows[place]];
    // Places count from 0 but people from 1: the row at place 2 is reported as 3.
    notifyError(`${t.translate('Row-Needs-Mending', place + 1)}\n${t.translate(this.faultOf(row))}`);
    const grid = this.grid?.grid;
    void grid?.navigateToRow(grid.rowKey(row));
    return false;
  }

  // ------------------------------------------------------------------------------------ The list

  protected showList(unlessEmpty = false): void {
    // With `unlessEmpty` the popup stays closed if the year has no payrolls, so the page shows the
    // new one at once. Asked for by hand, the list opens even when empty.
    this.run(this.service.list(...this.books), (all) => (this.salaries = unlessEmpty && !all.length ? null : all));
  }

  protected editSalary({ id }: Pick<SalaryDocument, 'id'>, asCopy: boolean, from?: FinancialYear): void {
    const { openYear, financialYear } = this;
    // A closed year takes no copy: the first payroll of the new year is made from the last one of the old.
    if (asCopy && financialYear.closed && openYear) {
      const page = PageUrl.getAppUrl(openYear, PageUrl.Salary);
      // The page of the open year reads `copy` back from its address and makes the copy there.
      return void this.router.navigateByUrl(`${page}?copy=${id}&from-year=${financialYear.key}`);
    }
    // Asked before anything is loaded, since `open` replaces the record on the screen.
    this.tracker.requestLeave(() => {
      this.run(this.config.load(id, from), (salary) => {
        // Has to happen before `open`: without its id and document the payroll is a new one, and
        // saving it does not touch its source.
        if (asCopy) Object.assign(salary, { id: 0, document: null, description: '', dateTime: DateHelper.today() });
        this.salaries = null;
        this.open(salary);
        if (!asCopy) return this.renewAddress();
        // The address goes on naming the source and its year, so loading the page again makes the
        // same copy.
        this.renewAddress(`?copy=${id}${from ? `&from-year=${from.key}` : ''}`);
        // Only for copies, which carry accounts and contacts of an earlier time into a new
        // payroll.
        warnOfInactive(salary);
        warnOfFormerEmployees(salary.rows.map(({ contact }) => contact));
      });
    });
  }

  protected override placeOf(id: number): string {
    return `?id=${id}`;
  }

  protected deleteSalary({ id, dateTime, description }: SalaryDocument): void {
    const name = `${translator().formatDate(dateTime)} - ${description}`;
    this.questions.askDelete([name], () =>
      this.run(
        this.service.delete(...this.books, [id]),
        () => {
          // The list may be closed while its payroll is deleted; nothing is left then and it stays
          // closed.
          const left = this.salaries?.filter((one) => one.id !== id) ?? [];
          this.salaries = left.length ? left : null;
          // Another payroll than the one on the screen was deleted, so the editor and its address
          // stay as they are.
          if (id !== this.id) return;
          // The payroll on the screen is gone, so a new one takes its place.
          this.begin();
          this.renewAddress();
        },
        () => this.showList(),
      ),
    );
  }
}
