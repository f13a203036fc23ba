import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  ContentChildren,
  Directive,
  EventEmitter,
  inject,
  Input,
  Output,
  type QueryList,
  TemplateRef,
} from '@angular/core';
import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icons';
import { type Tab, TabsComponent } from './tabs.component';

/** A tab with its body: `<ng-template lgTab="Title">…</ng-template>` */
@Directive({ selector: 'ng-template[lgTab]' })
export class TabDirective implements Tab {
  @Input({ alias: 'lgTab', required: true }) text = '';
  @Input() icon: IconName | '' | null = '';
  @Input() badge: string | number | null = null;
  @Input() tone: ButtonTone = 'normal';
  @Input({ transform: booleanAttribute }) disabled = false;
  @Input() visible = true;
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}

let count = 0;

/** Tabs with their bodies. Only the chosen body exists, or with `keep` each from its first showing on. */
@Component({
  selector: 'lg-tab-panel',
  imports: [NgTemplateOutlet, TabsComponent],
  template: `
    <lg-tabs [items]="tabs" [controls]="id" [selectedIndex]="selectedIndex" (selectedIndexChange)="choose($event)" />
    <div class="body" role="tabpanel" [id]="id" [attr.aria-labelledby]="id + '-' + selectedIndex">
      @for (tab of tabs; track tab) {
        @if (exists(tab, $index)) {
          <div [hidden]="$index !== selectedIndex"><ng-container [ngTemplateOutlet]="tab.template" /></div>
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 0;
    }
    .body {
      flex: auto;
      min-height: 0;
    }
  `,
})
export class TabPanelComponent {
  @Input() selectedIndex = 0;
  @Input({ transform: booleanAttribute }) keep = false;
  @Output() selectedIndexChange = new EventEmitter<number>();

  @ContentChildren(TabDirective) protected readonly tabs!: QueryList<TabDirective>;
  protected readonly id = `lg-tab-panel-${++count}`;
  private readonly seen = new Set<TabDirective>();

  protected exists(tab: TabDirective, index: number) {
    if (index === this.selectedIndex) this.seen.add(tab);
    return index === this.selectedIndex || (this.keep && this.seen.has(tab));
  }

  protected choose(index: number) {
    this.selectedIndex = index;
    this.selectedIndexChange.emit(index);
  }
}
