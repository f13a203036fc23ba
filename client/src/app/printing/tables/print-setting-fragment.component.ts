/*
 * Lets the user arrange a table's columns and paper, or choose a designed template instead, before
 * something is printed. Each change goes straight into the `tableSetting` that was passed in, so
 * whoever opened the dialog holds the result and learns from `close` whether to print with it.
 * With a designed template the dialog delivers the file itself and closes with false. One column
 * cell at most is open for editing, and focus moves between cells by element ids built from the
 * table, the part and the index.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  ContentChild,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  type TemplateRef,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import type { PrintFormType } from '@common/print/form-type';
import { paperSizes } from '@common/print/paper';
import type { InvoiceListParameters } from '@common/print/table-columns';
import { columnWidths, longestColumnTitle, type PrintedColumn } from '@common/print/table-setting';
import { PrintService } from '@core/api/print.service';
import { deliver } from '@core/deliver';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { type Reorder, SortableListComponent } from '@kit/layers/sortable-list.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { TemplateChoice } from '../template-choice';
import { TemplateSelectComponent } from '../template-select.component';
import { TableSetting } from './table-setting';

/** Asks for the columns and the paper before a list or report is printed. `PrintSettingService` opens it from code. */
@Component({
  selector: 'app-print-setting-fragment',
  imports: [
    ButtonComponent,
    CheckBoxComponent,
    LocalizeSelectBoxDirective,
    NgTemplateOutlet,
    NumberBoxComponent,
    PopupComponent,
    SelectBoxComponent,
    SortableListComponent,
    TemplateSelectComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  hostDirectives: [ValidationGroupDirective],
  templateUrl: './print-setting-fragment.component.html',
  styleUrl: './print-setting-fragment.component.scss',
})
export class PrintSettingFragmentComponent implements OnInit {
  /**
   * Changed in place: `PrintSettingService` saves and emits this same object after `close` has
   * emitted true, so it must not be replaced by another.
   */
  @Input({ required: true }) tableSetting!: TableSetting;
  @Input({ required: true }) tableSettingId = '';
  /** Whether the table is saved as a PDF rather than printed. */
  @Input() pdf = false;
  /**
   * What the default columns depend on; `refresh` needs the same value with which the setting was
   * loaded.
   */
  @Input() extra: InvoiceListParameters | null = null;
  @Input() businessUser: BusinessUser | null = null;
  @Input() financialYear: FinancialYear | null = null;
  @Input() templateType: PrintFormType | '' = '';
  /**
   * Templates are loaded only where `businessUser` and `templateType` are given too.
   */
  @Input() showTemplate = false;
  /**
   * The rows for a designed template. The table's own print doesn't read them here.
   */
  @Input() objectIds: number[] | null = null;
  /** What columns are called whose keys don't say it. */
  @Input() titles: Record<string, Message> = {};
  /** Whether what is printed has the table's columns. */
  @Input() asTable = true;
  /** Closes the popup; true when the table is to be printed with this setting. */
  @Output() readonly close = new EventEmitter<boolean>();

  /** A template with the host's own inputs. */
  @ContentChild('template') protected readonly template?: TemplateRef<unknown>;
  protected readonly paperSizes = [...paperSizes];
  protected readonly choice = new TemplateChoice();
  protected readonly longestTitle = longestColumnTitle;
  protected readonly widthRules: ValidationRule[] = [{ type: 'range', ...columnWidths }];
  /**
   * The open cell: 'txt' is a column's title, 'w-txt' its width.
   */
  protected editing: { column: PrintedColumn; part: 'txt' | 'w-txt' } | null = null;
  protected loading = false;
  /** The group lies on the host, so that the fields in `template` belong to it too. */
  private readonly group = inject(ValidationGroupDirective);
  private readonly injector = inject(Injector);
  private readonly printService = inject(PrintService);
  private readonly uiHelperService = inject(UiHelperService);

  /**
   * Empty for a print without the table's columns, so that `print` doesn't ask for a visible one.
   */
  protected get columns(): PrintedColumn[] {
    return this.asTable ? this.tableSetting.columns : [];
  }

  /**
   * Id 0 is the entry "No template", which means the built-in layout.
   */
  protected get designed(): boolean {
    return this.choice.reportFileId !== 0;
  }

  /**
   * Runs here and not in the constructor, because the inputs have no values before.
   */
  ngOnInit(): void {
    if (!this.showTemplate || !this.businessUser || !this.templateType) return;
    this.choice.load(this.businessUser.business, this.templateType, `Print-Template-${this.templateType}`);
  }

  protected print(): void {
    if (!this.group.validate().isValid) return;
    // Stored ahead of the checks below, so the choice is remembered even when a warning keeps the
    // dialog open.
    this.choice.store();
    const { columns } = this;
    // A designed template goes first: it prints even if every column of the table is hidden.
    if (this.designed) this.printByTemplate();
    else if (columns.length && !columns.some(({ visible }) => visible)) notifyWarning('No-Column-Chosen');
    else this.close.emit(true);
  }

  /**
   * Brings back the default columns and paper and saves them at once, so closing without a print
   * doesn't undo it. `Object.assign` keeps the object that the opener holds, with its `extra`.
   * Where the id has no defaults, the present values stay.
   */
  protected refresh(): void {
    const { columns, paperSize } = TableSetting.getSetting(this.tableSettingId, this.extra) ?? this.tableSetting;
    Object.assign(this.tableSetting, { columns, paperSize }).save(this.uiHelperService.getLanguage());
  }

  protected reorder({ from, to }: Reorder): void {
    moveItemInArray(this.tableSetting.columns, from, to);
  }

  /**
   * For a table "stock", the part "txt" and index 2 this gives "ps-stock-txt-2". The elements must
   * carry the same ids, or `focus` finds nothing.
   */
  protected idOf(part: string, index: number): string {
    return `ps-${this.tableSettingId}-${part}-${index}`;
  }

  /**
   * Compares the column objects, not their keys: an edit follows its column through a reorder,
   * while new columns from `refresh` leave no cell open.
   */
  protected edits(column: PrintedColumn, part: string): boolean {
    return this.editing?.column === column && this.editing.part === part;
  }

  /**
   * A hidden column can't be edited: asking for it closes whatever cell was open. The focus goes
   * to the asked place in both cases.
   */
  protected edit(column: PrintedColumn, part: 'txt' | 'w-txt', index: number): void {
    this.editing = column.visible ? { column, part } : null;
    this.focus(part, index);
  }

  /**
   * Ends the edit of a column. A width that is refused stays open with its sentence. After Enter the focus goes on from
   * where it was.
   */
  protected endEdit(column: PrintedColumn, part: string, index?: number): void {
    // A call for a cell that is no longer open does nothing, so ending an edit twice does no harm.
    // Only a width waits for validation; a title may end at any time.
    if (!this.edits(column, part) || (part === 'w-txt' && this.group.validate().brokenRules.length)) return;
    this.editing = null;
    if (index !== undefined) this.focus(part, index);
  }

  /**
   * A title equal to its key counts as not renamed, and only then does `titles` have a say. With
   * key and title "a" and `titles` { a: "b" } the result is "b"; once renamed to "c" it is "c".
   */
  protected titleOf({ key, title }: PrintedColumn): Message {
    return (title === key && this.titles[key]) || (title as Message);
  }

  /** Gives a column another title; for an emptied one the first comes back. */
  protected retitle(column: PrintedColumn, title: string): void {
    // The title equals the key again, which lets `titleOf` look into `titles` once more.
    column.title = title.trim() || column.key;
  }

  protected resize(column: PrintedColumn, width: number | null): void {
    // Null, 0 and widths outside the limits leave the last valid width in the setting; both limits
    // themselves are allowed.
    if (width && width >= columnWidths.min && width <= columnWidths.max) column.width = width;
  }

  protected widthText({ width }: PrintedColumn): string {
    return `${translator().formatNumber(width, '00')} ${translator().translate('mm')}`;
  }

  private focus(part: string, index: number): void {
    // Waits for the next render, because the input appears or goes only when the changed `editing`
    // has been drawn. Looked up earlier, the element would be the old one.
    const enter = () => {
      const place = document.getElementById(this.idOf(part, index));
      // An open cell has an input inside; a closed one takes the focus itself.
      (place?.querySelector('input') ?? place)?.focus();
    };
    // Event handlers run outside an injection context, so the injector has to be passed along.
    afterNextRender(enter, { injector: this.injector });
  }

  private printByTemplate(): void {
    // Null and an empty list both end here, and the dialog stays open.
    if (!this.objectIds?.length) return notifyWarning('First-Check-Rows', 2000);
    const asked = { templateId: this.choice.reportFileId, idList: this.objectIds, labels: false };
    // `businessUser` is present here: an id other than 0 can only come from `choice.load`, which
    // `ngOnInit` skips without one.
    deliver(this.printService.template(this.businessUser!.business, this.financialYear, asked), {
      target: 'print',
      loading: (on) => (this.loading = on),
      // False, since the printing is done: the opener's observable then completes without a
      // setting, and nothing is printed a second time.
      done: () => this.close.emit(false),
    });
  }
}
