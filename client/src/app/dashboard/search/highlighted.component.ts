import { Component, Input, type OnChanges } from '@angular/core';
import { foldToSeek } from '@common/fold';
import { translator } from '@common/localization/translator';

export interface Piece {
  text: string;
  matched: boolean;
}

/** Cuts a text where the words stand in it, whatever their case and letters: they are found as the server finds them. */
export function splitAtWords(text: string, words: string[]): Piece[] {
  const letters = [...text];
  let folded = '';
  /** The place in the text from which each folded letter comes. */
  const origins: number[] = [];
  letters.forEach((letter, place) => {
    for (const one of foldToSeek(letter)) {
      folded += one;
      origins.push(place);
    }
  });
  const marked = new Set<number>();
  for (const word of words.map(foldToSeek).filter(Boolean)) {
    for (let at = folded.indexOf(word); at >= 0; at = folded.indexOf(word, at + word.length)) {
      for (let place = origins[at]; place <= origins[at + word.length - 1]; place++) marked.add(place);
    }
  }
  const pieces: Piece[] = [];
  letters.forEach((letter, place) => {
    const matched = marked.has(place);
    if (pieces.at(-1)?.matched === matched) pieces.at(-1)!.text += letter;
    else pieces.push({ text: letter, matched });
  });
  return pieces;
}

/** Shows a text with the searched words marked. It is bound as text, piece by piece. */
@Component({
  selector: 'app-highlighted',
  template: `
    @for (piece of pieces; track $index) {
      <span [class.search-highlight]="piece.matched">{{ piece.text }}</span>
    }
  `,
  styles: `
    .search-highlight {
      border-radius: 2px;
      background: var(--lg-orange-tint);
      box-shadow: 0 2px var(--lg-orange);
    }
  `,
})
export class HighlightedComponent implements OnChanges {
  @Input({ required: true }) text = '';
  @Input({ required: true }) words: string[] = [];

  protected pieces: Piece[] = [];

  ngOnChanges(): void {
    // Digits follow the word in which they stand, so the whole text is turned before it is cut.
    this.pieces = splitAtWords(translator().convertDigits(this.text), this.words);
  }
}
