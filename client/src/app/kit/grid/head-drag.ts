/*
 * Turns pointer events on column heads into calls of the layout. A move starts in begin, hover
 * keeps the target head and side in a signal, and drop hands both to the layout before end resets
 * them. A width change runs apart from that on pointer capture, and while it lasts its flag keeps
 * begin from starting a move.
 */
import { signal } from '@angular/core';
import type { GridColumn } from './grid-column';
import type { GridLayout } from './grid-layout';

/** Moves columns and changes their widths with the pointer. */
export class HeadDrag {
  /** The head above which a dragged column hangs, and on which side of it the column would stand. */
  readonly over = signal<{ id: string; behind: boolean } | null>(null);
  private dragged = '';
  private resizing = false;

  constructor(private readonly layout: GridLayout) {}

  canMove = ({ kind, options, start, end }: GridColumn) =>
    kind === 'data' && options.allowReordering !== false && start === undefined && end === undefined;

  begin(event: DragEvent, { id }: GridColumn) {
    if (this.resizing) {
      event.preventDefault();
      return;
    }
    this.dragged = id;
    event.dataTransfer!.setData('text/plain', id);
    event.dataTransfer!.effectAllowed = 'move';
  }

  hover(event: DragEvent, column: GridColumn) {
    if (!this.dragged || !this.canMove(column)) return;
    event.preventDefault(); // This tells the browser that a drop is welcome.
    const box = (event.currentTarget as HTMLElement).getBoundingClientRect();
    // The comparison with the middle is made first, and right-to-left then turns it round. With
    // left 100 and width 80 the middle is 140, so a pointer at 150 means behind, or before in
    // right-to-left.
    const behind = event.clientX > box.left + box.width / 2 !== isRtl(event.currentTarget as HTMLElement);
    const over = this.over();
    // A signal compares objects by identity, so setting an equal pair on every event would notify
    // its readers for nothing.
    if (over?.id !== column.id || over.behind !== behind) this.over.set({ id: column.id, behind });
  }

  drop(event: DragEvent) {
    event.preventDefault();
    const over = this.over();
    if (over) this.layout.move(this.dragged, over.id, over.behind);
    this.end();
  }

  end() {
    this.dragged = '';
    this.over.set(null);
  }

  resize(event: PointerEvent, column: GridColumn) {
    this.resizing = true;
    const grip = event.target as HTMLElement;
    const width = grip.closest('th')!.offsetWidth;
    const direction = isRtl(grip) ? -1 : 1;
    grip.setPointerCapture(event.pointerId);
    // Counts from the starting width, not from the last event, so rounding cannot add up: 120 wide
    // and 30 pixels to the right gives 150, or 90 in right-to-left.
    grip.onpointermove = ({ clientX }) => this.layout.resize(column.id, width + (clientX - event.clientX) * direction);
    grip.onlostpointercapture = () => {
      this.resizing = false;
      grip.onpointermove = grip.onlostpointercapture = null;
    };
  }
}

export const isRtl = (element: Element) => getComputedStyle(element).direction === 'rtl';
