import { translator } from '@common/localization/translator';
import { PrintFormType } from '@common/print/form-type';
import {
  clonePageSetting,
  cloneSection,
  columnSize,
  type FormSection,
  type FormShape,
  greatestRadius,
  newShape,
  type PageSetting,
  type PrintTemplate,
} from '@common/print/template';
import { createNew, type FieldTreeNode, getTreeNodes, markSection } from '@common/print/template-kinds';
import { addShape, barHeight, bottomOf, pullInside, removeShape, settle } from './geometry';
import { HistoryHandler } from './history-handler';
import { SelectionHandler } from './selection-handler';

export type DrawMode = 'selection' | 'rectangle' | 'circle' | 'text' | 'image' | 'barcode';

/** Gives one shape the colours, border and font of another; between texts also alignment and direction. */
export function copyLook(from: FormShape, to: FormShape): void {
  const { backColor, foreColor, borderColor, fontName, fontSize, fontBold, fontItalic, fontUnderline } = from;
  Object.assign(to, { backColor, foreColor, borderColor, fontName, fontSize, fontBold, fontItalic, fontUnderline });
  to.borderSetting = { ...from.borderSetting };
  if (from.type !== 'text' || to.type !== 'text') return;
  Object.assign(to, { textHAlign: from.textHAlign, textVAlign: from.textVAlign, textRTL: from.textRTL });
}

/** The form on the designer's paper, with its selection and its history. It knows no screen. */
export class BehaviourHandler {
  reportFile!: PrintTemplate;
  treeNodes: FieldTreeNode[] = [];
  /** The shape with the look that the toolbar shows; new shapes take it. */
  readonly toolbarShape = newShape.text();
  drawMode: DrawMode = 'selection';
  isDirty = false;
  /** The number of changes. By it the paper knows when to draw, and a save what has happened while it was under way. */
  revision = 0;
  readonly selected = new SelectionHandler();
  readonly history = new HistoryHandler(this);

  constructor(readonly rtl: boolean) {
    Object.assign(this.toolbarShape, { textRTL: rtl, textHAlign: rtl ? 'right' : 'left' });
    this.newForm(PrintFormType.Invoice);
  }

  get sections(): FormSection[] {
    return this.reportFile.sections;
  }

  get pageSetting(): PageSetting {
    return this.reportFile.pageSetting;
  }

  /** The width of the paper, which is one column of the page. */
  get width(): number {
    return columnSize(this.pageSetting).width;
  }

  get shapes(): FormShape[] {
    return this.sections.flatMap(({ shapes }) => shapes);
  }

  newForm(type: PrintFormType): void {
    this.open(createNew(type, translator()));
  }

  /** Shows a template. The captions of its fields are those of today's language. */
  open(template: PrintTemplate): void {
    this.treeNodes = getTreeNodes(template.type, translator());
    this.load(template);
    this.nameFields(this.shapes);
    this.history.clear();
    this.isDirty = false;
  }

  /** Names the fields of shapes as this kind of form does, and unbinds those that it hasn't. */
  nameFields(shapes: FormShape[]): void {
    for (const shape of shapes.filter(({ dataField }) => dataField)) {
      const node = this.treeNodes.find(({ field }) => field === shape.dataField);
      Object.assign(shape, { dataField: node?.field ?? '', tooltip: node?.fullPath ?? '' });
      if (shape.type === 'text') shape.text = `@${node?.title ?? '????'}`;
    }
  }

  /** Puts a copy of a form on the paper, with nothing selected. */
  load(template: PrintTemplate): void {
    const sections = template.sections.map((section) => markSection(template.type, cloneSection(section)));
    this.reportFile = { ...template, sections };
    this.selected.deselectAll();
    this.applyPageSetting(clonePageSetting(template.pageSetting));
  }

  /** The form as it stands, saved or not. */
  createReportFile(): PrintTemplate {
    return {
      ...this.reportFile,
      sections: this.sections.map(cloneSection),
      pageSetting: clonePageSetting(this.pageSetting),
    };
  }

