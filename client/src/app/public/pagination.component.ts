/*
 * Draws page buttons from a count, a page size and an index. A click only emits the wanted index;
 * the bar moves when the host binds that index back.
 */
import { Component, EventEmitter, Input, type OnChanges, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { LocalDigitsPipe } from '@kit/localization/pipes';
import { pageRange } from './price-list-view';

/** A bar of page numbers, left to right in every language. */
@Component({
  selector: 'app-pagination',
  imports: [ButtonComponent, LocalDigitsPipe],
  host: { dir: 'ltr' },
  template: `
    <lg-button icon="chevronleft" hint="Previous-Page" [disabled]="index === 0" (click)="indexChange.emit(index - 1)" />
    @for (number of range; track $index) {
      @if (number) {
        <lg-button
          [tone]="number === index + 1 ? 'default' : 'normal'"
          [look]="number === index + 1 ? 'filled' : 'text'"
          [text]="number | localDigits"
          (click)="indexChange.emit(number - 1)"
        />
      } @else {
        <span>…</span>
      }
    }
    <lg-button
      icon="chevronright"
      hint="Next-Page"
      [disabled]="index >= pageCount - 1"
      (click)="indexChange.emit(index + 1)"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 4px;
      align-items: center;
      justify-content: center;
    }
  `,
})
export class PaginationComponent implements OnChanges {
  @Input() count = 0;
  @Input() pageSize = 10;
  /** The place of the page, counted from 0. */
  @Input() index = 0;
  /**
   * Counted from 0 like `index`, while the buttons show numbers from 1: the button "3" emits 2.
   */
  @Output() readonly indexChange = new EventEmitter<number>();

  protected pageCount = 0;
  protected range: number[] = [];

  /**
   * The page count must come first, since both the limit for the index and the range depend on it.
   */
  ngOnChanges(): void {
    // A page that is only partly filled counts: 45 items at 10 a page make 5 pages.
    this.pageCount = Math.ceil(this.count / this.pageSize);
    // Without items this is 0 rather than -1, so the index stays valid; the range is then empty
    // and both arrows are disabled.
    const last = Math.max(this.pageCount - 1, 0);
    // The list can shrink below the open page, for example by a filter: at index 6 with 5 pages
    // left, the index becomes 4.
    if (this.index > last) {
      this.index = last;
      // The event comes in the next turn, for the host is being drawn just now.
      queueMicrotask(() => this.indexChange.emit(last));
    }
    // Is worked out after the index has been corrected, or the marked page could be missing from
    // the bar.
    this.range = pageRange(this.pageCount, this.index);
  }
}
