import {
  booleanAttribute,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import type { LoadOptions } from '@common/filter';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { isArrayStore } from '@kit/data/stores';
import type { EditorButton } from '@kit/editors/box.component';
import { tellEntered } from '@kit/editors/entered';
import { FieldComponent } from '@kit/editors/field.component';
import { ListComponent } from '@kit/list/list.component';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ArrayStore, CellInfo, DataSource, ValidationRule } from '@kit/types';
import { AppHeaderComponent } from '../app-header/app-header.component';
import { Fragments } from '../popup/fragments.service';
import { FullPagePanelComponent } from '../popup/full-page-panel.component';
import { TextSearchComponent } from '../text-search/text-search.component';
import { requiredSelect } from './required-select';
import { isMeantBy, soughtRecord } from './sought-record';

/** The way in which the editor of a new item, in its popup, speaks to the select. */
export interface FragmentController<T> {
  /** The text that was typed into the select before: most likely the new item's name. */
  readonly name: string;
  close(): void;
  /** Takes the record that has just been saved. */
  newItem(record: T): void;
}

/**
 * The picker under every entity select: one chosen record, found by searching, or made in the entity's own editor. On
 * phones the list is a page of its own.
 */
@Component({
  selector: 'app-basic-select',
  host: { '[attr.title]': 'null', '(input)': 'typed = searchText()', '(focusin)': 'entered($event)' },
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    DropDownBoxComponent,
    FullPagePanelComponent,
    ListComponent,
    NgTemplateOutlet,
    SelectBoxComponent,
    TextSearchComponent,
  ],
  template: `
    @if (mobile) {
      <lg-drop-down-box
        [placeholder]="readOnly ? '' : 'Select'"
        [label]="label"
        [title]="objectTitle"
        [required]="required"
        [rules]="rules"
        [displayExpr]="display"
        [readOnly]="readOnly"
        [disabled]="disabled"
        [showClearButton]="showClearButton"
        [value]="chosen"
        [opened]="showList"
        (openedChange)="showList = $event; searchValue = ''"
        (valueChange)="choose($event)"
      />
      @if (showList) {
        <app-full-page-panel (close)="showList = false">
          <app-app-header [title]="title" [applyTitle]="false" (backClick)="showList = false" />
          <div class="tools">
            <app-text-search [list]="list" [debounceTime]="local ? 0 : 800" (valueChange)="searchValue = $event" />
            @if (showNewButton) {
              <lg-button text="New" icon="plus" look="outlined" tone="success" (click)="newItemClick()" />
            }
          </div>
          <lg-list
            #list
            height="auto"
            [label]="title"
            [dataSource]="dataSource"
            [searchValue]="searchValue"
            [searchExpr]="searchFields"
            [emptyText]="emptyText || 'Nothing-To-Display'"
            [notFoundText]="emptyText || 'Nothing-Found'"
            (itemTap)="choose($event.itemData)"
          >
            <ng-template let-item>
              <ng-container [ngTemplateOutlet]="itemView" [ngTemplateOutletContext]="{ $implicit: item }" />
            </ng-template>
          </lg-list>
        </app-full-page-panel>
      }
    } @else {
      <lg-select-box
        #box
        searchEnabled
        [placeholder]="readOnly ? '' : 'Select'"
        [label]="label"
        [title]="objectTitle"
        [required]="required"
        [rules]="rules"
        [items]="dataSource"
        [displayExpr]="display"
        [searchExpr]="searchFields"
        [searchTimeout]="local ? 0 : 1200"
        [emptyText]="emptyText || 'Nothing-Found'"
        [isMeant]="isMeant"
        [itemTemplate]="itemView"
        [dropDownWidth]="dropDownWidth"
        [readOnly]="readOnly"
        [disabled]="disabled"
        [showClearButton]="showClearButton"
        [buttons]="showNewButton && !box.readOnly ? newButton : []"
        [value]="chosen"
        (valueChange)="choose($event)"
      />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .tools {
      display: flex;
      flex-direction: column;
      gap: var(--lg-gap);
      padding: var(--lg-gap) var(--lg-pad);
    }
  `,
})
export class BasicSelectComponent<T extends object = any> implements OnChanges, OnDestroy {
  @Input() label: Message = '';
  /** The title of the full-page list on phones. */
  @Input() title: Message = 'Select';
  /** The name of the entity in the message about a missing value, where no label names it. */
  @Input() objectTitle: Message = 'Select';
  /** What an empty list says, where it tells more than that nothing was found. */
  @Input() emptyText: Message = '';
  @Input() dataSource: DataSource<T> | null = null;
  @Input() calcDisplayValue: (record: T) => string = () => '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input() searchFields: string[] = [];
  /** The name field, in which each word of the search is looked for. */
  @Input() mainSearchField = '';
  /** The order of what a search finds, among records that are equally near to the text. */
  @Input() searchSort: LoadOptions['sort'] = null;
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The least width of the list in pixels. */
  @Input() dropDownWidth = 300;
  @Input() value: T | null = null;
  /** The cell that the select edits: its value shows, and what is picked is written into it. */
  @Input() gridCellInfo: CellInfo | null = null;
  @Output() readonly valueChange = new EventEmitter<T | null>();

