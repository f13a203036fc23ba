import { DestroyRef, DOCUMENT, inject, Injectable, NgZone } from '@angular/core';

/**
 * Finds the lists and menus of open controls, and notices: they stand above all layers, wherever they are in the body.
 */
const ownHeight = '[class^="cdk-"], .lg-choice-list, .lg-notices';

/** Something that lies above the page and can be asked to go: true when it does, false when it declines. */
export interface Layer {
  readonly element: HTMLElement;
  /** Whether the layer keeps pointer and keyboard from all that lies below it. */
  readonly modal: boolean;
  /** Whether the layer only shows something and never closes by itself. */
  readonly passive?: boolean;
  close(): boolean;
}

/** Finds a box whose suggestions are closed: it cancels each Escape, though it has no need of it then. */
const closedSuggestions = '.mat-mdc-autocomplete-trigger[aria-expanded="false"]';

/** Finds what may lie under a pointer apart from the rest: the layers and notices in the body, and the pages. */
const apart = 'body > *, router-outlet + *';

/** The pixels by which two taps of a double tap can lie apart. */
const nearby = 24;

/**
 * Keeps order among the layers above the page. Every layer stands at the end of `<body>`, so the one opened last is on
 * top. A modal one takes what is below it out of reach. Escape asks the top one to close. When a layer goes, the focus
 * returns to where it was. `lgLayer` does all this for an element. The second click of a double-click counts only in the
 * layer or page that got the first: whatever has come under the pointer meanwhile, nobody has seen.
 *
 * A button is out of use while its work runs, and loses the focus by that. It has it again once it is back in use, unless
 * the focus is elsewhere by then, and a layer that the work has opened gives it back there.
 */
@Injectable({ providedIn: 'root' })
export class Layers {
  private readonly document = inject(DOCUMENT);
  private readonly open: Layer[] = [];
  /** The places to which the focus goes back from each open layer, the nearest first. */
  private readonly places = new WeakMap<Layer, HTMLElement[]>();
  /** The place that has the focus, or would have it if it were not out of use. */
  private place: HTMLElement | null = null;
  private readonly watchers: { opened(layer: Layer): void; closed(layer: Layer): void }[] = [];
  /** Whether the focus is just going back to where it was before a layer: nobody comes there anew. */
  givesBack = false;
  /** Tells when `place` goes out of use or comes back. */
  private inUse!: MutationObserver;
  /** The elements that `cover` has hidden. */
  private covered: HTMLElement[] = [];
  /** The last first click, and the layer or page that got it. */
  private clicked?: { under?: Element; x: number; y: number };
  /** Answers Escape while a layer is open. The app may ask its own windows first. */
  closeTop: () => void = () => this.open.findLast((layer) => layer.close());

