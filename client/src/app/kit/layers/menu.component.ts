/*
 * Draws each visible entry as a CDK menu item, and the first match decides its form: inner
 * `items`, a `link` that is not disabled, `staysOpen`, else a plain button. Inner menus are the
 * same component again, so the nesting follows the data, and `forwardRef` lets the class name
 * itself in its own decorator. Triggering a plain entry closes the menu and runs its action.
 */
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, Directive, forwardRef, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@kit/localization/pipes';
import { type MenuItem, visibleItems } from './menu-item';
import { MenuItemComponent } from './menu-item.component';

/** An entry that leaves its menu open. */
@Directive({
  selector: '[lgStayingItem]',
  providers: [{ provide: CdkMenuItem, useExisting: StayingItemDirective }],
})
export class StayingItemDirective extends CdkMenuItem {
  /**
   * Clicks and keys both end up here, so the menu stays open for either. `cdkMenuItemTriggered`
   * still fires and runs the action. The provider above lets the menu find this item when it looks
   * for `CdkMenuItem`.
   */
  override trigger() {
    super.trigger({ keepOpen: true });
  }
}

/** The open box of a menu. Menu buttons, menu bars and `Menus` show it. */
@Component({
  selector: 'lg-menu',
  imports: [
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    MenuItemComponent,
    RouterLink,
    StayingItemDirective,
    TranslatePipe,
    forwardRef(() => MenuComponent),
  ],
  template: `
    <div cdkMenu class="lg-menu">
      @for (item of visibleItems(items); track item) {
        @if (item.heading) {
          <small role="presentation">{{ item.heading | translate }}</small>
        } @else if (item.separator && !$first) {
          <hr />
        }
        @if (item.items) {
          <!-- The pointer opens the inner menu on its way, and the click would close it. -->
          <button
            #trigger="cdkMenuTriggerFor"
            cdkMenuItem
            [cdkMenuTriggerFor]="inner"
            [cdkMenuItemDisabled]="!!item.disabled"
            (click)="trigger.open()"
          >
            <lg-menu-item [item]="item" />
          </button>
          <ng-template #inner><lg-menu [items]="item.items" /></ng-template>
        } @else if (item.link && !item.disabled) {
          <a cdkMenuItem [routerLink]="item.link" (cdkMenuItemTriggered)="item.action?.()">
            <lg-menu-item [item]="item" />
          </a>
        } @else if (item.staysOpen) {
          <button lgStayingItem (cdkMenuItemTriggered)="item.action?.()"><lg-menu-item [item]="item" /></button>
        } @else {
          <button cdkMenuItem [cdkMenuItemDisabled]="!!item.disabled" (cdkMenuItemTriggered)="item.action?.()">
            <lg-menu-item [item]="item" />
          </button>
        }
      }
    </div>
  `,
})
export class MenuComponent {
  /**
   * An entry with a `link` and `disabled: true`, and nothing else, becomes a disabled button,
   * since an anchor would still lead to its page.
   */
  @Input({ required: true }) items: MenuItem[] = [];
  protected readonly visibleItems = visibleItems;
}
