/*
 * Offers menu items as buttons, from one `commands` template that is placed either in a sheet or
 * in a popover. The ways out, from Cancel to a chosen command, all emit `close`; nothing here
 * hides the component, so its parent has to remove it on that event.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { isPhone } from '../phone';
import { ArrowsDirective } from './arrows.directive';
import { LayerDirective } from './layer.directive';
import type { Length } from './length';
import { type MenuItem, visibleItems } from './menu-item';
import { findTarget, nameOf } from './place';
import { PopoverComponent } from './popover.component';

/**
 * Commands as large buttons: at the foot of the window on phones, in a popover beside the target elsewhere. It is open
 * as long as it exists; `close` comes after a command too.
 */
@Component({
  selector: 'lg-action-sheet',
  imports: [ArrowsDirective, ButtonComponent, LayerDirective, NgTemplateOutlet, PopoverComponent],
  template: `
    @if (phone) {
      <div lgLayer class="backdrop" (close)="close.emit()" (mousedown)="outside($event)">
        <div class="sheet" role="dialog" aria-modal="true" [attr.aria-label]="name">
          <ng-container [ngTemplateOutlet]="commands" />
          <lg-button look="outlined" text="Cancel" (click)="close.emit()" />
        </div>
      </div>
    } @else {
      <lg-popover [target]="target" [width]="width" (close)="close.emit()">
        <ng-container [ngTemplateOutlet]="commands" />
      </lg-popover>
    }
    <ng-template #commands>
      <div lgArrows class="commands">
        @for (item of visibleItems(items); track $index) {
          @if (item.separator && !$first) {
            <hr />
          }
          <lg-button
            [icon]="item.icon ?? null"
            [text]="item.text"
            [tone]="item.tone ?? 'normal'"
            [disabled]="!!item.disabled"
            (click)="choose(item)"
          />
        }
      </div>
    </ng-template>
  `,
  styleUrl: './action-sheet.component.scss',
})
export class ActionSheetComponent {
  @Input({ required: true }) items: MenuItem[] = [];
  @Input({ required: true }) target!: Element | string;
  /**
   * Only the popover uses it.
   */
  @Input() width: Length = 'auto';
  @Output() close = new EventEmitter<void>();

  /**
   * Read once, so an open sheet doesn't change its form when the window does.
   */
  protected readonly phone = isPhone();
  /**
   * Templates reach only members of the class, not imports.
   */
  protected readonly visibleItems = visibleItems;

  /**
   * The sheet shows no heading, so a screen reader hears the name of the target instead.
   */
  protected get name() {
    return nameOf(findTarget(this.target));
  }

  protected outside(event: Event) {
    // A press inside the sheet bubbles up here with another target and must not close it.
    if (event.target === event.currentTarget) this.close.emit();
  }

  protected choose(item: MenuItem) {
    // The parent hears of the closing before the action runs, so whatever the action opens comes
    // after it. An item without an action just closes.
    this.close.emit();
    item.action?.();
  }
}
