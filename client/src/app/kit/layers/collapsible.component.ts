/*
 * Shows a heading button above projected content and hides the content with `hidden` while
 * `collapsed` is true. A click goes through `toggle`, which flips the field and then emits it, so
 * a parent can bind with `[(collapsed)]`.
 */
import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@kit/localization/pipes';

/** A titled part of a page that can be folded away. Its content stays as it is meanwhile. */
@Component({
  selector: 'lg-collapsible',
  host: { '[attr.title]': 'null' },
  imports: [MatIcon, TranslatePipe],
  template: `
    <h3>
      <button type="button" [attr.aria-expanded]="!collapsed" (click)="toggle()">
        <mat-icon [svgIcon]="collapsed ? 'chevrondown' : 'chevronup'" />
        {{ title | translate }}
      </button>
    </h3>
    <div [hidden]="collapsed"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
    }
    h3 {
      margin: 0;
      font: inherit;
    }
    button {
      display: flex;
      align-items: center;
      gap: 6px;
      width: 100%;
      min-height: var(--lg-strip);
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      font-weight: 600;
      text-align: start;
      cursor: pointer;
    }
  `,
})
export class CollapsibleComponent {
  /**
   * The host binding takes the `title` attribute off the element, or the browser would show it as
   * a tooltip over the whole part.
   */
  @Input({ required: true }) title: Message = '';
  @Input({ transform: booleanAttribute }) collapsed = false;
  @Output() collapsedChange = new EventEmitter<boolean>();

  protected toggle() {
    this.collapsed = !this.collapsed;
    // The new state goes out, not the old one: a click on an open part emits true.
    this.collapsedChange.emit(this.collapsed);
  }
}
