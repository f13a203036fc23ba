import { Directive, ElementRef, inject, Input, NgZone } from '@angular/core';
import { translator } from '@common/localization/translator';
import { byKeys, latinOf } from '@core/scanned-keys';
import { isScan, pause, readCode } from './barcode.service';

/**
 * Lets a text box whose codes are stored write scanned ones by their keys: while the keyboard is set to Persian, a scanner
 * writes "فثش" for "tea". What somebody types stays as it is.
 */
@Directive({ selector: 'lg-text-box[appKeepsCodes]' })
export class KeepsCodesDirective {
  /** Answers what the box holds once a code was scanned into a text. Without it the code stays where it was typed. */
  @Input() appKeepsCodes: ((before: string, code: string) => string) | '' = '';
  /** The box's text before the first of the keys, without what was selected to be replaced. */
  private before = '';
  /** Whether a selection is the user's own. Tab and the label select the whole text by themselves. */
  private isChosen = false;
  /** The keys since the last pause. */
  private strokes: { key: string; latin: string; time: number; isText: true }[] = [];

  constructor() {
    const box = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The box itself takes the code on Enter, so this must hear the key first.
    inject(NgZone).runOutsideAngular(() => {
      box.addEventListener('keydown', (event) => this.hear(event), true);
      box.addEventListener('focusout', () => (this.isChosen = false));
      // A press into the text comes before its focus.
      box.addEventListener('pointerdown', ({ target }) => (this.isChosen ||= target instanceof HTMLInputElement));
    });
  }

  private hear(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, timeStamp: time } = event;
    const latin = latinOf(event);
    const selectsAll = (ctrlKey || event.metaKey) && event.code === 'KeyA';
    if (selectsAll || /^(Home|End|Arrow)/.test(key)) this.isChosen = true;
    if (!/^(.|Enter)$/u.test(latin) || ctrlKey || altKey) return;
    if (this.strokes.length && time - this.strokes.at(-1)!.time >= pause) this.strokes = [];
    const input = event.target as HTMLInputElement;
    if (!this.strokes.length) this.before = translator().convertDigits(this.kept(input), true);
    this.strokes.push({ key, latin, time, isText: true });
    if (key !== 'Enter') return;
    const typed = this.strokes.splice(0);
    if (isScan(typed)) this.rewrite(input, readCode(typed.slice(0, -1)));
  }

  private kept({ value, selectionStart, selectionEnd }: HTMLInputElement): string {
    const [from, to] = [selectionStart!, selectionEnd!];
    const isWhole = to - from === value.length;
    return isWhole && !this.isChosen ? value : value.slice(0, from) + value.slice(to);
  }

  private rewrite(input: HTMLInputElement, code: string): void {
    const end = input.selectionEnd!;
    const typed = translator().convertDigits(input.value.slice(0, end), true);
    if (this.appKeepsCodes) input.value = this.appKeepsCodes(this.before, byKeys(code));
    else if (byKeys(code) === code || !typed.endsWith(code)) return;
    else input.setRangeText(byKeys(code), end - code.length, end, 'end');
    input.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
