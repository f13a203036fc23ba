import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  booleanAttribute,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  NgZone,
  type OnChanges,
  Output,
  type SimpleChanges,
  TemplateRef,
} from '@angular/core';
import { fieldValue } from '@common/filter';
import { translator } from '@common/localization/translator';
import { foldToSeek } from '@common/fold';
import { holding } from '@common/nearness';
import { IconComponent } from '@kit/icons/icon.component';
import { BoxComponent } from '../editors/box.component';
import { ListGestures } from '../list/list-gestures';

/** A record at its place in the tree. */
export interface TreeNode<T = any> {
  item: T;
  text: string;
  level: number;
  expanded: boolean;
  children: TreeNode<T>[];
}

/**
 * A tree over a plain list whose records name their parents. Whether a node is open or ticked stands in the record
 * itself, as `expanded` and `selected`, so pages can read and set it; records added to or taken from the list show at
 * once.
 */
@Component({
  selector: 'lg-tree',
  imports: [BoxComponent, IconComponent, NgTemplateOutlet],
  template: `
    @if (searchEnabled) {
      <lg-box icon="search">
        <input
          type="search"
          [placeholder]="translate('Search')"
          [attr.aria-label]="translate('Search')"
          (input)="searchValue = $any($event.target).value"
        />
      </lg-box>
    }
    @let nodes = visible;
    <div role="tree" [attr.aria-label]="translate(label) || null" [attr.aria-multiselectable]="showCheckBoxes || null">
      @for (node of nodes; track keyOf(node.item)) {
        <div
          role="treeitem"
          [tabIndex]="node.item === tabStop ? 0 : -1"
          [attr.data-place]="itemHold.observed ? $index : null"
          [attr.data-item-id]="keyOf(node.item)"
          [attr.aria-level]="node.level + 1"
          [attr.aria-expanded]="node.children.length ? node.expanded : null"
          [attr.aria-selected]="!showCheckBoxes && node.item === selectedItem"
          [attr.aria-checked]="showCheckBoxes ? tickOf(node) : null"
          [style.padding-inline-start.px]="6 + node.level * 18"
          (focus)="focused = node.item"
        >
          @if (isTree) {
            <lg-icon
              class="arrow"
              [class.turns]="!node.expanded"
              [class.leaf]="!node.children.length"
              [name]="node.expanded ? 'chevrondown' : 'chevronright'"
            />
          }
          @if (showCheckBoxes) {
            <input
              type="checkbox"
              tabindex="-1"
              aria-hidden="true"
              [checked]="tickOf(node) === 'true'"
              [indeterminate]="tickOf(node) === 'mixed'"
            />
          }
          <div class="content">
            @if (itemTemplate) {
              <ng-container
                [ngTemplateOutlet]="itemTemplate"
                [ngTemplateOutletContext]="{ $implicit: node.item, node: node }"
              />
            } @else {
              {{ node.text }}
            }
          </div>
        </div>
      }
    </div>
    @if ((searchValue || emptyText) && !nodes.length) {
      <p role="status">{{ translate(emptyText || 'Nothing-Found') }}</p>
    }
  `,
  styleUrl: './tree.component.scss',
  host: {
    '[style.height]': "typeof height === 'number' ? height + 'px' : height",
    '[attr.inert]': "disabled ? '' : null",
    '(click)': 'click($event)',
    '(dblclick)': 'doubleClick($event)',
    '(keydown)': 'keydown($event)',
  },
})
export class TreeComponent<T = any> implements OnChanges {
  @Input({ required: true }) items: T[] = [];
  @Input() parentIdExpr = 'parentId';
  /** The field that is shown, or a function that gives the text; a message key is translated. */
  @Input() displayExpr: string | ((item: T) => string) = 'text';
  /** The name of the tree for screen readers: a message key. */
  @Input() label: Message = '';
  @Input() height: number | string | null = null;
  /** Why there are no items, where that isn't plain. */
  @Input() emptyText: Message = '';
  /** Whether a click on a node with others below it opens or closes it. */
  @Input({ transform: booleanAttribute }) expandOnClick = true;
  /** Whether the tree has a search box of its own. Records that match stand below their parents, with all below them. */
  @Input({ transform: booleanAttribute }) searchEnabled = false;
  @Input() searchValue = '';
  @Input({ transform: booleanAttribute }) showCheckBoxes = false;
  /** Whether ticking a node ticks all below it, and a node counts as ticked when all below it are. */
  @Input({ transform: booleanAttribute }) selectRecursive = true;
  @Input() selectedItem: T | null = null;
  @Input({ transform: booleanAttribute }) disabled = false;

