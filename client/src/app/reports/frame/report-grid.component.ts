/*
 * Turns report columns into the options, totals and cell templates of the kit's grid.
 * `ngOnChanges` rebuilds the options when the columns or settings change, and the content query
 * gathers the templates. `addressOf` and `opens` decide for each cell whether it leads anywhere.
 */
import {
  booleanAttribute,
  Component,
  ContentChildren,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type QueryList,
  type SimpleChanges,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { TransactionType } from '@common/enums';
import type { Grid } from '@core/api/file-api';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { mayOpen } from '@core/page';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type GridOptions, GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import type { TreeShape } from '@kit/grid/grid-tree';
import { GridComponent } from '@kit/grid/grid.component';
import { IconComponent } from '@kit/icons/icon.component';
import type { DataSource } from '@kit/types';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { figureText, type ReportColumn } from './report-columns';

/** A grid with the cells and totals that `ReportColumns` name. Further `lgCell`s stand inside it. */
@Component({
  selector: 'app-report-grid',
  imports: [
    CellTemplateDirective,
    GridComponent,
    GridSettingsDirective,
    IconComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    RecordLinkComponent,
    RouterLink,
    TranslatePipe,
    WholeNumbersDirective,
  ],
  encapsulation: ViewEncapsulation.None,
  templateUrl: './report-grid.component.html',
  styleUrl: './report-grid.component.scss',
})
export class ReportGridComponent<R = any> implements OnChanges {
  @Input({ required: true }) dataSource!: R[] | DataSource<R>;
  @Input({ required: true }) columns: ReportColumn<R>[] = [];
  /** The name of the grid for screen readers. */
  @Input({ required: true }) label: Message = '';
  @Input() settings?: Partial<GridOptions>;
  @Input() tree?: TreeShape;
  @Input() expanded: number[] = [];
  @Input() selection: GridComponent['selection'] = 'single';
  @Input() emptyText: Message = 'Nothing-To-Display';
  @Input({ transform: booleanAttribute }) showHeads = true;
  /** Templates that a component around the grid hands on. */
  @Input() cells?: QueryList<CellTemplateDirective>;
  @Output() readonly expandedChange = new EventEmitter<number[]>();
  @Output() readonly selectionChange = new EventEmitter<R[]>();

  /**
   * It has to be static: `ngOnChanges` reads the grid's page size on its first run, before a
   * non-static query would be filled.
   */
  @ViewChild(GridComponent, { static: true }) readonly grid!: GridComponent<R>;
  protected options: Partial<GridOptions> = {};
  protected templates: CellTemplateDirective[] = [];
  protected readonly debitSide = TransactionType.Debit;
  private readonly session = inject(SessionService);

  /**
   * Angular fills content queries after the inputs, so `cells` can be read here. The setter runs
   * again when the content changes, not when `cells` alone does.
   */
  @ContentChildren(CellTemplateDirective) protected set ownCells(own: QueryList<CellTemplateDirective>) {
    this.templates = [...own, ...(this.cells ?? [])];
  }

  /**
   * New rows or expanded ids leave the options object as it is.
   */
  ngOnChanges({ columns, settings }: SimpleChanges): void {
    if (!columns && !settings) return;
    // Bands are replaced by the columns under them, one level deep, so that debit and credit under
    // a common head get their totals.
    const summaries = this.columns
      .flatMap((column) => column.columns ?? [column])
      .filter(({ total }) => total)
      .map(({ name, dataField, total }): GridOptions['summaries'][number] => {
        // A column's name goes before its field, so a column with a total needs at least one of
        // the two.
        const column = name ?? dataField!;
        const text = { column, customizeText: figureText };
        return typeof total === 'function' ? { ...text, type: 'custom', calculate: total } : { ...text, type: 'sum' };
      });
    // In a tree, the pager and the row numbers are off unless the settings ask for them.
    const flat = !this.tree;
    // The grid's present page size comes first, so a rebuild doesn't reset it. The settings count
    // only while the grid has none, and 15 is the last resort.
    const pageSize = this.grid.pageSize ?? this.settings?.pageSize ?? 15;
    // The order of the spread matters: settings override the defaults and replace the summaries as
    // a whole, but `pageSize` stands last because it has already taken them into account.
    this.options = { key: '', showPager: flat, showRowNumber: flat, summaries, ...this.settings, pageSize };
  }

  /** The grid's filters and order, as prints and exports take them. */
  get gridOptions(): Grid {
    return Utils.getGridLoadOptions(this.grid);
  }

  /** The address behind a cell; null where the member may not follow it. */
  protected addressOf({ column, data }: { column: ReportColumn<R>; data: R }): string | null {
    // May be called only for columns that have `href`.
    const address = column.href!(data);
    return address && mayOpen(this.session.getCurrentBusinessUser().value, address) ? address : null;
  }

  protected opens({ column, data }: { column: ReportColumn<R>; data: R }): boolean {
    // Without an `opens` every row can be opened; `??` keeps a false answer, which `||` would turn
    // into true.
    return column.opens?.(data) ?? true;
  }
}
