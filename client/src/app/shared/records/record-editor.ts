import { Location } from '@angular/common';
import {
  afterNextRender,
  Directive,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { isRate } from '@common/money';
import type { BusinessAndYears } from '@core/api/business.service';
import { ContactService } from '@core/api/contact.service';
import { CurrentBusiness } from '@core/current-business';
import { DateHelper } from '@core/date-helper';
import { HttpFailure, type HttpRequest, isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import type { Project } from '@core/models/project';
import { marked } from '@core/random-id';
import { followSave } from '@core/saving';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { goOnInYear } from '@core/same-page';
import { explainRefusal } from '@core/server-message-translator';
import { Today } from '@core/today';
import { WayBack } from '@core/way-back';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors, notifyError, notifySuccess, notifyWarning } from '@kit/layers/notify';
import { forkJoin, NEVER, type Observable, of, tap, throwError } from 'rxjs';
import { ExchangeRatesService } from '../currency-table/exchange-rates.service';
import { stillOffered } from '../select/still-offered';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';
import { RecordFrameComponent } from './record-frame.component';
import { type RecordConfig, RecordScreen } from './record-screen';
import { dropClosed, warnOfInactive } from './warn-of-inactive';

export interface EditedRecord {
  id: number;
  number?: number | string;
  /** The code, which master data has in place of a number. */
  code?: string;
  dateTime?: Date | null;
  project?: Project | null;
  /** The currency of a record that is in one, and the rate by which it goes. */
  currency?: string;
  currencyRate?: number;
  /** Whether the member has no access to a part of the stored record, and so can't change it. */
  isPartlyClosed?: boolean;
  /** Whether the time is over in which the member may change the stored record. */
  isEditTimeOver?: boolean;
}

export interface RecordEditorConfig<T> extends RecordConfig<T> {
  /** The page that Back opens; without one the host hears of it by `close`. */
  listUrl?: string;
  /** Reads a stored record; one of which a new one is made may lie in another year than the open one. */
  load(id: number, year?: FinancialYear): Observable<T>;
  /** Makes a new record; it is given the one that was shown before, for its date. */
  create(previous: T | undefined): T;
  /** Makes a new record of a stored one, for "?action=copy". Its id is 0 already. */
  copy?(record: T): void;
  save(record: T): HttpRequest<T>;
  /** The message after a save. */
  saved: Message;
}

/**
 * The base of all editors of records, around `app-record-frame`. It opens the record that the
 * address names, a copy of it or a new one, watches for unsaved changes, and saves.
 */
@Directive()
export abstract class RecordEditor<T extends EditedRecord>
  extends RecordScreen<T, RecordEditorConfig<T>>
  implements OnInit
{
  /** Whether selects read their records anew. Switch it off over a screen whose selects are in use. */
  @Input() resetCache = true;
  @Output() readonly close = new EventEmitter<void>();
  /** Tells of a save, with the record as the server has stored it. */
  @Output() readonly saved = new EventEmitter<T>();

  @ViewChild(RecordFrameComponent) protected readonly frame!: RecordFrameComponent;
  protected readonly messageBox = inject(MessageBoxService);
  protected readonly http = inject(HttpService);
  protected readonly injector = inject(Injector);
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly location = inject(Location);
  private readonly wayBack = inject(WayBack);
  protected readonly selects = inject(SelectDataSourceBuilder);
  protected readonly tracker = new UnsavedChangesTracker();
  private readonly exchangeRates = inject(ExchangeRatesService);
  private readonly today = inject(Today);
  protected readonly current = inject(CurrentBusiness);
  private readonly contacts = inject(ContactService);

  protected readonly query = this.route.queryParamMap;
  /** The "action" in the address: "copy" and the like. It speaks of the first record only. */
  protected action = this.query.get('action') ?? '';
  /** The record's id in the address; 0 for a new record. */
  protected readonly routeId = Number(this.route.paramMap.get('id')) || 0;
  /** Whether the records belong to a year, and are deleted with it. */
  protected readonly isOfYear: boolean = true;
  automaticCode = true;
  /** The number that "Automatic" brings back; null in a new record. */
  initialNumber: number | string | null = null;
  defaultProject: Project | null = null;
  /** The record's own rates by currency: that with which it was written, and those that somebody has typed since. */
  private ownRates = new Map<string | undefined, number | undefined>();
  /** The row on the screen, counted from 1, of each line that was sent. */
  private sentRows: number[] = [];

  ngOnInit(): void {
    if (this.resetCache) this.selects.resetCache();
    this.today.turned.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((past) => this.dayTurned(past));
    this.fetchRecord();
  }

  fetchRecord(): void {
    this.lost = false;
    forkJoin([this.first(), this.renewRates()])
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: ([record]) => this.start(record),
        error: (failure) => {
          this.lost = isUnanswered(failure);
          if (!this.lost) this.leave();
        },
      });
  }

  /** The name of the record, with the number that is stored. */
  override get title(): Message {
    const { heading, initialNumber } = this;
    return initialNumber ? madeText(`${translator().translate(heading)} ${initialNumber}`) : heading;
  }

  protected get heading(): Message {
    return this.config.title;
  }

  // ------------------------------------------------------------------------------------ What an editor fills in

  /** Builds what the screen shows of `record`: after loading, copying and New. */
  protected initUI(): void {}

  /**
   * The object that is edited in place of the record's own members until `prepare` writes it there, such as its rows.
   */
  protected edited(): object {
    return {};
  }

  /** The parts of the record beside whose contact the screen shows a balance. */
  protected debtors(): { contact: Contact | null }[] {
    return [];
  }

  /** Checks the rows and writes them into the record. False, having shown what is wrong, holds the save back. */
  protected prepare(): boolean {
    return true;
  }

  /** Runs after a save; `record` is now the server's answer. */
  protected afterSave(): void {}

  /** The ways to save, where the user has to choose; each calls `save` or `submit`. */
  protected choices(): MenuItem[] {
    return [];
  }

  /** A copy, a return and what else comes of another record has a project already, or belongs to none. */
  protected takesDefaultProject(): boolean {
    return this.id === 0 && !this.record.project && !['copy', 'return'].includes(this.action);
  }

  /** Gives the record to begin with; null for a new one. A refusal closes the editor. */
  protected first(): Observable<T | null> {
    const open = this.openYear;
    const isMade = this.routeId ? ['copy', 'return'].includes(this.action) : this.query.has('contact');
    if (this.financialYear.closed && open && isMade) return this.goOnIn(open);
    if (!this.routeId) {
      this.warnOfClosedYear();
      return of(null);
    }
    if (!this.may(this.config.viewPermission)) return throwError(() => new Error('Object-Access-Denied'));
    this.warnOfClosedYear(true);
    return this.config.load(this.routeId, this.sourceYear);
  }

  /** The year that takes new records. */
  protected get openYear(): FinancialYear | undefined {
    return this.session.getFinancialYearList().value?.find(({ closed }) => !closed);
  }

  /** The year that the address names for the record of which a new one is made. */
  protected get sourceYear(): FinancialYear | undefined {
    return this.findYear(this.query.get('from-year'));
  }

  protected findYear(key: string | null): FinancialYear | undefined {
    return this.session.getFinancialYearList().value?.find((year) => year.key === key);
  }

  /** Makes the new record in the open year, for a closed one takes none; the address says where its source lies. */
  private goOnIn(open: FinancialYear): Observable<never> {
    const { key } = this.financialYear;
    const address = `${this.router.url.replace(key, open.key)}&from-year=${key}`;
    void this.router.navigateByUrl(address, { replaceUrl: true });
    return NEVER;
  }

  /** Shows what `first` has given. */
  protected start(record: T | null): void {
    if (!record) return this.begin();
    if (this.action === 'copy' && this.config.copy) {
      record.id = 0;
      this.config.copy(record);
      dropClosed(record);
      warnOfInactive(record);
    }
    this.open(record);
    if (this.sourceYear) this.renewBalances().subscribe();
  }

  // ------------------------------------------------------------------------------------ Opening

  /** Shows a record, which counts as unchanged. */
  protected open(record: T): void {
    this.frame?.leave();
    this.automaticCode = true;
    if (!record.id && 'dateTime' in record) this.dateIntoYear(record);
    this.openedOn = DateHelper.today();
    this.take(record);
    this.initUI();
    this.initializing = false;
    this.frame?.group.reset();
    this.resetSnapshot();
    // On phones the focus would call up the keyboard over the form.
    if (!this.mobile) afterNextRender(() => this.frame.focusFirst(), { injector: this.injector });
  }

  /** The day on which the record came on the screen. */
  private openedOn = DateHelper.today();

  /**
   * Who has closed a year before its end goes on in one that is yet to begin: its records take its first day. In one that has
   * ended, the next record takes the day of the one before, if that was opened there as well: the last days are caught up with.
   */
  private dateIntoYear(record: T): void {
    const { endDate } = this.financialYear;
    const isCatchingUp = this.id && DateHelper.compare(this.openedOn, endDate) > 0;
    const before = isCatchingUp ? this.record.dateTime : null;
    for (const [name, value] of Object.entries(record)) {
      if (!(value instanceof Date)) continue;
      const day = before && DateHelper.compare(value, endDate) > 0 ? before : this.financialYear.firstDayFrom(value);
      Object.assign(record, { [name]: day });
    }
  }

  /** Begins a new record, without a question about the old one. */
  protected begin(): void {
    const record = this.config.create(this.record);
    if ('project' in record) record.project ??= this.defaultProject;
    this.open(record);
  }

  /** Runs once the next record has begun: it goes by what holds by now, for a page may stay open all day. */
  protected afterNew(): void {}

  override newClick(): void {
    this.tracker.requestNew().subscribe(() => {
      this.action = '';
      if (this.resetCache) {
        this.selects.begun.next();
        this.selects.renew();
      }
      this.renewRates().subscribe();
      this.begin();
      this.afterNew();
      this.renewAddress();
    });
  }

  /**
   * Names the record on the screen in the address, and nothing else: a page that is loaded again must bring back this one,
   * and not what it was opened with. A copy that isn't stored yet is brought back by the `place` of its source.
   */
  protected renewAddress(place = ''): void {
    if (!this.config.listUrl) return;
    const [page] = this.location.path().split('?');
    const isShown = this.id && this.may(this.config.viewPermission);
    const address = page.replace(/\/\d+$/, '') + (isShown ? this.placeOf(this.id) : place);
    this.location.replaceState(address, '', this.location.getState());
  }

  /** What stands behind the page's address for a stored record. */
  protected placeOf(id: number): string {
    return `/${id}`;
  }

  protected warnOfClosedYear(isStored = false): void {
    if (!this.financialYear.closed) return;
    // Phones have no "Copy" in their lists.
    const mayCopy = this.config.copy && this.openYear && !this.mobile && this.may(this.config.savePermission);
    const stored = mayCopy ? 'Closed-Year-Gives-Copies' : 'Financial-Year-Is-Closed';
    notifyWarning(isStored ? stored : 'Financial-Year-Closed2');
  }

  /** Gives a new record the default project; bind it to `dataLoaded` of the project select. */
  selectDefaultProject(projects?: Project[]): void {
    const before = this.defaultProject;
    this.defaultProject = this.businessUser.defaultProjectAmong(projects) ?? stillOffered(before, projects);
    this.preset(() => {
      // The record may have begun with a default that is out of use by now.
      if (!this.id && before && this.record.project === before) this.record.project = null;
      if (this.takesDefaultProject()) this.record.project = this.defaultProject;
    });
  }

  /** Whether a new record is dated by who writes it, and not by what it was made from. */
  protected get isOfToday(): boolean {
    return !this.id;
  }

  /** Whether the dates of a new record go on with the day. One that somebody has begun keeps the day on which that was. */
  protected get followsDay(): boolean {
    return this.isOfToday && !this.tracker.hasChangedDiscardTime();
  }

  /** Gives a new record that waited over midnight the present day. */
  protected dayTurned(past: Date): void {
    if (this.initializing || !this.followsDay) return;
    for (const [name, value] of Object.entries(this.record)) {
      if (value instanceof Date && !DateHelper.compare(value, past))
        Object.assign(this.record, { [name]: DateHelper.today() });
    }
    this.tracker.moveDay(past, DateHelper.today());
  }

  protected take(record: T): void {
    this.record = marked(record);
    this.initialNumber = record.id ? (record.number ?? record.code ?? null) : null;
  }

  // ------------------------------------------------------------------------------------ Unsaved changes

  protected resetSnapshot(): void {
    const { currency, currencyRate } = this.record;
    this.ownRates = new Map([[currency, currencyRate]]);
    this.tracker.resetSnapshot({ toJSON: () => ({ ...this.record, ...this.edited() }) });
  }

  /** Sets a default that comes late. It is no change of the user's, and must not hide one either. */
  protected preset(change: () => void): void {
    const changed = this.tracker.hasChangedDiscardTime();
    change();
    if (!changed) this.resetSnapshot();
  }

  override get changed(): boolean {
    return this.tracker.hasChanged();
  }

  /**
   * Goes on to a printout, which shows what is stored. With unsaved changes it asks first: the paper would differ from
   * the screen.
   */
  protected override beforeFile(goOn: () => void): void {
    if (!this.tracker.hasChangedDiscardTime()) return goOn();
    this.messageBox.show({ title: 'Warning', text: 'Print-Stored-Are-You-Sure', type: 2, onYes: goOn });
  }

  /** Leaves the editor. The guard asks about the changes on a page; an editor in a popup asks itself. */
  back(): void {
    if (this.config.listUrl) this.leave();
    else this.tracker.requestLeave(() => this.leave());
  }

  protected leave(): void {
    if (this.config.listUrl) this.wayBack.leaveRecord(this.financialYear, this.config.listUrl);
    else this.close.emit();
  }

  // ------------------------------------------------------------------------------------ Saving

  /** A record that goes by exchange rates begins with those that the business has by now. */
  private renewRates(): Observable<unknown> {
    return this.config.currency ? this.exchangeRates.renew() : of(null);
  }

  /**
   * Takes the present rate of a currency that the record has come to use, or asks for one that nobody has entered;
   * `rateChanged` follows. Back in a currency for which it has a rate of its own, the record goes by that.
   */
  protected takeRate(currency: string, done = (_rate: number) => {}): void {
    const own = this.ownRates.get(currency);
    if (isRate(own)) return this.rateChanged(own, currency);
    this.exchangeRates
      .ask(currency, this.currencySetting)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((rate) => {
        this.rateChanged(rate, currency);
        done(rate);
      });
  }

  override rateTyped(rate: number): void {
    this.ownRates.set(this.record.currency, rate);
    super.rateTyped(rate);
  }

  /** Holds a save back that lacks the rate of a currency. The sums follow from the rate, so the user looks them over first. */
  protected awaitRate(currency: string): false {
    this.takeRate(currency, (rate) => {
      const amount = translator().formatNumber(rate);
      notifyError(madeText(translator().translate('Exchange-Rate-Taken', currency, amount)), 10_000);
    });
    return false;
  }

  /** The day on which the record is booked. */
  protected get day(): Date | null | undefined {
    return this.record.dateTime;
  }

  /** Where the record's day lies: -1 before the year, 1 after it, and 0 within. */
  private get besideYear(): -1 | 0 | 1 {
    const { day } = this;
    const { startDate, endDate } = this.financialYear;
    if (!day) return 0;
    return DateHelper.compare(day, endDate) > 0 ? 1 : day < startDate ? -1 : 0;
  }

  /** Whether a new record lies in a year that is yet to begin, and so on its first day. */
  private get beginsLater(): boolean {
    return !this.id && 'dateTime' in this.record && DateHelper.today() < this.financialYear.startDate;
  }

  override get hint(): MessageKey | null {
    // Somebody may have closed or deleted the year while the record was being written.
    if (this.financialYear.closed) {
      const years = this.session.getFinancialYearList().value;
      if (years && !years.some(({ key }) => key === this.financialYear.key)) return 'Financial-Year-Not-Found';
      return this.id ? null : 'Financial-Year-Closed2';
    }
    if (this.fixedBy && this.may(this.config.savePermission)) return this.fixedBy;
    if (this.beginsLater) return 'Financial-Year-Begins-Later';
    return this.besideYear > 0 ? this.financialYear.endedHint(this.businessUser.isAdmin()) : null;
  }

  /** Why a stored record is closed to a member who may save such; null where it isn't. */
  private get fixedBy(): MessageKey | null {
    if (!this.id) return null;
    const { isPartlyClosed, isEditTimeOver } = this.record;
    return isPartlyClosed ? 'Record-Partly-Closed' : isEditTimeOver ? 'Edit-Time-Is-Over' : null;
  }

  get maySave(): boolean {
    return this.may(this.config.savePermission) && !this.fixedBy;
  }

  override get readOnly(): boolean {
    return !this.maySave;
  }

  override get showNew(): boolean {
    return !this.initializing && this.may(this.config.savePermission);
  }

  override get showSave(): boolean {
    return !this.initializing && this.maySave;
  }

  override get showCollapse(): boolean {
    return !this.initializing;
  }

  override saveClick(): void {
    const choices = this.choices();
    if (choices.length) this.saveChoices = choices;
    else this.save();
  }

  save(): void {
    this.submit((record) => this.config.save(record));
  }

  /**
   * Sends a request of the editor. The form is locked meanwhile, for the answer would be at odds with what is typed.
   */
  protected override run<A>(request: Observable<A>, done?: (answer: A) => void, readAgain?: () => void): void {
    super.run(this.tracker.follow(request), done, readAgain);
  }

  /** Sends what leaves the record as it is, such as its receipt: a lost answer puts nothing in doubt that is typed here. */
  protected runBeside<A>(request: Observable<A>, done?: (answer: A) => void): void {
    super.run(followSave(request), done);
  }

  /** Checks the fields, and shows what is wrong. */
  protected validate(fields: { validate(): boolean } = this.frame): boolean {
    const isValid = fields.validate();
    // Somebody else may have given the year other bounds meanwhile, or opened the next one, in which the date is right.
    if (!isValid && this.besideYear) this.renewYear(() => this.yearRenewed());
    return isValid;
  }

  /** Saves after all, if the year takes the date by now. The field learns its new bounds with the next drawing. */
  private yearRenewed(): void {
    if (!this.besideYear) afterNextRender(() => queueMicrotask(() => this.saveClick()), { injector: this.injector });
  }

  /** Sends a record whose fields and rows are right; `done` follows on success. */
  protected submit(call: (record: T) => HttpRequest<T>, done = () => {}): void {
    if (this.loading || !this.validate() || !this.prepare()) return;
    clearErrors();
    const request = call(this.record).handleError((failure) => {
      const told = this.explainRows(failure);
      if (failure instanceof HttpFailure) this.keepTyped(failure);
      // Whoever says no to a question goes on with what holds by now.
      else this.renewBalances().subscribe();
      return told;
    });
    this.run(request, (record) => {
      this.take(record);
      this.renewAddress();
      this.afterSave();
      this.resetSnapshot();
      notifySuccess(this.config.saved, 2000);
      this.saved.emit(record);
      done();
    });
  }

  /** Lets what was typed be saved all the same where a colleague has meanwhile done away with its place. */
  protected keepTyped({ status, error }: HttpFailure): void {
    if (/^Financial-Year-(Not-Found|Is-Closed)$/.test(error)) this.renewYear();
    else if (status === 404 && this.id) {
      this.becomeNew();
      notifyError('Deleted-Save-As-New', 60_000);
    }
    // The lists go on offering what the server doesn't find any more.
    else if (/-Not-Found$/.test(error)) this.selects.renew();
  }

  /** Makes a new record of one that was deleted. */
  protected becomeNew(): void {
    const { record } = this;
    record.id = 0;
    this.take(record);
    // The next record may have got the number by now.
    if (this.automaticCode) {
      if (record.number) record.number = typeof record.number === 'number' ? 0 : '';
      if (record.code) record.code = '';
    }
    this.tracker.lookAgain();
    this.renewAddress();
  }

  /**
   * Learns what has become of the year. Where somebody has closed it, or deleted it with all its records, what was typed
   * may go on in the open one; `goOn` follows where it is open still.
   */
  private renewYear(goOn = () => {}): void {
    this.run(this.current.renew(), ({ years }: BusinessAndYears) => {
      const { financialYear } = this;
      const stored = years.some(({ key }) => key === financialYear.key);
      if (stored && !financialYear.closed) return goOn();
      // A stored record stays in its year.
      if (stored && this.id) return;
      financialYear.closed = true;
      this.session.setFinancialYearList(years);
      const { openYear, staysBehind } = this;
      if (!openYear) return;
      if (staysBehind) {
        if (stored) this.messageBox.show({ title: 'Warning', text: staysBehind, textParams: [financialYear.name] });
        return;
      }
      this.messageBox.show({
        title: 'Warning',
        text: stored ? 'Year-Closed-Go-On' : 'Year-Deleted-Go-On',
        textParams: [financialYear.name, openYear.name],
        type: 2,
        onYes: () => {
          this.moveTo(openYear);
          if (!stored && this.isOfYear) {
            // The record that the address names has gone with the year, so a copy of it can't be made again.
            if (this.id) this.becomeNew();
            else this.renewAddress();
            this.tracker.countAsChanged();
          }
          if (this.beginsLater) this.preset(() => this.dateIntoYear(this.record));
        },
      });
    });
  }

  /** Why nobody needs the record any more once its year is closed; null where it can go on in another one. */
  protected get staysBehind(): MessageKey | null {
    return null;
  }

  /** Goes on in another year with all that is on the screen, whose parts all hold this editor's year. */
  protected moveTo(year: FinancialYear): void {
    const { key } = this.financialYear;
    const path = this.location.path();
    // What the new record is made of stays where it is.
    const source = /\/\d+\?action=|\?copy=/.test(path) && !path.includes('from-year=') ? `&from-year=${key}` : '';
    const address = path.replace(key, year.key) + source;
    Object.assign(this.financialYear, year);
    this.session.setCurrentFinancialYear(this.financialYear);
    this.location.replaceState(address, '', this.location.getState());
    goOnInYear(this.router, year.key);
    clearErrors();
    this.selects.renew();
    this.renewBalances().subscribe();
  }

  /** Reads the record's contacts anew: another year may know other debts, and so may a colleague. */
  protected renewBalances(): Observable<unknown> {
    const reads = this.debtors().map((place) => {
      const { contact } = place;
      if (!contact) return of(null);
      const take = (renewed: Contact) => {
        if (place.contact === contact) this.preset(() => (place.contact = renewed));
      };
      const request = this.contacts.get(this.business, this.financialYear, contact.id);
      return request.handleError(() => of(contact)).pipe(tap(take));
    });
    return forkJoin(reads);
  }

  /** Tells why the rows that were sent are refused, naming each by its place on the screen. */
  protected readonly explainRows = explainRefusal(this.http, (line) => this.sentRows[line] ?? line + 1);

  /** Answers the rows that are sent, for `prepare`. A refusal then names the row where it stands on the screen. */
  protected rowsToSend<R>(rows: R[], isEmpty: (row: R) => boolean): R[] {
    this.sentRows = rows.flatMap((row, place) => (isEmpty(row) ? [] : [place + 1]));
    return this.sentRows.map((row) => rows[row - 1]);
  }
}