  @Output() readonly itemClick = new EventEmitter<{ itemData: T; text: string; expanded: boolean; event: Event }>();
  @Output() readonly itemDoubleClick = new EventEmitter<{ itemData: T; text: string }>();
  /** Tells of a long press on a node, which then has the focus. No click follows it. */
  @Output() readonly itemHold = new EventEmitter<{ itemData: T; text: string }>();

  @ContentChild(TemplateRef) protected itemTemplate?: TemplateRef<unknown>;

  /** The record that the keyboard has reached. */
  focused: T | null = null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  /** The letters typed one after the other, and until when the next one belongs to them. */
  private sought = { text: '', until: 0 };
  protected isTree = false;
  protected tabStop: T | null = null;

  constructor() {
    new ListGestures(this.element, inject(NgZone), { held: (place) => this.hold(place) });
  }

  ngOnChanges({ selectedItem, searchValue }: SimpleChanges) {
    if (selectedItem || searchValue) afterNextRender(() => this.showSelected(), { injector: this.injector });
  }

  /** Leads the keyboard to the selected record, or with `canBeTaken` on to the next that Enter takes or opens. */
  enter(canBeTaken?: (item: T) => boolean) {
    const nodes = this.visible;
    const selected = nodes.findIndex(({ item }) => item === this.selectedItem);
    const leadsOn = ({ item, children, expanded }: TreeNode<T>) =>
      canBeTaken?.(item) || (children.length > 0 && !expanded);
    const next = canBeTaken ? nodes.findIndex((node, place) => place > selected && leadsOn(node)) : -1;
    this.go(Math.max(next, selected, 0));
  }

  private showSelected() {
    this.element.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' });
  }

  expandItem(key: unknown) {
    const item = this.items.find((record) => this.keyOf(record) === key);
    if (item) this.write(item, 'expanded', true);
  }

  expandAll() {
    for (const item of this.items) this.write(item, 'expanded', true);
  }

  protected keyOf = (item: T) => fieldValue(item, 'id');

  private write(item: T, field: string, value: unknown) {
    (item as Record<string, unknown>)[field] = value;
  }

  /**
   * The nodes on the screen, from above. They are worked out at each look, for pages change the records as they like.
   */
  protected get visible(): TreeNode<T>[] {
    const below = new Map<unknown, T[]>();
    const keys = new Set(this.items.map(this.keyOf));
    for (const item of this.items) {
      // A record whose parent isn't in the list stands at the top.
      const named = fieldValue(item, this.parentIdExpr);
      const parent = keys.has(named) ? named : 0;
      const others = below.get(parent);
      if (others) others.push(item);
      else below.set(parent, [item]);
    }
    const isSearched = !!this.searchValue.trim();
    const fits = holding(this.searchValue);
    const shown: TreeNode<T>[] = [];
    const grow = (parent: unknown, level: number, isShown: boolean, isFound: boolean): TreeNode<T>[] =>
      (below.get(parent) ?? []).flatMap((item) => {
        const place = shown.length;
        const expanded = isSearched || !!fieldValue(item, 'expanded');
        const node: TreeNode<T> = { item, level, expanded, text: this.textOf(item), children: [] };
        if (isShown) shown.push(node);
        const found = isFound || fits(node.text);
        node.children = grow(this.keyOf(item), level + 1, isShown && expanded, found);
        if (found || node.children.length) return [node];
        if (isShown) shown.splice(place);
        return [];
      });
    const roots = grow(0, 0, true, !isSearched);
    this.isTree = roots.some(({ children }) => children.length > 0);
    const stop = this.focused ?? this.selectedItem;
    this.tabStop = shown.some(({ item }) => item === stop) ? stop : (shown[0]?.item ?? null);
    return shown;
  }

  private textOf(item: T): string {
    const { displayExpr } = this;
    return typeof displayExpr === 'function'
      ? displayExpr(item)
      : translator().translate(String(fieldValue(item, displayExpr) ?? ''));
  }

  protected tickOf(node: TreeNode<T>): 'true' | 'false' | 'mixed' {
    if (!this.selectRecursive || !node.children.length) {
      return fieldValue(node.item, 'selected') ? 'true' : 'false';
    }
    const ticks = new Set(node.children.map((child) => this.tickOf(child)));
    return ticks.size === 1 ? [...ticks][0] : 'mixed';
  }

