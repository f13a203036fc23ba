/*
 * Listens to the paper and the document, and turns what it hears into one gesture at a time. A
 * press or a drag from the tree sets the gesture, pointer moves feed it while the view follows
 * directly, and the release ends it. Keys run commands at once, but not during a gesture. Subjects
 * carry the results out to whoever must update or open settings.
 */
import type { FormSection, FormShape } from '@common/print/template';
import type { FieldTreeNode } from '@common/print/template-kinds';
import { isReachable } from '@core/closable-window';
import { Subject } from 'rxjs';
import { type BehaviourHandler, copyLook } from './behaviour-handler';
import type { ClipboardHandler } from './clipboard-handler';
import { cursorAt, hitTest } from './geometry';
import {
  drawStart,
  type Gesture,
  moveSelection,
  moveStart,
  type Point,
  resizeSelection,
  resizeStart,
  sectionResizeStart,
  selectStart,
} from './gestures';
import type { PaperView } from './paper-view';

const arrows: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** The pixels that a press in the tree must travel to be a drag. */
const dragThreshold = 4;

/** Turns pointer and keys into gestures and commands. It listens outside Angular, which hears of ends only. */
export class UserInputHandler {
  readonly onShowSettingDialog = new Subject<FormShape>();
  readonly onShowSectionSettingDialog = new Subject<FormSection>();
  /** Tells that a gesture or a command has ended. */
  readonly onDone = new Subject<void>();
  /**
   * The gesture between press and release, or null. While it is set, further presses, keys and
   * focus changes are ignored.
   */
  private gesture: Gesture | null = null;
  /**
   * One signal for all listeners, so that a single abort takes them off the paper and the
   * document.
   */
  private readonly listening = new AbortController();

  constructor(
    private readonly paper: HTMLElement,
    private readonly view: PaperView,
    private readonly canvas: BehaviourHandler,
    private readonly clipboard: ClipboardHandler,
  ) {}

  init(): void {
    const { paper } = this;
    const options = { signal: this.listening.signal };
    paper.addEventListener('pointerdown', (event) => this.press(event), options);
    paper.addEventListener('dblclick', ({ target }) => this.askSettings(target), options);
    paper.addEventListener('focusin', ({ target }) => this.reach(target), options);
    // Moves and releases are heard on the document, so a gesture goes on and ends properly when
    // the pointer leaves the paper.
    document.addEventListener('pointermove', (event) => this.move(event), options);
    document.addEventListener('pointerup', () => this.release(), options);
    document.addEventListener('pointercancel', () => this.release(), options);
    document.addEventListener('keydown', (event) => this.key(event), options);
  }

  unbind(): void {
    this.listening.abort();
    // A drag may still be under way, and its ghost stands in the body, where it would outlive the
    // paper.
    document.querySelector('.rg-draggable')?.remove();
  }

  /** Follows a field from the tree to where it is let go. */
  startDrag(press: PointerEvent, node: FieldTreeNode): void {
    const { canvas } = this;
    const ghost = Object.assign(document.createElement('div'), { className: 'rg-draggable', textContent: node.title });
    const from = this.pointOf(press);
    let at = from;
    // The ghost's presence doubles as the sign that the press has become a drag; before that there
    // is no target, so a mere click drops nothing.
    const target = () => (ghost.isConnected && this.isInSight(at) ? canvas.hitTestForSection(at.x, at.y) : undefined);
    this.gesture = {
      move: (to) => {
        at = to;
        // A travel of (4, 0) is still a click; (3, 3), about 4.2 pixels, starts the drag.
        if (!ghost.isConnected && Math.hypot(to.x - from.x, to.y - from.y) > dragThreshold) document.body.append(ghost);
        const { left, top } = this.paper.getBoundingClientRect();
        Object.assign(ghost.style, {
          left: `${left + to.x}px`,
          top: `${top + to.y}px`,
          cursor: target() ? 'move' : 'not-allowed',
        });
      },
      end: () => {
        // Must be asked before the ghost is removed, because without it there is no target.
        const section = target();
        ghost.remove();
        if (!section) return;
        canvas.dragEnd(section, at.x, at.y - canvas.topOf(section), node);
        this.paper.focus({ preventScroll: true });
      },
    };
  }

  /** Whether a point of the paper is in sight: the paper scrolls away under the toolbar and the tree. */
  private isInSight({ x, y }: Point): boolean {
    const { left, top } = this.paper.getBoundingClientRect();
    // This lists all elements at the point, not just the topmost, so the paper is found beneath
    // its shapes and the ghost.
    return document.elementsFromPoint(left + x, top + y).includes(this.paper);
  }

