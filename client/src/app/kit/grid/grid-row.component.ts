import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  ElementRef,
  inject,
  Input,
  OnChanges,
} from '@angular/core';
import { IconComponent } from '@kit/icons/icon.component';
import { WholeNumbersDirective } from '../whole-numbers.directive';
import { CellEditorComponent } from './cell-editor.component';
import type { GridBatch } from './grid-batch';
import type { CellContent, GridColumn } from './grid-column';
import type { GridEditing } from './grid-editing';
import type { Branch } from './grid-tree';

/**
 * One row of a grid. It is drawn when the grid says so or when a value that it shows has changed, not at each event of
 * the page.
 */
@Component({
  selector: 'tr[lgRow]',
  imports: [CellEditorComponent, IconComponent, NgTemplateOutlet, WholeNumbersDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (column of columns; track column.id) {
      @let plain = isPlain(column);
      <td
        [className]="cellClass(column)"
        [tabIndex]="column.id === current ? 0 : -1"
        [style.inset-inline-start]="column.start"
        [style.inset-inline-end]="column.end"
        [attr.data-tooltip]="batch?.fault(column, data)"
      >
        @let text = !plain ? '' : column.kind === 'number' ? numberText : column.text(data);
        @let mixed = column.holdsText && cutWithCare.test(text);
        {{ mixed ? '' : text }}
        <!-- Most cells are plain, and every block in them is paid for in hundreds. -->
        @if (!plain) {
          @if (column.id === edit()?.place?.id) {
            <div class="lg-in-cell">
              @if (column.editTemplate) {
                <ng-container
                  [ngTemplateOutlet]="column.editTemplate"
                  [ngTemplateOutletContext]="{ $implicit: edit() }"
                />
              } @else {
                <lg-cell-editor [column]="column" [cellInfo]="edit()!" />
              }
            </div>
          } @else if (branch && column === leading) {
            <div class="branch" [style.--level]="branch.level">
              @if (branch.expanded !== null) {
                <lg-icon
                  class="twig"
                  [class.turns]="!branch.expanded"
                  [name]="branch.expanded ? 'chevrondown' : 'chevronright'"
                />
              }
              <div class="lg-cut">
                @if (column.template) {
                  <ng-container [ngTemplateOutlet]="column.template" [ngTemplateOutletContext]="content(column)" />
                } @else {
                  <span [lgWholeNumbers]="column.text(data)"></span>
                }
              </div>
            </div>
          } @else if (column.template) {
            <ng-container [ngTemplateOutlet]="column.template" [ngTemplateOutletContext]="content(column)" />
          } @else if (column.kind === 'select') {
            <input type="checkbox" tabindex="-1" [checked]="selected" [attr.aria-label]="selectText" />
          } @else if (column.shown(data)) {
            <lg-icon class="yes" name="check" aria-hidden="false" [attr.aria-label]="column.inWords(true)" />
          }
        } @else if (mixed) {
          <span [lgWholeNumbers]="text"></span>
        }
      </td>
    }
  `,
  host: {
    '[attr.aria-selected]': 'selectable ? selected : null',
    '[attr.aria-level]': 'branch && branch.level + 1',
    '[attr.aria-expanded]': 'branch?.expanded',
  },
})
export class GridRowComponent<R = any> implements OnChanges {
  @Input({ required: true }) data!: R;
  @Input() rowIndex = 0;
  /** The row's number over all pages, in local digits. */
  @Input() numberText = '';
  @Input() columns: GridColumn[] = [];
  @Input() selectable = false;
  @Input() selected = false;
  @Input() selectText = '';
  /** The column of the cell where the keyboard is, when it is in this row. */
  @Input() current: string | null = null;
  @Input({ required: true }) edits!: GridEditing<R>;
  @Input() editable: ((column: GridColumn, data: R) => boolean) | null = null;
  @Input() batch: GridBatch<R> | null = null;
  /** The row's place in a tree list; the column that shows it follows. */
  @Input() branch: Branch | null = null;
  @Input() leading: GridColumn | undefined;
  /** A number that changes when everything must be drawn anew. */
  @Input() version = 0;

  readonly element = inject<ElementRef<HTMLTableRowElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly contents = new WeakMap<GridColumn, { $implicit: CellContent<R> }>();
  private shown: unknown[] = [];
  /** Finds texts that would be cut within a number or lose the beginning of words in other letters. */
  protected readonly cutWithCare =
    /\p{L}.*\s\S*\p{Nd}|\p{Script=Arabic}.*\s\S*\p{Script=Latin}|\p{Script=Latin}.*\s\S*\p{Script=Arabic}/u;
  /** The cell being edited, when it is in this row. An edit ends before its row takes another place. */
  protected readonly edit = computed(() => {
    const edit = this.edits.edit();
    return edit?.data === this.data ? edit : null;
  });

  ngOnChanges() {
    this.shown = this.look();
  }

  /** Draws the row anew when a value in it is no longer the one shown. Answers whether that was so. */
  catchUp(): boolean {
    const now = this.look();
    if (now.length === this.shown.length && now.every((value, place) => Object.is(value, this.shown[place])))
      return false;
    this.shown = now;
    this.draw();
    return true;
  }

  draw() {
    this.changeDetector.detectChanges();
  }

  /** Lets the row show what it shows until it is woken, whatever it is given meanwhile. */
  rest() {
    this.changeDetector.detach();
  }

  wake() {
    this.changeDetector.reattach();
    this.changeDetector.markForCheck();
  }

  private look() {
    return this.columns.map((column) => {
      const value = column.kind === 'data' && !column.template ? column.shown(this.data) : null;
      // A function may make a new date or record at each call.
      return value instanceof Date || (typeof value === 'object' && column.options.calculateDisplayValue)
        ? String(value)
        : value;
    });
  }

  /** Whether the cell holds a text and nothing else. */
  protected isPlain(column: GridColumn) {
    if (column === this.leading) return false;
    const isFlag = column.type === 'boolean' && !column.options.lookup;
    return !column.template && column.kind !== 'select' && !isFlag && column.id !== this.edit()?.place.id;
  }

  protected cellClass(column: GridColumn) {
    let names = `lg-cut ${column.alignClass} ${column.options.cssClass ?? ''}`;
    if (this.isPlain(column)) names += ' plain';
    if (column.start !== undefined || column.end !== undefined) names += ' fixed';
    if (column.end !== undefined) names += ' at-end';
    if (column.kind !== 'data') return `${names} ${column.kind}`;
    if (column.id === this.edit()?.place.id) names += ' edited';
    // Columns without a field hold marks and commands, into which nobody would type, so they aren't marked as locked.
    if (this.editable && column.options.dataField) names += this.editable(column, this.data) ? '' : ' locked';
    if (this.batch?.isChanged(column, this.data)) names += this.batch.fault(column, this.data) ? ' wrong' : ' changed';
    return names + this.signClass(column);
  }

  protected signClass(column: GridColumn) {
    if (column.type !== 'number') return '';
    const value = column.shown(this.data);
    return value === 0 ? ' zero' : typeof value === 'number' && value < 0 ? ' negative' : '';
  }

  /**
   * The content of a cell for its template. It is made once for each place and reads the row of the moment, so that
   * paging keeps the templates' elements.
   */
  protected content(column: GridColumn) {
    let content = this.contents.get(column);
    if (!content) this.contents.set(column, (content = { $implicit: new RowCell(this, column) }));
    return content;
  }
}

class RowCell<R> implements CellContent<R> {
  constructor(
    private readonly row: GridRowComponent<R>,
    private readonly of: GridColumn<R>,
  ) {}

  get data() {
    return this.row.data;
  }
  get value() {
    return this.of.read(this.row.data);
  }
  get displayValue() {
    return this.of.shown(this.row.data);
  }
  get text() {
    return this.of.text(this.row.data);
  }
  get rowIndex() {
    return this.row.rowIndex;
  }
  get column() {
    return this.of.options;
  }
}
