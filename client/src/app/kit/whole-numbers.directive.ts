import { Directive, ElementRef, inject, Input } from '@angular/core';

const persian = String.raw`(?:(?=\p{L})\p{Script=Arabic})`;
const other = String.raw`(?:(?!\p{Script=Arabic})\p{L})`;
/** Finds words with a number, and words in the letters of the other direction with all that belongs to them. */
const wholes = (own: string, foreign: string) =>
  new RegExp(String.raw`(?<=\s)(\S*${foreign}\S*(?:\s+(?:(?!${own})\S)+(?!\S))*|\S*\p{Nd}\S*)`, 'u');
const [inPersian, inOthers] = [wholes(persian, other), wholes(other, persian)];

/**
 * Splits a text into what may be cut and, at each second place, what shows whole or not at all: a word with a number, and
 * words of the other direction, such as "Bosch GSB 13" in a Persian name, which would lose their beginning.
 */
export function apartFromNumbers(text: string): string[] {
  const isPersian = /\p{Script=Arabic}/u.test(/\p{L}/u.exec(text)?.[0] ?? '');
  return text.split(isPersian ? inPersian : inOthers);
}

/** Shows a text that may end in "…", but never within a number: a part of it would read as another one. */
@Directive({ selector: '[lgWholeNumbers]' })
export class WholeNumbersDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @Input({ required: true }) set lgWholeNumbers(text: string) {
    const parts = apartFromNumbers(text).map((part, place) => {
      if (place % 2 === 0) return part;
      const whole = document.createElement('span');
      whole.className = 'lg-whole';
      whole.textContent = part;
      return whole;
    });
    this.element.replaceChildren(...parts);
  }
}
