import { Directive, ElementRef, inject, Input } from '@angular/core';

/** Whether a text is a single number, such as a code. Several barcodes are parted by ";". */
export const isNumber = (text: string) => /\p{Nd}/u.test(text) && !/[\p{L};؛]/u.test(text);

const persian = String.raw`(?:(?=\p{L})\p{Script=Arabic})`;
const other = String.raw`(?:(?!\p{Script=Arabic})\p{L})`;
/** A number of several groups, such as an account's, which is marked as one run. Its groups would change places if parted. */
const groups = String.raw`\S*\u2066[^\u2069]*\u2069\S*`;
/**
 * Finds words with a number, and words in the letters of the other direction with all that belongs to them. A bracket
 * that closes behind further words of the text's own doesn't belong to them.
 */
const wholes = (own: string, foreign: string) => {
  const bracket = String.raw`\S*[([][^)\]]*${own}`;
  // A lone sign, such as a dash or "&", belongs to them only if another of them follows.
  const sign = String.raw`\s+[^\p{L}\p{N}\s]+(?=\s)`;
  const further = String.raw`(?:${sign})*\s+(?!${bracket})(?=\S*[\p{L}\p{N}])(?:(?!${own})\S)+(?!\S)`;
  return new RegExp(String.raw`(?<=\s)(${groups}|\S*${foreign}\S*(?:${further})*|\S*\p{Nd}\S*)`, 'u');
};
const [inPersian, inOthers] = [wholes(persian, other), wholes(other, persian)];
const beginsInPersian = (text: string) => /\p{Script=Arabic}/u.test(/\p{L}/u.exec(text)?.[0] ?? '');

/**
 * Splits a text into what may be cut and, at each second place, what shows whole or not at all: a word with a number, and
 * words of the other direction, such as "Bosch GSB 13" in a Persian name, which would lose their beginning.
 */
export function apartFromNumbers(text: string): string[] {
  return text.split(beginsInPersian(text) ? inPersian : inOthers);
}

/** The number of letters up to which words of the other direction are a model or a unit, which nobody reads in part. */
const mostOfModel = 24;

/** Splits a text at longer words of the other direction, such as a company's name: each part ends in "…" at its own end. */
export function runsOf(text: string): string[] {
  const runs = [''];
  apartFromNumbers(text).forEach((part, place) => {
    if (place % 2 && part.length > mostOfModel && /\s/.test(part)) runs.push(part, '');
    else runs.push(runs.pop()! + part);
  });
  return runs.filter((run) => run);
}

function draw(text: string): (string | Element)[] {
  const runs = runsOf(text);
  // Signs at the end of a part stand where they would without it.
  const dir = beginsInPersian(text) ? 'rtl' : 'ltr';
  if (runs.length < 2)
    return apartFromNumbers(text).map((part, place) => (place % 2 ? span('lg-whole', [part], dir) : part));
  const line = span(
    'lg-runs',
    runs.map((run) => span('', draw(run))),
    dir,
  );
  return [line];
}

function span(className: string, content: (string | Element)[], dir = ''): HTMLElement {
  const element = document.createElement('span');
  Object.assign(element, { className, dir });
  element.append(...content);
  return element;
}

/** Shows a text that may end in "…", but never within a number: a part of it would read as another one. */
@Directive({ selector: '[lgWholeNumbers]' })
export class WholeNumbersDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @Input({ required: true }) set lgWholeNumbers(text: string) {
    this.element.replaceChildren(...draw(text));
  }
}