  private pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.paper.getBoundingClientRect();
    return { x: Math.round(clientX - left), y: Math.round(clientY - top) };
  }

  private handleAt(shape: FormShape, { x, y }: Point): number {
    // A shape's top counts from its section, the point from the paper, so both offsets are taken
    // off. With a section at 24 and a shape at top 100, a press at y = 127 is 3 pixels inside the
    // shape and hits a top handle.
    return hitTest(shape, x - shape.left, y - shape.top - this.canvas.topOf(this.canvas.sectionOf(shape)));
  }

  private press(event: PointerEvent): void {
    if (event.button !== 0 || this.gesture) return;
    const { canvas, view } = this;
    const at = this.pointOf(event);
    const [shape, header] = [view.shapeAt(event.target), view.headerAt(event.target)];
    const section = canvas.hitTestForSection(at.x, at.y);
    const add = event.ctrlKey || event.metaKey;
    // Drawing comes first, so a new shape can be started on top of an existing one.
    if (section && canvas.drawMode !== 'selection') {
      this.gesture = drawStart(canvas, canvas.drawMode, section, at);
    } else if (shape) {
      // The selection must be set before the gesture starts, as moving and resizing note the
      // selected shapes and their places at the start.
      this.select(shape, add);
      const handle = this.handleAt(shape, at);
      this.gesture = handle ? resizeStart(canvas, at, handle) : moveStart(canvas, at);
    } else {
      if (!add) canvas.selected.deselectAll();
      // A bar resizes the section above it. For the first bar the index is -1, which yields
      // undefined, so it resizes nothing.
      const above = header && canvas.sections[canvas.sections.indexOf(header) - 1];
      // A finger on the bare paper draws no band, but scrolls.
      const band = section && event.pointerType !== 'touch';
      this.gesture = above ? sectionResizeStart(canvas, above, at) : band ? selectStart(canvas, at) : null;
    }
    // Shows the new selection without waiting for Angular, which is told next, at the press
    // already and not just at the release.
    view.follow();
    this.onDone.next();
  }

  private move(event: PointerEvent): void {
    if (this.gesture) {
      this.gesture.move(this.pointOf(event));
      return this.view.follow(this.gesture.band);
    }
    const shape = this.view.shapeAt(event.target);
    // The handle is worked out from the shape's section, so a shape that is no longer in the form
    // is passed over.
    if (!shape || !this.canvas.shapes.includes(shape)) return;
    this.paper.style.setProperty('--rg-cursor', cursorAt(this.handleAt(shape, this.pointOf(event))));
  }

  private release(): void {
    if (!this.gesture) return;
    // Called on the gesture itself, because the rubber band's end reads its band through "this".
    this.gesture.end();
    this.gesture = null;
    this.view.follow();
    this.onDone.next();
  }

  private select(shape: FormShape, add: boolean): void {
    this.canvas.selected.select(shape, add);
    copyLook(shape, this.canvas.toolbarShape);
  }

  /** Selects the shape that Tab has reached. */
  private reach(target: EventTarget | null): void {
    const shape = this.view.shapeAt(target);
    // Focus on a member of a selected group leaves the group as it is.
    if (!shape || this.gesture || this.canvas.selected.selection.includes(shape)) return;
    // Focus that a pointer brings usually doesn't match here; presses do their own selecting.
    if (!(target as Element).matches(':focus-visible')) return;
    this.select(shape, false);
    this.onDone.next();
  }

  private askSettings(target: EventTarget | null): void {
    const [shape, header] = [this.view.shapeAt(target), this.view.headerAt(target)];
    if (shape) this.onShowSettingDialog.next(shape);
    else if (header) this.onShowSectionSettingDialog.next(header);
  }

  private key(event: KeyboardEvent): void {
    // Boxes, lists and the tree have their own keys, and a popup takes all.
    const elsewhere = (event.target as Element).closest?.(
      'input, textarea, lg-tree, [role=dialog], [role=menu], [role=menubar]',
    );
    if (event.defaultPrevented || event.altKey || this.gesture || elsewhere || !isReachable(this.paper)) return;
    // A key without effect keeps its usual meaning: an arrow that can move nothing may still
    // scroll the page.
    if (!this.command(event)) return;
    event.preventDefault();
    event.stopPropagation();
    this.onDone.next();
  }

  /** Runs the command of a key; false for one that means nothing here. */
  private command({ key, code, target, shiftKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
    const { canvas, clipboard, view } = this;
    const control = ctrlKey || metaKey;
    if (key in arrows) {
      // Arrows go 10 pixels, or 1 with Ctrl or Meta for fine work.
      const [x, y] = arrows[key].map((way) => way * (control ? 1 : 10));
      const header = view.headerAt(target);
      const above = header && canvas.sections[canvas.sections.indexOf(header) - 1];
      // With a bar focused, the arrows resize the section above it; the first bar has none, so
      // there they act on the selection.
      if (!above) return (shiftKey ? resizeSelection : moveSelection)(canvas, x, y);
      // Starting from (0, 0) makes the arrow's offset the pointer's travel: ArrowDown adds 10 to
      // the height, and x has no effect. The end adds a history step if the height changed.
      const resizing = sectionResizeStart(canvas, above, { x: 0, y: 0 });
      resizing.move({ x, y });
      resizing.end();
      return true;
    }
    // The shortcuts by the keys' places: a Persian keyboard types other letters.
    const shortcuts: Record<string, () => void> = {
      KeyX: () => clipboard.cut(),
      KeyC: () => clipboard.copy(),
      KeyV: () => clipboard.paste(),
      KeyZ: () => canvas.history[shiftKey ? 'redo' : 'undo'](),
      KeyY: () => canvas.history.redo(),
      // The last shape of the list becomes the active one, as no other is given.
      KeyA: () => canvas.selected.set(canvas.shapes),
    };
    const opens = key === 'Enter' && (view.shapeAt(target) ?? view.headerAt(target));
    // With Ctrl or Meta held, the shortcuts alone count, so Ctrl+Delete does nothing here. Enter
    // acts on a focused shape or bar and is otherwise left to the browser.
    const action = control
      ? shortcuts[code]
      : key === 'Delete'
        ? () => canvas.delete()
        : opens && (() => this.askSettings(target));
    if (action) action();
    // A shortcut counts as handled even if it changed nothing, such as undo at the first step, so
    // the browser's own command stays blocked.
    return !!action;
  }
}
