import { Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import { keepGroups } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { ButtonComponent, type ButtonTone } from '@kit/buttons/button.component';
import type { MessageBoxOptions } from './message-box.service';
import { PopupComponent } from './popup.component';

type Answer = 'OK' | 'Cancel' | 'Yes' | 'No';

const tones: Record<Answer, ButtonTone> = { OK: 'success', Cancel: 'normal', Yes: 'default', No: 'danger' };
/** The answers of each type of box, the declining one last. */
const answers: Answer[][] = [['OK'], ['OK', 'Cancel'], ['Yes', 'No'], ['Yes', 'No', 'Cancel']];

const mostNames = 6;

/** The milliseconds without a key in which somebody who types has looked up and seen a question. */
const glance = 500;

@Component({
  selector: 'lg-message-box',
  imports: [ButtonComponent, PopupComponent],
  template: `
    <lg-popup
      [title]="options.title ?? 'Information'"
      [width]="options.width ?? 300"
      [height]="options.height ?? 'auto'"
      [showCloseButton]="options.showCloseButton ?? false"
      urgent
      (close)="leave()"
    >
      @if (options.text) {
        <p>{{ text }}</p>
      }
      @if (names.length) {
        <ul>
          @for (name of names; track $index) {
            <li>{{ name }}</li>
          }
        </ul>
      }
      @if (options.html) {
        <div [innerHTML]="options.html"></div>
      }
      <footer #footer>
        @for (answer of answers; track answer; let first = $first) {
          <lg-button
            [text]="answer"
            [tone]="tones[answer]"
            [look]="first ? 'filled' : 'outlined'"
            (click)="closed.emit(answer)"
          />
        }
      </footer>
    </lg-popup>
  `,
  styleUrl: './message-box.component.scss',
  host: { '(document:keydown.enter)': 'onEnter($event)', '(document:keydown)': 'onKey($event)' },
})
export class MessageBoxComponent {
  @Input({ required: true }) options!: MessageBoxOptions;
  /** Tells the answer; none comes from the close button. */
  @Output() closed = new EventEmitter<Answer | undefined>();

  @ViewChild('footer') private readonly footer!: ElementRef<HTMLElement>;

  protected readonly tones = tones;
  /** The last moment at which a key was pressed that was not meant for the box. */
  private unseenUntil = performance.now();

  private get window() {
    return this.footer.nativeElement.closest<HTMLElement>('[role=dialog]')!;
  }

  protected get answers() {
    return answers[this.options.type ?? 0];
  }

  protected get text() {
    return translator().translate(this.options.text, ...(this.options.textParams ?? []));
  }

  protected get names() {
    const { names = [] } = this.options;
    const shown = names.length > mostNames ? names.slice(0, mostNames - 1) : names;
    const left = names.length - shown.length;
    const texts = shown.map((name) => keepGroups(translator().convertDigits(name)));
    return left ? [...texts, translator().translate('And-x-More', left)] : texts;
  }

  /** Escape declines, so that whoever waits for an answer gets one; a box with a close button may go without. */
  protected leave() {
    this.closed.emit(this.options.showCloseButton ? undefined : this.answers.at(-1));
  }

  /**
   * Enter closes a box that can only be acknowledged. A question wants its answer chosen, and a key still held down
   * from before has not read the text.
   */
  protected onEnter(event: Event) {
    if (event.target !== this.window || (event as KeyboardEvent).repeat || this.answers.length > 1) return;
    event.preventDefault();
    this.closed.emit('OK');
  }

  /**
   * Keeps keys from answering a question that were meant for the page: those that follow one another since before the
   * box came, and all after a letter. Tab answers nothing, so it always leads on.
   */
  protected onKey(event: KeyboardEvent) {
    const { key, target, timeStamp, repeat, ctrlKey, altKey, metaKey } = event;
    if (this.answers.length === 1 || !this.window.contains(target as Node)) return;
    if (!/^(.|Enter|Tab)$/u.test(key) || ctrlKey || altKey || metaKey) return;
    if (!repeat && !/^\S$/u.test(key) && timeStamp - this.unseenUntil >= glance) return;
    this.unseenUntil = performance.now();
    if (key === 'Tab') return;
    event.preventDefault();
    if (key !== 'Enter') this.window.focus();
  }
}