  /** The templates, handed on by a component around the select, or standing inside it. */
  @Input() itemTemplate: TemplateRef<unknown> | null = null;
  @Input() fragmentTemplate: TemplateRef<unknown> | null = null;
  /** Asks what must be known before the editor of a new record opens; then calls `goOn`. */
  @Input() beforeNew = (goOn: () => void) => goOn();
  @ContentChild('itemTemplate') private readonly ownItemTemplate?: TemplateRef<unknown>;
  @ContentChild('fragmentTemplate') private readonly ownFragmentTemplate?: TemplateRef<unknown>;
  @ViewChild(SelectBoxComponent) private readonly selectBox?: SelectBoxComponent<T>;

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected local = true;
  protected showList = false;
  protected searchValue = '';
  protected rules: ValidationRule[] = [];
  protected readonly newButton: EditorButton[] = [
    { icon: 'plus', hint: 'New', shortcut: 'Insert', tone: 'success', click: () => this.newItemClick() },
  ];
  /** What has been typed since the select was entered: whoever goes on to its button leaves the box, which empties it. */
  protected typed = '';
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fragments = inject(Fragments);
  private readonly field = inject(FieldComponent, { optional: true });
  private closeEditor = () => {};
  private stopSearch = () => {};

  protected readonly display = (record: T) => this.calcDisplayValue(record);

  ngOnChanges(changes: SimpleChanges): void {
    if (changes['required'] || changes['objectTitle'] || changes['label']) {
      // The message names the record as the form does: a customer, not a contact.
      this.rules = requiredSelect(this.required, this.label || this.field?.label || this.objectTitle);
    }
    if (changes['dataSource']) {
      this.stopSearch();
      const store = this.dataSource?.store();
      this.local = !store || isArrayStore(store);
      this.stopSearch = store?.beforeLoad((options) => this.search(options)) ?? (() => {});
    }
  }

  ngOnDestroy(): void {
    this.stopSearch();
    this.closeEditor();
  }

  get isOpen(): boolean {
    return this.showList || !!this.selectBox?.isOpen;
  }

  focus(): void {
    this.selectBox?.focus();
  }

  searchText(): string {
    return this.selectBox?.searchText || this.searchValue;
  }

  protected entered({ relatedTarget }: FocusEvent): void {
    if (!this.element.contains(relatedTarget as Node | null)) this.typed = '';
  }

  protected newItemClick(): void {
    const name = (this.searchText() || this.typed).trim();
    this.showList = false;
    this.selectBox?.closeList();
    this.beforeNew(() => this.openEditor(name));
  }

  private openEditor(name: string): void {
    const controller: FragmentController<T> = {
      name,
      close: () => this.closeEditor(),
      newItem: (record) => this.newItemAdded(record),
    };
    this.closeEditor = this.fragments.openContainer(this.fragmentTemplate ?? this.ownFragmentTemplate!, {
      width: '800px',
      data: controller,
    });
  }

  newItemAdded(record: T): void {
    const store = this.dataSource?.store();
    if (store && isArrayStore(store)) (store as ArrayStore<T>).push([{ type: 'insert', data: record }]);
    // The editor is closed first, so that the keyboard goes on from the select, not from the button that has opened it.
    this.closeEditor();
    this.focus();
    this.choose(record);
    void this.gridCellInfo?.component?.refresh();
    // A grid goes on to the next cell, as after Enter: the figure that is typed now is meant for it.
    if (this.gridCellInfo) tellEntered(this.element);
  }

  protected get itemView(): TemplateRef<unknown> | null {
    return this.itemTemplate ?? this.ownItemTemplate ?? null;
  }

  protected get chosen(): T | null {
    return this.gridCellInfo ? this.gridCellInfo.value : this.value;
  }

  protected choose(record: T | null): void {
    this.value = record;
    this.typed = '';
    this.showList = false;
    this.gridCellInfo?.setValue(record);
    this.valueChange.emit(record);
    void this.gridCellInfo?.component?.saveEditData();
  }

  /**
   * Searches the main column by words, which may stand in any order, beside the columns that hold the whole text; and asks
   * for the nearest records first.
   */
  private search(options: LoadOptions): void {
    const text = this.searchText().trim();
    if (!text || (!options.filter?.length && !options.searchValue)) return;
    options.sought = soughtRecord(text, this.searchFields, this.mainSearchField);
    options.sort = this.searchSort ?? options.sort;
    const words = this.mainSearchField && Utils.createMainSearchFilter(this.mainSearchField, text, null);
    if (words) options.filter = options.filter?.length ? [options.filter, 'or', words] : [words];
  }

  protected readonly isMeant = (record: T, typed: string): boolean =>
    isMeantBy(typed, record, this.searchFields, this.mainSearchField);
}
