/*
 * Filters the entries and lets the number left decide what is drawn: nothing for none, a button
 * that runs the action at once for one, and a button that opens `lg-menu` for more.
 */
import { CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, Input } from '@angular/core';
import { IconComponent } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { MenuComponent } from './menu.component';
import { type MenuItem, visibleItems } from './menu-item';

/** The round button at the end corner of a phone's page. Several commands stand in one menu behind it. */
@Component({
  selector: 'lg-floating-button',
  imports: [CdkMenuTrigger, IconComponent, MenuComponent, TranslatePipe],
  template: `
    @let shown = visibleItems(items);
    @if (shown.length === 1) {
      <button type="button" [attr.aria-label]="shown[0].text | translate" (click)="shown[0].action?.()">
        <lg-icon [name]="shown[0].icon ?? 'plus'" />
      </button>
    } @else if (shown.length) {
      <button type="button" [attr.aria-label]="'More' | translate" [cdkMenuTriggerFor]="menu">
        <lg-icon name="overflow" />
      </button>
      <ng-template #menu><lg-menu [items]="shown" /></ng-template>
    }
  `,
  styles: `
    button {
      display: grid;
      place-items: center;
      position: fixed;
      z-index: calc(var(--lg-z-layer) - 1);
      inset-block-end: 16px;
      inset-inline-end: 16px;
      width: 56px;
      height: 56px;
      border: 0;
      border-radius: 16px;
      box-shadow: var(--lg-shadow);
      background: var(--lg-green);
      color: var(--lg-on-brand);
      cursor: pointer;
    }
  `,
})
export class FloatingButtonComponent {
  /**
   * Of three entries, two with `visible: false` leave one: the button then has that entry's icon,
   * or a plus if it has none, and its text as the accessible name.
   */
  @Input({ required: true }) items: MenuItem[] = [];
  /**
   * Templates reach only members of the class, so the imported function needs this field.
   */
  protected readonly visibleItems = visibleItems;
}
