/*
 * Copies the selected shapes with their section's key, and pastes fresh clones into the section of
 * that key, or into the first one when the form has none.
 */
import { cloneShape, type FormShape } from '@common/print/template';
import type { BehaviourHandler } from './behaviour-handler';
import { addShape } from './geometry';

/** The designer's own clipboard. It outlives the form: shapes find their section by its key. */
export class ClipboardHandler {
  clipboard: { key: string; shape: FormShape }[] = [];

  constructor(private readonly canvas: BehaviourHandler) {}

  copy(): void {
    const { canvas } = this;
    this.clipboard = canvas.selected.selection.map((shape) => ({
      key: canvas.sectionOf(shape).key,
      shape: cloneShape(shape),
    }));
  }

  cut(): void {
    this.copy();
    this.canvas.delete();
  }

  paste(): void {
    if (this.clipboard.length === 0) return;
    const { sections, width, selected, history } = this.canvas;
    const pasted = this.clipboard.map(({ key, shape }) => {
      const copy = cloneShape(shape);
      addShape(sections.find((section) => section.key === key) ?? sections[0], copy, width);
      return copy;
    });
    this.canvas.nameFields(pasted);
    // No shape is active after a paste, so commands that go by the active shape do nothing until
    // one is chosen.
    selected.set(pasted, null);
    history.add();
  }
}
