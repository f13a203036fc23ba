import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ContentChild,
  effect,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  NgZone,
  OnChanges,
  OnDestroy,
  Output,
  signal,
  SimpleChanges,
  TemplateRef,
  viewChild,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icon.component';
import { Menus } from '@kit/layers/menus';
import { ProgressComponent } from '@kit/layers/progress.component';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { StateComponent } from '@kit/layers/state.component';
import { afterPaint } from '../after-paint';
import { toDataSource } from '../data/data-source';
import { Selection } from '../data/selection';
import { keyOf } from '../data/stores';
import { isKeyboardFree, placeWithoutRows } from '../free-keyboard';
import type { DataSource } from '../types';
import { ListGestures } from './list-gestures';

/** A command of the menu that comes out when an item is swiped, or at a right click. */
export interface ListCommand<T = any> {
  text: Message;
  icon?: IconName;
  tone?: ButtonTone;
  action(event: { itemData: T }): void;
}

export interface ListPlace {
  loaded: number;
  first: number;
  current: number;
}

const chunk = 50;
const commandWidth = 80;

/**
 * A list of items that look as the page's template says. It loads and draws on as one scrolls, so that it opens as fast
 * with thousands of rows as with ten.
 */
@Component({
  selector: 'lg-list',
  imports: [ButtonComponent, NgTemplateOutlet, ProgressComponent, SkeletonComponent, StateComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './list.component.html',
  styleUrl: './list.component.scss',
  host: {
    '[style.height]': "typeof height === 'number' ? height + 'px' : height",
    '[class.slides]': 'allowDelete || menuItems.length > 0',
    '[attr.inert]': "disabled ? '' : null",
    '(click)': 'click($event)',
    '(keydown)': 'keydown($event)',
  },
})
export class ListComponent<T = any> implements OnChanges, OnDestroy {
  @Input({ required: true }) dataSource: DataSource<T> | T[] | null = null;
  /**
   * The field that identifies an item. If it is left out, that of the data source does, or in a plain list the item
   * itself.
   */
  @Input() keyField = '';
  /** The name of the list for screen readers: a message key. */
  @Input() label: Message = '';
  /** The height of the list. Without one the page scrolls, not the list. */
  @Input() height: number | string | null = null;
  @Input() selection: 'none' | 'single' | 'multiple' = 'none';
  /** Whether the items hold links or buttons, which screen readers don't find in the options of a list box. */
  @Input() withControls = false;
  /** The items that are selected when a data source comes. */
  @Input() preselected: T[] = [];
  /** Whether there is a box above the items that ticks them all. */
  @Input({ transform: booleanAttribute }) showSelectAll = false;
  /** Whether only the box and Space tick an item, and tell no tap: for items that also open something. */
  @Input({ transform: booleanAttribute }) tickByBox = false;
  /** The text that the items shown must hold in one of the fields `searchExpr`. */
  @Input() searchValue = '';
  @Input() searchExpr: string | string[] = [];
  /** Whether the list has a search box of its own. */
  @Input({ transform: booleanAttribute }) searchEnabled = false;
  @Input() menuItems: ListCommand<T>[] = [];
  /**
   * Whether items can be deleted. The list takes nothing away itself: the page calls `remove` when the record is
   * deleted.
   */
  @Input({ transform: booleanAttribute }) allowDelete = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** Whether the keyboard begins in the list as soon as its items are there, as in a grid. */
  @Input({ transform: booleanAttribute }) takesKeyboard = false;
  @Input() emptyText: Message = 'Nothing-To-Display';
  /** What the list says when a search finds nothing. */
  @Input() notFoundText: Message = 'Nothing-Found';

  @Output() readonly itemTap = new EventEmitter<{ itemData: T; itemIndex: number; event: Event }>();
  @Output() readonly itemHold = new EventEmitter<{ itemData: T; itemIndex: number }>();
  @Output() readonly itemDelete = new EventEmitter<{ itemData: T }>();
  @Output() readonly selectionChange = new EventEmitter<T[]>();

  @ContentChild(TemplateRef) protected itemTemplate?: TemplateRef<unknown>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly menus = inject(Menus);
  private readonly end = viewChild.required<ElementRef<HTMLElement>>('end');

  protected source: DataSource<T> | null = null;
  /** The loaded items that fit the search. */
  readonly items = signal<T[]>([]);
  protected readonly phase = signal<'waiting' | 'loading' | 'ready' | 'failed'>('waiting');
  /** The number of loaded items that are drawn yet. */
  private readonly drawn = signal(chunk);
  protected readonly shown = computed(() => this.items().slice(0, this.drawn()));
  /** The item that Tab leads to. */
  protected readonly current = signal(0);
  /** The item whose commands are out. */
  protected readonly slid = signal<number | null>(null);
  protected readonly picked = new Selection<T>(
    (item) => this.itemKey(item),
    () => this.selectionChange.emit(this.picked.rows()),
  );
  private release = () => {};
  private resumed: ListPlace | null = null;
  private hadKeyboard = false;
  private observer: IntersectionObserver | null = null;

  /** The ARIA roles of the list, of an item and of what the item shows. */
  protected get roles(): string[] {
    if (this.selection === 'none') return ['list', 'listitem'];
    return this.withControls ? ['grid', 'row', 'gridcell'] : ['listbox', 'option'];
  }

  constructor() {
    new ListGestures(this.element, inject(NgZone), {
      slideWidth: () => this.commands.length * commandWidth,
      slid: (place) => this.slid.set(place),
      swept: (place) =>
        this.allowDelete ? this.run(this.commands.at(-1)!, this.items()[place]) : this.slid.set(place),
      held: (place) => {
        this.current.set(place);
        this.itemHold.emit({ itemData: this.items()[place], itemIndex: place });
      },
    });
    afterNextRender(() => this.watchEnd());
    effect((onCleanup) => {
      if (this.slid() === null) return;
      const touched = ({ target }: Event) => {
        if (!this.element.querySelector('.item.out')?.contains(target as Node)) this.slid.set(null);
      };
      document.addEventListener('pointerdown', touched, true);
      onCleanup(() => document.removeEventListener('pointerdown', touched, true));
    });
  }

  ngOnChanges(changes: SimpleChanges) {
    if (changes['dataSource']) this.bind();
    if (!this.source) return;
    if (changes['searchExpr']) this.source.searchExpr([this.searchExpr].flat());
    if (changes['searchValue'] && this.searchValue !== this.source.searchValue()) this.search(this.searchValue);
  }

  ngOnDestroy() {
    this.release();
    this.observer?.disconnect();
  }

  /** Loads the list anew from the first page. */
  async reload() {
    this.drawn.set(chunk);
    await this.source?.reload().catch(() => {});
  }

  /** Draws the items anew after the page has changed its own list. */
  async refresh() {
    await this.source?.load().catch(() => {});
  }

  /** Brings an item into sight. */
  show(item: T) {
    const place = this.items().indexOf(item);
    this.drawn.update((count) => Math.max(count, place + 1));
    afterPaint(() => this.element.querySelector(`[data-place='${place}']`)?.scrollIntoView({ block: 'center' }));
  }

  /** Takes an item away whose record has been deleted, without asking for the list again. */
  remove(key: unknown) {
    this.slid.set(null);
    this.picked.set(this.picked.rows().filter((item) => this.itemKey(item) !== key));
    this.takesKeyboard = true; // It goes on to the neighbour if the item had it.
    this.source?.drop(key);
  }

  get selectedItems(): T[] {
    return this.picked.rows();
  }

  select(items: T[]) {
    this.picked.set(items);
  }

  get focusedItem(): T | undefined {
    return this.items()[this.current()];
  }

  /** Focuses the current item; without items what stands in their place, or the button in it. */
  focus() {
    if (this.items().length) this.go(this.current());
    else placeWithoutRows(this.element)?.focus();
  }

  /** The place of the user among the items: how many are loaded, the first in sight and the one with the focus. */
  place(): ListPlace {
    const { top } = this.scroller.getBoundingClientRect();
    const elements = [...this.element.querySelectorAll('[data-place]')];
    const first = elements.findIndex((one) => one.getBoundingClientRect().bottom > top);
    return { loaded: this.items().length, first: Math.max(first, 0), current: this.current() };
  }

  /** Puts the user back to a place; called before the first items are asked for. */
  resume(place: ListPlace) {
    this.resumed = place;
  }

  // ------------------------------------------------------------------------------------------- Items

  private bind() {
    this.release();
    this.items.set([]);
    this.phase.set('waiting');
    const given = this.dataSource;
    if (!given) {
      this.source = null;
      return;
    }
    const source = (this.source = toDataSource(given, this.keyField));
    const stop = source.onChange(() => this.take(source));
    this.release = () => {
      stop();
      if (source !== given) source.dispose();
    };
    source.searchExpr([this.searchExpr].flat());
    source.searchValue(this.searchValue);
    queueMicrotask(() => {
      if (this.source !== source) return;
      this.picked.set(this.preselected);
      if (this.resumed) this.goBackTo(this.resumed);
      else this.reload();
    });
  }

  private async goBackTo({ loaded, first, current }: ListPlace) {
    this.resumed = null;
    const source = this.source!;
    this.drawn.set(Math.max(loaded, chunk));
    source.pageIndex(0, Math.max(Math.ceil(loaded / source.pageSize()), 1));
    await source.load().catch(() => {});
    this.current.set(Math.max(Math.min(current, this.items().length - 1), 0));
    afterPaint(() => this.element.querySelector(`[data-place='${first}']`)?.scrollIntoView());
  }

  private get scroller(): Element {
    return this.element.querySelector('.items')!;
  }

  private take(source: DataSource<T>) {
    // The items that come go on with the keyboard of those, or the button, that give way to them.
    this.hadKeyboard ||= this.element.contains(document.activeElement);
    if (source.isLoading()) {
      this.phase.set('loading');
      return;
    }
    this.phase.set(source.error() ? 'failed' : 'ready');
    this.items.set([...source.items()]);
    if (this.current() >= this.items().length) this.current.set(Math.max(this.items().length - 1, 0));
    this.lookAgain();
    // The page hears of the chosen item in a turn of its own, so that what it does then is drawn as well.
    afterNextRender(() => queueMicrotask(() => this.takeKeyboard()), { injector: this.injector });
  }

  private takeKeyboard() {
    const isLost = this.hadKeyboard && document.activeElement === document.body;
    this.hadKeyboard = false;
    if (!isLost && !this.takesKeyboard) return;
    // What stands in the place of items gives way to them when they come.
    this.takesKeyboard = !this.items().length;
    if (isLost || isKeyboardFree(this.element)) this.focus();
  }

  protected itemKey(item: T): unknown {
    return keyOf(item, this.keyField || (Array.isArray(this.dataSource) ? '' : (this.source?.store().key ?? '')));
  }

  protected search(text: string) {
    this.source?.searchValue(text);
    this.slid.set(null);
    // The button that clears a search has gone before the answer is on its way.
    this.hadKeyboard ||= this.element.contains(document.activeElement);
    this.reload();
  }

  /** Draws more items, and then loads more, whenever the end of the list comes near. */
  private watchEnd() {
    if (typeof IntersectionObserver === 'undefined') return;
    const root = this.height === null ? null : this.scroller;
    const margins = { root, rootMargin: '400px' };
    this.observer = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting && this.goOn(), margins);
    this.observer.observe(this.end().nativeElement);
  }

  private goOn() {
    if (this.drawn() < this.items().length) {
      this.drawn.update((count) => count + chunk);
      this.lookAgain();
    } else if (this.phase() === 'ready' && this.source && !this.source.isLastPage()) {
      this.drawn.update((count) => count + chunk);
      this.source.loadMore().catch(() => {});
    }
  }

  /** Asks anew whether the end is near: one that is still near after more was drawn doesn't tell so by itself. */
  private lookAgain() {
    const end = this.end().nativeElement;
    this.observer?.unobserve(end);
    this.observer?.observe(end);
  }

  // ------------------------------------------------------------------------------------------- Commands

  protected get commands(): ListCommand<T>[] {
    const remove: ListCommand<T> = {
      text: 'Delete',
      icon: 'trash',
      tone: 'danger',
      action: ({ itemData }) => this.itemDelete.emit({ itemData }),
    };
    return this.allowDelete ? [...this.menuItems, remove] : this.menuItems;
  }

  protected run(command: ListCommand<T>, itemData: T) {
    this.slid.set(null);
    this.current.set(this.items().indexOf(itemData)); // A swipe leads to no item.
    command.action({ itemData });
  }

  protected openMenu(event: MouseEvent, itemData: T) {
    const { commands } = this;
    if (!commands.length) return;
    const entries = commands.map((command) => ({ ...command, action: () => this.run(command, itemData) }));
    this.menus.open(entries, event);
  }

  // ------------------------------------------------------------------------------------------- Selection and keys

  protected click(event: MouseEvent) {
    const target = event.target as Element;
    const item = target.closest<HTMLElement>('[data-place]');
    if (item && !target.closest('.commands')) this.tap(event, Number(item.dataset['place']));
  }

  private tap(event: Event, place: number) {
    const itemData = this.items()[place];
    this.slid.set(null);
    this.current.set(place);
    const ticks = (event as KeyboardEvent).key === ' ' || (event.target as Element).matches('.box');
    if (this.selection === 'single') this.picked.set([itemData]);
    else if (this.selection === 'multiple' && !this.tickByBox) this.picked.toggle([itemData]);
    else if (this.selection === 'multiple' && ticks) return this.picked.toggle([itemData]);
    this.itemTap.emit({ itemData, itemIndex: place, event });
  }

  protected async pickAll() {
    const all = this.source?.isLastPage() ? this.items() : await this.source!.loadAll().catch(() => []);
    this.picked.toggle(all);
  }

  protected get allPicked(): boolean | null {
    const { size } = this.picked;
    return size > 0 && this.items().every(this.picked.has) ? true : size > 0 ? null : false;
  }

  protected keydown(event: KeyboardEvent) {
    const item = (event.target as Element).closest<HTMLElement>('[data-place]');
    if (event.defaultPrevented || event.target !== item) return;
    const place = Number(item!.dataset['place']);
    const steps: Record<string, number> = {
      ArrowDown: place + 1,
      ArrowUp: place - 1,
      Home: 0,
      End: this.shown().length - 1,
    };
    if (event.key in steps) this.go(Math.max(0, Math.min(steps[event.key], this.shown().length - 1)));
    else if (event.key === 'Enter' || event.key === ' ') this.tap(event, place);
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  private go(place: number) {
    const item = this.element.querySelector<HTMLElement>(`[data-place='${place}']`);
    if (!item) return;
    this.current.set(place);
    if (this.selection === 'single') this.picked.set([this.items()[place]]);
    item.focus();
  }

  protected readonly text = (key: Message) => translator().translate(key);
}
