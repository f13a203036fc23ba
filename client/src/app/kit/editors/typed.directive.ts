import {
  booleanAttribute,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  OnChanges,
  OnDestroy,
  Output,
} from '@angular/core';
import {
  Maskito,
  type MaskitoOptions,
  type MaskitoPostprocessor,
  type MaskitoPreprocessor,
  maskitoTransform,
} from '@maskito/core';
import { joinGroups } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { Editor } from './editor';
import type { TypedEditor } from './typed-editor';

type ElementState = Parameters<MaskitoPostprocessor>[1];

const latin = (text: string) => translator().convertDigits(text, true);

/** The way in which a box writes its text and reads it back, letter for letter, so that the caret stays where it is. */
export interface Script {
  toLocal(text: string): string;
  toLatin(text: string): string;
}

/** Shows local digits on the screen, except in Latin words, and the groups of card numbers in their order. */
export const digits: Script = {
  toLocal: (text) => joinGroups(translator().convertDigits(text)),
  toLatin: (text) => latin(text.replaceAll('\u00a0', ' ')),
};

/** Shows Latin digits, for codes that people copy elsewhere, such as colours and keys. */
export const latinDigits: Script = { toLocal: latin, toLatin: latin };

/** Puts several pasted cells side by side: in a box of one line their words would run together. */
const joined: MaskitoPreprocessor = ({ elementState, data }) => ({
  elementState,
  data: /[\t\r\n]/.test(data)
    ? data
        .trim()
        .split(/[\t\r\n]+/)
        .join(' ')
    : data,
});

/** The function keys belong to the page, which must find the typed text in the record. */
const pageKey = /^F([1-9]|1[0-2])$/;

/**
 * The text in an input or text area: digits of the language on the screen, Latin ones for everyone else. A mask sees
 * Latin digits only. What else an input tells of itself it takes over from the editor around it.
 */
@Directive({
  selector: 'input[lgTyped], textarea[lgTyped]',
  exportAs: 'lgTyped',
  host: {
    '(blur)': 'commit()',
    '[id]': 'editor.id',
    '[attr.maxlength]': 'editor.letIn',
    '[placeholder]': 'placeholder',
    '[readOnly]': 'editor.fixed',
    '[disabled]': 'editor.disabled',
    '[attr.aria-label]': 'editor.ariaLabel',
    '[attr.aria-labelledby]': 'editor.labelledBy',
    '[attr.aria-required]': 'editor.isNeeded || null',
    '[attr.aria-invalid]': '!!editor.validator.error || null',
  },
})
export class TypedDirective implements OnChanges, OnDestroy {
  @Input() lgTyped: string | null | undefined = '';
  @Input() lgMask: MaskitoOptions | null = null;
  /** Whether the editor writes its texts as the mask would, so that they need not pass through it. */
  @Input({ transform: booleanAttribute }) lgWellFormed = false;
  @Input() lgScript = digits;
  /** Whether anybody wants to hear of each letter. */
  @Input() lgLive = false;
  /** Tells the text after each change, while it is being typed. */
  @Output() readonly typed = new EventEmitter<string>();
  /** Tells the text when the user has finished with it: by Enter, by leaving, or by a key that acts on the page. */
  @Output() readonly committed = new EventEmitter<string>();

  /** Whether something has been typed and not handed on yet, be it the old text again. */
  isTyping = false;
  readonly element = inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  protected readonly editor = inject(Editor) as TypedEditor<unknown>;
  private readonly zone = inject(NgZone);
  private masked: Maskito | null = null;
  private options!: MaskitoOptions;
  private last = '';
  /** Whether the cursor was here when the user turned to another window. */
  private wasLeftOpen = false;

  constructor() {
    // A letter in one box must not make the whole screen check itself; only a live editor wants that.
    this.zone.runOutsideAngular(() => {
      // Most boxes are never typed into, so the mask is put on when the first letter comes, still ahead of it.
      for (const type of ['beforeinput', 'input']) {
        this.element.addEventListener(type, () => (this.masked ??= new Maskito(this.element, this.options)), true);
      }
      this.element.addEventListener('input', (event) => {
        this.isTyping = true;
        if (!(event as InputEvent).isComposing) this.tell();
      });
      // Whoever has put a text into the box from outside says so by this event.
      this.element.addEventListener('change', ({ isTrusted }) => isTrusted || this.commit());
      this.element.addEventListener('compositionend', () => this.tell());
      this.element.addEventListener('keydown', (event) => this.onKeyDown(event as KeyboardEvent));
      // Whoever comes back from another window goes on where he was.
      this.element.addEventListener('blur', () => (this.wasLeftOpen = this.hasFocus));
      this.element.addEventListener('focus', () => this.wasLeftOpen || this.offerAnew());
    });
  }

