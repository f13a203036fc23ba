import { groupedNumber, keepGroups } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import {
  columnSize,
  cornerRadius,
  fontOf,
  type FormSection,
  type FormShape,
  sides,
  type TemplateFont,
  textPadding,
  type TextShape,
} from '@common/print/template';
import type { BehaviourHandler } from './behaviour-handler';
import { barHeight, type Box } from './geometry';

/** The files with which the server prints. */
const fontFiles: Record<TemplateFont, string> = {
  regular: 'Vazirmatn-Regular',
  bold: 'Vazirmatn-Bold',
  serif: 'NotoNaskhArabic_400Regular',
  serifBold: 'NotoNaskhArabic_700Bold',
  display: 'Lalezar_400Regular',
};
let fontsKnown = false;
/** The places beside signs where browsers would break a line. */
const besideSigns = /(?<=\S)(?=[-/?!|…‒–—؟؛}])|(?<=[-/?!|…‒–—؟؛}])/g;
/** Parts a text so that every other part is a number of several groups. */
const numbers = new RegExp(`(${groupedNumber.source})`, groupedNumber.flags);

/**
 * Declares the fonts. Each is fetched when a shape first uses it. Its baseline lies in the line where the printed one
 * does.
 */
function addFonts(): void {
  if (fontsKnown) return;
  fontsKnown = true;
  for (const [font, file] of Object.entries(fontFiles)) {
    const metrics = { ascentOverride: '104%', descentOverride: '46%', lineGapOverride: '0%' };
    document.fonts.add(new FontFace(`print-${font}`, `url(/fonts/print/${file}.ttf)`, metrics));
  }
}

const px = (length: number) => `${length}px`;

function element(className: string, attributes: Record<string, string> = {}): HTMLElement {
  const made = Object.assign(document.createElement('div'), { className });
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
  return made;
}

function place({ style }: HTMLElement, { left, top, width, height }: Box): void {
  Object.assign(style, { left: px(left), top: px(top), width: px(width), height: px(height) });
}

/**
 * Draws the form. Every shape is one element that is written to directly: a drag among hundreds of them touches only
 * those that move.
 */
export class PaperView {
  private readonly parts = new WeakMap<FormSection, { header: HTMLElement; body: HTMLElement }>();
  private readonly elements = new WeakMap<FormShape, HTMLElement>();
  private readonly owners = new WeakMap<Element, FormShape | FormSection>();
  private readonly band = element('rg-selection');

  constructor(
    private readonly paper: HTMLElement,
    private readonly canvas: BehaviourHandler,
  ) {
    addFonts();
  }

  shapeAt(target: EventTarget | null): FormShape | undefined {
    return this.ownerAt(target, '.rg-shape') as FormShape | undefined;
  }

  /** The section to which a bar belongs. */
  headerAt(target: EventTarget | null): FormSection | undefined {
    return this.ownerAt(target, '.rg-section-header') as FormSection | undefined;
  }

  /** Draws the form after a change. */
  draw(): void {
    this.paper.style.width = px(this.canvas.width);
    this.follow();
    for (const shape of this.canvas.shapes) this.paint(shape);
  }

  /** Draws what changes while a gesture runs: the sections, the selection, the rubber band. */
  follow(band?: Box): void {
    const { sections, selected } = this.canvas;
    const drawn = sections.map((section) => this.section(section));
    arrange(this.paper, [...drawn.flatMap(({ header, body }) => [header, body]), this.band]);
    const chosen = new Set(selected.selection);
    for (const shape of this.canvas.shapes) {
      const { classList } = this.elementOf(shape);
      classList.toggle('selected', chosen.has(shape));
      classList.toggle('active', shape === selected.activeShape);
    }
    for (const shape of chosen) this.frame(shape);
    this.band.hidden = !band;
    if (band) place(this.band, band);
  }

  private ownerAt(target: EventTarget | null, selector: string) {
    const found = target instanceof Element && target.closest(selector);
    return found ? this.owners.get(found) : undefined;
  }

