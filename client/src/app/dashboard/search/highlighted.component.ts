import { Component, Input, type OnChanges } from '@angular/core';
import { translator } from '@common/localization/translator';

export interface Piece {
  text: string;
  matched: boolean;
}

/** Cuts a text at every place where one of the words stands, whatever its case; an earlier word keeps its letters. */
export function splitAtWords(text: string, words: string[]): Piece[] {
  let pieces: Piece[] = [{ text, matched: false }];
  for (const word of words) {
    const pattern = new RegExp(`(${word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')})`, 'i');
    pieces = pieces.flatMap((piece) =>
      piece.matched ? piece : piece.text.split(pattern).map((text, place) => ({ text, matched: place % 2 === 1 })),
    );
  }
  return pieces.filter(({ text }) => text);
}

/** A text with the searched words marked. It is bound as text, piece by piece. */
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
    const local = translator().convertDigits(this.text);
    let end = 0;
    this.pieces = splitAtWords(translator().convertDigits(this.text, true), this.words).map(({ text, matched }) => ({
      text: local.slice(end, (end += text.length)),
      matched,
    }));
  }
}
