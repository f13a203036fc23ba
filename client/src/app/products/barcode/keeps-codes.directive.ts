import { Directive, ElementRef, inject, NgZone } from '@angular/core';
import { translator } from '@common/localization/translator';
import { byKeys, latinOf } from '@core/scanned-keys';
import { isScan, pause, readCode } from './barcode.service';

/**
 * Lets a text box whose codes are stored write scanned ones by their keys: while the keyboard is set to Persian, a scanner
 * writes "فثش" for "tea". What somebody types stays as it is.
 */
@Directive({ selector: 'lg-text-box[appKeepsCodes]' })
export class KeepsCodesDirective {
  /** The keys since the last pause. */
  private strokes: { key: string; latin: string; time: number; isText: true }[] = [];

  constructor() {
    const box = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The box itself takes the code on Enter, so this must hear the key first.
    inject(NgZone).runOutsideAngular(() => box.addEventListener('keydown', (event) => this.hear(event), true));
  }

  private hear(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, timeStamp: time } = event;
    const latin = latinOf(event);
    if (!/^(.|Enter)$/u.test(latin) || ctrlKey || altKey) return;
    if (this.strokes.length && time - this.strokes.at(-1)!.time >= pause) this.strokes = [];
    this.strokes.push({ key, latin, time, isText: true });
    if (key !== 'Enter') return;
    const typed = this.strokes.splice(0);
    if (isScan(typed)) this.rewrite(event.target as HTMLInputElement, readCode(typed.slice(0, -1)));
  }

  private rewrite(input: HTMLInputElement, code: string): void {
    const end = input.selectionEnd!;
    const before = translator().convertDigits(input.value.slice(0, end), true);
    if (byKeys(code) === code || !before.endsWith(code)) return;
    input.setRangeText(byKeys(code), end - code.length, end, 'end');
    input.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