  constructor() {
    const escape = (event: KeyboardEvent) => {
      // Lists and menus that are open in the layer have taken the key for themselves by then.
      const taken = event.defaultPrevented && !(event.target as Element).matches(closedSuggestions);
      if (event.key !== 'Escape' || taken || !this.open.length) return;
      event.preventDefault();
      zone.run(() => this.closeTop());
    };
    const click = (event: MouseEvent) => {
      const under = (event.target as Element).closest(apart) ?? undefined;
      const { clientX: x, clientY: y } = event;
      // A finger's quick second tap beside the first is meant for what it meets there.
      const isFirst = event.detail < 2 || !this.clicked || Math.hypot(x - this.clicked.x, y - this.clicked.y) > nearby;
      if (isFirst) this.clicked = { under, x, y };
      if (this.clicked!.under === under) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const focus = ({ type, target }: FocusEvent) => {
      if (type === 'focusin') this.stayAt(target as HTMLElement);
      else if (!(target as Element).matches(':disabled')) this.stayAt(null);
    };
    const zone = inject(NgZone);
    zone.runOutsideAngular(() => {
      this.inUse = new MutationObserver(() => setTimeout(() => this.nobodyHasFocus && this.giveBack(this.place)));
      for (const name of ['focusin', 'focusout'] as const) this.document.addEventListener(name, focus);
      this.document.addEventListener('keydown', escape);
      for (const name of ['mousedown', 'click'] as const) this.document.addEventListener(name, click, true);
    });
    inject(DestroyRef).onDestroy(() => {
      this.inUse.disconnect();
      for (const name of ['focusin', 'focusout'] as const) this.document.removeEventListener(name, focus);
      this.document.removeEventListener('keydown', escape);
      for (const name of ['mousedown', 'click'] as const) this.document.removeEventListener(name, click, true);
    });
  }

  /** The open list or menu of a control. A box that offers earlier texts keeps its list, unseen, while none fits. */
  private get list(): Element | null {
    return this.document.querySelector('.cdk-overlay-pane > :not(.mat-mdc-autocomplete-hidden), .lg-choice-list');
  }

  /** The layer that a step back asks to close. */
  get top(): Layer | undefined {
    return this.open.findLast((layer) => !layer.passive);
  }

  /** Whether something lies above the page that a step back closes. */
  get mayGoBack(): boolean {
    return !!this.list || !!this.top;
  }

  /** Closes what lies on top, for a step back. False where nothing lies above the page. */
  goBack(): boolean {
    const { list, mayGoBack } = this;
    // Lists and menus close by themselves, on the key.
    const escape = { key: 'Escape', keyCode: 27, bubbles: true, cancelable: true };
    if (list) (this.document.activeElement ?? list).dispatchEvent(new KeyboardEvent('keydown', escape));
    else if (mayGoBack) this.closeTop();
    return mayGoBack;
  }

  /**
   * Tells of layers that open and close, for whoever keeps a list of all windows, so that another key or the phone's
   * back button closes layers too.
   */
  watch(watcher: { opened(layer: Layer): void; closed(layer: Layer): void }) {
    this.watchers.push(watcher);
  }

  /** Lays a layer above all others. The answer takes it away again. */
  add(layer: Layer): () => void {
    const active = ((this.nobodyHasFocus && this.place) || this.document.activeElement) as HTMLElement;
    // The menu or sheet with this place may be gone by then, so the places before it are kept too.
    const under = this.open.findLast(({ element }) => element.contains(active));
    const places = [active, ...((under && this.places.get(under)) ?? [])];
    this.places.set(layer, places);
    this.document.body.append(layer.element);
    this.open.push(layer);
    this.shield();
    for (const watcher of this.watchers) watcher.opened(layer);
    return () => {
      const hadFocus = layer.element.contains(this.nobodyHasFocus ? this.place : this.document.activeElement);
      this.open.splice(this.open.indexOf(layer), 1);
      layer.element.remove();
      this.shield();
      for (const watcher of this.watchers) watcher.closed(layer);
      // A hint never took the focus. It goes while Tab leads on, and nobody has the focus then.
      if (layer.passive && !hadFocus) return;
      if (hadFocus || this.nobodyHasFocus) this.giveBack(places.find((place) => place.isConnected));
    };
  }

  private get nobodyHasFocus(): boolean {
    return this.document.activeElement === this.document.body;
  }

  private giveBack(place: HTMLElement | null = null) {
    this.stayAt(place);
    this.givesBack = true;
    place?.focus({ preventScroll: true });
    this.givesBack = false;
  }

  private stayAt(place: HTMLElement | null) {
    this.place = place;
    this.inUse.disconnect();
    if (place) this.inUse.observe(place, { attributeFilter: ['disabled'] });
  }

  /** Hides all that is open above the page, lists and menus too, or shows it again: nothing typed there is lost. */
  cover(on: boolean) {
    const lists = this.document.querySelectorAll<HTMLElement>('.cdk-overlay-container > *');
    if (on) this.covered = [...this.open.map(({ element }) => element), ...lists];
    for (const { style } of this.covered) style.setProperty('display', on ? 'none' : '', 'important');
    if (!on) this.covered = [];
    this.shield();
  }

  isCovered(element: HTMLElement): boolean {
    return this.covered.includes(element);
  }

  /**
   * Whether a place lies in a layer that was opened above another: focus that goes there has not left the other for
   * good.
   */
  isAbove(place: EventTarget | null, below: Element): boolean {
    const children = [...this.document.body.children];
    const height = (node: Node) => {
      const index = children.findIndex((child) => child.contains(node));
      return children[index]?.matches(ownHeight) ? Infinity : index;
    };
    return place instanceof Node && height(place) > height(below);
  }

  /** Puts out of reach what lies below the top modal layer. */
  private shield() {
    const top = this.open.findLast(({ element, modal }) => modal && !this.isCovered(element));
    const children = [...this.document.body.children];
    const height = top ? children.indexOf(top.element) : 0;
    children.forEach((child, index) => {
      if (!child.matches(ownHeight)) child.toggleAttribute('inert', index < height);
    });
  }
}
