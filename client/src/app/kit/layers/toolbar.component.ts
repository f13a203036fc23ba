import { afterEveryRender, Component, ElementRef, Input, signal, ViewChild } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { MenuButtonComponent } from './menu-button.component';
import { type MenuItem, visibleItems } from './menu-item';

/**
 * A row of commands at the end of a bar. Those that find no room stand in a menu. The component's content begins the
 * bar.
 */
@Component({
  selector: 'lg-toolbar',
  imports: [ButtonComponent, MenuButtonComponent],
  template: `
    <ng-content />
    <div #row class="row">
      @for (item of visibleItems(items); track item) {
        <lg-button
          [class.hidden]="$index >= fitting()"
          [icon]="item.icon ?? null"
          [text]="item.text"
          [tone]="item.tone ?? 'normal'"
          [disabled]="!!item.disabled"
          (click)="item.action?.()"
        />
      }
    </div>
    @if (fitting() < visibleItems(items).length) {
      <lg-menu-button icon="more" hint="More" [items]="visibleItems(items).slice(fitting())" />
    }
  `,
  // The event needs no work of its own: the check that follows it sees the new width.
  host: { role: 'toolbar', '(window:resize)': '0' },
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--lg-gap);
      min-height: var(--lg-bar);
    }
    .row {
      display: flex;
      flex: 1 1 0;
      flex-wrap: wrap;
      justify-content: end;
      gap: var(--lg-gap);
      min-width: 0;
      height: var(--lg-control);
      overflow: hidden;
    }
    .hidden {
      visibility: hidden;
    }
  `,
})
export class ToolbarComponent {
  @Input({ required: true }) items: MenuItem[] = [];

  @ViewChild('row', { static: true }) private readonly row!: ElementRef<HTMLElement>;
  protected readonly fitting = signal(Infinity);
  protected readonly visibleItems = visibleItems;

  constructor() {
    afterEveryRender(() => {
      // Commands that find no room in the first line stand in the next, out of sight.
      const buttons = [...this.row.nativeElement.children] as HTMLElement[];
      const wrapped = buttons.findIndex((button) => button.offsetTop > buttons[0].offsetTop);
      this.fitting.set(wrapped < 0 ? Infinity : wrapped);
    });
  }
}
