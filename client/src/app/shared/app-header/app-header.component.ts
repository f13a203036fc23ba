import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  ContentChild,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  TemplateRef,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { translator } from '@common/localization/translator';
import { closableWindow, isReachable } from '@core/closable-window';
import { TranslatePipe } from '@core/localization/pipes';
import { afterSaves, isBusy, mustStay, mustWait } from '@core/saving';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { WayBack } from '@core/way-back';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import type { IconName } from '@kit/icons/icon.component';
import { ArrowsDirective } from '@kit/layers/arrows.directive';
import { PopoverComponent } from '@kit/layers/popover.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { type CurrencySetting, ExchangeRatesService } from '../currency-table/exchange-rates.service';
import { waitsForLists, withDefaults } from '../select/awaited-lists';
import { ArchiveButtonComponent } from '../attachments/archive-button.component';
import { NotesComponent } from '../notes/notes.component';
import type { HistoryType } from './history-areas';
import { HistoryFragmentComponent } from './history-fragment.component';

interface Command {
  icon: IconName;
  hint: Message;
  tone: ButtonTone;
  shortcut?: string;
  /** Whether the command completes the screen; the last one shown carries its word. */
  main?: true;
  shown(): boolean;
  disabled(): boolean;
  click(event?: MouseEvent): void;
}

/**
 * The bar at the top of every page, popup and full-page panel: title, the way back, and the screen's commands, each
 * switched on by its host. Keys of the page reach it only while nothing covers it and nothing is loading.
 */
@Component({
  selector: 'app-app-header',
  imports: [
    ArchiveButtonComponent,
    ArrowsDirective,
    ButtonComponent,
    HistoryFragmentComponent,
    NgTemplateOutlet,
    NotesComponent,
    PopoverComponent,
    ProgressComponent,
    TranslatePipe,
  ],
  templateUrl: './app-header.component.html',
  styleUrls: ['../popup/header-bar.scss', './app-header.component.scss'],
  host: { '[class.flat]': 'flat', '[attr.title]': 'null' },
})
export class AppHeaderComponent implements OnChanges, OnDestroy {
  @Input() title: Message | null = '';
  /** What tells the screen from others with the same title. */
  @Input() subtitle: Message = '';
  /** Whether the title is the browser's too; popups leave that to their page. */
  @Input({ transform: booleanAttribute }) applyTitle = true;
  @Input({ transform: booleanAttribute }) loading = false;
  @Input({ transform: booleanAttribute }) changed = false;
  /** The page that Back opens in the current year; without it `backClick` tells the host. */
  @Input() backUrl = '';
  @Input({ transform: booleanAttribute }) flat = false;
  @Input({ transform: booleanAttribute }) collapsed = false;

  @Input({ transform: booleanAttribute }) showBack = true;
  @Input({ transform: booleanAttribute }) showMore = false;
  @Input({ transform: booleanAttribute }) showPdf = false;
  @Input({ transform: booleanAttribute }) showExcel = false;
  @Input({ transform: booleanAttribute }) showPrint = false;
  @Input({ transform: booleanAttribute }) showHistory = false;
  @Input({ transform: booleanAttribute }) showCurrency = false;
  @Input({ transform: booleanAttribute }) showAdd = false;
  @Input({ transform: booleanAttribute }) showNew = false;
  /** What F4 does on a screen where it doesn't mean "New". */
  @Input() newKey: (() => void) | null = null;
  @Input({ transform: booleanAttribute }) showEdit = false;
  /** Shows "View" in place of "Edit", for who may not save what it opens. */
  @Input({ transform: booleanAttribute }) showView = false;
  @Input({ transform: booleanAttribute }) showDelete = false;
  @Input({ transform: booleanAttribute }) showSave = false;
  @Input({ transform: booleanAttribute }) showOK = false;
  @Input({ transform: booleanAttribute }) showCollapse = false;
  @Input({ transform: booleanAttribute }) showArchive = false;
  @Input({ transform: booleanAttribute }) showNote = false;

  @Input({ transform: booleanAttribute }) disableBack = false;
  @Input({ transform: booleanAttribute }) disableMore = false;
  @Input({ transform: booleanAttribute }) disablePdf = false;
  @Input({ transform: booleanAttribute }) disableExcel = false;
  @Input({ transform: booleanAttribute }) disablePrint = false;
  @Input({ transform: booleanAttribute }) disableHistory = false;
  @Input({ transform: booleanAttribute }) disableAdd = false;
  @Input({ transform: booleanAttribute }) disableNew = false;
  @Input({ transform: booleanAttribute }) disableEdit = false;
  @Input({ transform: booleanAttribute }) disableDelete = false;
  @Input({ transform: booleanAttribute }) disableSave = false;
  @Input({ transform: booleanAttribute }) disableOK = false;
  @Input({ transform: booleanAttribute }) disableArchive = false;

