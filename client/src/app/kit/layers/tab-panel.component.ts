import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectorRef,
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
import type { IconName } from '@kit/icons/icon.component';
import { type Tab, tabBeside, TabsComponent } from './tabs.component';

/** A tab with its body: `<ng-template lgTab="Title">…</ng-template>` */
@Directive({ selector: 'ng-template[lgTab]' })
export class TabDirective implements Tab {
  @Input({ alias: 'lgTab', required: true }) text: Message = '';
  @Input() icon: IconName | '' | null = '';
  @Input() badge: string | number | null = null;
  @Input() tone: ButtonTone = 'normal';
  @Input({ transform: booleanAttribute }) disabled = false;
  @Input() visible = true;
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}

/** Whether a place lies in something that a finger slides: text being marked, items with commands, a wide table. */
function movesSideways(place: HTMLElement, within: HTMLElement): boolean {
  if (place.closest('input, textarea, lg-list.slides, lg-range-selector')) return true;
  for (let part = place; part !== within && part.parentElement; part = part.parentElement) {
    if (part.scrollWidth > part.clientWidth && /auto|scroll/.test(getComputedStyle(part).overflowX)) return true;
  }
  return false;
}

let count = 0;

/** Tabs with their bodies. Only the chosen body exists, or with `keep` each from its first showing on. */
@Component({
  selector: 'lg-tab-panel',
  imports: [NgTemplateOutlet, TabsComponent],
  host: { '(lg-reveal)': 'reveal($event)' },
  template: `
    <lg-tabs
      [loop]="loop"
      [items]="tabs"
      [controls]="id"
      [selectedIndex]="selectedIndex"
      (selectedIndexChange)="choose($event)"
    />
    <div
      class="body"
      role="tabpanel"
      [id]="id"
      [class.animated]="animated && turned"
      [style.--turned]="turned"
      [attr.aria-labelledby]="id + '-' + selectedIndex"
      (touchstart)="swipeFrom = $event.touches.length === 1 ? $event.touches[0] : null"
      (touchend)="swipe($event)"
    >
      @for (tab of tabs; track tab) {
        @if (exists(tab, $index)) {
          <div [attr.data-tab]="$index" [attr.inert]="readOnly ? '' : null" [hidden]="$index !== selectedIndex">
            <ng-container [ngTemplateOutlet]="tab.template" />
          </div>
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
      touch-action: pan-y pinch-zoom; // swipes to the side are ours
    }
    [inert] {
      opacity: 0.6;
    }
    .animated {
      --from: calc(var(--turned) * 40px);
      overflow-x: clip;
    }
    :host-context([dir='rtl']) .animated {
      --from: calc(var(--turned) * -40px);
    }
    .animated > div {
      animation: turn 150ms ease-out;
    }
    @keyframes turn {
      from {
        opacity: 0;
        translate: var(--from);
      }
    }
  `,
})
export class TabPanelComponent {
  @Input() selectedIndex = 0;
  @Input({ transform: booleanAttribute }) keep = false;
  /** Whether what stands in the bodies can only be read. */
  @Input() readOnly = false;
  /** Whether the first tab comes after the last. */
  @Input({ transform: booleanAttribute }) loop = false;
  /** Whether a body slides in, from the side on which its tab lies. */
  @Input({ transform: booleanAttribute }) animated = false;
  @Input() swipeEnabled = true;
  @Output() selectedIndexChange = new EventEmitter<number>();

  @ContentChildren(TabDirective) protected readonly tabs!: QueryList<TabDirective>;
  protected readonly id = `lg-tab-panel-${++count}`;
  protected swipeFrom: Touch | null = null;
  /** The direction of the last change of tab: 1 forward, -1 back. */
  protected turned = 0;
  private readonly changes = inject(ChangeDetectorRef);
  private readonly seen = new Set<TabDirective>();

  protected exists(tab: TabDirective, index: number) {
    if (index === this.selectedIndex) this.seen.add(tab);
    return index === this.selectedIndex || (this.keep && this.seen.has(tab));
  }

  /** Turns to the next tab when a finger moves as it turns a page, unless it moves something inside. */
  protected swipe({ changedTouches: [to], currentTarget }: TouchEvent) {
    const from = this.swipeFrom;
    const body = currentTarget as HTMLElement;
    if (!this.swipeEnabled || !from || movesSideways(from.target as HTMLElement, body)) return;
    const [across, down] = [to.clientX - from.clientX, to.clientY - from.clientY];
    if (Math.abs(across) < 60 || Math.abs(across) < 2 * Math.abs(down)) return;
    const step = across < 0 === (getComputedStyle(body).direction === 'rtl') ? -1 : 1;
    const next = tabBeside(this.tabs, this.selectedIndex, step, this.loop);
    if (next !== this.selectedIndex) this.choose(next, step);
  }

  /** Turns to the tab of a field that is not right. */
  protected reveal({ target }: Event) {
    const bodies = document.getElementById(this.id)!.querySelectorAll<HTMLElement>(':scope > [data-tab]');
    const place = [...bodies].find((body) => body.contains(target as Node))?.dataset['tab'];
    if (place === undefined || Number(place) === this.selectedIndex) return;
    this.choose(Number(place));
    this.changes.detectChanges();
  }

  protected choose(index: number, step = Math.sign(index - this.selectedIndex)) {
    this.turned = step;
    this.selectedIndex = index;
    this.selectedIndexChange.emit(index);
  }
}
