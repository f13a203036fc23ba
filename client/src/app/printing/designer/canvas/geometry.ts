import type { FormSection, FormShape } from '@common/print/template';

/** The height in pixels of the bar above each section. */
export const barHeight = 24;
/** The pixels along each edge in which a press resizes. */
const handleSize = 6;

export type Box = Pick<FormShape, 'left' | 'top' | 'width' | 'height'>;

export const rightOf = ({ left, width }: Box) => left + width;
export const bottomOf = ({ top, height }: Box) => top + height;

export const getMinHeight = ({ shapes }: FormSection) => Math.max(0, ...shapes.map(bottomOf));

/** Puts shapes on whole pixels, and lets their section hold all of them. */
export function settle(section: FormSection): void {
  for (const shape of section.shapes) {
    for (const member of ['left', 'top', 'width', 'height'] as const) shape[member] = Math.round(shape[member]) + 0;
  }
  section.height = Math.max(section.height, getMinHeight(section));
}

export function pullInside(shape: Box, width: number): void {
  shape.width = Math.min(shape.width, width);
  shape.top = Math.max(shape.top, 0);
  shape.left = Math.max(0, Math.min(shape.left, width - shape.width));
}

export function addShape(section: FormSection, shape: FormShape, width: number): void {
  pullInside(shape, width);
  section.shapes.push(shape);
  settle(section);
}

export function removeShape({ shapes }: FormSection, shape: FormShape): void {
  shapes.splice(shapes.indexOf(shape), 1);
}

/**
 * The part of a shape under a point, which counts from the shape's corner: 0 inside; the handles from 1 at the top left
 * corner clockwise to 8.
 */
export function hitTest({ width, height }: Box, x: number, y: number): number {
  const [left, right] = [x < handleSize, x > width - handleSize];
  if (y < handleSize) return left ? 1 : right ? 3 : 2;
  if (right) return y > height - handleSize ? 5 : 4;
  if (y > height - handleSize) return left ? 7 : 6;
  return left ? 8 : 0;
}

export const cursorAt = (handle: number) =>
  handle === 0 ? 'move' : ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'][handle % 4];

/** Whether two boxes overlap; touching edges don't. */
export const intersect = (a: Box, b: Box) =>
  a.left < rightOf(b) && rightOf(a) > b.left && a.top < bottomOf(b) && bottomOf(a) > b.top;

/**
 * The part of the way that an edge may go, before it crosses 0 or `end`. One that is outside already goes no further.
 */
export const limited = (edge: number, by: number, end: number) =>
  Math.max(Math.min(by, Math.max(0, end - edge)), Math.min(0, -edge));