  applyPageSetting(pageSetting: PageSetting): void {
    this.reportFile.pageSetting = pageSetting;
    for (const shape of this.shapes) pullInside(shape, this.width);
    this.sections.forEach(settle);
  }

  dirty(): void {
    this.isDirty = true;
    this.revision++;
  }

  sectionOf(shape: FormShape): FormSection {
    return this.sections.find(({ shapes }) => shapes.includes(shape))!;
  }

  /** The place on the paper where a section's body begins. */
  topOf(section: FormSection): number {
    const above = this.sections.slice(0, this.sections.indexOf(section));
    return above.reduce((top, { height }) => top + height + barHeight, barHeight);
  }

  /** The section whose body lies under a point of the paper. */
  hitTestForSection(x: number, y: number): FormSection | undefined {
    if (x < 0 || x > this.width) return undefined;
    return this.sections.find((section) => y >= this.topOf(section) && y < this.topOf(section) + section.height);
  }

  /** Where something goes that was placed without pointing: below the active shape, or else into the first section. */
  get freePlace(): { section: FormSection; left: number; top: number } {
    const { activeShape: active } = this.selected;
    if (active) return { section: this.sectionOf(active), left: active.left, top: bottomOf(active) };
    return { section: this.sections[0], left: this.rtl ? this.width : 0, top: 0 };
  }

  /** Makes a new shape in the toolbar's look. */
  createShape(mode: Exclude<DrawMode, 'selection'>): FormShape {
    const shape = newShape[mode === 'rectangle' || mode === 'circle' ? 'shape' : mode]();
    copyLook(this.toolbarShape, shape);
    if (shape.type === 'text') shape.text = translator().translate('Text');
    const border = shape.borderSetting;
    if (mode === 'circle') Object.assign(makeSame(border), { radius: greatestRadius });
    // The toolbar has its look from the last shape: after a circle, boxes would be round too.
    else if (border.radius === greatestRadius) border.radius = 0;
    return shape;
  }

  /** Drops a field: its value at the point, its caption before it. */
  dragEnd(section: FormSection, x: number, y: number, { title, field, fullPath }: FieldTreeNode): void {
    const [value, label] = [this.createShape('text'), this.createShape('text')];
    Object.assign(value, {
      text: `@${title}`,
      dataField: field,
      tooltip: fullPath,
      readonly: true,
      top: y - value.height / 2,
    });
    const left = x - value.width / 2;
    value.left = this.rtl ? Math.min(left, this.width - label.width - value.width) : Math.max(left, label.width);
    addShape(section, value, this.width);
    Object.assign(label, { text: title, top: value.top, left: value.left + (this.rtl ? value.width : -label.width) });
    addShape(section, label, this.width);
    this.selected.set([value, label], value);
    this.history.add();
  }

  /** Moves shapes into a neighbouring section, where they come in at the edge over which they came. */
  moveToSection(target: FormSection, shapes: FormShape[]): void {
    const top = Math.min(...shapes.map((shape) => shape.top));
    const bottom = Math.max(...shapes.map(bottomOf));
    target.height = Math.max(target.height, bottom - top);
    const { height } = target;
    for (const shape of shapes) {
      const from = this.sectionOf(shape);
      const step = this.sections.indexOf(target) - this.sections.indexOf(from);
      shape.top += step === -1 ? height - bottom : step === 1 ? -top : 0;
      removeShape(from, shape);
      addShape(target, shape, this.width);
    }
  }

  delete(): void {
    const { selection } = this.selected;
    if (selection.length === 0) return;
    for (const shape of selection) removeShape(this.sectionOf(shape), shape);
    this.selected.deselectAll();
    this.history.add();
  }
}

/** Makes all sides like the top one. */
export function makeSame<T extends FormShape['borderSetting']>(border: T): T {
  const { topWidth: width, topStyle: style } = border;
  return Object.assign(border, {
    leftWidth: width,
    rightWidth: width,
    bottomWidth: width,
    leftStyle: style,
    rightStyle: style,
    bottomStyle: style,
  });
}
