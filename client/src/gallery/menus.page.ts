/*
 * Offers one set of commands through a menu bar, several menu buttons and a right-click menu. The
 * commands made by `choose` write their text to `chosen`, which the page prints, so the same
 * result shows whichever menu was used. The fields build on one another and must keep their order.
 */
import { Component, inject } from '@angular/core';
import { MenuBarComponent } from '@kit/layers/menu-bar.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import { Menus } from '@kit/layers/menus';
import type { MenuItem } from '@kit/layers/menu-item';

@Component({
  imports: [MenuBarComponent, MenuButtonComponent],
  template: `
    <section>
      <h2>Menu bar</h2>
      <lg-menu-bar [items]="areas" />
    </section>
    <section>
      <h2>Menu buttons</h2>
      <div class="row">
        <lg-menu-button icon="more" text="More" [items]="commands" />
        <lg-menu-button icon="more" hint="More" [items]="commands" />
        <lg-menu-button text="Today" arrow [items]="commands" />
        <lg-menu-button look="outlined" tone="success" icon="plus" text="Add" [items]="commands" disabled />
        <output>{{ chosen }}</output>
      </div>
    </section>
    <section (contextmenu)="open($event)">
      <h2>Right click here</h2>
    </section>
  `,
})
export default class MenusPage {
  private readonly menus = inject(Menus);
  protected chosen = '';
  /**
   * Gives an item its text and an action that reports that same text. It has to stand above
   * `commands`, whose initialiser calls it straight away.
   */
  private readonly choose = (text: MessageKey) => ({ text, action: () => void (this.chosen = text) });

  /**
   * Covers the variations of an item: with a tone, disabled, hidden, and with checked entries in a
   * submenu.
   */
  protected readonly commands: MenuItem[] = [
    { ...this.choose('Save'), icon: 'save' },
    { ...this.choose('Delete'), icon: 'trash', tone: 'danger' },
    { ...this.choose('Print'), icon: 'print', disabled: true },
    { ...this.choose('Hidden'), visible: false },
    {
      text: 'Columns',
      icon: 'columnchooser',
      separator: true,
      items: [
        { text: 'Date', checked: true },
        { text: 'Code', checked: false },
      ],
    },
  ];
  /**
   * The spread copies the list but not its items, so both areas refer to the same item objects as
   * `commands`. A change to one item would show in all the menus.
   */
  protected readonly areas: MenuItem[] = [
    { text: 'Dashboard', link: '/menus' },
    {
      text: 'Sales',
      current: true,
      items: [
        { text: 'New', badges: [{ text: 'Today', tone: 'success', hint: 'Information' }], link: '/buttons' },
        ...this.commands,
      ],
    },
    { text: 'Purchase', items: this.commands },
  ];

  /**
   * The mouse event goes along with the commands, as no button or other element is named for the
   * menu to open from.
   */
  protected open(event: MouseEvent) {
    this.menus.open(this.commands, event);
  }
}