  @Input() historyObjectType: HistoryType | null = null;
  @Input() historyObjectId = 0;
  /** The type and the id of the record whose files hang on the screen, such as "Bank". */
  @Input() archiveObjectType = '';
  @Input() archiveObjectId = 0;
  /** The key of the record's notes: "bank-" and its code, "document-" and its id. */
  @Input() noteKey = '';
  @Input() currencySetting: CurrencySetting = { local: false, currency: '', currencyRate: 1 };

  @Output() readonly backClick = new EventEmitter<void>();
  @Output() readonly addClick = new EventEmitter<void>();
  /**
   * Comes with the click, so that a host can open the record in a new window while Ctrl is held; the key brings none.
   */
  @Output() readonly editClick = new EventEmitter<MouseEvent | undefined>();
  @Output() readonly deleteClick = new EventEmitter<void>();
  @Output() readonly newClick = new EventEmitter<void>();
  @Output() readonly saveClick = new EventEmitter<void>();
  @Output() readonly okClick = new EventEmitter<void>();
  @Output() readonly printClick = new EventEmitter<void>();
  @Output() readonly excelClick = new EventEmitter<void>();
  @Output() readonly pdfClick = new EventEmitter<void>();
  @Output() readonly collapseClick = new EventEmitter<boolean>();
  @Output() readonly currencyChanged = new EventEmitter<number>();

  @ContentChild('moreTemplate') protected readonly moreTemplate?: TemplateRef<unknown>;
  @ContentChild('buttonsTemplate') protected readonly buttonsTemplate?: TemplateRef<unknown>;
  @ContentChild('buttonsTemplate2') protected readonly buttonsTemplate2?: TemplateRef<unknown>;

  protected morePopupVisible = false;
  protected showHistoryDialog = false;
  protected readonly rtl: boolean;
  protected readonly mobile: boolean;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly wayBack = inject(WayBack);
  private readonly exchangeRates = inject(ExchangeRatesService);
  private readonly life = inject(DestroyRef);
  private readonly sessionService = inject(SessionService);
  protected readonly businessUser = this.sessionService.getCurrentBusinessUser().value;
  private routeBack = '';

  /** The commands from the middle of the bar outwards; a line parts the groups. */
  protected readonly groups: Command[][] = [
    [
      {
        icon: 'exportpdf',
        hint: 'Pdf-Export',
        tone: 'orange',
        shown: () => this.showPdf,
        disabled: () => this.disablePdf,
        click: () => this.pdfClick.emit(),
      },
      {
        icon: 'exportxlsx',
        hint: 'Excel-Export',
        tone: 'success',
        shown: () => this.showExcel,
        disabled: () => this.disableExcel,
        click: () => this.excelClick.emit(),
      },
      {
        icon: 'print',
        hint: 'Print',
        tone: 'default',
        shown: () => this.showPrint,
        disabled: () => this.disablePrint,
        click: () => this.printClick.emit(),
      },
    ],
    [
      {
        icon: 'clock',
        hint: 'History',
        tone: 'default',
        shown: () => this.showHistory,
        disabled: () => this.disableHistory,
        click: () => this.historyClick(),
      },
      {
        icon: 'money',
        hint: 'Currency-Conversion-Table',
        tone: 'purple',
        shown: () => this.showCurrency,
        disabled: () => false,
        click: () => this.showRates(),
      },
    ],
    [
      {
        icon: 'trash',
        hint: 'Delete',
        tone: 'danger',
        shown: () => this.showDelete,
        disabled: () => this.disableDelete,
        click: () => this.deleteClick.emit(),
      },
      {
        icon: 'edit',
        hint: 'Edit',
        tone: 'default',
        shortcut: 'F2',
        shown: () => this.showEdit,
        disabled: () => this.disableEdit,
        click: (event) => this.editClick.emit(event),
      },
      {
        icon: 'eye',
        hint: 'View',
        tone: 'default',
        shortcut: 'F2',
        shown: () => this.showView,
        disabled: () => this.disableEdit,
        click: (event) => this.editClick.emit(event),
      },
      {
        icon: 'doc-new',
        hint: 'New',
        main: true,
        tone: 'orange',
        shortcut: 'F4',
        shown: () => this.showNew,
        disabled: () => this.disableNew,
        click: () => this.newClick.emit(),
      },
      {
        icon: 'plus',
        hint: 'Add',
        main: true,
        tone: 'success',
        shortcut: 'F4',
        shown: () => this.showAdd,
        disabled: () => this.disableAdd,
        click: () => this.addClick.emit(),
      },
      {
        icon: 'save',
        hint: 'Save',
        main: true,
        tone: 'success',
        shortcut: 'F8',
        shown: () => this.showSave,
        disabled: () => this.disableSave,
        click: () => this.save(this.saveClick),
      },
      {
        icon: 'check',
        hint: 'OK',
        main: true,
        tone: 'success',
        shortcut: 'F8',
        shown: () => this.showOK,
        disabled: () => this.disableOK,
        click: () => this.save(this.okClick),
      },
    ],
  ];

