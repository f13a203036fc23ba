import { CdkContextMenuTrigger } from '@angular/cdk/menu';
import { ApplicationRef, Component, createComponent, inject, Injectable, ViewChild } from '@angular/core';
import { MenuComponent } from './menu.component';
import type { MenuItem } from './menu-item';

@Component({
  imports: [CdkContextMenuTrigger, MenuComponent],
  template: `
    <ng-template #menu><lg-menu [items]="items" /></ng-template>
    <span [cdkContextMenuTriggerFor]="menu"></span>
  `,
})
class MenuPlaceComponent {
  items: MenuItem[] = [];
  @ViewChild(CdkContextMenuTrigger, { static: true }) readonly trigger!: CdkContextMenuTrigger;
}

/** Opens a menu where there is no button for it, such as at the pointer. */
@Injectable({ providedIn: 'root' })
export class Menus {
  private readonly app = inject(ApplicationRef);

  /** Opens a menu on the `contextmenu` event of a mouse or keyboard; the browser's own menu does not open. */
  open(items: MenuItem[], event: MouseEvent): void {
    event.preventDefault();
    const place = createComponent(MenuPlaceComponent, { environmentInjector: this.app.injector });
    this.app.attachView(place.hostView);
    place.instance.items = items;
    place.changeDetectorRef.detectChanges();
    const before = document.activeElement as HTMLElement | null;
    place.instance.trigger.closed.subscribe(() =>
      queueMicrotask(() => {
        place.destroy();
        if (document.activeElement === document.body) before?.focus({ preventScroll: true });
      }),
    );
    // The menu is opened by an event of its own, or the click that belongs to the same press would count as one beside
    // the menu.
    const { clientX, clientY, button, ctrlKey } = event;
    const own = new MouseEvent('contextmenu', { clientX, clientY, button, ctrlKey });
    place.location.nativeElement.querySelector('span').dispatchEvent(own);
  }
}