  private section(section: FormSection) {
    let parts = this.parts.get(section);
    if (!parts) {
      parts = {
        header: element('rg-section-header', { role: 'button', tabindex: '0' }),
        body: element('rg-section-body'),
      };
      parts.header.textContent = translator().translate(section.title);
      parts.header.style.height = px(barHeight);
      this.parts.set(section, parts);
      this.owners.set(parts.header, section);
    }
    const page = columnSize(this.canvas.pageSetting).height;
    const beyond = section.highlightHeight && page > 0 ? `linear-gradient(#fff ${px(page)}, #ddd ${px(page)})` : '';
    Object.assign(parts.body.style, { height: px(section.height), backgroundImage: beyond });
    arrange(
      parts.body,
      section.shapes.map((shape) => this.elementOf(shape)),
    );
    return parts;
  }

  private elementOf(shape: FormShape): HTMLElement {
    let drawn = this.elements.get(shape);
    if (!drawn) {
      drawn = element(`rg-shape rg-${shape.type}-shape`, { role: 'button', tabindex: '0' });
      this.elements.set(shape, drawn);
      this.owners.set(drawn, shape);
      this.paint(shape);
    }
    return drawn;
  }

  private frame(shape: FormShape): void {
    const drawn = this.elementOf(shape);
    place(drawn, shape);
    drawn.style.borderRadius = px(cornerRadius(shape));
  }

  private paint(shape: FormShape): void {
    const drawn = this.elementOf(shape);
    const { style } = drawn;
    const border = shape.borderSetting;
    this.frame(shape);
    drawn.title = shape.tooltip;
    for (const side of sides) {
      style.setProperty(
        `border-${side}`,
        `${px(border[`${side}Width`])} ${border[`${side}Style`]} ${shape.borderColor}`,
      );
    }
    Object.assign(style, {
      backgroundColor: shape.backColor,
      color: shape.foreColor,
      fontFamily: `print-${fontOf(shape)}, print-regular`,
      // The paper has 100 pixels to the inch, not the screen's 96.
      fontSize: px((shape.fontSize * 100) / 72),
      fontStyle: shape.fontItalic ? 'oblique' : 'normal',
      textDecoration: shape.fontUnderline ? 'underline' : 'none',
    });
    const name = { shape: 'Rectangle', text: 'Text', image: 'Image', barcode: 'Barcode' }[shape.type];
    drawn.ariaLabel = shape.type === 'text' && shape.text.trim() ? null : translator().translate(name);
    if (shape.type === 'text') letter(drawn, shape);
    if (shape.type === 'barcode') drawn.dataset['field'] = shape.tooltip;
    if (shape.type === 'image') {
      drawn.classList.toggle('empty', shape.empty);
      style.backgroundImage = `url("${shape.image}")`;
    }
  }
}

function letter(drawn: HTMLElement, { text, dataField, textHAlign, textVAlign, textRTL, rotation }: TextShape): void {
  const inner = (drawn.firstElementChild as HTMLElement | null) ?? drawn.appendChild(element(''));
  const parts = keepGroups(translator().convertDigits(text)).split(numbers);
  inner.replaceChildren(
    ...parts.map((part, place) => {
      // The printed text breaks at blanks only, and in a number only where that has no room on a line.
      const unbroken = part.replace(besideSigns, '\u2060');
      if (place % 2 === 0) return unbroken;
      const number = element('rg-number', { dir: 'ltr' });
      number.textContent = unbroken;
      return number;
    }),
  );
  inner.dir = textRTL ? 'rtl' : 'ltr';
  inner.className = rotation ? 'rg-turned' : dataField ? 'rg-field' : 'rg-lines';
  Object.assign(inner.style, {
    textAlign: rotation ? 'center' : textHAlign,
    rotate: `${rotation}deg`,
    paddingInline: px(textPadding),
  });
  drawn.style.justifyContent = { top: 'start', middle: 'safe center', bottom: 'safe end' }[textVAlign];
}

/** Puts children into their order, only where it differs: an element that is put in again loses the focus. */
function arrange(parent: HTMLElement, children: HTMLElement[]): void {
  const wanted = new Set<Element>(children);
  for (const child of [...parent.children]) if (!wanted.has(child)) child.remove();
  let next = parent.firstElementChild;
  for (const child of children) {
    if (child === next) next = next.nextElementSibling;
    else parent.insertBefore(child, next);
  }
}
