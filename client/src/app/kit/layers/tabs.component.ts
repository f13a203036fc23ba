import {
  afterEveryRender,
  booleanAttribute,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  OnDestroy,
  OnInit,
  Output,
  signal,
  ViewChild,
} from '@angular/core';
import { type ButtonTone, toneClasses } from '@kit/buttons/tones';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';

export interface Tab {
  /** A message key or text. */
  text: Message;
  icon?: IconName | '' | null;
  badge?: string | number | null;
  /** The colour of the badge. */
  tone?: ButtonTone;
  disabled?: boolean;
  /** Whether the tab shows; a hidden tab keeps its number. */
  visible?: boolean;
}

/** The nearest tab that can be chosen, after `from` or before it; `from` itself where there is none. */
export function tabBeside(items: Iterable<Tab>, from: number, step: number, loop: boolean): number {
  const open = [...items].flatMap((tab, index) => (tab.disabled || tab.visible === false ? [] : [index]));
  if (step < 0) open.reverse();
  return open.find((index) => (index - from) * step > 0) ?? (loop ? open[0] : undefined) ?? from;
}

/** Tabs without bodies: the host shows what belongs to the chosen one. `lg-tab-panel` has bodies. */
@Component({
  selector: 'lg-tabs',
  imports: [IconComponent, TranslatePipe],
  template: `
    @if (overflows()) {
      <button type="button" class="scroll" tabindex="-1" aria-hidden="true" (click)="scroll(-1)">
        <lg-icon class="turns" name="chevronleft" />
      </button>
    }
    <div #strip class="strip">
      <div role="tablist">
        @for (tab of items; track $index) {
          @if (tab.visible !== false) {
            <button
              type="button"
              role="tab"
              [attr.id]="controls ? controls + '-' + $index : null"
              [attr.aria-selected]="$index === selectedIndex"
              [attr.aria-controls]="controls && $index === selectedIndex ? controls : null"
              [attr.tabindex]="$index === selectedIndex ? 0 : -1"
              [disabled]="tab.disabled"
              (click)="choose($index)"
              (keydown)="move($event)"
            >
              @if (tab.icon) {
                <lg-icon [name]="tab.icon" />
              }
              {{ tab.text | translate }}
              @if (tab.badge || tab.badge === 0) {
                <span class="lg-badge" [class]="toneClasses[tab.tone ?? 'normal']">{{
                  '' + tab.badge | translate
                }}</span>
              }
            </button>
          }
        }
      </div>
    </div>
    @if (overflows()) {
      <button type="button" class="scroll" tabindex="-1" aria-hidden="true" (click)="scroll(1)">
        <lg-icon class="turns" name="chevronright" />
      </button>
    }
  `,
  styleUrl: './tabs.component.scss',
})
export class TabsComponent implements OnInit, OnDestroy {
  @Input({ required: true }) items: Iterable<Tab> = [];
  @Input() selectedIndex = 0;
  /** The id of the element whose content the chosen tab decides. */
  @Input() controls = '';
  /** Whether the arrows of a strip that is too long go from tab to tab, and from the last to the first. */
  @Input({ transform: booleanAttribute }) loop = false;
  @Output() selectedIndexChange = new EventEmitter<number>();

  @ViewChild('strip', { static: true }) private readonly strip!: ElementRef<HTMLElement>;
  protected readonly overflows = signal(false);
  protected readonly toneClasses = toneClasses;
  /**
   * The tab that was scrolled into sight. The first needs no scrolling, which would also move the page down to a strip
   * below its edge.
   */
  private inSight = 0;
  /** The browser tells of new widths: to ask for them after each change would make it lay out the page out of turn. */
  private readonly sizes = new ResizeObserver(() => {
    const { scrollWidth, clientWidth } = this.strip.nativeElement;
    this.overflows.set(scrollWidth > clientWidth + 1);
    // Badges that come later push the chosen tab out of sight.
    if (this.inSight > 0) this.showChosen();
  });

  constructor() {
    afterEveryRender(() => {
      if (!this.overflows() || this.inSight === this.selectedIndex) return;
      this.inSight = this.selectedIndex;
      this.showChosen();
    });
  }

  ngOnInit() {
    const strip = this.strip.nativeElement;
    for (const element of [strip, ...strip.children]) this.sizes.observe(element);
  }

  ngOnDestroy() {
    this.sizes.disconnect();
  }

  private showChosen() {
    const chosen = this.strip.nativeElement.querySelector('[aria-selected=true]');
    chosen?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  protected choose(index: number) {
    if (index === this.selectedIndex) return;
    this.selectedIndex = index;
    this.selectedIndexChange.emit(index);
  }

  protected move(event: KeyboardEvent) {
    const strip = this.strip.nativeElement;
    const tabs = [...strip.querySelectorAll<HTMLElement>('[role=tab]:not(:disabled)')];
    const forward = getComputedStyle(strip).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const backward = forward === 'ArrowLeft' ? 'ArrowRight' : 'ArrowLeft';
    const at = tabs.indexOf(document.activeElement as HTMLElement);
    const next = { [forward]: at + 1, [backward]: at - 1, Home: 0, End: tabs.length - 1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    const tab = tabs[(next + tabs.length) % tabs.length];
    tab.focus();
    tab.click();
  }

  protected scroll(pages: number) {
    if (this.loop) return this.choose(tabBeside(this.items, this.selectedIndex, pages, true));
    const strip = this.strip.nativeElement;
    const sign = getComputedStyle(strip).direction === 'rtl' ? -1 : 1;
    strip.scrollBy({ left: sign * pages * strip.clientWidth * 0.7, behavior: 'smooth' });
  }
}
