import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ContentChild,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnInit,
  Output,
  type TemplateRef,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { nearness } from '@common/nearness';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { afterSaves } from '@core/saving';
import { enterField } from '@kit/editors/type-on';
import { ListComponent } from '@kit/list/list.component';
import type { DataSource } from '@kit/types';
import type { SortColumn } from '@shared/object-list/object-list-config';
import { SortButtonComponent } from '@shared/object-list/sort-button.component';
import { searchByWords } from '@shared/object-list/word-search';
import { TextSearchComponent } from '@shared/text-search/text-search.component';
import { first, Observable, startWith } from 'rxjs';

/**
 * A list of records to search, sort and choose from, each as the host's `#template` draws it. From the search box the
 * arrow keys move a cursor through them, on which Enter and Delete act.
 */
@Component({
  selector: 'app-advanced-list',
  imports: [ListComponent, LocalDigitsPipe, NgTemplateOutlet, SortButtonComponent, TextSearchComponent],
  template: `
    <div class="bar">
      <app-text-search
        [value]="search"
        (valueChange)="selectedIndex = -1; searchChange.emit((search = $event))"
        (keydown)="keyDown($event)"
      />
      @if (dataSource.totalCount() >= 0) {
        <span class="count">{{ dataSource.totalCount() | localDigits }}</span>
      }
      @if (sortColumns.length) {
        <app-sort-button
          [columns]="sortColumns"
          [source]="dataSource"
          [stateKey]="stateKey"
          (sorted)="selectedIndex = -1; list.reload()"
        />
      }
    </div>
    <lg-list
      height="auto"
      [label]="label"
      [dataSource]="dataSource"
      [selection]="selectionMode"
      [searchValue]="search"
      [searchExpr]="searchFields"
      [emptyText]="emptyText"
      [notFoundText]="notFoundText"
      (itemTap)="itemSelected.emit($event.itemData)"
      (keydown.delete)="list.focusedItem && itemDeleted.emit(list.focusedItem)"
    >
      <ng-template let-item let-index="index">
        <div [class.cursor]="index === selectedIndex">
          <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: item }" />
        </div>
      </ng-template>
    </lg-list>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
    }
    .bar {
      display: flex;
      gap: var(--lg-gap);
      align-items: center;
      padding: var(--lg-gap) 12px;
      border-bottom: 1px solid var(--lg-line);
      background: var(--lg-surface);
    }
    app-text-search,
    lg-list {
      --lg-cell: 12px;
      flex: 1;
      min-width: 0;
    }
    .count {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    :host ::ng-deep .item:has(.cursor) {
      background: var(--lg-selected);
    }
  `,
})
export class AdvancedListComponent<T = any> implements OnInit {
  @Input({ required: true }) dataSource!: DataSource<T>;
  /** The name of the list for screen readers. */
  @Input() label: Message = '';
  @Input() emptyText: Message = 'Nothing-To-Display';
  @Input() notFoundText: Message = 'Nothing-Found';
  @Input() sortColumns: SortColumn[] = [];
  @Input() selectionMode: 'none' | 'multiple' = 'none';
  /** The name under which the device keeps the chosen order. */
  @Input() stateKey = '';
  /** The fields that may hold the text of a search. */
  @Input() searchFields: string[] = [];
  /** The field in which each word of a search is looked for. */
  @Input() mainSearchField = '';
  /** The field with the codes that a scanner types: one may stand within another record's. */
  @Input() codeField = '';
  @Input() search = '';
  @Output() readonly searchChange = new EventEmitter<string>();
  /** Tells the item that was chosen by a tap, or by Enter. */
  @Output() readonly itemSelected = new EventEmitter<T>();
  @Output() readonly itemDeleted = new EventEmitter<T>();

  @ViewChild(ListComponent, { static: true }) readonly list!: ListComponent<T>;
  @ViewChild(TextSearchComponent, { static: true }) private readonly box!: TextSearchComponent;
  @ContentChild('template') protected readonly template: TemplateRef<unknown> | null = null;
  protected selectedIndex = -1;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    if (this.mainSearchField) this.destroyRef.onDestroy(searchByWords(this.dataSource, this.mainSearchField));
  }

  /** Whether nothing is sought or marked, so that an Enter takes nothing. */
  get isFresh(): boolean {
    return !this.search && this.selectedIndex < 0;
  }

  /** Forgets what was sought; the host loads the list. */
  clear(): void {
    this.selectedIndex = -1;
    this.searchChange.emit((this.search = this.dataSource.searchValue('')));
  }

  /** Leads to the search box, unless somebody types there already. */
  focus(): void {
    const box = this.element.querySelector('input')!;
    if (box !== document.activeElement) enterField(box);
  }

  /**
   * Lets a key act once the list belongs to what is typed. What is pressed after it waits as well. Delete means the text
   * as long as it finds some to delete.
   */
  protected keyDown(event: KeyboardEvent): void {
    const { key } = event;
    if (!['ArrowDown', 'ArrowUp', 'Enter', 'Delete'].includes(key)) return;
    const { selectionStart: start, selectionEnd: end, value } = event.target as HTMLInputElement;
    // Enter has selected the whole text for the next search. Delete is then meant for the record that it has chosen.
    const isChosen = this.selectedIndex >= 0 && start === 0 && end === value.length;
    if (key === 'Delete' && start! < value.length && !isChosen) return;
    if (key !== 'Enter') event.preventDefault(); // the text and its caret stay
    this.box.tell();
    afterSaves(() => this.found());
    afterSaves(() => this.press(key));
  }

  private found(): Observable<unknown> {
    const { dataSource } = this;
    const isFound = () => !dataSource.isLoading() && dataSource.searchValue() === this.search;
    const changes = new Observable<void>((subscriber) => dataSource.onChange(() => subscriber.next()));
    return changes.pipe(startWith(null), first(isFound), takeUntilDestroyed(this.destroyRef));
  }

  private press(key: string): void {
    const items = this.dataSource.error() ? [] : this.dataSource.items();
    // Enter takes what alone was found, or alone bears the code. Among several it goes to the first, which a further one takes.
    const isSought = key === 'Enter' && !!this.search.trim();
    const sought = { text: this.search, codes: [this.codeField] };
    const coded = items.filter((item) => nearness(item, sought) === 0);
    const found = coded.length ? coded : items;
    if (isSought && this.selectedIndex < 0 && found.length === 1) this.selectedIndex = items.indexOf(found[0]);
    const current = items[this.selectedIndex];
    const step = { ArrowDown: 1, ArrowUp: -1, Enter: isSought && !current ? 1 : 0 }[key];
    if (step && items.length) this.moveCursor(Math.max(0, Math.min(this.selectedIndex + step, items.length - 1)));
    else if (key === 'Enter' && current) this.itemSelected.emit(current);
    else if (key === 'Delete' && current) this.itemDeleted.emit(current);
  }

  private moveCursor(place: number): void {
    this.selectedIndex = place;
    if (this.selectionMode === 'multiple') this.list.select([this.dataSource.items()[place]]);
    this.element.querySelector(`[data-place='${place}']`)?.scrollIntoView({ block: 'nearest' });
  }
}
