import { CdkMenuBar, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { MenuComponent } from './menu.component';
import { type MenuItem, visibleItems } from './menu-item';
import { MenuItemComponent } from './menu-item.component';

/** A bar with the areas side by side, each a page or a menu. The open one is marked. */
@Component({
  selector: 'lg-menu-bar',
  imports: [CdkMenuBar, CdkMenuItem, CdkMenuTrigger, MenuComponent, MenuItemComponent, RouterLink],
  template: `
    <div cdkMenuBar class="bar">
      @for (item of visibleItems(items); track item.text) {
        @if (item.items) {
          <button
            #trigger="cdkMenuTriggerFor"
            cdkMenuItem
            [cdkMenuTriggerFor]="inner"
            [class.current]="item.current"
            (keydown.enter)="enter($event, trigger)"
          >
            <lg-menu-item [item]="item" [arrow]="false" />
          </button>
          <ng-template #inner><lg-menu [items]="item.items" /></ng-template>
        } @else {
          <a
            cdkMenuItem
            [routerLink]="item.link"
            [class.current]="item.current"
            (cdkMenuItemTriggered)="item.action?.()"
          >
            <lg-menu-item [item]="item" />
          </a>
        }
      }
    </div>
  `,
  styleUrl: './menu-bar.component.scss',
})
export class MenuBarComponent {
  @Input({ required: true }) items: MenuItem[] = [];
  protected readonly visibleItems = visibleItems;

  /** Leads into a menu that the arrows have opened from the one beside it; a click would close it. */
  protected enter(event: Event, trigger: CdkMenuTrigger): void {
    if (!trigger.isOpen()) return;
    event.preventDefault();
    trigger.getMenu()?.focusFirstItem('keyboard');
  }
}
