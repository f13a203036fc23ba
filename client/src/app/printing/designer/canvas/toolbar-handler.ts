/*
 * Applies toolbar commands to the selection in three ways. Look commands write the same values to
 * the toolbar's own shape and to the selected ones; layout commands change the others by the
 * active shape; spacing and stacking work within the active shape's section. Each changes the
 * shapes in place first and adds a history step afterwards, since a step is a copy of the form as
 * it then stands.
 */
import type { BorderSetting, FormShape, TextShape } from '@common/print/template';
import type { BehaviourHandler } from './behaviour-handler';
import { bottomOf, pullInside, removeShape, rightOf, settle } from './geometry';

export type ColorKind = 'backColor' | 'foreColor' | 'borderColor';
export type Alignment = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom';
export type Spacing = `${'vs' | 'hs'}${'equal' | 'increase' | 'decrease' | 'remove'}`;
/** The ways to move a shape in the stack: "back" is one place back; "backward" is under all others. */
export type Arrangement = 'front' | 'forward' | 'back' | 'backward';

const spacingStep = 5;

/** The commands that change the look and the layout of the selected shapes. */
export class ToolbarHandler {
  constructor(private readonly canvas: BehaviourHandler) {}

  /** The values that the toolbar shows. */
  get shape(): TextShape {
    return this.canvas.toolbarShape;
  }

  setCurrentColor = (color: string | null, kind: ColorKind) => this.set({ [kind]: color || 'transparent' });
  setFontName = (fontName: string) => this.set({ fontName });
  setFontSize = (fontSize: number) => this.set({ fontSize });
  /**
   * The toggles turn the toolbar's value, not each shape's own. If the toolbar shows no bold, a
   * mixed selection becomes bold throughout.
   */
  setFontBold = () => this.set({ fontBold: !this.shape.fontBold });
  setFontItalic = () => this.set({ fontItalic: !this.shape.fontItalic });
  setFontUnderline = () => this.set({ fontUnderline: !this.shape.fontUnderline });
  setDirection = (direction: string) => this.set({ textRTL: direction === 'rtl' }, 'text');
  /**
   * Turns by eighths and starts over after a full turn: 315 + 45 = 360 gives 0.
   */
  rotate = () => this.set({ rotation: (this.shape.rotation + 45) % 360 }, 'text');
  setBorderSetting = (borderSetting: BorderSetting) => this.set({ borderSetting });

  /** Aligns text by one of the names from "top-left" to "bottom-right". */
  setTextAlign(alignment: string): void {
    const [textVAlign, textHAlign] = alignment.split('-');
    this.set({ textVAlign, textHAlign } as Partial<TextShape>, 'text');
  }

  setAlign(kind: Alignment): void {
    this.layOut((shape, active) => {
      const section = this.canvas.sectionOf(active);
      const vertical = kind === 'top' || kind === 'middle' || kind === 'bottom';
      // A shape's top counts from its own section, so it must be in the active shape's section
      // before the two tops can be compared.
      if (vertical && this.canvas.sectionOf(shape) !== section) this.canvas.moveToSection(section, [shape]);
      // The share of the difference in size that goes before the shape. With an active shape at
      // left 100 and 80 wide, one 40 wide gets 100, 120 or 140 for left, center and right.
      const part = { left: 0, top: 0, center: 0.5, middle: 0.5, right: 1, bottom: 1 }[kind];
      // A shape taller than the active one could end above the section when aligned to the middle
      // or bottom, so it stops at 0.
      if (vertical) shape.top = Math.max(0, active.top + (active.height - shape.height) * part);
      else shape.left = active.left + (active.width - shape.width) * part;
    });
  }

  setSize(kind: 'width' | 'height' | 'size'): void {
    this.layOut((shape, { width, height }) => {
      if (kind !== 'height') shape.width = width;
      if (kind !== 'width') shape.height = height;
    });
  }

