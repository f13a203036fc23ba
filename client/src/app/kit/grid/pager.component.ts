import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { translator } from '@common/localization/translator';
import { IconComponent } from '@kit/icons/icon.component';

/** The line below a grid, with page sizes at the start, and the rows that show and the pages at the end. */
@Component({
  selector: 'lg-pager',
  imports: [IconComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (sizes.length) {
      <div class="sizes" role="group" [attr.aria-label]="text('Rows-Per-Page')">
        @for (size of sizes; track size) {
          <button type="button" [attr.aria-pressed]="size === pageSize" (click)="pageSizeChange.emit(size)">
            {{ number(size) }}
          </button>
        }
        <span>{{ text('Rows-Per-Page') }}</span>
      </div>
    }
    <nav [attr.aria-label]="text('Rows-Per-Page')">
      @if (selected) {
        <b>{{ text('x-Selected', number(selected)) }}</b>
      }
      @if (total > 0) {
        <span>{{ text('Rows-x-To-y-Of-z', number(from), number(to), number(total)) }}</span>
      }
      <button
        type="button"
        class="step"
        [disabled]="pageIndex === 0"
        [attr.aria-label]="text('Previous-Page')"
        (click)="go(pageIndex - 1)"
      >
        <lg-icon name="chevronleft" class="turns" />
      </button>
      @for (page of brief ? [] : pages; track $index) {
        @if (page === null) {
          <span aria-hidden="true">…</span>
        } @else {
          <button
            type="button"
            [attr.aria-current]="page === pageIndex ? 'page' : null"
            [attr.aria-label]="text('Page-x', number(page + 1))"
            (click)="go(page)"
          >
            {{ number(page + 1) }}
          </button>
        }
      }
      <button
        type="button"
        class="step"
        [disabled]="last"
        [attr.aria-label]="text('Next-Page')"
        (click)="go(pageIndex + 1)"
      >
        <lg-icon name="chevronright" class="turns" />
      </button>
    </nav>
  `,
  styleUrl: './pager.component.scss',
})
export class PagerComponent {
  @Input() pageIndex = 0;
  @Input() pageSize = 10;
  @Input() sizes: number[] = [];
  /** Whether there are only buttons to go on and back, as large as a finger. */
  @Input() brief = false;
  /** The number of rows; -1 while unknown: then one can only go on and back. */
  @Input() total = -1;
  @Input() last = true;
  /** The number of rows that have a tick, on this page and on others; 0 where it need not be told. */
  @Input() selected = 0;
  @Output() readonly pageIndexChange = new EventEmitter<number>();
  @Output() readonly pageSizeChange = new EventEmitter<number>();

  protected readonly text = (key: Message, ...args: unknown[]) => translator().translate(key, ...args);
  protected readonly number = (value: number) => translator().formatNumber(value, '#,##0');

  protected get from() {
    return this.pageIndex * this.pageSize + 1;
  }

  protected get to() {
    return Math.min((this.pageIndex + 1) * this.pageSize, this.total);
  }

  /** The pages to choose from: the first, the last and those around the current one; null for a gap. */
  protected get pages(): (number | null)[] {
    const last = this.total < 0 ? this.pageIndex : Math.max(Math.ceil(this.total / this.pageSize) - 1, 0);
    const first = Math.max(Math.min(this.pageIndex - 1, last - 2), 0);
    const near = [first, first + 1, first + 2].filter((page) => page <= last);
    const before = near[0] === 0 ? [] : near[0] === 1 ? [0] : [0, null];
    const behind = last - near.at(-1)!;
    return [...before, ...near, ...(behind === 0 ? [] : behind === 1 ? [last] : [null, last])];
  }

  protected go(page: number) {
    if (page !== this.pageIndex) this.pageIndexChange.emit(page);
  }
}