  constructor() {
    const uiHelperService = inject(UiHelperService);
    this.rtl = uiHelperService.isRtl();
    this.mobile = uiHelperService.isMobileVersion();
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((query) => (this.routeBack = query.get('back') || this.routeBack));
    this.sessionService
      .getMessageBroadCast()
      .pipe(takeUntilDestroyed(this.life))
      .subscribe((message) => this.hear(message));
    closableWindow(
      () => this.back(),
      () => !!(this.routeBack || this.backUrl) || this.backClick.observed,
    );
  }

  ngOnChanges(): void {
    if (this.applyTitle) document.title = translator().translate(this.title) || 'Ledgora';
  }

  ngOnDestroy(): void {
    if (this.applyTitle) document.title = 'Ledgora';
  }

  /** A command that has opened something else keeps the focus there. */
  protected closeMenu(menu: HTMLElement, button: ButtonComponent): void {
    this.morePopupVisible = false;
    if (menu.contains(document.activeElement)) button.focus();
  }

  back(): void {
    // The address speaks of the page; a popup on it closes by itself.
    const page = this.element.closest('.lg-layer') ? '' : this.routeBack || this.backUrl;
    const year = this.sessionService.getCurrentFinancialYear().value;
    if (page && year) this.wayBack.goTo(year, page);
    else this.backClick.emit();
  }

  historyClick(): void {
    this.showHistoryDialog = true;
  }

  private save(command: EventEmitter<void>): void {
    withDefaults(() => command.emit(), this.element.parentElement!);
  }

  private showRates(): void {
    this.exchangeRates
      .show(this.currencySetting)
      .pipe(takeUntilDestroyed(this.life))
      .subscribe((rate) => this.currencyChanged.emit(rate));
  }

  protected shown(group: Command[]): Command[] {
    return group.filter((command) => command.shown());
  }

  /** Whether the commands need more room than a phone's bar has: that is for its title and four buttons. */
  protected get crowded(): boolean {
    if (!this.mobile) return false;
    const { showMore, showNote, showArchive, showCollapse, buttonsTemplate, buttonsTemplate2 } = this;
    const others = [showMore, showNote, showArchive, showCollapse, buttonsTemplate, buttonsTemplate2].filter(Boolean);
    return this.shown(this.groups.flat()).length + others.length > 4;
  }

  protected keyOf({ shortcut = '' }: Command): string {
    return shortcut === 'F4' && this.newKey ? '' : shortcut;
  }

  protected isMain(command: Command): boolean {
    return command === this.groups[2].findLast((one) => one.main && one.shown());
  }

  /** A click takes its turn as the command's key does: what has been scanned before comes first. */
  protected clicked(command: Command, event: MouseEvent): void {
    afterSaves(() => {
      if (!command.disabled()) command.click(event);
    });
  }

  protected backClicked(): void {
    if (mustStay()) afterSaves(() => this.back());
    else this.back();
  }

  protected get running(): boolean {
    return this.loading || waitsForLists(this.element);
  }

  /** Whether work on the screen puts a command out of use. Those that lead on from a save wait for it, as their keys do. */
  protected isHeldUp(shortcut = ''): boolean {
    const isSave = isBusy() || !this.loading;
    return this.running && !(isSave && /^F(2|4|10)$/.test(shortcut));
  }

  /** What is of no use yet may be by its turn: the first scan of a sale brings an article to save. */
  protected isOff(command: Command): boolean {
    return this.isHeldUp(command.shortcut) || (command.disabled() && !mustWait());
  }

  protected collapse(): void {
    this.collapsed = !this.collapsed;
    this.collapseClick.emit(this.collapsed);
  }

  private hear(message: string | null): void {
    const key = { New: 'F4', Save: 'F8', Edit: 'F2' }[message ?? ''];
    if (!key || this.loading || !isReachable(this.element)) return;
    if (key === 'F4' && this.newKey) return this.newKey();
    for (const { shortcut, shown, disabled, click } of this.groups[2]) {
      if (shortcut === key && shown() && !disabled()) click();
    }
  }
}