  /** Spaces the selected shapes in the section of the active one, which keeps its place. */
  setSpace(kind: Spacing): void {
    const { selected, width, history } = this.canvas;
    const active = selected.activeShape;
    if (!active) return;
    const section = this.canvas.sectionOf(active);
    const vertical = kind.startsWith('vs');
    const [near, far] = vertical ? (['top', bottomOf] as const) : (['left', rightOf] as const);
    // The filter makes a new array, so sorting leaves the order of choosing in the selection
    // untouched.
    const shapes = selected.selection
      .filter((shape) => section.shapes.includes(shape))
      .sort((a, b) => a[near] - b[near]);
    if (shapes.length < 2) return;

    // Gaps are measured before anything moves; overlapping shapes give negative ones. Tops 0, 30
    // and 100 with heights of 20 give gaps of 10 and 50, whose mean is 30.
    const gaps = shapes.slice(1).map((shape, before) => shape[near] - far(shapes[before]));
    const mean = gaps.reduce((sum, gap) => sum + gap) / gaps.length;
    const wanted = (gap: number) =>
      ({ equal: mean, remove: 0, increase: gap + spacingStep, decrease: gap - spacingStep })[kind.slice(2)]!;
    const stays = active[near];
    // Each shape is placed after its predecessor's new place. In the example "equal" gives the
    // tops 0, 50 and 100.
    gaps.forEach((gap, before) => (shapes[before + 1][near] = far(shapes[before]) + wanted(gap)));
    // Shifts the whole row back so that the active shape is where it was: had it been the one at
    // 30, all would move by -20.
    const shift = stays - active[near];
    for (const shape of shapes) shape[near] += shift;

    // Tops of -20, 30 and 80 would leave the section, so the row goes down by 20 as a whole. That
    // keeps the gaps, though the active shape then moves too.
    const above = Math.min(0, ...shapes.map(({ top }) => top));
    for (const shape of shapes) {
      if (vertical) shape.top -= above;
      else pullInside(shape, width);
    }
    settle(section);
    history.add();
  }

  /** Moves the active shape, and no other, in the stack. */
  setArrange(kind: Arrangement): void {
    const active = this.canvas.selected.activeShape;
    if (!active) return;
    const section = this.canvas.sectionOf(active);
    const from = section.shapes.indexOf(active);
    // Counted in the list without the active shape: the first of three goes "forward" to place 1
    // of the remaining two, and so between them. Infinity is cut to the list's length by splice.
    const to = { front: Infinity, forward: from + 1, back: Math.max(0, from - 1), backward: 0 }[kind];
    removeShape(section, active);
    section.shapes.splice(to, 0, active);
    this.addHistory();
  }

  private set(values: Partial<TextShape>, only?: FormShape['type']): void {
    const takers = this.canvas.selected.selection.filter(({ type }) => !only || type === only);
    for (const shape of [this.shape, ...takers]) {
      Object.assign(shape, values);
      // Each shape gets a border object of its own; otherwise all takers of one borderSetting
      // would share it, and a later change to one would show in the others.
      shape.borderSetting = { ...shape.borderSetting };
    }
    this.addHistory();
  }

  /** Changes each selected shape by the active one. */
  private layOut(change: (shape: FormShape, active: FormShape) => void): void {
    const { selected, width, sections } = this.canvas;
    const active = selected.activeShape;
    if (!active) return;
    for (const shape of selected.selection.filter((one) => one !== active)) {
      change(shape, active);
      shape.left = Math.min(shape.left, width - shape.width);
    }
    // Aligning may have moved shapes between sections and left fractions, so every section is
    // rounded and grown to hold its shapes.
    sections.forEach(settle);
    // With the active shape alone nothing was changed, so no step is added.
    this.addHistory(1);
  }

  private addHistory(minimum = 0): void {
    if (this.canvas.selected.selection.length > minimum) this.canvas.history.add();
  }
}