  protected get placeholder(): string {
    return translator().translate(this.editor.placeholder);
  }

  /** The text that stands in the box now, with Latin digits. */
  get text(): string {
    return this.lgScript.toLatin(this.element.value);
  }

  set text(stored: string) {
    // A box of one line shows no line breaks, and who only passes through it must not lose them.
    const text = this.element.nodeName === 'INPUT' ? stored.replace(/\s*[\r\n]\s*/g, ' ') : stored;
    const { isTyping } = this;
    this.isTyping = false;
    this.last = this.lgScript.toLatin(text);
    const shown =
      this.lgMask && !this.lgWellFormed ? maskitoTransform(text, this.options) : this.lgScript.toLocal(text);
    const { value, selectionEnd: caret } = this.element;
    if (value === shown) return;
    this.element.value = shown;
    if (this.lgLive && this.hasFocus && this.element instanceof HTMLTextAreaElement) {
      // Others have written above or below the line in which somebody is typing.
      const isMoved = !shown.startsWith(value.slice(0, caret!));
      const place = caret! + (isMoved ? shown.length - value.length : 0);
      this.element.setSelectionRange(place, place);
    }
    if (!isTyping) this.offerAnew();
  }

  ngOnChanges(changes: Record<string, unknown>) {
    if (changes['lgMask'] || changes['lgScript'] || !this.options) {
      this.masked?.destroy();
      this.masked = null;
      this.options = this.makeOptions();
    }
    // What the box itself has handed on comes back a moment later. Somebody may have typed on by then.
    const isOwn = this.isTyping && this.lgTyped === this.last && !changes['lgScript'];
    if ((changes['lgTyped'] || changes['lgScript']) && !isOwn) this.text = this.lgTyped ?? '';
  }

  ngOnDestroy() {
    this.masked?.destroy();
  }

  /** Hands on what has been typed, if it has changed. */
  commit() {
    this.isTyping = false;
    const { text } = this;
    if (text === this.last) return;
    this.last = text;
    this.zone.run(() => this.committed.emit(text));
  }

  private get hasFocus(): boolean {
    return document.activeElement === this.element;
  }

  /**
   * Selects a text with a mask, such as a figure or a day, while the cursor is in it. It has no room for more, so what
   * is typed next must replace it.
   */
  private offerAnew() {
    if (this.lgMask && this.hasFocus && !this.isTyping) this.element.select();
  }

  private tell() {
    if (this.lgLive) this.zone.run(() => this.typed.emit(this.text));
  }

  private onKeyDown(event: KeyboardEvent) {
    const enter = event.key === 'Enter' && this.element.nodeName === 'INPUT';
    if (event.isComposing || !(enter || pageKey.test(event.key))) return;
    this.commit();
    this.offerAnew();
  }

  private makeOptions(): MaskitoOptions {
    const { toLatin, toLocal } = this.lgScript;
    const inLatin = (state: ElementState) => ({ ...state, value: toLatin(state.value) });
    const read: MaskitoPreprocessor = ({ elementState, data }) => ({
      elementState: inLatin(elementState),
      data: toLatin(data),
    });
    const write: MaskitoPostprocessor = (state) => ({ ...state, value: toLocal(state.value) });
    const free = { mask: /^[^]*$/, preprocessors: this.element.nodeName === 'INPUT' ? [joined] : [] };
    const mask: MaskitoOptions = this.lgMask ?? free;
    return {
      ...mask,
      preprocessors: [read, ...(mask.preprocessors ?? [])],
      postprocessors: [
        ...(mask.postprocessors ?? []).map(
          (process): MaskitoPostprocessor =>
            (state, before) =>
              process(state, inLatin(before)),
        ),
        write,
      ],
    };
  }
}
