import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterViewChecked,
  Component,
  ContentChild,
  ContentChildren,
  ElementRef,
  inject,
  Input,
  type OnInit,
  type QueryList,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { PrintSettingFragmentComponent } from '@app/printing/tables/print-setting-fragment.component';
import type { Grid } from '@core/api/file-api';
import { TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { StateComponent } from '@kit/layers/state.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { DateRangeSelectorComponent } from '@shared/date-range-selector/date-range-selector.component';
import { LoadingComponent } from '@shared/loading.component';
import { DocumentRangeSelectorComponent } from '../document-range/document-range-selector.component';
import { ReportGridComponent } from './report-grid.component';
import type { ReportPage, ReportPlace } from './report-page';

/** Draws a `ReportPage`: header, filters, and its grid or the page's own `#body`. */
@Component({
  selector: 'app-report',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    DateRangeSelectorComponent,
    DocumentRangeSelectorComponent,
    FieldComponent,
    LoadingComponent,
    NgTemplateOutlet,
    NumberBoxComponent,
    PrintSettingFragmentComponent,
    ProjectSelectComponent,
    ReportGridComponent,
    SelectBoxComponent,
    StateComponent,
    SwitchComponent,
    TranslatePipe,
  ],
  templateUrl: './report.component.html',
  styleUrl: './report.component.scss',
})
export class ReportComponent implements AfterViewChecked, OnInit {
  @Input({ required: true }) page!: ReportPage<any, any>;

  @ContentChild('filters') protected readonly ownFilters?: TemplateRef<unknown>;
  @ContentChild('above') protected readonly above?: TemplateRef<unknown>;
  @ContentChild('body') protected readonly body?: TemplateRef<unknown>;
  @ContentChild('below') protected readonly below?: TemplateRef<unknown>;
  @ContentChild('buttons') protected readonly buttons?: TemplateRef<unknown>;
  @ContentChild('more') protected readonly more?: TemplateRef<unknown>;
  @ContentChild('printOptions') protected readonly printOptions?: TemplateRef<unknown>;
  @ContentChildren(CellTemplateDirective) protected readonly cells?: QueryList<CellTemplateDirective>;
  @ContentChild(ReportGridComponent) private readonly gridOfBody?: ReportGridComponent;
  @ViewChild(ReportGridComponent) private readonly grid?: ReportGridComponent;

  protected readonly rowCountRules: ValidationRule[] = [{ type: 'range', min: 0, max: 30 }];
  /** The place on the page where the focus last was. */
  protected focused: EventTarget | null = null;
  private wasLoading = false;
  private begun = false;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Whether the filters over the columns leave rows out. */
  get isFiltered(): boolean {
    return !!this.firstGrid?.grid.filters.isActive();
  }

  clearFilters(): void {
    this.firstGrid?.grid.clearFilters();
  }

  protected get gridOptions(): Grid {
    return this.firstGrid?.gridOptions ?? null;
  }

  ngOnInit(): void {
    this.page.place = () => this.place();
  }

  /** Gives a filter the focus back, which it loses while it is disabled. */
  ngAfterViewChecked(): void {
    this.resumeGrid();
    if (!this.begun && !this.page.initializing && !this.page.mobile) this.begin();
    const ended = this.wasLoading && !this.page.loading;
    this.wasLoading = this.page.loading;
    if (!ended || this.page.mobile) return;
    queueMicrotask(() => {
      const place = this.focused as HTMLElement | null;
      if (!place || document.activeElement !== document.body) return;
      // A box that was out of use may have another element since, under the same id.
      (place.isConnected ? place : document.getElementById(place.id))?.focus();
    });
  }

  private get firstGrid(): ReportGridComponent | undefined {
    return this.grid ?? this.gridOfBody ?? this.page.innerGrid;
  }

  /** Leads to the place in the rows where somebody left who has come back. */
  private resumeGrid(): void {
    const { page } = this;
    const firstGrid = this.firstGrid?.grid;
    if (!firstGrid || !page.placeLeft?.grid) return;
    firstGrid.resume(page.placeLeft.grid);
    page.placeLeft.grid = undefined;
  }

  private place(): ReportPlace {
    const firstGrid = this.firstGrid?.grid;
    const { activeElement } = document;
    // The button of a cell shows only while that is in use.
    const place = (activeElement?.closest('td') ?? activeElement) as HTMLElement;
    return { grid: firstGrid?.place(), other: firstGrid?.element.contains(place) ? -1 : this.places.indexOf(place) };
  }

  /** The places of the body that can have the focus. */
  private get places(): HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>('.body :is(a, button, td[tabindex])')];
  }

  /**
   * Begins with the keyboard where the page was left, in the rows, or in the box in which somebody must first choose whose
   * rows they are.
   */
  private begin(): void {
    const { config, printable, placeLeft } = this.page;
    const place = config.choose && !printable ? '.filters input' : '.body :is(td, .item)[tabindex="0"]';
    const first = this.places[placeLeft?.other ?? -1] ?? this.element.querySelector<HTMLElement>(place);
    this.begun = !!first;
    queueMicrotask(() => document.activeElement === document.body && first?.focus());
  }
}