  private tick(node: TreeNode<T>) {
    const on = this.tickOf(node) !== 'true';
    const set = ({ item, children }: TreeNode<T>) => {
      this.write(item, 'selected', on);
      if (this.selectRecursive) children.forEach(set);
    };
    set(node);
  }

  private nodeAt(event: Event): TreeNode<T> | undefined {
    const row = (event.target as Element).closest('[role=treeitem]');
    return row ? this.visible[[...this.element.querySelectorAll('[role=treeitem]')].indexOf(row)] : undefined;
  }

  private hold(place: number) {
    const node = this.visible[place];
    if (!node) return;
    this.go(place);
    this.itemHold.emit({ itemData: node.item, text: node.text });
  }

  protected doubleClick(event: Event) {
    const node = this.nodeAt(event);
    if (node) this.itemDoubleClick.emit({ itemData: node.item, text: node.text });
  }

  protected click(event: Event) {
    const node = this.nodeAt(event);
    if (!node) return;
    const target = event.target as Element;
    const toggles = node.children.length > 0 && (this.expandOnClick || !!target.closest('.arrow'));
    if (this.showCheckBoxes && !target.closest('.arrow')) this.tick(node);
    else if (toggles) this.write(node.item, 'expanded', !node.expanded);
    const expanded = !!fieldValue(node.item, 'expanded');
    this.itemClick.emit({ itemData: node.item, text: node.text, expanded, event });
  }

  protected keydown(event: KeyboardEvent) {
    const row = (event.target as Element).closest('[role=treeitem]');
    if (event.defaultPrevented || event.target !== row || event.altKey || event.ctrlKey || event.metaKey) return;
    const nodes = this.visible;
    const place = nodes.findIndex(({ item }) => item === this.focused);
    const node = nodes[place];
    if (!node || !this.act(event, node, place, nodes)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  private act(event: KeyboardEvent, node: TreeNode<T>, place: number, nodes: TreeNode<T>[]): boolean {
    const forward = getComputedStyle(this.element).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const isOpen = node.expanded && node.children.length > 0;
    if (event.key.length === 1 && (event.key !== ' ' || Date.now() < this.sought.until)) {
      return this.seek(event.key, node, nodes);
    }
    switch (event.key) {
      case 'ArrowDown':
        return this.go(place + 1);
      case 'ArrowUp':
        return this.go(place - 1);
      case 'Home':
        return this.go(0);
      case 'End':
        return this.go(nodes.length - 1);
      case 'Enter':
      case ' ':
        this.click(event);
        return true;
      case 'ArrowLeft':
      case 'ArrowRight':
        // The key for forward opens a node, then goes on to the first below. The key back closes it, then goes up to
        // the parent.
        if (event.key === forward) {
          if (isOpen) this.go(place + 1);
          else if (node.children.length) this.write(node.item, 'expanded', true);
        } else if (isOpen) this.write(node.item, 'expanded', false);
        else this.go(nodes.findLastIndex(({ level }, i) => i < place && level < node.level));
        return true;
    }
    return false;
  }

  /** Leads to the next record whose name begins with the typed letters, or holds them, and opens what it stands in. */
  private seek(letter: string, from: TreeNode<T>, shown: TreeNode<T>[]): boolean {
    const now = Date.now();
    const isNew = now >= this.sought.until;
    const text = isNew ? letter : this.sought.text + letter;
    this.sought = { text, until: now + 1000 };
    const withBelow = (node: TreeNode<T>): TreeNode<T>[] => [node, ...node.children.flatMap(withBelow)];
    const all = shown.filter(({ level }) => level === 0).flatMap(withBelow);
    const place = all.findIndex(({ item }) => item === from.item) + Number(isNew);
    const inTurn = [...all.slice(place), ...all.slice(0, place)];
    const found =
      inTurn.find((node) => foldToSeek(node.text).startsWith(foldToSeek(text))) ??
      inTurn.find((node) => holding(text)(node.text));
    if (!found) return true;
    for (const node of all)
      if (node !== found && withBelow(node).includes(found)) this.write(node.item, 'expanded', true);
    const go = () => this.go(this.visible.findIndex(({ item }) => item === found.item));
    afterNextRender(go, { injector: this.injector });
    return true;
  }

  /** Goes to a node; true even at the edge, where the page must not scroll instead. */
  private go(place: number): boolean {
    this.element.querySelectorAll<HTMLElement>('[role=treeitem]')[place]?.focus();
    return true;
  }

  protected translate = (text: Message) => translator().translate(text);
}
