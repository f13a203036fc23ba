import { type CdkDragDrop, DragDropModule } from '@angular/cdk/drag-drop';
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  Output,
  TemplateRef,
} from '@angular/core';
import { IconComponent } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';

export interface Reorder {
  from: number;
  to: number;
}

/**
 * A list of rows that the user puts in order by their handles, with the pointer or the arrow keys. The host moves the
 * item.
 */
@Component({
  selector: 'lg-sortable-list',
  imports: [DragDropModule, IconComponent, NgTemplateOutlet, TranslatePipe],
  template: `
    <ul cdkDropList (cdkDropListDropped)="drop($event)">
      @for (item of items; track item) {
        <li cdkDrag cdkDragLockAxis="y" [cdkDragDisabled]="readOnly">
          @if (!readOnly) {
            <button
              type="button"
              cdkDragHandle
              [attr.aria-label]="'Move' | translate"
              (keydown.arrowup)="step($event, item, -1)"
              (keydown.arrowdown)="step($event, item, 1)"
            >
              <lg-icon name="move" />
            </button>
          }
          <ng-container [ngTemplateOutlet]="template" [ngTemplateOutletContext]="{ $implicit: item, index: $index }" />
        </li>
      }
    </ul>
  `,
  styleUrl: './sortable-list.component.scss',
})
export class SortableListComponent<T> {
  @Input({ required: true }) items: readonly T[] = [];
  @Input() readOnly = false;
  @Output() reorder = new EventEmitter<Reorder>();
  @ContentChild(TemplateRef) protected readonly template!: TemplateRef<{ $implicit: T; index: number }>;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected drop({ previousIndex: from, currentIndex: to }: CdkDragDrop<unknown>) {
    if (from !== to) this.reorder.emit({ from, to });
  }

  protected step(event: Event, item: T, by: number) {
    event.preventDefault();
    // The place is looked up, for the key before may have moved the item, and the list is not drawn yet.
    const from = this.items.indexOf(item);
    const to = from + by;
    if (to < 0 || to >= this.items.length) return;
    this.reorder.emit({ from, to });
    // The focus is set again, for the browser drops that of an element that moves.
    const handles = () => this.host.querySelectorAll<HTMLElement>('li > button');
    afterNextRender(() => handles()[to]?.focus(), { injector: this.injector });
  }
}
