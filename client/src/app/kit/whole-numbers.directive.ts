import { Directive, ElementRef, inject, Input } from '@angular/core';

/**
 * Splits a text into what may be cut and, at each second place, a word with a number. A number beside letters of the
 * other direction stays with them, for alone it would change places with them.
 */
export function apartFromNumbers(text: string): string[] {
  const isPersian = (letter: string) => /\p{Script=Arabic}/u.test(letter);
  const own = isPersian(/\p{L}/u.exec(text)?.[0] ?? '');
  const words = text.split(/(?<=\s)(\S*\p{Nd}\S*)/u);
  const parts = [words[0]];
  for (let place = 1; place < words.length; place += 2) {
    const [word, next] = words.slice(place, place + 2);
    const before = parts.join('').match(/\p{L}/gu)?.at(-1);
    const after = word.match(/\p{L}/gu) ?? /\p{L}/u.exec(words.slice(place + 1).join('')) ?? [];
    if ([before ?? '', ...after].every((letter) => !letter || isPersian(letter) === own)) parts.push(word, next);
    else parts.push(parts.pop()! + word + next);
  }
  return parts;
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
