import type { FormSection } from '@common/print/template';
import { type BehaviourHandler, copyLook, type DrawMode } from './behaviour-handler';
import {
  addShape,
  bottomOf,
  type Box,
  getMinHeight,
  intersect,
  limited,
  pullInside,
  rightOf,
  settle,
} from './geometry';

/** A point in pixels from the paper's top left corner. */
export interface Point {
  x: number;
  y: number;
}

/** The work between a press and its release. */
export interface Gesture {
  move(to: Point): void;
  end(): void;
  /** The rubber band, while one is drawn. */
  band?: Box;
}

/** The selected shapes with their place at the start. */
const startsOf = (canvas: BehaviourHandler) =>
  canvas.selected.selection.map((shape) => {
    const { left, top, width, height } = shape;
    return { shape, start: { left, top, width, height }, section: canvas.sectionOf(shape) };
  });
type Starts = ReturnType<typeof startsOf>;

/** Moves all shapes by the same offset, as far as each stays in its section; false when none is left of it. */
function moveBy(starts: Starts, x: number, y: number, width: number): boolean {
  for (const { start, section } of starts) {
    x = limited(rightOf(start), limited(start.left, x, width), width);
    y = limited(bottomOf(start), limited(start.top, y, section.height), section.height);
  }
  for (const { shape, start } of starts) Object.assign(shape, { left: start.left + x, top: start.top + y });
  return starts.length > 0 && (x !== 0 || y !== 0);
}

/** Moves the selection by the keys; false when nothing could move. */
export function moveSelection(canvas: BehaviourHandler, x: number, y: number): boolean {
  const moved = moveBy(startsOf(canvas), x, y, canvas.width);
  if (moved) canvas.history.add();
  return moved;
}

/**
 * Moves the selection with the pointer. Shapes stop at the edge of their section, and go on into the one that the
 * pointer enters.
 */
export function moveStart(canvas: BehaviourHandler, from: Point): Gesture {
  let starts = startsOf(canvas);
  let [moved, crossed] = [false, false];
  return {
    move(to) {
      const section = canvas.hitTestForSection(to.x, to.y);
      if (section && section !== canvas.sectionOf(canvas.selected.activeShape!)) {
        canvas.moveToSection(section, [...canvas.selected.selection]);
        [starts, from, crossed] = [startsOf(canvas), to, true];
      } else {
        moved = moveBy(starts, to.x - from.x, to.y - from.y, canvas.width);
      }
    },
    end: () => void ((moved || crossed) && canvas.history.add()),
  };
}

/** Moves the edges of a handle. A shape that is dragged over its opposite edge turns over. */
function resizeBy(starts: Starts, handle: number, x: number, y: number, width: number): boolean {
  const [left, top, right, bottom] = [
    [7, 8, 1],
    [1, 2, 3],
    [3, 4, 5],
    [5, 6, 7],
  ].map((handles) => handles.includes(handle));
  for (const { start, section } of starts) {
    x = left || right ? limited(left ? start.left : rightOf(start), x, width) : 0;
    y = top || bottom ? limited(top ? start.top : bottomOf(start), y, section.height) : 0;
  }
  for (const { shape, start } of starts) {
    const across = [start.left + (left ? x : 0), rightOf(start) + (right ? x : 0)];
    const down = [start.top + (top ? y : 0), bottomOf(start) + (bottom ? y : 0)];
    Object.assign(shape, spanning({ x: across[0], y: down[0] }, { x: across[1], y: down[1] }));
  }
  return starts.length > 0 && (x !== 0 || y !== 0);
}

const spanning = (a: Point, b: Point): Box => ({
  left: Math.min(a.x, b.x),
  top: Math.min(a.y, b.y),
  width: Math.abs(a.x - b.x),
  height: Math.abs(a.y - b.y),
});

const bottomRight = 5;

/** Resizes the selection by the keys: the right and the bottom edge move, and nothing turns over. */
export function resizeSelection(canvas: BehaviourHandler, x: number, y: number): boolean {
  const starts = startsOf(canvas);
  const least = (by: number, size: 'width' | 'height') => Math.max(by, ...starts.map(({ start }) => -start[size]));
  const resized = resizeBy(starts, bottomRight, least(x, 'width'), least(y, 'height'), canvas.width);
  if (resized) canvas.history.add();
  return resized;
}

export function resizeStart(canvas: BehaviourHandler, from: Point, handle: number): Gesture {
  const starts = startsOf(canvas);
  let resized = false;
  return {
    move: (to) => void (resized = resizeBy(starts, handle, to.x - from.x, to.y - from.y, canvas.width)),
    end: () => void (resized && canvas.history.add()),
  };
}

/** Makes a shape and sizes it; a mere click gives it its usual size. Afterwards the pointer selects again. */
export function drawStart(
  canvas: BehaviourHandler,
  mode: Exclude<DrawMode, 'selection'>,
  section: FormSection,
  from: Point,
): Gesture {
  const shape = canvas.createShape(mode);
  const usual =
    mode === 'circle' || mode === 'image' ? { width: 50, height: 50 } : { width: shape.width, height: shape.height };
  Object.assign(shape, { left: from.x, top: from.y - canvas.topOf(section), width: 0, height: 0 });
  addShape(section, shape, canvas.width);
  canvas.selected.set([shape]);
  return {
    move: resizeStart(canvas, from, bottomRight).move,
    end() {
      if (shape.width < 4 && shape.height < 4) pullInside(Object.assign(shape, usual), canvas.width);
      settle(section);
      canvas.drawMode = 'selection';
      canvas.history.add();
    },
  };
}

/** Draws a rubber band, which adds the shapes that it overlaps to the selection. */
export function selectStart(canvas: BehaviourHandler, from: Point): Gesture {
  const { selected } = canvas;
  return {
    move(to) {
      this.band = spanning(from, to);
    },
    end() {
      const { band } = this;
      if (!band || (band.width < 2 && band.height < 2)) return;
      const caught = canvas.sections.flatMap((section) => {
        const within = { ...band, top: band.top - canvas.topOf(section) };
        return section.shapes.filter((shape) => intersect(shape, within) && !selected.selection.includes(shape));
      });
      if (caught.length === 0) return;
      selected.set([...selected.selection, ...caught]);
      copyLook(selected.activeShape!, canvas.toolbarShape);
    },
  };
}

/** Resizes a section by the bar below it. The section never gets lower than its shapes. */
export function sectionResizeStart(canvas: BehaviourHandler, section: FormSection, from: Point): Gesture {
  const { height } = section;
  return {
    move: (to) => void (section.height = Math.max(getMinHeight(section), Math.round(height + to.y - from.y))),
    end: () => void (section.height !== height && canvas.history.add()),
  };
}
