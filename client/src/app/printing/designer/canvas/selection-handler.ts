import type { FormShape } from '@common/print/template';

export class SelectionHandler {
  /** The selected shapes in the order of choosing; a new list after every change. */
  selection: readonly FormShape[] = [];
  /** The selected shape by which the others are aligned, sized and spaced. */
  activeShape: FormShape | null = null;

  set(shapes: readonly FormShape[], active: FormShape | null = shapes.at(-1) ?? null): void {
    this.selection = [...shapes];
    this.activeShape = active;
  }

  /** Selects a shape. One that is selected already leaves the others selected, so that a group can be dragged. */
  select(shape: FormShape, add: boolean): void {
    const kept = add || this.selection.includes(shape) ? this.selection : [];
    this.set([...new Set([...kept, shape])], shape);
  }

  deselectAll(): void {
    this.set([]);
  }
}
